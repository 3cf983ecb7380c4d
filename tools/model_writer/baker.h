// Bakes a figure: every frame of every clip becomes the matrices of its bones, as
// `src/model/anim/gpu_skinning_animation.h` lays them out. The engine's own clips are sampled, so
// it moves as the animated figure does.
#pragma once

#include "tools/model_writer/figure.h"

namespace tools {

struct BakedFigure {
    engine::MeshData mesh;  // all parts as one
    engine::gltf::Surface surface;
    std::vector<int> bones;  // nodes
    nlohmann::ordered_json record;
    std::string matrices;  // the texture's bytes
};

// Throws `std::runtime_error` when the parts differ in their material, or the frames don't fit a
// texture.
BakedFigure bake(const std::string& name, const Figure& figure, const ModelRecipe& recipe);

}  // namespace tools
