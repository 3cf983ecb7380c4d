/*
 * Adds `VideoPlayer`, and no other video class, to `Classes`.
 */
#include "engine/video/classes.h"

#include "engine/object/class_info.h"
#include "engine/video/video_player.h"

namespace engine {

void add_video_classes() { Classes::add<VideoPlayer>(); }

}  // namespace engine
