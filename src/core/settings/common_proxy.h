// `CommonProxy`: the state of the client that low layers read, and the helpers that they share.
//
// The fields are owned here; `ClientInfo` and the resource service show them under their own names.
// Main thread, except for the digests and the path helpers.
#pragma once

#include <atomic>
#include <span>
#include <string>
#include <string_view>

#include "core/data/bytes.h"
#include "core/log/vlog.h"
#include "engine/reset.h"

namespace client {

// The text with every "//" made one "/", in a single pass: of three in a row, two stay.
std::string with_single_slashes(std::string_view path);

class CommonProxy {
public:
    static inline std::string error_url;
    static inline std::string sound_path = "sound";
    static inline std::string lua_key_path;  // the file with the script packages' seed
    static inline std::string m_data_path;   // the installed package
    static inline int PlayerLevel = 0;
    static inline bool debugUILog = false;
    static inline int ResDownloadTimeoutSecond = 120;
    static inline bool BResReadOutSide = false;

    // Whether resources are downloaded while scenes load, and while the game is played.
    static inline bool bSceneResDownload = false;
    static inline bool bPlayResDownload = false;

    // How much of the game this client holds, as the resource service keeps it.
    static inline std::atomic<int> ResLevel = 0;
    static constexpr int kFullPackage = 40;  // all of it
    static bool IsFullPackage() { return ResLevel == kFullPackage; }

    // The diagonal in inches; 100 dots per inch when the density is unknown.
    static float GetDeviceScreenSize();

    template <typename... Args>
    static void Iflog(bool flag, std::string_view content, const Args&... args) {
        if (flag) VLog::Log(content, args...);
    }

    // With a "/" in front, and single slashes. Nothing stays nothing.
    static std::string NormalizePath(std::string_view path);
    // Without the "/" in front, and with single slashes.
    static std::string StripFirstSplash(std::string_view path);

    // Digests in lower-case digits; they throw when the content can't be read.
    static std::string Md5file(const std::string& path);
    static std::string MD5Buffer(std::span<const std::uint8_t> buffer);
    static std::string MD5Stream(const ByteSource& stream);

private:
    static const engine::Reset reset_;
};

}  // namespace client
