// The studio's servers for a client that updates: the launch configuration service and the files.
//
//     Studio studio;
//     studio.release(8, {{"/a.kessab", "new"}});
//     client updates from studio.config_url()
//
// Each release tells the client of its own files as the differences.
#pragma once

#include <map>
#include <string>

#include "core/json_helper.h"
#include "resources/update/diff_file_list.h"
#include "tools/studio_service/http_service.h"

namespace client {

class Studio {
public:
    using Files = std::map<std::string, std::string>;  // contents by path
    struct File {
        int version;
        std::string content;
    };
    enum Form { kPlain, kArchives };

    void release(int version, const Files& changed, Form form = kPlain);

    std::string config_url() const { return http.url("/config.php"); }
    // Where a resource is fetched from.
    static std::string at(const std::string& path) { return "/res/" + path; }
    std::size_t requests(const std::string& path) const { return http.requests(at(path)).size(); }

    // What the service answers; change it and call `tell`.
    Json answer;
    std::string settings;  // further fields of the script's table
    void tell();
    std::string answer_text() const;

    service::HttpService http;
    service::Answer manner;  // of every file that is released from now on
    int version = 0;
    std::map<std::string, File> files;  // all that the game has

private:
    void offer(const std::string& path, const std::string& content);
    static Json entry(int version, const std::string& content);
};

}  // namespace client
