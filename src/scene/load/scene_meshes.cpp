/*
 * Gives back mesh memory once a map's objects stand. Drawn meshes are uploaded and lose their
 * readable copy, and those used only by colliders are emptied as well. Around combining,
 * `ReplacedMeshes` first notes the original meshes and later destroys those that no filter or
 * collider holds, so `note` must run before the objects are combined and `destroy` after.
 */
#include "scene/load/scene_meshes.h"

#include <algorithm>

#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/meshes/static_combining.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene.h"

namespace client {
namespace {

using engine::Mesh;
using engine::MeshCollider;
using engine::MeshFilter;

constexpr std::string_view kBuiltInShapes[]{"Cube", "Sphere",  "Plane",
                                            "Quad", "Capsule", "cylinder"};

bool is_built_in(const Mesh& mesh) {
    return std::ranges::find(kBuiltInShapes, mesh.name()) != std::end(kBuiltInShapes);
}

// A holder without a mesh puts null into the set. That does no harm, as callers look up only
// meshes they have found not to be null.
template <typename Holder>
std::unordered_set<const Mesh*> held_by_any() {
    std::unordered_set<const Mesh*> meshes;
    for (const Holder* holder : engine::Scene::components<Holder>(true)) {
        meshes.insert(holder->mesh());
    }
    return meshes;
}

}  // namespace

void make_meshes_unreadable(const engine::SceneObject& below) {
    for (const MeshFilter* filter : below.components_in_children<MeshFilter>()) {
        if (Mesh* const mesh = filter->mesh(); mesh && mesh->readable()) mesh->upload(false);
    }
}

void strip_collider_meshes(const engine::SceneObject& below) {
    // Collected from the whole scene, not just from below the given object: a mesh that is drawn
    // elsewhere must keep its data.
    const auto drawn = held_by_any<MeshFilter>();
    for (const MeshCollider* collider : below.components_in_children<MeshCollider>()) {
        Mesh* const mesh = collider->mesh();
        if (!mesh || !mesh->readable() || is_built_in(*mesh) || drawn.contains(mesh)) continue;
        mesh->upload(false);
        // It is never drawn, so nothing else would empty it. Its colliders have what they need.
        mesh->uploaded();
    }
}

void ReplacedMeshes::note(const engine::SceneObject& below) {
    for (const MeshFilter* filter : below.components_in_children<MeshFilter>()) {
        Mesh* const mesh = filter->mesh();
        // Meshes that combining has made are results, not leftovers. Noting a parent after its
        // children have been combined would otherwise list them too.
        if (mesh && !mesh->name().starts_with(engine::kCombinedMeshName)) meshes_.emplace(mesh);
    }
}

void ReplacedMeshes::destroy() {
    // What is still held is looked up now, after combining, since only then is it known which
    // originals have lost their last user.
    auto spared = held_by_any<MeshFilter>();
    spared.merge(held_by_any<MeshCollider>());
    for (const engine::Ref<Mesh>& mesh : std::exchange(meshes_, {})) {
        if (mesh && !is_built_in(*mesh) && !spared.contains(mesh.get())) destroy_now(mesh.get());
    }
}

}  // namespace client
