/*
 * Makes up releases and serves them over HTTP. `release` adds the changed files to all that the
 * game has, offers the lists and the files or archives, and fills `answer` with their digests and
 * sizes; `tell` then publishes it as text. The text is made at that moment, so a later change to
 * `answer` or `settings` needs another `tell`.
 */
#include "tests/update/studio.h"

#include "core/common_proxy.h"
#include "tests/update/archive.h"

namespace client {
namespace {

std::string md5(const std::string& content) { return CommonProxy::MD5Buffer(as_bytes(content)); }

}  // namespace

Json Studio::entry(int version, const std::string& content) {
    return {{"priority", 0}, {"md5", md5(content)}, {"version", version}, {"size", content.size()}};
}

void Studio::offer(const std::string& path, const std::string& content) {
    service::Answer offered = manner;
    offered.body = content;
    http.answer(at(path), offered);
}

void Studio::release(int number, const Files& changed, Form form) {
    version = number;
    // Files that aren't in `changed` keep their older version. An empty `changed` thus publishes
    // the full list again without any differences.
    for (const auto& [path, content] : changed) files[path] = {number, content};

    Json remote = Json::object();
    for (const auto& [path, file] : files) remote[path] = entry(file.version, file.content);
    const std::string remote_list = JsonHelper::ToJson(remote), remain_list = "[]";
    offer("/version/remote/android_remote_file.json", remote_list);
    offer("/version/remote/android_remain_file.json", remain_list);

    Files offered = changed;
    if (form == kArchives) {
        // Two, so that one may be there without the other.
        Files halves[2];
        for (const auto& [path, content] : changed) {
            // Goes to the smaller half, or to the first if they are equal: of "/a", "/b" and "/c"
            // the first gets "/a" and "/c". With a single file the second archive is empty.
            halves[halves[0].size() > halves[1].size()][path] = content;
        }
        const std::string name = "/pack/" + std::to_string(number);
        // From here on only the archives are offered and listed as differences, while `files` and
        // the remote list still name what is in them.
        offered = {{name + "a.zip", zip(halves[0])}, {name + "b.zip", zip(halves[1])}};
    }
    Json list = Json::object();
    std::size_t size = 0;
    for (const auto& [path, content] : offered) {
        list[path] = entry(number, content);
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

std::string Studio::answer_text() const {
    // `settings` may be empty, as Lua allows a comma before the closing brace.
    return "varnelo_json_start:" + JsonHelper::ToJson(answer) +
           "varnelo_json_end\nvarnelo_lua_start:MobileTable = {remote_version = " +
           std::to_string(version) + ", res_root = \"" + http.url("/res") +
           "\", res_root_bak = \"" + http.url("/backup") + "\", " + settings + "}varnelo_lua_end";
}

void Studio::tell() { http.answer("/config.php", {.body = answer_text()}); }

}  // namespace client
