/*
 * Loads a clip, gives the object an `AudioSource` for it and plays it by the clock. `Init` keeps
 * the settings and starts the load; `OnClipAssetLoaded` sets up the source, and `update` starts it
 * once the clip's data is there. Without a source or a clip `update` does nothing, so it may run
 * before the load is over.
 */
#include "media/sound/audio_3d.h"

#include "engine/application/time.h"
#include "engine/audio/audio_source.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "media/sound/sound_manager.h"
#include "resources/loading/load_clip.h"

namespace client {

void Audio3D::Init(std::string_view clipName, float maxDistance, float minDistance, float interval,
                   bool bTrim) {
    this->maxDistance = maxDistance;
    this->minDistance = minDistance;
    this->interval = interval;
    bTrimSilence = bTrim;
    if (clipName.empty()) return;
    load_clip("LoadAudioClip", "sound", clipName, DownloadPRI_Common,
              [self = engine::Ref<Audio3D>(this)](engine::AudioClip* clip) {
                  if (self && clip) self->OnClipAssetLoaded(clip);
              },
              {.patient = [self = engine::Ref<Audio3D>(this)] { return bool(self); },
               .bears_refusals_for = kAsLongAsWanted});
}

void Audio3D::OnClipAssetLoaded(engine::AudioClip* clip) {
    audioSource = object().add_component<engine::AudioSource>();
    if (!audioSource) return;
    const bool loops = interval == 0;
    audioClip = loops && bTrimSilence ? soundManager::trimmed(clip) : clip;
    audioSource->set_clip(audioClip.get());
    audioSource->set_spatial_blend(1);
    audioSource->set_max_distance(maxDistance);
    audioSource->set_min_distance(minDistance);
    audioSource->set_loop(loops);
}

void Audio3D::update() {
    if (!audioSource || !audioClip) return;
    if (!isPlayed) {
        isPlayed = audioClip->loaded();
        if (isPlayed) audioSource->play();
    } else if (trackedTime > audioClip->length() + interval && !audioSource->playing()) {
        // With a clip of 2 s and an interval of 3, this is reached once `trackedTime` is above 5
        // and the source is silent. A loop that is still playing isn't started again.
        if (audioClip->loaded()) audioSource->play();
        trackedTime = 0;
    }
    trackedTime += engine::Time::delta();
}

void Audio3D::describe(engine::Describe<Audio3D>& c) { c.base<Component>(); }

}  // namespace client
