// `RenderInstanceData`: what it takes to draw many of one template object. Making one switches
// instancing on for the template's shared material, and so for all that have it.
#pragma once

#include <optional>

#include "engine/graphics/meshes/renderer.h"
#include "engine/scene/scene_object.h"

namespace client {

struct RenderInstanceData {
    // What the template lacks stays empty.
    explicit RenderInstanceData(const engine::SceneObject* object) {
        if (!object) return;
        if (auto* filter = object->component<engine::MeshFilter>()) mesh = filter->mesh();
        if (auto* shown = object->component<engine::Renderer>())
            material = shown->shared_material();
        if (material) material->set_instancing(true);
        mpb.emplace();
    }

    engine::Ref<engine::Material> material;
    engine::Ref<engine::Mesh> mesh;

    // The drawer's own. Grass needs neither.
    std::optional<engine::PropertyBlock> mpb;
    int count = 0;
};

}  // namespace client
