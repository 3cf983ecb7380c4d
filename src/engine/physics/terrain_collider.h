// `TerrainCollider`: ground that is a grid of heights, hit like a mesh.
//
//     {"class": "TerrainCollider", "heights": {"asset": "hills"}, "size": [200, 30, 200]}
//
// Each pixel of the grey picture is a point of the grid: black at the object's height, white
// `size.y` above. The lower left one is at the object's place; to the right is x, upward z. The
// picture is read when it is given and as the component wakes, and has to be readable then.
#pragma once

#include "engine/physics/collider.h"

namespace engine {

class Texture2D;

class TerrainCollider : public MeshCollider {
public:
    static constexpr int kMostPoints = 1025;  // along a side; of more, only so many are taken

    Texture2D* heights() const;
    Vector3 size() const { return size_; }
    void set_heights(Texture2D* picture);
    void set_size(Vector3 size);

    void awake() override;
    void end() override;

    static void describe(Describe<TerrainCollider>& c);

private:
    void build();

    Ref<Texture2D> heights_;
    Vector3 size_{1};
    Ref<Mesh> own_;
};

}  // namespace engine
