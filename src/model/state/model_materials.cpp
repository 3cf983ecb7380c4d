/*
 * Keeps track of three layers for a renderer: the raw materials it came with, a current set that
 * replaces them, and covers on top. `look` and `set_look` are how the other methods read and
 * change what lies beneath the covers without disturbing what shows. Instances made for single
 * renderers are recorded apart, with the material each came from, so that `end` can undo them.
 */
#include "model/state/model_materials.h"

#include <algorithm>

#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/shading/material_copy.h"

namespace client {
namespace {

using engine::Material;
using engine::Ref;
using engine::Renderer;

bool begins_with_one(const ModelMaterials::Materials& materials) {
    return !materials.empty() && materials.front();
}

bool contains(const ModelMaterials::Materials& materials, const Ref<Material>& material) {
    return std::ranges::find(materials, material) != materials.end();
}

ModelMaterials::Materials copies_of(const ModelMaterials::Materials& materials,
                                    const Renderer& renderer) {
    ModelMaterials::Materials copies;
    for (const auto& material : materials) {
        copies.emplace_back(material ? engine::copy_for(renderer, *material) : nullptr);
    }
    return copies;
}

void destroy_all(const ModelMaterials::Materials& materials) {
    for (const auto& material : materials) destroy(material.get());
}

}  // namespace

// Only the first renderer is remembered. Later calls must not save again, or a replaced set would
// pass for the raw one.
void ModelMaterials::save_raw(Renderer& renderer) {
    if (renderer_) return;
    renderer_ = &renderer;
    mRawMats = renderer.shared_materials();
}

ModelMaterials::Materials ModelMaterials::look(const Renderer& renderer) const {
    return covers_.empty() ? renderer.shared_materials() : covered_;
}

// While there are covers the new look is only noted in `covered_`, and the renderer goes on
// showing the last cover.
void ModelMaterials::set_look(Renderer& renderer, Materials materials) {
    if (covers_.empty()) return renderer.set_shared_materials(std::move(materials));
    renderer.set_shared_materials(covers_.back());
    covered_ = std::move(materials);
}

bool ModelMaterials::copy(Renderer& renderer) {
    save_raw(renderer);
    if (mCurrentMats) return true;
    const Materials shown = look(renderer);
    if (!begins_with_one(shown)) return false;
    mCurrentMats = copies_of(shown, renderer);
    set_look(renderer, *mCurrentMats);
    return true;
}

// What is in both sets is struck from the old one first, or it would be destroyed while still in
// use: with A and B current, installing B and C destroys only A. Covers end too, so the renderer
// is set directly.
void ModelMaterials::install(Renderer& renderer, Materials materials) {
    save_raw(renderer);
    if (mCurrentMats) {
        std::erase_if(*mCurrentMats, [&](const auto& old) { return contains(materials, old); });
    }
    destroy_current();
    renderer.set_shared_materials(materials);
    mCurrentMats = std::move(materials);
}

bool ModelMaterials::restore(Renderer& renderer) {
    if (!renderer_) return true;
    if (!begins_with_one(mRawMats)) return false;
    destroy_current();
    renderer.set_shared_materials(mRawMats);
    return true;
}

// Raw materials are shared with others and are spared, even if they are in the current set. The
// renderer still lists what was destroyed here, so the callers in this class give it another set
// right after.
void ModelMaterials::destroy_current() {
    destroy_covers();
    for (const auto& material : std::exchange(mCurrentMats, std::nullopt).value_or(Materials())) {
        if (!contains(mRawMats, material)) destroy(material.get());
    }
}

// The copies are of the look beneath, so a second cover doesn't copy the first.
ModelMaterials::Materials ModelMaterials::cover(Renderer& renderer) {
    save_raw(renderer);
    Materials own = look(renderer);
    if (!begins_with_one(own)) return {};
    covers_.push_back(copies_of(own, renderer));
    set_look(renderer, std::move(own));
    return covers_.back();
}

// A cover that has already ended, for instance through `install`, isn't found, and nothing
// happens. Otherwise `set_look` shows the next cover and keeps the look beneath it, or shows that
// look if this was the last.
void ModelMaterials::uncover(const Materials& cover) {
    const auto found = std::ranges::find(covers_, cover);
    if (found == covers_.end()) return;
    destroy_all(*found);
    covers_.erase(found);
    if (renderer_) set_look(*renderer_, std::exchange(covered_, {}));
}

void ModelMaterials::destroy_covers() {
    for (const Materials& cover : std::exchange(covers_, {})) destroy_all(cover);
    covered_.clear();
}

// The current set and recorded instances already belong to this model, so they are returned as
// they are. This keeps repeated calls from making instances of instances.
ModelMaterials::Materials ModelMaterials::instances_of(Renderer& renderer) {
    const Materials shared = look(renderer);
    const auto is_own = [this](const auto& material) {
        return !material || std::ranges::count(instanced_, material, &Instanced::own) > 0;
    };
    if (shared == mCurrentMats || std::ranges::all_of(shared, is_own)) return shared;
    renderer.set_shared_materials(shared);  // not those of a cover
    const Materials own = renderer.materials();
    for (std::size_t i = 0; i < own.size(); ++i) {
        if (own[i] != shared[i]) instanced_.push_back({&renderer, shared[i], own[i]});
    }
    set_look(renderer, own);
    return own;
}

void ModelMaterials::end() {
    destroy_current();
    // Before the loop, since the raw set may itself hold an instance that was made before it was
    // saved; the loop then swaps that as well.
    if (renderer_) renderer_->set_shared_materials(mRawMats);
    // The youngest first: an instance can have been made of an earlier one.
    for (auto it = instanced_.rbegin(); it != instanced_.rend(); ++it) {
        destroy(it->own.get());
        if (!it->renderer) continue;
        Materials shown = it->renderer->shared_materials();
        // If S was replaced by A and A by B, this turns B into A, and the next round A into S.
        std::replace(shown.begin(), shown.end(), it->own, it->shared);
        it->renderer->set_shared_materials(std::move(shown));
    }
    *this = {};
}

}  // namespace client
