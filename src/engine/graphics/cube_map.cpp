/*
 * Keeps the pixels of a cube map's faces, all squares of one side that is at least 1.
 */
#include "engine/graphics/cube_map.h"

#include <algorithm>

namespace engine {

CubeMap::CubeMap(int side) : Texture(std::max(side, 1), std::max(side, 1)) {
    const auto pixels = std::size_t(width_) * std::size_t(width_);
    for (auto& face : faces_) face.resize(pixels);
    set_wrap(WrapMode::kClamp);
}

void CubeMap::set_face(Face face, std::span<const Color32> pixels) {
    std::vector<Color32>& own = faces_[face];
    // Pixels beyond the face's size are ignored, and too short a span leaves the face unchanged.
    if (pixels.size() >= own.size()) std::copy_n(pixels.begin(), own.size(), own.begin());
}

void CubeMap::describe(Describe<CubeMap>& c) { c.base<Texture>(); }

}  // namespace engine
