// `Audio3D`: a sound at its object's place, for as long as that lives. `soundManager::Play3DSound`
// makes them.
//
// It has its full volume within `minDistance` of the ear and none beyond `maxDistance`. With an
// `interval` of 0 it loops; with any other it begins again that many seconds after its end. Its
// clip always comes from the folder "sound"; without one it stays silent.
#pragma once

#include <string_view>

#include "engine/scene/component.h"

namespace engine {
class AudioClip;
class AudioSource;
}  // namespace engine

namespace client {

class Audio3D : public engine::Component {
public:
    // Only a loop is trimmed.
    void Init(std::string_view clipName, float maxDistance, float minDistance, float interval,
              bool bTrim);

    void update() override;

    static void describe(engine::Describe<Audio3D>& c);

private:
    void OnClipAssetLoaded(engine::AudioClip* clip);

    engine::Ref<engine::AudioSource> audioSource;  // once the clip has come
    engine::Ref<engine::AudioClip> audioClip;
    float maxDistance = 0, minDistance = 0, interval = 0;
    bool bTrimSilence = false;
    bool isPlayed = false;
    float trackedTime = 0;  // since the clip has come, or was last due again
};

}  // namespace client
