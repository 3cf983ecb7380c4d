// Lists what this folder adds to content and scripts. Call it once, at start-up.
#pragma once

namespace client {

void add_scene_classes();

}  // namespace client
