#include "resources/update/level_zip_manager.h"

#include "core/data/json_helper.h"
#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/settings/client_info.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "engine/object/describe.h"
#include "net/http/http_accessor.h"
#include "platform/zdevice.h"
#include "resources/update/zip_loader.h"

namespace client {
namespace {

constexpr const char* kAvailable = "pack/remote_pack_info.json";
constexpr const char* kInstalled = "pack/local_pack_info.json";
constexpr int kTimeout = 15000;  // milliseconds

bool is_written(const char* path) { return file_exists(Util::GetWritablePath(path)); }

// The host that an address names, and whether it is asked safely.
std::string root_of(std::string_view address) {
    const bool safe = address.starts_with("https:");
    const std::size_t scheme = address.find("//");
    if (scheme != address.npos) address.remove_prefix(scheme + 2);
    return std::string(safe ? "https://" : "http://")
        .append(address.substr(0, address.find_first_of("/?")));
}

// A network that wants a login first answers with a page of its own.
bool is_list(std::string_view text) {
    try {
        return JsonHelper::ToObject(text).is_structured();
    } catch (const JsonError&) {
        return false;
    }
}

// The service also says where a pack goes, and so could have any file written there.
bool is_archive(const Bytes& file) {
    const std::string_view text = as_text(file);
    return text.starts_with("PK\3\4") || text.starts_with("PK\5\6");
}

bool keep(const std::string& url, const std::string& md5, const HttpRequestResult& answer) {
    if (!answer.Error.empty()) {
        VLog::Log("LevelZipManager Download Error: {0}", answer.Error);
        return false;
    }
    if (CommonProxy::MD5Buffer(answer.Buffer) != in_lower_case(md5)) {
        VLog::Log("LevelZipManager Download MD5 not match: {0}", url);
        return false;
    }
    if (!is_archive(answer.Buffer)) {
        VLog::Log("LevelZipManager Download Error: {0} is no archive", url);
        return false;
    }
    return FileHelperEx::WriteAllBytes(url, answer.Buffer);
}

}  // namespace

LevelZipManager::LevelZipManager() = default;
LevelZipManager::~LevelZipManager() = default;

void LevelZipManager::GetAvailableZip(ListCallback callback) {
    const std::string kept = is_written(kAvailable) ? FileHelperEx::ReadAllText(kAvailable) : "";
    if (is_list(kept)) return callback(kept, true);
    HttpAccessor::Instance().StartRequestGetEx(
        format("{0}/control/level_pack.php?os_type={1}", root_of(ClientInfo::ConfigUrl),
               ZDevice::Instance().GetPlatForm()),
        [this, callback = std::move(callback)](const HttpRequestResult& answer) {
            const std::string list = answer.Content();
            const bool ok = answer.Error.empty() && (list.empty() || is_list(list));
            if (ok) SaveAvailableJson(list);
            callback(list, ok);
        },
        kTimeout, 0);
}

void LevelZipManager::SaveAvailableJson(std::string_view json) {
    if (!json.empty()) FileHelperEx::WriteAllText(kAvailable, json);
}

int LevelZipManager::DownloadLevelZip(const std::string& url, const std::string& md5,
                                      DownloadCallback callback) {
    const auto downloaded = [url, md5,
                             callback = std::move(callback)](const HttpRequestResult& answer) {
        const bool kept = keep(url, md5, answer);
        callback(answer.Id, url, kept ? static_cast<std::int64_t>(answer.Buffer.size()) : 0, kept);
    };
    return HttpAccessor::Instance().StartRequestGetEx(
        {.Url = Util::GetHTTPDownloadPath(url, ClientInfo::remoteResVersion, false),
         .Timeout = kTimeout,
         .Callback = downloaded,
         .BecomesFile = true});
}

int LevelZipManager::ExtractZip(std::vector<std::string> list, std::function<void(bool)> callback) {
    return ZipLoader::Instance().UnzipFile(std::move(list),
                                           [callback = std::move(callback)](UnzipResult result) {
                                               callback(result == UnzipResult::Success);
                                           });
}

std::int64_t LevelZipManager::GetUnzipBytes(int id) const {
    return ZipLoader::Instance().GetUnzipBytes(id);
}
std::int64_t LevelZipManager::GetByteDownloaded(int requestId) const {
    return HttpAccessor::Instance().GetByteDownloaded(requestId);
}
void LevelZipManager::StopZipFile(bool flag) { ZipLoader::Instance().StopZipFile(flag); }

void LevelZipManager::SetLocalLevel(int level) { ClientInfo::SetResLevel(level); }

void LevelZipManager::SaveLocalPackInfo(std::string_view info) {
    FileHelperEx::WriteAllText(kInstalled, info);
}
std::string LevelZipManager::GetLocalPackInfo() const {
    return is_written(kInstalled) ? FileHelperEx::ReadAllText(kInstalled) : "";
}

void LevelZipManager::describe(engine::Describe<LevelZipManager>& c) {
    c.base<Singleton<LevelZipManager>>()
        .function<&LevelZipManager::GetAvailableZip>("GetAvailableZip", "callback")
        .function<&LevelZipManager::SaveAvailableJson>("SaveAvailableJson", "json")
        .function<&LevelZipManager::DownloadLevelZip>("DownloadLevelZip",
                                                      "url, md5, callback(id, url, length, ok)")
        .function<&LevelZipManager::ExtractZip>("ExtractZip", "list, callback")
        .function<&LevelZipManager::GetUnzipBytes>("GetUnzipBytes", "id")
        .function<&LevelZipManager::GetByteDownloaded>("GetByteDownloaded", "requestId")
        .function<&LevelZipManager::StopZipFile>("StopZipFile", "flag")
        .function<&LevelZipManager::SetLocalLevel>("SetLocalLevel", "level")
        .function<&LevelZipManager::SaveLocalPackInfo>("SaveLocalPackInfo", "info")
        .function<&LevelZipManager::GetLocalPackInfo>("GetLocalPackInfo");
}

}  // namespace client
