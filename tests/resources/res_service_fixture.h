// A resource service of its own for one test, with its folders and databases.
#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "core/data/json_helper.h"
#include "engine/application/time.h"
#include "resources/store/content_place.h"
#include "resources/store/res_service.h"
#include "tests/core/folders_fixture.h"

namespace client {

// Points the engine and the service at fresh folders for one test. The helpers write the three
// places that a version can come from besides the service's own records: the package's list, the
// server's list and the data database.
class ResServiceTest : public FoldersTest {
protected:
    // An empty clock replaces whatever an earlier test has set, which may refer to variables that
    // are gone.
    ResServiceTest() { engine::Time::set_clock({}); }

    // Tests name files as they like.
    const std::vector<std::string> real_folders = std::exchange(content_folders, {"/"});

    static ResService& service() { return ResService::Instance(); }

    struct Entry {
        int version;
        std::string content = {};
    };
    using Files = std::map<std::string, Entry>;

    // Size and md5 are taken from the content, so an entry with only a version is listed with size
    // 0.
    static std::string list_text(const Files& files) {
        Json list = Json::object();
        for (const auto& [path, file] : files) {
            list[path] = {{"size", file.content.size()},
                          {"version", file.version},
                          {"md5", CommonProxy::MD5Buffer(as_bytes(file.content))}};
        }
        return JsonHelper::ToJson(list);
    }
    // Only writes the list; the tests call Reset() afterwards to have it read, while server_has()
    // reloads its list itself.
    void package_has(const Files& files) {
        make_file(package + "/pack/rawpack/local_res.json", list_text(files));
    }
    void server_has(const Files& files) {
        make_file(writable + "/version/remote/android_remote_file.json", list_text(files));
        service().ReloadRemoteVersionJson();
    }
    std::string data_db_path() const { return writable + "/pack/dbpack/android_data_res.vzdb"; }
    void data_db_has(const Files& files) {
        const SQLTools::Db db = SQLTools::OpenOrCreateDB("pack/dbpack/android_data_res.vzdb", true);
        for (const auto& [path, file] : files) {
            SQLTools::UpdatefileDataInfo(db.get(), path, file.version, "", as_bytes(file.content));
        }
    }
    std::string info_db_path() const { return writable + "/pack/rawpack/update_res.vzdb"; }
};

// Tells a resource that is missing, "none", from one that is there but empty, "".
inline std::string text_of(const std::optional<Bytes>& bytes) {
    return bytes ? std::string(as_text(*bytes)) : "none";
}

}  // namespace client
