// Loads a sound by its name. "ui/click" in the folder "sound" is the clip "click" of the bundle
// "sound/ui/click.kessab".
//
//     load_clip("Bell", "sound", "ui/click", DownloadPRI_Common, [](engine::AudioClip* clip)
//     {...});
//
// The callback gets null when the bundle has no such clip, and doesn't come when the bundle is
// missing or damaged, which is logged. The clip may still be loading. One that can't be downloaded
// is asked for again as long as `wanted` says so (`BatchOptions::patient`). Main thread.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "core/once.h"
#include "resources/asset_pri.h"

namespace engine {
class AudioClip;
}

namespace client {

// In the log, the batch is `asker` followed by the bundle's path.
void load_clip(std::string_view asker, std::string_view folder, std::string_view name,
               AssetPRI priority, Once<void(engine::AudioClip*)> done,
               std::function<bool()> wanted = nullptr);

inline std::string_view clip_name_of(std::string_view name) {
    return name.substr(name.rfind('/') + 1);
}

}  // namespace client
