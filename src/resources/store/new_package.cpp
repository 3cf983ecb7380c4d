#include "resources/store/new_package.h"

#include <algorithm>
#include <map>
#include <set>

#include "core/data/json_helper.h"
#include "core/files/dll_status.h"
#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "engine/application/disk.h"
#include "resources/store/exported_video.h"
#include "resources/store/res_service.h"
#include "resources/store/unpacked_archive.h"

namespace client {
namespace {

using Paths = std::vector<std::string>;

// What the installed package has of each resource.
class Package {
public:
    explicit Package(const ResDatabase& records)
        : loses_code_(records.md5(DllStatus::kModule).has_value()) {
        const std::string text = FileHelperEx::ReadAllTextInStreamingAsset(ResService::kPackaged);
        try {
            for (auto& [path, info] : read_res_list(text)) list_.emplace(path, info.version);
        } catch (const JsonError&) {
            // The service tells of it when it reads the list itself.
        }
    }

    bool is_newer_than(std::string_view path, int version) const {
        // Native code fits only the application that it was compiled for.
        if (path == DllStatus::kModule) return true;
        // The server's lists say more of a release than the package's notes on it.
        if (path.starts_with("/version/remote/")) return version < version_;
        // What an archive brought is kept below, or the package has it. Only code goes in any case.
        if (path.starts_with(kUnpacked)) return is_full_ || (loses_code_ && version > version_);
        const auto found = list_.find(path);
        if (found != list_.end()) return version <= found->second;
        // Small packages lack content, but never the other things: the game doesn't have those any
        // more.
        return version <= version_ && (is_full_ || !path.starts_with("/assetbundle/"));
    }
    Paths videos() const {
        Paths found;
        for (auto i = list_.lower_bound(kVideos); i != list_.end(); ++i) {
            if (!i->first.starts_with(kVideos)) break;
            found.push_back(i->first);
        }
        return found;
    }

private:
    std::map<std::string, int, std::less<>> list_;
    const bool loses_code_;
    const int version_ = ResService::packaged_number("version/version.txt");
    const bool is_full_ =
        ResService::packaged_number("version/level.txt") == CommonProxy::kFullPackage;
};

}  // namespace

bool is_new_package(const ResDatabase& records) {
    return records.client_info("origin_version") !=
               ResService::packaged_number("version/version.txt") ||
           records.client_info("origin_level") !=
               ResService::packaged_number("version/level.txt") ||
           records.client_info("origin_engineversion") != CommonConst::EngineVersion;
}

void make_way_for_new_package() {
    const std::string place = Util::GetWritablePath(ResService::kRecords);
    if (!file_exists(place)) return;
    ResDatabase records;
    records.hold(SQLTools::PeekDB(place));
    if (records.client_info("first_game") == 0 || !is_new_package(records)) return;

    records.hold(SQLTools::OpenOrCreateDB(ResService::kRecords, false));
    const Package package(records);
    Paths old;
    std::set<std::string> newer;
    records.for_each_file([&](std::string_view path, int version) {
        if (package.is_newer_than(path, version)) {
            old.emplace_back(path);
        } else {
            newer.emplace(path);
        }
    });
    Paths files{Util::GetWritablePath(std::string(DllStatus::kModule) + ".new")};
    for (const std::string& path : old) files.push_back(ResService::place_of(path));
    for (const std::string& video : package.videos()) {
        if (!newer.contains(video)) files.push_back(Util::GetWritablePath(exported_video(video)));
    }
    VLog::Log("Another package was installed. Downloads that it replaces: {0} of {1}", old.size(),
              old.size() + newer.size());
    if (!engine::take_away(files) || !records.forget(old)) {
        VLog::LogError("Not all of them could be removed");
    }
}

}  // namespace client
