// `ImageEffectManager`: the main camera and its screen effects, as scripts reach them.
#pragma once

#include "core/main_camera.h"

namespace engine {
class Mesh;
template <typename T>
class Describe;
}  // namespace engine

namespace client {

class ImageEffectManager : public MainCamera {
public:
    // Destroys every `ImageEffectBase` of the main camera.
    static void clearEffect();

    // A grid of so many vertices, at least 2 each way, from -1 to 1 in x and y: the whole screen
    // for a shader that takes positions as they are. It has no texture coordinates.
    static engine::Mesh* CreateMesh(int width, int height);

    // Shared grids of 30 x 25 and 2 x 2, made on first use. Only null can be set, which ends one.
    static engine::Mesh* PolygonMesh();
    static engine::Mesh* SquareMesh();
    static void set_PolygonMesh(engine::Mesh* mesh);
    static void set_SquareMesh(engine::Mesh* mesh);

    static void describe(engine::Describe<ImageEffectManager>& c);
};

}  // namespace client
