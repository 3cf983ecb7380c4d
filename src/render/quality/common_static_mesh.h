// `CommonStaticMesh`: flat quads that lie just above the ground, facing up.
#pragma once

#include <string_view>

namespace engine {
class Mesh;
}

namespace client {

class CommonStaticMesh {
public:
    // Around the origin, `width` along x and `height` along z.
    static engine::Mesh* CreateMesh(std::string_view name, float width, float height);

    // 24 x 24, made on first use and kept.
    static engine::Mesh* sharedHeadLightMesh();
};

}  // namespace client
