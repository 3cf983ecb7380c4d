/*
 * Keeps the list of renderers that take part in drawing, and works out the mesh, place, world box
 * and materials of each. Enabling, disabling and hiding go through `take_part`, which alone
 * changes the list. `find_bounds` joins the virtual `extent` and `place`, so a subclass steers its
 * box by overriding these. `MeshRenderer` asks the `MeshFilter` on its object for both; if that
 * holds a piece of a combined mesh, the vertices already stand in the world, and only movement
 * since then counts.
 */
#include "engine/graphics/meshes/renderer.h"

#include <algorithm>

#include "engine/box.h"
#include "engine/graphics/shading/convert_property.h"
#include "engine/graphics/shading/material_copy.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

std::vector<Renderer*> shown;

}  // namespace

const std::vector<Renderer*>& Renderer::all() { return shown; }

void Renderer::enable() { take_part(!hidden_); }
void Renderer::disable() { take_part(false); }

void Renderer::set_hidden(bool hidden) {
    hidden_ = hidden;
    take_part(active() && !hidden);
}

// `place_in_all_` is the slot in `shown` plus one, and 0 means absent. So a repeated call changes
// nothing, and removal needs no search.
void Renderer::take_part(bool on) {
    if (on == (place_in_all_ != 0)) return;
    if (on) {
        shown.push_back(this);
        place_in_all_ = shown.size();
    } else {
        const std::size_t place = std::exchange(place_in_all_, 0);
        // The last one fills the gap, which is why the list has no order: taking A out of A, B, C
        // leaves C, B, and C's number goes from 3 to 1.
        Renderer* const last = shown.back();
        shown.pop_back();
        if (last == this) return;
        shown[place - 1] = last;
        last->place_in_all_ = place;
    }
}

const Matrix4x4& Renderer::place() const { return transform().local_to_world(); }

std::optional<Bounds> Renderer::extent() const {
    const Mesh* const drawn = mesh();
    return drawn ? std::optional(drawn->bounds()) : std::nullopt;
}

const Bounds* Renderer::find_bounds() const {
    const std::optional<Bounds> inner = extent();
    const Matrix4x4& at = place();
    const std::uint32_t changes = transform().changes();
    // The address is compared too, because `place` can switch to another matrix while the
    // transform rests, as when a filter is given a piece.
    if (changes != place_changes_ || &at != place_ || inner.value_or(Bounds()) != extent_) {
        extent_ = inner.value_or(Bounds());
        place_ = &at;
        place_changes_ = changes;
        bounds_ = transformed(extent_, at);
    }
    return inner ? &bounds_ : nullptr;
}

const Bounds& Renderer::bounds() const {
    find_bounds();
    return bounds_;
}

Material* Renderer::shared_material(int index) const {
    // A negative index turns into a huge unsigned number, so it gives null just like one past the
    // end.
    return std::size_t(index) < materials_.size() ? materials_[std::size_t(index)].get() : nullptr;
}

void Renderer::set_shared_materials(std::vector<Ref<Material>> materials) {
    materials_ = std::move(materials);
    // Runs after the new list is in, and lets go of copies that it lacks. If such a copy is set
    // again later, it counts as shared and `material` copies it anew.
    std::erase_if(own_, [this](const Ref<Material>& own) {
        return std::ranges::find(materials_, own) == materials_.end();
    });
}

Material* Renderer::material(int index) {
    Material* shared = shared_material(index);
    // A material already in `own_` is returned as it is, so repeated calls give the same copy. Two
    // slots with one shared material still get a copy each, as only the slot asked for is
    // replaced.
    if (!shared || std::ranges::find(own_, Ref<Material>(shared)) != own_.end()) return shared;
    Material* own = copy_for(*this, *shared);
    own->set_name(shared->name() + " (Instance)");
    own_.push_back(own);
    materials_[std::size_t(index)] = own;
    return own;
}

std::vector<Ref<Material>> Renderer::materials() {
    for (std::size_t i = 0; i < materials_.size(); ++i) material(int(i));
    return materials_;
}

void Renderer::set_property_block(const PropertyBlock* block) {
    if (!block || block->empty()) {
        block_.reset();
    } else if (block_) {
        *block_ = *block;
    } else {
        block_ = std::make_unique<PropertyBlock>(*block);
    }
}

