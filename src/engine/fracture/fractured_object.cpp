/*
 * Turns the source's mesh into a `Solid`, breaks it by the chosen pattern and makes a scene object
 * with its own mesh for each piece. `fracture` checks everything first, then replaces the earlier
 * chunks; `make_chunk` builds and places one object. The source keeps only `Ref`s to its chunks,
 * so those that have ended meanwhile are skipped.
 */
#include "engine/fracture/fractured_object.h"

#include "engine/fracture/patterns.h"
#include "engine/fracture/surface.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace engine {

void FracturedChunk::dismantle() {
    Component::dismantle();
    destroy(mesh_.get());
}

bool FracturedObject::fracture(bool in_place) {
    const auto* const filter = object().component<MeshFilter>();
    if (chunk_count < 1 || !filter || !filter->mesh()) return false;
    const Surface surface(*filter->mesh());
    const std::optional<Solid> whole = surface.solid();
    if (!whole) return false;

    // Only now, when nothing can be refused any more, do the old chunks go.
    for (FracturedChunk* chunk : chunks()) destroy(&chunk->object());
    chunks_.clear();
    const auto break_up = pattern == Pattern::kCells ? break_into_cells : break_by_planes;
    // The count is at least 1 here, so the conversion can't wrap; 1500 becomes 1000.
    const auto count = std::size_t(std::min(chunk_count, kMostChunks));
    for (const Solid& piece : break_up(*whole, count, std::uint32_t(seed))) {
        const Solid::Mass mass = piece.mass();
        Mesh* const mesh = make<Mesh>();
        // Points are taken relative to the centre of mass, which puts the object's pivot there.
        mesh->assign(surface.mesh_of(piece, mass.center));
        chunks_.push_back(make_chunk(mesh, mass.center, in_place));
        chunks_.back()->volume_ = float(mass.volume);
    }
    if (in_place) object().set_active(false);
    return true;
}

FracturedChunk* FracturedObject::make_chunk(Mesh* mesh, Vector3 center, bool in_place) const {
    // Numbered by the chunks made so far, so each must be added to `chunks_` before the next is
    // made: the first ends in 1.
    SceneObject* const made =
        SceneObject::create(name() + " " + std::to_string(chunks_.size() + 1));
    made->set_layer(object().layer());
    Transform& place = made->transform();
    place.set_local_position(center);
    if (in_place) {
        const Transform& source = transform();
        place.set_parent(source.parent(), false);
        // Carries the centre from mesh space into the parent's space. With position (1, 0, 0), no
        // rotation, scale 2 and centre (0.5, 0, 0), the chunk stands at 1 + 2 * 0.5 = 2 along x.
        place.set_local_position(source.local_position() +
                                 source.local_rotation() * (source.local_scale() * center));
        place.set_local_rotation(source.local_rotation());
        place.set_local_scale(source.local_scale());
    }
    mesh->set_name(made->name());
    made->add_component<MeshFilter>()->set_mesh(mesh);
    auto* const renderer = made->add_component<MeshRenderer>();
    if (const auto* const shown = object().component<MeshRenderer>()) {
        renderer->set_shared_materials(shown->shared_materials());
    }
    auto* const chunk = made->add_component<FracturedChunk>();
    chunk->mesh_ = mesh;
    chunk->center_ = center;
    return chunk;
}

std::vector<FracturedChunk*> FracturedObject::chunks() const {
    std::vector<FracturedChunk*> left;
    for (const Ref<FracturedChunk>& chunk : chunks_) {
        if (chunk) left.push_back(chunk.get());
    }
    return left;
}

void FracturedChunk::describe(Describe<FracturedChunk>& c) {
    c.base<Component>()
        .property<&FracturedChunk::volume>("volume")
        .property<&FracturedChunk::center>("center");
}

void FracturedObject::describe(Describe<FracturedObject>& c) {
    using T = FracturedObject;
    // The patterns go by the names "BSP" and "Voronoi" here, and the seed is listed both as a
    // stored field and as a property.
    c.base<Component>()
        .stored<&T::seed>("seed")
        .enumeration<Pattern>("Pattern", {{"BSP", Pattern::kPlanes}, {"Voronoi", Pattern::kCells}})
        .property<&T::seed>("seed")
        .property<&T::chunks>("chunks");
}

}  // namespace engine
