/*
 * Keeps the process's one `Host`, made on first use and never destroyed, and the default reader of
 * packaged files: a plain folder.
 */
#include "core/host.h"

#include "core/files/files.h"
#include "engine/reset.h"

namespace client {
namespace {

const engine::Reset reset{host()};

}  // namespace

std::optional<Bytes> Host::read_from_folder(const std::string& path) {
    const std::string file = host().streaming_assets_path() + "/" + path;
    if (!file_exists(file)) return std::nullopt;
    return read_file(file);
}

Host& host() {
    static auto* const host = new Host;
    return *host;
}

}  // namespace client
