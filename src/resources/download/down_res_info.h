// `DownResInfo`: the request to download a resource, and at its end the result, as callbacks get
// it.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "core/data/bytes.h"
#include "resources/download/data_info.h"

namespace client {

enum class DownloadResult { UNHANDLE, SUCCESS, FAILED, TIME_OUT, MD5_NOT_MATCH };

constexpr std::string_view name_of(DownloadResult result) {
    constexpr std::string_view kNames[] = {"UNHANDLE", "SUCCESS", "FAILED", "TIME_OUT",
                                           "MD5_NOT_MATCH"};
    return kNames[static_cast<int>(result)];
}

enum class FileType {
    NormalFile,  // recorded with its version when it arrives
    ZipFile,     // an archive that is still to be unpacked
};

struct DownResInfo;

// Who shares one callback is one asker: a file that it asks for several times is answered once.
// So each load, and each list of downloads, makes its own.
using DownloadFileCompleteCallback = std::shared_ptr<const std::function<void(const DownResInfo&)>>;

template <typename Call>
DownloadFileCompleteCallback make_download_callback(Call&& call) {
    return std::make_shared<const std::function<void(const DownResInfo&)>>(
        std::forward<Call>(call));
}

struct DownResInfo : DataInfo {
    std::string Path;        // of the resource
    std::string OutputPath;  // the file that it becomes
    client::FileType FileType = client::FileType::NormalFile;
    DownloadFileCompleteCallback Callback;

    // Where the content ends at the latest, if that's known.
    std::optional<std::int64_t> ListedSize;
    int RetryTime = 0;             // attempts after the first one
    std::int64_t CountedSize = 0;  // bytes of it that the progress shows, of all attempts
    // Why it has failed, or the attempt before. If neither holds, it came and couldn't be kept: for
    // want of room, or since it isn't what is listed.
    bool WasCutOff = false;   // the connection was lost, or the server is away for a while
    bool WasRefused = false;  // a server has answered without it, or somebody else with a page
    bool IsForFirst = false;  // the backup was no help: the next attempt is the first server's
    DownloadResult Result = DownloadResult::UNHANDLE;
    // The content when it came through memory, or what has come so far.
    std::optional<Bytes> Buffer;
};

}  // namespace client
