#include "tools/studio_service/studio.h"

#include <openssl/evp.h>

#include "native/hex_digits.h"
#include "native/release_line.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace service {
namespace {

using Json = nlohmann::ordered_json;

std::string md5(const std::string& content) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    EVP_Digest(content.data(), content.size(), digest, &length, EVP_md5(), nullptr);
    return native::hex_digits({digest, length});
}

Json entry(int version, const std::string& content) {
    return {{"priority", 0}, {"md5", md5(content)}, {"version", version}, {"size", content.size()}};
}

}  // namespace

void Studio::offer(const std::string& path, const std::string& content) {
    Answer offered = manner;
    offered.body = content;
    http.answer(at(path), offered);
}

void Studio::release(int number, const Files& changed, Form form) {
    version = number;
    Files offered;
    for (const auto& [path, content] : changed) {
        const bool is_signed = key && native::holds_scripts(path);
        offered[path] = is_signed ? key->released(path, number, content) : content;
        files[path] = {number, offered[path]};
    }

    nlohmann::json remote = nlohmann::json::object();
    for (const auto& [path, file] : files) remote[path] = entry(file.version, file.content);
    const std::string remote_list = remote.dump(1), remain_list = Json(remaining).dump(1);
    offer("/version/remote/android_remote_file.json", remote_list);
    offer("/version/remote/android_remain_file.json", remain_list);

    if (form == kArchives) {
        // Two, so that one may be there without the other.
        Files halves[2];
        for (const auto& [path, content] : offered) {
            halves[halves[0].size() > halves[1].size()][path] = content;
        }
        const std::string name = "/pack/" + std::to_string(number);
        offered = {{name + "a.zip", zip(halves[0])}, {name + "b.zip", zip(halves[1])}};
    }
    Json list = Json::object();
    std::size_t size = 0;
    for (const auto& [path, content] : offered) {
        list.push_back({path, entry(number, content)});
        size += content.size();
        offer(path, content);
    }
    answer = {{"status", "0"},
              {"zip_mode", form == kArchives ? 1 : 0},
              {"diff_file_list", {{"list", std::move(list)}, {"size", size}}},
              {"remote_file_md5", md5(remote_list)},
              {"remote_file_size", remote_list.size()},
              {"remain_file_md5", md5(remain_list)},
              {"remain_file_size", remain_list.size()}};
    tell();
}

std::string Studio::text_of(Json answer) const {
    const std::string lua = "MobileTable = {remote_version = " + std::to_string(version) +
                            ", res_root = \"" + http.url("/res") + "\", res_root_bak = \"" +
                            http.url("/backup") + "\", " + settings + "}";
    if (key) answer[native::kLaunchMember] = key->line(native::kLaunchSettings, version, lua);
    return "varnelo_json_start:" + answer.dump() + "varnelo_json_end\nvarnelo_lua_start:" + lua +
           "varnelo_lua_end";
}

void Studio::tell() {
    const Answer for_all{.body = answer_text()};
    if (remaining.empty()) return http.answer("/config.php", for_all);

    Json smaller = answer;
    Json& update = smaller["diff_file_list"];
    Json& list = update["list"];
    for (const std::string& path : remaining) {
        if (!list.contains(path)) continue;
        update["size"] =
            update["size"].get<std::int64_t>() - list[path]["size"].get<std::int64_t>();
        list.erase(path);
    }
    http.answer("/config.php",
                [for_all, for_small = Answer{.body = text_of(smaller)}](const Request& request) {
                    const bool has_all = request.target.find("&level=40&") != std::string::npos;
                    return has_all ? for_all : for_small;
                });
}

std::string zip(const Studio::Files& files) {
    tools::BundleFiles packed;
    for (const auto& [path, content] : files) {
        packed.emplace_back(path.substr(path.starts_with('/')), content);
    }
    const auto bytes = tools::pack_bundle(packed);
    return {bytes.begin(), bytes.end()};
}

}  // namespace service
