// `Studio`: the studio's servers for clients that update: the launch configuration service, and the
// files of the game.
//
//     Studio studio;
//     studio.files["/a.kessab"] = {7, "old"};           // what clients have
//     studio.release(8, {{"/a.kessab", "new"}});        // what they get
//     client updates from studio.config_url()
//
// Each release tells clients of its own files as the differences.
#pragma once

#include <map>
#include <nlohmann/json.hpp>
#include <optional>
#include <set>
#include <string>

#include "tools/release_signer/release_signer.h"
#include "tools/studio_service/http_service.h"

namespace service {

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

    // What the launch configuration service answers; change it and call `tell`.
    nlohmann::ordered_json answer;
    std::string settings;  // further fields of the script's table
    void tell();
    std::string answer_text() const { return text_of(answer); }

    std::optional<tools::ReleaseKey> key;  // signs the answer, and scripts from the next release on
    HttpService http;
    Answer manner;  // of every file that is released from now on
    int version = 0;
    std::map<std::string, File> files;  // all that the game has
    // What small packages lack. Their clients get these while the game is played, and don't hear of
    // them as part of an update; one in archives can't leave them out.
    std::set<std::string> remaining;

private:
    void offer(const std::string& path, const std::string& content);
    std::string text_of(nlohmann::ordered_json answer) const;
};

// An archive with these files.
std::string zip(const Studio::Files& files);

}  // namespace service
