/*
 * Registers the classes and the asset kind that maps are made of, so that they are known to the
 * engine by type; it must run before a map needs them.
 */
#include "scene/load/classes.h"

#include "engine/content/asset_kind.h"
#include "engine/object/describe.h"
#include "scene/load/depends_object.h"
#include "scene/load/scene_sorting_order.h"
#include "scene/load/show_map_info_helper.h"
#include "scene/load/terrain_helper.h"
#include "scene/load/walk_map.h"

namespace client {

void add_map_classes() {
    engine::Classes::add<DependsObject, MapConfig, MapInstance, SceneSortingOrder,
                         ShowMapInfoHelper, Singleton<MapInstance>, TerrainHelper>();
    engine::AssetKinds::add<WalkMapKind>();
}

}  // namespace client
