// The music of the loading screen.

#include "core/log/vlog.h"
#include "engine/audio/audio_clip.h"
#include "engine/content/bundle.h"
#include "media/sound/sound_manager.h"
#include "resources/update/update_res.h"

namespace client {

void UpdateRes::PlayBGMusic(std::string_view bg, bool loop, float vol) {
    // Without a bundle `soundManager` isn't asked for anything.
    if (!has_bundle()) return;
    auto* const clip = updateBundle->load<engine::AudioClip>(bg);
    // A clip that the bundle lacks is logged, and the null still goes on to `soundManager`.
    if (!clip) VLog::LogError("Can't Find Sound<{0}> in PlatformBundle.kessab", bg);
    soundManager::Instance().PlayBGMusic(clip, loop, vol);
}

}  // namespace client
