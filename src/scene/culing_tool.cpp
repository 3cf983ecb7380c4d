/*
 * Compares the five distances with those last applied, each frame, and writes them to the main
 * camera when they differ.
 */
#include "scene/culing_tool.h"

#include "core/main_camera.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/scene/layers.h"

namespace client {

void CulingTool::update() {
    static constexpr std::array kLayers{"Building", "SeneItem", "Plants", "Terrain", "Mountain"};
    // Has to keep the order of `kLayers`, as both are read by the same index.
    const std::array cuts{building_cut, sceneItem_cut, plants_cut, Terrain_cut, Mountain_cut};
    if (applied_ == cuts) return;
    camera_ = MainCamera::GetMainCamera();
    // `applied_` is still the old value here, so the next frame tries again.
    if (!camera_) return;

    applied_ = cuts;
    camera_->layer_distances = {};
    for (std::size_t i = 0; i < cuts.size(); ++i) {
        const int layer = engine::Layers::find(kLayers[i]);
        // A layer the project doesn't have gives a negative index and is skipped.
        if (layer >= 0) camera_->layer_distances[std::size_t(layer)] = cuts[i];
    }
}

void CulingTool::end() {
    if (camera_) camera_->layer_distances = {};
}

void CulingTool::describe(engine::Describe<CulingTool>& c) {
    c.base<Component>()
        .stored<&CulingTool::building_cut>("building_cut")
        .stored<&CulingTool::sceneItem_cut>("sceneItem_cut")
        .stored<&CulingTool::plants_cut>("plants_cut")
        .stored<&CulingTool::Terrain_cut>("Terrain_cut")
        .stored<&CulingTool::Mountain_cut>("Mountain_cut");
}

}  // namespace client
