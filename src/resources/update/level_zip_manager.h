// `LevelZipManager`: level packs, for scripts. A client that was installed with less than the whole
// game fetches more of it in archives, which the scripts choose:
//
//     manager:GetAvailableZip(function(list, ok) ... end)
//     manager:DownloadLevelZip(url, md5, function(id, url, length, ok) ... end)
//     manager:ExtractZip({url}, function(ok) ... end)
//
// The list of packs, and what the scripts note about those that are installed, are texts that only
// the service and the scripts understand. Callbacks come with a frame, or within the call when the
// answer is here already. Main thread.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "core/singleton.h"
#include "engine/lua/values.h"

namespace client {

class LevelZipManager : public Singleton<LevelZipManager> {
public:
    LevelZipManager();
    ~LevelZipManager();

    using ListCallback = std::function<void(std::string_view list, bool ok)>;
    using DownloadCallback =
        std::function<void(int id, const std::string& url, std::int64_t length, bool ok)>;

    // The service is asked once; then its answer is kept until `SaveAvailableJson` replaces it.
    void GetAvailableZip(ListCallback callback);
    void SaveAvailableJson(std::string_view json);  // an empty text changes nothing

    // Each returns an id for the progress below. A download is kept only if it has that digest.
    int DownloadLevelZip(const std::string& url, const std::string& md5, DownloadCallback callback);
    int ExtractZip(std::vector<std::string> list, std::function<void(bool ok)> callback);
    std::int64_t GetUnzipBytes(int id) const;
    std::int64_t GetByteDownloaded(int requestId) const;
    void StopZipFile(bool flag);

    void SetLocalLevel(int level);  // at 40, the client has the whole game

    void SaveLocalPackInfo(std::string_view info);
    std::string GetLocalPackInfo() const;

    static void describe(engine::Describe<LevelZipManager>& c);
};

}  // namespace client
