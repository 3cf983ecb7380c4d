// `CubeMap`: six square pictures around a point, read by direction.
#pragma once

#include <array>

#include "engine/graphics/textures/texture_2d.h"

namespace engine {

class CubeMap : public Texture {
public:
    enum Face { kRight, kLeft, kTop, kBottom, kFront, kBack };

    explicit CubeMap(int side);

    // A face's pixels, rows from the top as one looks at it from inside. Too few are refused.
    void set_face(Face face, std::span<const Color32> pixels);
    const std::vector<Color32>& face(Face face) const { return faces_[face]; }
    void apply() { ++uploads_; }

    static void describe(Describe<CubeMap>& c);

private:
    std::array<std::vector<Color32>, 6> faces_;
};

// Reads `.cube.png` files from bundles: the six faces side by side, in the order of `Face`.
struct CubeMapKind {
    using Type = CubeMap;
    static constexpr std::string_view suffix = ".cube.png";
    static Image read(std::span<const std::uint8_t> file);
    static CubeMap* make(Image& image);
};

}  // namespace engine