// Reading "material" or "materials" makes copies, while reading "sharedMaterial" or
// "sharedMaterials" doesn't. Setting "material" replaces the whole list by that one.
void Renderer::describe(Describe<Renderer>& c) {
    c.base<Component>()
        .stored<&Renderer::materials_>("materials")
        .stored<&Renderer::sorting_order_>("sortingOrder")
        .stored<&Renderer::shadow_mode_>("shadowMode")
        .stored<&Renderer::receives_shadows_>("receivesShadows")
        .property<&Renderer::shadow_mode, &Renderer::set_shadow_mode>("shadowMode")
        .property<&Renderer::receives_shadows, &Renderer::set_receives_shadows>("receivesShadows")
        .property<&Renderer::sorting_order, &Renderer::set_sorting_order>("sortingOrder")
        .property<&Renderer::visible>("visible")
        .property<[](const Renderer& r) { return r.shared_material(); },
                  &Renderer::set_shared_material>("sharedMaterial")
        .property<&Renderer::shared_materials, &Renderer::set_shared_materials>("sharedMaterials")
        .property<[](Renderer& r) { return r.material(); }, &Renderer::set_shared_material>(
            "material")
        .property<&Renderer::materials, &Renderer::set_shared_materials>("materials")
        .property<[](const Renderer& r) { return r.bounds(); }>("bounds")
        .function<[](Renderer& r, PropertyBlock* block) { r.set_property_block(block); }>(
            "SetPropertyBlock", "block")
        .function<[](const Renderer& r, PropertyBlock& into) {
            into = r.property_block() ? *r.property_block() : PropertyBlock();
        }>("GetPropertyBlock", "into");
}

void MeshFilter::set_mesh(Mesh* mesh) {
    // The piece's part numbers and box describe the old mesh, so they go with it; setting the same
    // mesh again keeps them.
    if (mesh != mesh_.get()) piece_.clear();
    mesh_ = mesh;
}

void MeshFilter::set_piece(Mesh* combined, Piece piece) {
    mesh_ = combined;
    piece_ = {std::move(piece)};
}

void MeshFilter::Piece::describe(Describe<Piece>& c) {
    c.stored<&Piece::parts>("parts").stored<&Piece::box>("box").stored<&Piece::place>("place");
}

void MeshFilter::describe(Describe<MeshFilter>& c) {
    c.base<Component>()
        .stored<&MeshFilter::mesh_>("mesh")
        .stored<&MeshFilter::piece_>("piece")
        .property<&MeshFilter::mesh, &MeshFilter::set_mesh>("mesh");
}

const MeshFilter* MeshRenderer::filter() const {
    if (filter_) return filter_.get();
    MeshFilter* const found = object().component<MeshFilter>();
    if (active()) filter_ = found;  // in content that only sleeps it would count as a use
    return found;
}

Mesh* MeshRenderer::mesh() const {
    const MeshFilter* const from = filter();
    return from ? from->mesh() : nullptr;
}

const MeshFilter::Piece* MeshRenderer::piece() const {
    const MeshFilter* const from = filter();
    return from ? from->piece() : nullptr;
}

std::span<const int> MeshRenderer::own_parts() const {
    const MeshFilter::Piece* const own = piece();
    return own ? own->parts : std::span<const int>();
}

const Matrix4x4& MeshRenderer::place() const {
    static const Matrix4x4 unmoved(1);  // one for all: neighbours are told by it
    const Matrix4x4& now = transform().local_to_world();
    const MeshFilter::Piece* const own = piece();
    if (!own) return now;
    if (own->place == now) return unmoved;
    // Made only once a combined object has moved; later calls overwrite the same matrix, so a
    // reference from an earlier call changes with it.
    if (!moved_) moved_ = std::make_unique<Matrix4x4>();
    // Takes the vertices back from where they were combined, then to where the object is now:
    // combined at x = 2 and now at x = 5, they move by 3.
    return *moved_ = now * glm::inverse(own->place);
}

std::optional<Bounds> MeshRenderer::extent() const {
    const MeshFilter* const from = filter();
    if (!from || !from->mesh()) return std::nullopt;
    // The combined mesh's own bounds would take in its other pieces as well.
    return from->piece() ? from->piece()->box : from->mesh()->bounds();
}

void MeshRenderer::describe(Describe<MeshRenderer>& c) { c.base<Renderer>(); }

}  // namespace engine
