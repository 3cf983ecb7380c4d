// A client from its start to the end of its update, without a window: the real flow with everything
// below it, and the sample game's loading screen.
//
//     UpdatingClient client({.package = ..., .home = ..., .config_url = studio.config_url()});
//     while (!client.finished()) client.run_frame();
//
// There is one at a time. Its end leaves no object and no service, and settings as they are.
#pragma once

#include <map>
#include <string>

#include "engine/object/ref.h"
#include "engine/scene/component.h"

namespace client {

class UpdatingClient {
public:
    struct Settings {
        std::string package;     // what was installed, beside the loading screen
        std::string home;        // what the client writes
        std::string config_url;  // the launch configuration service
        std::map<std::string, std::string, std::less<>> host = {};  // answers of the host activity
    };

    explicit UpdatingClient(const Settings& settings);
    ~UpdatingClient();
    UpdatingClient(const UpdatingClient&) = delete;
    UpdatingClient& operator=(const UpdatingClient&) = delete;

    void run_frame();
    void restart();  // the update, as the running game does
    bool finished() const { return finished_; }  // the game would begin
    static bool failed();

private:
    bool finished_ = false;
};

}  // namespace client
