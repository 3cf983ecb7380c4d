/*
 * Registers the audio classes, and the kinds of file that become clips.
 */
#include "engine/audio/classes.h"

#include "engine/audio/audio_listener.h"
#include "engine/audio/audio_source.h"
#include "engine/object/class_info.h"

namespace engine {

void add_audio_classes() {
    Classes::add<AudioClip, AudioListener, AudioSource>();
    AudioClip::add_kinds();
}

}  // namespace engine
