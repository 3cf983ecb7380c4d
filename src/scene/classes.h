#pragma once

namespace client {

// Makes this folder's classes known to content and scripts.
void add_scene_classes();

}  // namespace client
