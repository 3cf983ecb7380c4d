/*
 * Adds the media classes, and the singleton bases of two of them, to the engine's list of classes.
 */
#include "media/classes.h"

#include "engine/object/describe.h"
#include "media/image_picker.h"
#include "media/sound/audio_3d.h"
#include "media/sound/sound_manager.h"

namespace client {

void add_media_classes() {
    engine::Classes::add<Audio3D, ImagePicker, Singleton<ImagePicker>, Singleton<soundManager>,
                         soundManager>();
}

}  // namespace client
