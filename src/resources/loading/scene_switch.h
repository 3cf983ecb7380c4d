// What the loaders need of the switch between maps. Implemented in scene/load/.
#pragma once

namespace client {

bool is_loading_scene();  // `TerrainHelper::IsLoadingScene`
void load_scene_shaders_unless_late();

}  // namespace client
