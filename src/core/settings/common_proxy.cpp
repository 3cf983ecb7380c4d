#include "core/settings/common_proxy.h"

#include <cmath>
#include <stdexcept>

#include "core/data/md5.h"
#include "core/files/files.h"
#include "core/host.h"

namespace client {
namespace {

std::string digest(const ByteSource& content) {
    Md5 md5;
    Bytes room(64 * 1024);
    while (const std::size_t length = content(room)) md5.add(std::span(room).first(length));
    return md5.digits();
}

template <typename Work>
std::string naming(const char* operation, Work&& work) {
    try {
        return work();
    } catch (const std::exception& error) {
        throw std::runtime_error(std::string(operation) + "() fail, error:" + error.what());
    }
}

}  // namespace

const engine::Reset CommonProxy::reset_{error_url,
                                        sound_path,
                                        lua_key_path,
                                        m_data_path,
                                        PlayerLevel,
                                        debugUILog,
                                        ResDownloadTimeoutSecond,
                                        BResReadOutSide,
                                        bSceneResDownload,
                                        bPlayResDownload,
                                        ResLevel};

std::string with_single_slashes(std::string_view path) {
    std::string out;
    out.reserve(path.size() + 1);
    for (std::size_t i = 0; i < path.size(); ++i) {
        out += path[i];
        if (path.substr(i, 2) == "//") ++i;
    }
    return out;
}

float CommonProxy::GetDeviceScreenSize() {
    const Host::Screen screen = host().screen();
    return std::hypot(static_cast<float>(screen.width), static_cast<float>(screen.height)) /
           (screen.dpi == 0 ? 100 : screen.dpi);
}

std::string CommonProxy::NormalizePath(std::string_view path) {
    if (path.empty() || path.starts_with('/')) return with_single_slashes(path);
    std::string out = with_single_slashes(path);
    out.insert(out.begin(), '/');
    return out;
}

std::string CommonProxy::StripFirstSplash(std::string_view path) {
    return with_single_slashes(path.substr(path.starts_with('/') ? 1 : 0));
}

std::string CommonProxy::Md5file(const std::string& path) {
    return naming("md5file", [&] { return digest(open_file(path)); });
}

std::string CommonProxy::MD5Buffer(std::span<const std::uint8_t> buffer) {
    return naming("MD5Buffer", [&] {
        Md5 md5;
        md5.add(buffer);
        return md5.digits();
    });
}

std::string CommonProxy::MD5Stream(const ByteSource& stream) {
    return naming("MD5Stream", [&] { return digest(stream); });
}

}  // namespace client
