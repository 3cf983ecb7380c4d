// What becomes of a map's meshes once all of its objects are there: they are combined, and the
// memory of what nobody needs to read any more is given back. Only active objects are looked at.
#pragma once

#include <unordered_set>

#include "engine/object/ref.h"

namespace engine {
class Mesh;
class SceneObject;
}  // namespace engine

namespace client {

void make_meshes_unreadable(const engine::SceneObject& below);

// Meshes that serve only for collision keep nothing but their triangles.
void strip_collider_meshes(const engine::SceneObject& below);

// The meshes that combining may leave without a use.
class ReplacedMeshes {
public:
    void note(const engine::SceneObject& below);

    // All but the built-in shapes, and what any filter or collider in the scene still holds.
    void destroy();

private:
    std::unordered_set<engine::Ref<engine::Mesh>> meshes_;
};

}  // namespace client
