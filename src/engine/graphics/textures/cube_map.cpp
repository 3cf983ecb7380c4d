/*
 * Holds six square faces of one size and fills them from a single wide picture.
 * `CubeMapKind::read` decodes the file and checks its shape; `make` then cuts it into faces and
 * calls `apply` once, after the last.
 */
#include "engine/graphics/textures/cube_map.h"

#include <algorithm>
#include <stdexcept>

#include "engine/application/device.h"
#include "engine/object/describe.h"

namespace engine {

CubeMap::CubeMap(int side) : Texture(std::max(side, 1), std::max(side, 1)) {
    const auto pixels = std::size_t(width_) * std::size_t(width_);
    for (auto& face : faces_) face.resize(pixels);
    set_wrap(WrapMode::kClamp);
}

void CubeMap::set_face(Face face, std::span<const Color32> pixels) {
    std::vector<Color32>& own = faces_[face];
    if (pixels.size() >= own.size()) std::copy_n(pixels.begin(), own.size(), own.begin());
}

void CubeMap::describe(Describe<CubeMap>& c) {
    c.base<Texture>().function<[](int side) {
        check_size(side, side);
        // Multiplied in 64 bits, since six large squares can exceed an `int`.
        if (std::int64_t{6} * side * side > kMostPixels) {
            throw std::invalid_argument("its six sides are too large");
        }
        return make<CubeMap>(side);
    }>("New");
}

Image CubeMapKind::read(std::span<const std::uint8_t> file) {
    Image image = PngKind::read(file);
    if (image.width != image.height * 6) throw ContentError("not six squares side by side");
    return image;
}

CubeMap* CubeMapKind::make(Image& image) {
    const auto side = std::size_t(image.height);
    CubeMap* cube = engine::make<CubeMap>(image.height);
    std::vector<Color32> pixels(side * side);
    for (std::size_t face = 0; face < 6; ++face) {
        for (std::size_t y = 0; y < side; ++y) {
            // The picture's rows run bottom up, a face's top down. With a side of 4, row 0 of face
            // 2 starts at 3 * 24 + 8 = 80, in the strip's top row.
            const Color32* row = &image.pixels[(side - 1 - y) * side * 6 + face * side];
            std::copy_n(row, side, &pixels[y * side]);
        }
        cube->set_face(CubeMap::Face(face), pixels);
    }
    cube->apply();
    return cube;
}

}  // namespace engine
