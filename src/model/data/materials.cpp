// How one model comes to look different from the others of its template.

#include <algorithm>

#include "core/log/vlog.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/graphics/shading/convert_property.h"
#include "engine/object/describe.h"
#include "model/anim/gpu_skinning_player.h"
#include "model/model_data.h"
#include "model/spawn/object_spawn.h"
#include "resources/shaders/shader_manager.h"

namespace client {
namespace {

using engine::Material;
using engine::Property;
using engine::Renderer;

// Works on the material in place. show_alpha runs it each time it shows an alpha, so
// GetTransparentVersion is also handed shaders it returned earlier.
void make_transparent(Material& material) {
    material.set_shader(ShaderManager::Instance().GetTransparentVersion(material.shader()));
}

// A ShaderValue is stored either as a texture or as rows, and the block takes each through its own
// overload, so the kind must be asked before the value can be copied.
void put(engine::PropertyBlock& block, Property property, const engine::ShaderValue& value) {
    value.is_texture() ? block.put(property, value.texture()) : block.put(property, value.rows());
}

engine::PropertyBlock without(const engine::PropertyBlock& block, Property unwanted) {
    engine::PropertyBlock rest;
    for (const auto& [property, value] : block.entries()) {
        // find() points into the block's own storage, so comparing addresses picks out the one
        // unwanted entry. This needs the loop to bind by reference, since a copied entry would
        // never match.
        if (&value != block.find(unwanted)) put(rest, property, value);
    }
    return rest;
}

}  // namespace

void ModelData::log_missing_raw_material(std::string_view what, Renderer& renderer) const {
    const Material* const shown = renderer.shared_material();
    VLog::LogError("Model {0} raw material is null. {1}, current material = {2}", what,
                   GetVisualInfo(), shown ? shown->name() : "");
}

// The player of a baked figure, which puts a material of its own choice back onto its renderer.
GPUSkinningPlayer* ModelData::player_behind(const Renderer* renderer) {
    // Gives null unless the player draws through this very renderer. Callers then fall back to
    // materials_.copies.
    GPUSkinningPlayer* const player = gpu_player();
    return player && renderer && player->renderer() == renderer ? player : nullptr;
}

// own_material() is called here for its effect alone, while instances_of uses what it returns. A
// model without a single renderer is skipped silently, but a failed copy is logged.
void ModelData::TrySaveRawMats() {
    Renderer* const renderer = GetSingleRender();
    if (GPUSkinningPlayer* const player = player_behind(renderer)) {
        player->own_material();
    } else if (renderer && !materials_.copies.copy(*renderer)) {
        log_missing_raw_material("TrySaveRawMats failed,", *renderer);
    }
}

// Takes off what was laid over the model: first the property block, then the remembered values and
// alpha, and last the materials. If an alpha of 0.5 stayed behind, restore_own_look would turn the
// model transparent again.
void ModelData::SetNormalEffect() {
    if (!IsInstanceObjValid()) return;
    Renderer* const renderer = GetSingleRender();
    if (GPUSkinningPlayer* player = gpu_player()) {
        player->drop_own_materials();
        player->ResetMaterialPropertBlock();
    } else if (renderer) {
        materials_.mMatPropertyBlock.clear();
        renderer->set_property_block(nullptr);
    }
    materials_.own_values.clear();
    // fades can stay as it is, because it is read only together with a set alpha, and
    // ChangeMaterialAlpha writes both.
    materials_.alpha.reset();
    if (renderer && !materials_.copies.restore(*renderer)) {
        log_missing_raw_material("SetNormalEffect failed.", *renderer);
    }
    if (!skin()) materials_.copies.end();
}

// materials_.alpha stays set, so a later restore_own_look still brings the transparency back.
void ModelData::ResetGPUSkinModelMaterial() {
    if (GPUSkinningPlayer* const player = gpu_player()) player->ResetExtendMat();
}

void ModelData::SetCurrentMaterials(Materials mats) {
    if (Renderer* renderer = GetSingleRender())
        materials_.copies.install(*renderer, std::move(mats));
}

// Asks the sources in order: the player behind the renderer, then copies already made, then the
// renderer itself. Unlike GetCopyMaterials, it does not run TrySaveRawMats first.
ModelData::Materials ModelData::GetCurrentMaterials() {
    Renderer* const renderer = GetSingleRender();
    if (const auto* player = player_behind(renderer)) return {player->GetCurrentMaterial()};
    if (materials_.copies.current()) return *materials_.copies.current();
    return renderer ? materials_.copies.look(*renderer) : Materials();
}

ModelData::Materials ModelData::GetCopyMaterials() {
    // Must come before the reading, so that the list holds the model's own copies wherever copying
    // worked.
    TrySaveRawMats();
    return GetCurrentMaterials();
}

std::string ModelData::GetCurrentShaderName() {
    // A baked figure with a copy would be drawn by itself from now on.
    const bool shares = player_behind(GetSingleRender());
    const Materials materials = shares ? GetCurrentMaterials() : GetCopyMaterials();
    // An empty list, a null material and a null shader each end in an empty name.
    const bool known = !materials.empty() && materials.front() && materials.front()->shader();
    return known ? materials.front()->shader()->name() : "";
}

// Cuts the mark off the names of the instances: "Body (Instance)" has 15 characters, the mark 11,
// so "Body" is left. One call removes one mark. Without a single renderer the answer is nullopt,
// which is not the same as an empty list.
std::optional<ModelData::Materials> ModelData::GetMaterials() {
    if (!GetSingleRender()) return std::nullopt;
    constexpr std::string_view kMark = " (Instance)";
    const Materials materials = instances_of(*GetSingleRender());
    for (const auto& material : materials) {
        if (!material || !material->name().ends_with(kMark)) continue;
        material->set_name(material->name().substr(0, material->name().size() - kMark.size()));
    }
    return materials;
}

std::optional<ModelData::Materials> ModelData::GetAllElementMat() {
    return skin() ? std::optional(GetCopyMaterials()) : std::nullopt;
}

// The first material whose name contains keyName wins, so an empty keyName picks the first one
// that is not null. A model without a skin gives null.
Material* ModelData::GetPartElementMat(std::string_view keyName) {
    // value_or returns the list by value, and the loop keeps that list alive. Dereferencing the
    // temporary optional instead could leave the loop walking a destroyed list.
    for (const auto& material : GetAllElementMat().value_or(Materials())) {
        if (material && material->name().find(keyName) != std::string::npos) return material.get();
    }
    return nullptr;
}

// Looks at the shared materials, so asking does not go through the copying that GetCopyMaterials
// does. One match on one renderer is enough.
bool ModelData::MaterialHasProperty(Property property) {
    for (const auto& renderer : GetMeshRenders()) {
        for (const auto& material : renderer->shared_materials()) {
            if (material && material->has_property(property)) return true;
        }
    }
    return false;
}

// The block comes by reference. An edit must be followed by SetRenderPropertyBlock, as in
// change_value and withdraw_value, to be handed on to the player or renderer.
engine::PropertyBlock& ModelData::GetRenderPropertyBlock() {
    GPUSkinningPlayer* const player = gpu_player();
    return player ? player->GetPropertyBlock() : materials_.mMatPropertyBlock;
}

void ModelData::SetRenderPropertyBlock() {
    if (GPUSkinningPlayer* player = gpu_player()) {
        player->SetMaterialPropertBlock();
    } else if (Renderer* renderer = GetSingleRender()) {
        renderer->set_property_block(&materials_.mMatPropertyBlock);
    }
}

// An empty list means nothing was covered, and uncover_materials returns at once when it gets one
// back.
ModelData::Materials ModelData::cover_materials() {
    if (GPUSkinningPlayer* const player = gpu_player()) return {player->cover()};
    return GetSingleRender() ? materials_.copies.cover(*GetSingleRender()) : Materials();
}

void ModelData::uncover_materials(const Materials& cover) {
    if (cover.empty()) return;
    GPUSkinningPlayer* const player = gpu_player();
    player ? player->uncover() : materials_.copies.uncover(cover);
}

// Ends a value laid over the script's own. If a script set 0.3 and the block now holds 0.8, then
// 0.3 is put back. If no script set one, the entry leaves the block and the material's value
// counts again.
void ModelData::withdraw_value(Property property) {
    engine::PropertyBlock& block = GetRenderPropertyBlock();
    if (!block.find(property)) return;
    if (const engine::ShaderValue* own = own_values().find(property)) {
        put(block, property, *own);
    } else {
        // block is a reference, so this replaces the contents of the player's or the model's block
        // itself.
        block = without(block, property);
    }
    SetRenderPropertyBlock();
}

ModelData::Materials ModelData::instances_of(Renderer& renderer) {
    if (GPUSkinningPlayer* player = player_behind(&renderer)) return {&player->own_material()};
    return materials_.copies.instances_of(renderer);
}

// A skinned model's copies, else the instances of every renderer.
template <typename Change>
void ModelData::change_materials(Change change) {
    // GetMeshRenders gives a skinned model nothing but its skin, so GetCopyMaterials, which takes
    // no renderer, runs once for it. Other models go renderer by renderer.
    for (const auto& renderer : GetMeshRenders()) {
        if (!skin()) materials_.mCanCacheInstance = false;
        for (const auto& material : skin() ? GetCopyMaterials() : instances_of(*renderer)) {
            // Where no copies could be made, these are everybody's.
            if (material && (!skin() || materials_.copies.current())) change(*material);
        }
    }
}

// With a single renderer the value travels in the property block and is remembered in own_values,
// where withdraw_value can find it. Otherwise it is written straight into the materials and not
// remembered.
template <typename Value>
void ModelData::change_value(Property property, Value value) {
    if (!GetSingleRender()) {
        return change_materials([&](Material& material) { material.set(property, value); });
    }
    if (!skin()) materials_.mCanCacheInstance = false;
    materials_.own_values.set(property, value);
    GetRenderPropertyBlock().set(property, value);
    SetRenderPropertyBlock();
}

void ModelData::ChangeMaterialFloat(Property property, float value) {
    change_value(property, value);
}

// A dye leaves a figure in stealth. Any other colour is a step of a script's own fade.
void ModelData::ChangeMaterialColor(Property property, Color value) {
    // With alpha at 0.5 and no fade, a dye of alpha 1 is held down to 0.5. A colour of alpha 0.3
    // is below 1 and differs from 0.5, so it starts a fade and alpha becomes 0.3. From then on
    // each colour sets alpha, even back to 1, until ChangeMaterialAlpha decides anew.
    if (property == ShaderManager::ColorId && materials_.alpha) {
        float& alpha = *materials_.alpha;
        materials_.fades |= value.a < 1 && value.a != alpha;
        if (materials_.fades) {
            alpha = value.a;
        } else {
            value.a = std::min(value.a, alpha);
        }
    }
    change_value(property, value);
}

void ModelData::ChangeMaterialVector(Property property, engine::Vector4 value) {
    change_value(property, value);
}

void ModelData::ChangeMaterialTexture(Property property, engine::Texture* value) {
    change_value(property, value);
}

// Shaders, texture scales and offsets, and keywords are set on the materials themselves. They do
// not enter own_values, so restore_own_look does not bring them back.
void ModelData::ChangeMaterialShader(engine::Shader* shader) {
    change_materials([shader](Material& material) { material.set_shader(shader); });
}

void ModelData::ChangeMaterialTextureArg(Property property, engine::Vector2 scale,
                                         engine::Vector2 offset) {
    change_materials([&](Material& material) {
        material.set_texture_scale(scale, property);
        material.set_texture_offset(offset, property);
    });
}

void ModelData::EnableMaterialKeyword(std::string_view keyword, bool isEnable) {
    change_materials([&](Material& material) { material.set_keyword(keyword, isEnable); });
}

// What scripts have made of it stays with its new parts.
void ModelData::restore_own_look() {
    // Hands over the block as it stands and does not refill it from own_values.
    if (!own_values().empty()) SetRenderPropertyBlock();
    // A plain alpha of 1 is forgotten, since show_alpha would give even an opaque model the
    // transparent shader. An unset alpha compares as less than 1 and passes by.
    if (materials_.alpha >= 1 && !materials_.fades) materials_.alpha.reset();
    if (materials_.alpha && IsInstanceObjValid()) show_alpha(*materials_.alpha);
}

void ModelData::ChangeMaterialAlpha(float value) {
    if (!IsInstanceObjValid()) return;
    materials_.alpha = value;
    // At 0 or below the model counts as fading already, so the next colour with alpha 1 shows it
    // fully and is not held down to 0.
    materials_.fades = value <= 0;
    show_alpha(value);
}

// Expects materials_.alpha to hold value already, as both callers ensure. ChangeMaterialColor then
// finds the two equal and does not take this call for a step of a fade.
void ModelData::show_alpha(float value) {
    // A dye goes before the colours of the materials.
    const bool dyed = own_values().find(ShaderManager::ColorId);
    Color dye = dyed ? own_values().get<Color>(ShaderManager::ColorId) : Color(1, 1, 1, 1);
    dye.a = value;
    if (GPUSkinningPlayer* player = skin() ? nullptr : gpu_player()) {
        // The material is built from the player's current one only while no replacement is in use,
        // so repeated calls do not stack copies. materials_ holds on to it.
        if (!player->isUseExtend()) {
            materials_.see_through = engine::make<Material>(player->GetCurrentMaterial());
            player->ReplaceExtendMat(materials_.see_through.get());
        }
        // It may have got another shader since. One that dissolves keeps its own.
        if (materials_.see_through) make_transparent(*materials_.see_through);
        // This also stores the colour in own_values. An undyed figure at 0.5 is remembered as
        // white with alpha 0.5, and the next call finds it dyed.
        return ChangeMaterialColor(ShaderManager::ColorId, dye);
    }
    change_materials([value](Material& material) {
        make_transparent(material);
        // A material without this property still keeps the transparent shader it was just given.
        if (!material.has_property(ShaderManager::ColorId)) return;
        Color color = material.get<Color>(ShaderManager::ColorId);
        color.a = value;
        material.set(ShaderManager::ColorId, color);
    });
    // The block's colour goes over the materials' colour, so a dyed model needs the new alpha
    // there too.
    if (dyed) ChangeMaterialColor(ShaderManager::ColorId, dye);
}

void ModelData::ChangeMaterial(const std::string& materialAsset) {
    if (!skin()) return;
    // The materials are saved before the spawner changes them, so that SetNormalEffect has
    // something to restore.
    TrySaveRawMats();
    spawner()->ChangeMaterial(materialAsset);
}

void ModelData::describe_materials(engine::Describe<ModelData>& c) {
    using Self = ModelData;
    // The strings are the names given to the description, so renaming a method in C++ need not
    // change them. Parameter names are listed in the order of the arguments.
    c.function<&Self::ChangeMaterialFloat>("ChangeMaterialFloat", "property, value")
        .function<&Self::ChangeMaterialColor>("ChangeMaterialColor", "property, value")
        .function<&Self::ChangeMaterialVector>("ChangeMaterialVector", "property, value")
        .function<&Self::ChangeMaterialTexture>("ChangeMaterialTexture", "property, value")
        .function<&Self::ChangeMaterialShader>("ChangeMaterialShader", "shader")
        .function<&Self::ChangeMaterialAlpha>("ChangeMaterialAlpha", "value")
        .function<&Self::ChangeMaterialTextureArg>("ChangeMaterialTextureArg",
                                                   "property, scale, offset")
        .function<&Self::EnableMaterialKeyword>("EnableMaterialKeyword", "keyword, isEnable")
        .function<&Self::ChangeMaterial>("ChangeMaterial", "materialAsset")
        .function<&Self::SetNormalEffect>("SetNormalEffect")
        .function<&Self::ResetGPUSkinModelMaterial>("ResetGPUSkinModelMaterial")
        .function<&Self::MaterialHasProperty>("MaterialHasProperty", "property")
        .function<&Self::GetCopyMaterials>("GetCopyMaterials")
        .function<&Self::GetCurrentShaderName>("GetCurrentShaderName")
        .function<&Self::GetMaterials>("GetMaterials")
        .function<&Self::GetAllElementMat>("GetAllElementMat")
        .function<&Self::GetPartElementMat>("GetPartElementMat", "keyName");
}

}  // namespace client
