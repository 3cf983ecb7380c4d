// What takes files in, and drops damaged ones.

#include <algorithm>
#include <deque>
#include <filesystem>
#include <utility>

#include "core/data/data_encrypt.h"
#include "core/data/release_signature.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "engine/application/disk.h"
#include "native/release_line.h"
#include "resources/store/content_place.h"
#include "resources/store/res_service.h"
#include "resources/store/unpacked_archive.h"

namespace client {
namespace {

// A downloaded script as it is run.
Bytes read_script(const std::string& place) {
    Bytes content = read_file(place);
    DataEncrypt::LoadEncryptBufferFromMemory(content);
    return content;
}

}  // namespace

bool ResService::UpdateRes(std::string_view path, int version, std::string_view md5) {
    const ResDatabase::FileRow file{path, version, md5};
    return UpdateRes({&file, 1});
}

bool ResService::UpdateRes(std::span<const ResDatabase::FileRow> files) {
    if (!m_info_db.record(files)) return false;
    const std::lock_guard guard(table_lock_);
    for (const auto& file : files) {
        replaced_files_ |= installed_version(table_[file.path]) != 0;
        table_.set(file.path, &LocalVersions::info, file.version);
    }
    return true;
}

bool ResService::has_replaced_files() {
    const std::lock_guard guard(table_lock_);
    return std::exchange(replaced_files_, false);
}

bool ResService::can_come(std::string_view path) const {
    // Nobody lists a way out of the folder by mistake. So that isn't passed over: it fails.
    return path.find("/../") != path.npos || may_take(place_of(path));
}

bool ResService::may_take(const std::string& place) const {
    const std::string& root = Util::m_persistent_data_path;
    const std::string path = place.starts_with(root) ? place.substr(root.size()) : "";
    const auto is_packaged = [&] {
        const std::shared_lock guard(table_lock_);
        return table_[path].local.json > 0;
    };
    if (is_content(path) || is_packaged()) return true;
    if (place == Util::GetWritablePath(GetDataDBPath())) return true;
    VLog::LogError("an update can't bring {0}, which is no content", place);
    return false;
}

bool ResService::check_code(Arrival& file) const try {
    const Bytes content = read_file(file.beside);
    Bytes script = content;
    DataEncrypt::LoadEncryptBufferFromMemory(script);
    const auto released = released_code(script, file.path);
    const int newest = [&] {
        const std::shared_lock guard(table_lock_);
        const LocalVersions& there = table_[file.path].local;
        return std::max({there.info, there.net, there.package, there.json});
    }();
    if (!released || released->version < newest) {
        VLog::LogError("the studio didn't release {0}, or released newer scripts", file.path);
        return false;
    }
    file.version = released->version;
    // What lies beside a place can be written again meanwhile: what was checked gets a new file.
    NewFile checked(file.place, "checked");
    checked.write(content);
    if (file.beside != file.place) std::filesystem::remove(file.beside);
    file.beside = checked.leave_beside();
    return true;
} catch (const std::exception& error) {
    VLog::LogError(error.what());
    return false;
}

void ResService::take_in(std::span<Arrival> files) {
    // One after the other, so that an older release can't follow a newer one.
    std::unique_lock code_guard(code_lock_, std::defer_lock);
    std::vector<engine::Placing> placings;
    for (Arrival& file : files) {
        bool may = may_take(file.place);
        if (may && !release_key.empty() && native::holds_scripts(in_lower_case(file.place))) {
            if (!code_guard) code_guard.lock();
            may = check_code(file);
        }
        placings.push_back(
            {file.beside, file.place,
             may ? std::error_code() : make_error_code(std::errc::permission_denied)});
    }
    engine::put_in_place(placings);

    std::vector<ResDatabase::FileRow> rows;
    for (std::size_t i = 0; i < files.size(); ++i) {
        Arrival& file = files[i];
        file.taken_in = !placings[i].error;
        if (!file.taken_in) {
            VLog::LogError("{0} can't be put in its place: {1}", file.place,
                           placings[i].error.message());
            // After a failed sync, what the system shows of a file isn't what the disk has.
            std::error_code ignored;
            if (file.beside != file.place) std::filesystem::remove(file.beside, ignored);
        } else if (file.has_row) {
            rows.push_back({file.path, file.version, file.md5});
        }
    }
    if (UpdateRes(rows)) return;
    for (Arrival& file : files) file.taken_in &= !file.has_row;
}

void ResService::remove(std::vector<std::string> paths) {
    if (paths.empty()) return;
    std::vector<std::string> files;
    for (std::string& path : paths) {
        path = CommonProxy::NormalizePath(path);
        files.push_back(place_of(path));
    }
    engine::take_away(files);
    m_info_db.forget(paths);
    const std::lock_guard guard(table_lock_);
    for (const std::string& path : paths) table_.set(path, &LocalVersions::info, 0);
}

void ResService::have_unpacked(std::span<const ResDatabase::FileRow> archives) {
    std::vector<ResDatabase::FileRow> rows(archives.begin(), archives.end());
    std::deque<std::string> names;
    for (auto& row : rows) row.path = names.emplace_back(unpacked_archive(row.path));
    m_info_db.record(rows);
}

bool ResService::has_unpacked(std::string_view archive, const DataInfo& listed) const {
    return !file_exists(place_of(archive)) &&
           m_info_db.holds({unpacked_archive(archive), listed.version, listed.md5});
}

bool ResService::drop_if_damaged(std::string_view resource) {
    const std::string path = CommonProxy::NormalizePath(resource);
    if (!m_info_db.is_open()) return suspects_.insert(path).second;
    const std::optional<std::string> recorded = m_info_db.md5(path);
    const bool is_download = [&] {
        const std::shared_lock guard(table_lock_);
        return table_[path].local.info > 0;
    }();
    if (!recorded || !is_download) return false;
    const std::string place = place_of(path);
    try {
        if (file_exists(place) &&
            (recorded->empty() || CommonProxy::Md5file(place) == in_lower_case(*recorded)) &&
            (!native::holds_scripts(path) || may_run_script(read_script(place), path))) {
            return false;
        }
    } catch (const std::exception& error) {
        VLog::LogError(error.what());
    }
    VLog::LogError("The downloaded file {0} is damaged, and has to be fetched again", path);
    // First, since it may be what gives the database room. Should it have none all the same, the
    // row tells the next start of the loss.
    std::error_code ignored;
    std::filesystem::remove(place, ignored);
    std::vector<std::string> lost{path};
    if (!path.ends_with(".zip")) {  // nobody knows which archive has brought it
        m_info_db.for_each_file([&lost](std::string_view row, int) {
            if (row.starts_with(kUnpacked)) lost.emplace_back(row);
        });
    }
    m_info_db.forget(lost, {{"local_version", packaged_number("version/version.txt")},
                            {"tmp_version", kNoBrokenOffUpdate}});
    if (path.ends_with(kDatabase)) SetClientInfo("never_download_sqlite", 0);
    has_lost_files = true;
    const std::lock_guard guard(table_lock_);
    table_.set(path, &LocalVersions::info, 0);
    return true;
}

}  // namespace client
