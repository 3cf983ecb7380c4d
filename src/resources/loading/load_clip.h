// Loads a sound by its name. "ui/click" in the folder "sound" is the clip "click" of the bundle
// "sound/ui/click.kessab".
//
//     load_clip("Bell", "sound", "ui/click", DownloadPRI_Common, [](engine::AudioClip* clip)
//     {...});
//
// The callback gets null when the bundle has no such clip, and doesn't come when the bundle is
// missing or damaged, which is logged. The clip may still be loading. One that can't be downloaded
// is asked for again for the patient (`BatchOptions`). Main thread.
#pragma once

#include <string>
#include <string_view>

#include "core/once.h"
#include "resources/asset_pri.h"
#include "resources/loading/www_loader_batch.h"

namespace engine {
class AudioClip;
}

namespace client {

// In the log, the batch is `asker` followed by the bundle's path.
void load_clip(std::string_view asker, std::string_view folder, std::string_view name,
               AssetPRI priority, Once<void(engine::AudioClip*)> done, BatchOptions options = {});

inline std::string_view clip_name_of(std::string_view name) {
    return name.substr(name.rfind('/') + 1);
}

}  // namespace client
