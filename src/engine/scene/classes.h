// What this folder adds to content and scripts. Call once, at start-up.
#pragma once

namespace engine {

void add_scene_classes();

}  // namespace engine
