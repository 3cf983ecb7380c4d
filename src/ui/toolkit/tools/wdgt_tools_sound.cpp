// The sounds of the UI.

#include "engine/audio/audio_listener.h"
#include "engine/audio/audio_source.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/reset.h"
#include "ui/toolkit/tools/real_time.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

using engine::AudioListener;
using engine::AudioSource;

std::uint32_t last_clip = 0;  // its number: a `Ref` would keep it in use
float last_time = 0;
const engine::Reset reset{last_clip, last_time};

AudioListener* find_listener() {
    if (AudioListener* const listener = AudioListener::hearing()) return listener;
    Camera* camera = Camera::main();
    if (!camera && !Camera::all().empty()) camera = Camera::all().front();
    return camera ? camera->object().add_component<AudioListener>() : nullptr;
}

}  // namespace

AudioSource* WDGTTools::PlaySound(engine::AudioClip* clip, float volume, float pitch) {
    // The same clip is refused for 0.1 seconds: played at 2.00, it is dropped at 2.05 and heard
    // again at 2.15. Only the last clip is remembered, so another one in between lifts this.
    if (!clip || (clip->id() == last_clip && RealTime::time() < last_time + 0.1f)) return nullptr;
    last_clip = clip->id();
    last_time = RealTime::time();

    volume *= soundVolume();
    // A sound too quiet to hear ends here, before a listener could be added to a camera for it. It
    // still counts as the last clip.
    AudioListener* const listener = volume > 0.01f ? find_listener() : nullptr;
    if (!listener) return nullptr;
    auto* source = listener->object().component<AudioSource>();
    // Later calls find this source again, with the priority and pitch that were set last.
    if (!source) source = listener->object().add_component<AudioSource>();
    if (!source) return nullptr;
    source->priority = 50;
    source->set_pitch(pitch);
    source->play_once(clip, volume);
    return source;
}

}  // namespace client
