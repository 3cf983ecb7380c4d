#pragma once

namespace engine {

// Makes this folder's classes known to content and scripts.
void add_animation_classes();

}  // namespace engine
