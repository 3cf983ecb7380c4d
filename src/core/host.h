// What the core asks of the place that it runs in. The phone and the desktop answer differently, so
// each installs its answers before the client starts:
//
//     client::host().persistent_data_path = [folder] { return folder; };
//
// Folders are named without a "/" at the end. An answer that nobody installed is empty; packaged
// files are then read from the folder `streaming_assets_path`.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "core/data/bytes.h"

namespace client {

struct Host {
    struct Screen {
        int width = 0, height = 0;  // pixels
        float dpi = 0;              // 0 when unknown
    };
    using Text = std::function<std::string()>;

    Text data_path = nothing;              // the installed package
    Text persistent_data_path = nothing;   // what the client writes
    Text streaming_assets_path = nothing;  // the packaged files, as the engine names them
    Text temporary_cache_path = nothing;
    Text package_name = nothing;
    std::function<Screen()> screen = [] { return Screen(); };

    // The whole packaged file at a path without a leading "/", or none when there is no such file.
    std::function<std::optional<Bytes>(const std::string& path)> read_packaged = read_from_folder;
    // The same, when it's no error that there is none.
    std::function<std::optional<Bytes>(const std::string& path)> find_packaged = read_from_folder;

private:
    static std::string nothing() { return {}; }
    static std::optional<Bytes> read_from_folder(const std::string& path);
};

Host& host();

}  // namespace client
