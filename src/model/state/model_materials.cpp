#include "model/state/model_materials.h"

#include <algorithm>

#include "engine/graphics/meshes/renderer.h"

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

}  // namespace

void ModelMaterials::save_raw(Renderer& renderer) {
    if (renderer_) return;
    renderer_ = &renderer;
    mRawMats = renderer.shared_materials();
}

bool ModelMaterials::copy(Renderer& renderer) {
    save_raw(renderer);
    if (mCurrentMats) return true;
    const Materials shown = renderer.shared_materials();
    if (!begins_with_one(shown)) return false;
    Materials copies;
    for (const auto& material : shown) {
        copies.emplace_back(material ? engine::make<Material>(material.get()) : nullptr);
    }
    install(renderer, std::move(copies));
    return true;
}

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

void ModelMaterials::destroy_current() {
    for (const auto& material : std::exchange(mCurrentMats, std::nullopt).value_or(Materials())) {
        if (!contains(mRawMats, material)) destroy(material.get());
    }
}

ModelMaterials::Materials ModelMaterials::instances_of(Renderer& renderer) {
    const Materials shared = renderer.shared_materials();
    if (shared == mCurrentMats) return shared;
    const Materials own = renderer.materials();
    for (std::size_t i = 0; i < own.size(); ++i) {
        if (own[i] != shared[i]) instanced_.push_back({&renderer, shared[i], own[i]});
    }
    return own;
}

void ModelMaterials::end() {
    destroy_current();
    if (renderer_) renderer_->set_shared_materials(mRawMats);
    // The youngest first: an instance can have been made of an earlier one.
    for (auto it = instanced_.rbegin(); it != instanced_.rend(); ++it) {
        destroy(it->own.get());
        if (!it->renderer) continue;
        Materials shown = it->renderer->shared_materials();
        std::replace(shown.begin(), shown.end(), it->own, it->shared);
        it->renderer->set_shared_materials(std::move(shown));
    }
    *this = {};
}

}  // namespace client
