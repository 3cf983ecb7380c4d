#include "script/cookie_files.h"

#include <filesystem>
#include <utility>

#include "core/files/files.h"
#include "core/log/vlog.h"
#include "engine/application/disk.h"
#include "script/cookie_format.h"

namespace client::CookieManagerSpace {
namespace {

namespace fs = std::filesystem;

using Files = std::map<std::string, Bytes>;  // by their places

// Gives those that failed.
Files put_in_place(const Files& files, std::string_view complaint) {
    Files failed;
    const auto fail = [&](const std::string& place, const std::error_code& error) {
        VLog::LogError(complaint, error.message());
        failed[place] = files.at(place);
    };
    std::vector<engine::Placing> written;
    for (const auto& [place, bytes] : files) {
        try {
            fs::create_directories(fs::path(place).parent_path());
            NewFile file(place);
            file.write(bytes);
            written.push_back({file.leave_beside(), place});
        } catch (const std::system_error& error) {
            fail(place, error.code());
        }
    }
    engine::put_in_place(written);
    for (const engine::Placing& file : written) {
        if (!file.error) continue;
        fail(file.place, file.error);
        std::error_code ignored;
        fs::remove(file.beside, ignored);
    }
    return failed;
}

bool is_there(const std::string& place, const Bytes& bytes) try {
    return file_exists(place) && read_file(place) == bytes;
} catch (const std::system_error&) {
    return false;
}

}  // namespace

CookieFiles::CookieFiles()
    : pool_(
          "cookies", [this](int worker) { work(worker); }, std::nullopt) {}

CookieFiles::~CookieFiles() { finish(); }

void CookieFiles::save(std::string place, std::string text) {
    pool_.request({std::move(place), std::move(text)});
    pool_.start(1, engine::Thread::kUsualStack);
}

void CookieFiles::finish() {
    if (!pool_.running()) return;
    pool_.request({});  // for what has failed
    pool_.wait(std::chrono::seconds(30));
}

std::optional<Bytes> CookieFiles::failed(const std::string& place) const {
    const std::lock_guard guard(lock_);
    const auto found = failed_.find(place);
    return found == failed_.end() ? std::nullopt : std::optional(found->second);
}

void CookieFiles::work(int worker) {
    while (std::optional<Saved> first = pool_.next(worker)) {
        std::vector<Saved> saved = pool_.rest();
        saved.insert(saved.begin(), std::move(*first));
        Files files = failed_;
        for (const auto& [place, text] : saved) {
            if (place.empty()) continue;
            Bytes bytes = seal_cookie(text);
            if (bytes.empty()) {
                VLog::LogError("Compress Table {0} Error!", fs::path(place).stem().string());
            } else {
                files[place] = std::move(bytes);
            }
        }
        std::erase_if(files, [](const auto& file) { return is_there(file.first, file.second); });
        files =
            put_in_place(files, "CookieHandler write file failed , error :  {0}\n try save again.");
        files = put_in_place(files, "CookieHandler write file failed , error :  {0}");
        const std::lock_guard guard(lock_);
        failed_ = std::move(files);
    }
}

}  // namespace client::CookieManagerSpace
