/*
 * Lets models cast shadows on themselves: an orthographic camera at the light draws the casters'
 * depth into a texture, which the listed materials read together with the matrix that leads into
 * it. Most setters store a value and request a refresh; `update` then places the light around
 * `mainRoleTrans`, and `UpdateMatrix` passes the result to the materials. Camera and texture are
 * made when first needed, and `Disable` gives the texture back. Casters and materials are separate
 * lists, so a model has to be entered in both.
 */
#include "model/avatar/projection_self_shadow_map.h"

#include <algorithm>

#include "engine/box.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "engine/scene/scene_object.h"
#include "render/effect_shader.h"
#include "render/light_camera.h"

namespace client {
namespace {

using engine::Material;
using engine::SceneObject;
using engine::Vector3;

const engine::Property UIModelDepthTexID{"_UIModelDepthTex"};
const engine::Property UIModelLightTransID{"_UIModelLightTrans"};
const engine::Property UIModelShadowLightDirID{"UIModelShadowLightDir"};
const engine::Property ShadowColorID{"_ShadowColor"};

// `kLeastSize` has two uses: it is the smallest size the camera is given, and a set size has to
// exceed it for the fixed framing to be used.
constexpr float kLeastSize = 0.01f, kNear = 0.3f, kFar = 10;
constexpr float kRoomBeforeCasters = 0.6f;

// The two keywords are always switched as a pair, so that exactly one of them is on.
void switch_shadow(Material& material, bool on) {
    material.set_keyword("V_UI_SHADOW_ON", on);
    material.set_keyword("V_UI_SHADOW_OFF", !on);
}

}  // namespace

ProjectionSelfShadowMap::ProjectionSelfShadowMap() = default;
ProjectionSelfShadowMap::~ProjectionSelfShadowMap() = default;

// The object is kept across scenes, so whoever asks for it has to destroy it or hang it under
// something that ends.
ProjectionSelfShadowMap* ProjectionSelfShadowMap::NewSelfShadowMapObj() {
    SceneObject* const object = SceneObject::create("ProjectionSelfShadowMap");
    auto* const made = object->add_component<ProjectionSelfShadowMap>();
    made->camera();
    object->keep_across_scenes();
    return made;
}

engine::Transform& ProjectionSelfShadowMap::light_frame() {
    if (!m_cacheTramsform) m_cacheTramsform = &transform();
    return *m_cacheTramsform;
}

// Made on first use and returned from then on. It is a child of the light's frame, so turning the
// frame turns the camera, and its local position is free for fitting the casters.
engine::Camera& ProjectionSelfShadowMap::camera() {
    if (m_shadowMapCamera) return *m_shadowMapCamera;
    SceneObject* const child = SceneObject::create("shadowMapCamera");
    child->transform().set_parent(&light_frame(), false);
    engine::Camera& made = *child->add_component<engine::Camera>();
    set_up_light_camera(made, -8, std::max(kLeastSize, m_orthographicSize));
    made.set_far_plane(kFar);
    made.set_replacement(find_effect_shader("Hidden/V/DepthCapture"));
    made.set_target(renderTexture.get());
    made.set_enabled(bool(renderTexture));  // without a map it would draw over the screen
    m_shadowMapCamera = &made;
    return made;
}

// The texture has to exist before the camera is switched on. The materials are written at once,
// without waiting for `update`; the forced refresh then repeats this after the light has been
// placed.
void ProjectionSelfShadowMap::Enable() {
    set_enabled(true);
    if (!renderTexture) ChangeShadowMapQuality(m_mapLevel);
    camera().set_enabled(true);
    UpdateMatrix(true);
    SetForceUpdate();
}

// Uses the stored camera and not `camera()`, which would create one just to switch it off. The
// chosen size stays in `m_mapLevel`, so `Enable` makes a map of the same size again.
void ProjectionSelfShadowMap::Disable() {
    release_target(renderTexture, m_shadowMapCamera.get());
    set_enabled(false);
    if (m_shadowMapCamera) m_shadowMapCamera->set_enabled(false);
}

void ProjectionSelfShadowMap::set_mapLevel(int size) {
    m_mapLevel = size;
    ChangeShadowMapQuality(size);
}

// The map is square, so comparing the width is enough. A new texture needs the forced refresh,
// because the materials hold the previous one until a full pass.
void ProjectionSelfShadowMap::ChangeShadowMapQuality(int size) {
    if (renderTexture && renderTexture->width() == size) return;
    replace_target(renderTexture, &camera(), "UIShadowMap",
                   {size, size, 16, engine::PixelFormat::kArgb32}, engine::FilterMode::kBilinear);
    // A camera made without a texture was left off; now that it has one, it follows the
    // component's own state.
    camera().set_enabled(enabled());
    SetForceUpdate();
}

void ProjectionSelfShadowMap::SetForward(Vector3 direction) {
    sceneLightDirection = engine::direction_of(direction);
    light_frame().set_forward(sceneLightDirection);
    SetForceUpdate();
}

// The size also picks the framing: 2 gives a fixed view of that size, while 0 (or anything up to
// 0.01) makes `update` fit the view to the casters. The camera is never given less than 0.01.
void ProjectionSelfShadowMap::SetCameraOrthographicSize(float size) {
    m_orthographicSize = size;
    camera().set_orthographic_size(std::max(kLeastSize, size));
    SetForceUpdate();
}

void ProjectionSelfShadowMap::SetCameraCullingMask(int mask) {
    camera().set_layers(std::uint32_t(mask));
}

void ProjectionSelfShadowMap::SetShadowColor(engine::Color color) {
    m_shadowColor = color;
    SetForceUpdate();
}

// Null and objects already listed are left out, so adding a caster twice is harmless.
void ProjectionSelfShadowMap::AddSceneObject(SceneObject* object) {
    const engine::Ref<SceneObject> caster = object;
    if (caster && !std::ranges::count(objList, caster)) objList.push_back(caster);
    SetForceUpdate();
}

void ProjectionSelfShadowMap::RemoveSceneObject(SceneObject* object) {
    std::erase(objList, engine::Ref<SceneObject>(object));
    SetForceUpdate();
}

void ProjectionSelfShadowMap::AddMaterials(const Materials& materials) {
    matsList.insert(matsList.end(), materials.begin(), materials.end());
    SetForceUpdate();
}

void ProjectionSelfShadowMap::RemoveMaterials(const Materials& materials) {
    for (const auto& material : materials) RemoveMaterial(material.get());
}

void ProjectionSelfShadowMap::RemoveMaterial(Material* material) {
    const auto found = std::ranges::find(matsList, engine::Ref<Material>(material));
    // The null check matters even after a match: an entry whose material has ended could equal a
    // null argument.
    if (!material || found == matsList.end()) return;
    // Switched off before it leaves the list, because `UpdateMatrix` no longer reaches it
    // afterwards.
    switch_shadow(*material, false);
    matsList.erase(found);
}

void ProjectionSelfShadowMap::Clear() {
    objList.clear();
    matsList.clear();
}

// Works only when something changed. A single move updates the map in that frame and, through
// `m_updateTwoFrame`, in the next: the flag turns true, lets the second pass through, turns false,
// and then it rests. Without `mainRoleTrans` nothing happens and a requested refresh stays
// pending.
void ProjectionSelfShadowMap::update() {
    if (!mainRoleTrans) return;
    const bool moved = followed_ != mainRoleTrans || followed_changes_ != mainRoleTrans->changes();
    if (!m_forceUpdate && !m_updateTwoFrame && !moved) return;
    followed_ = mainRoleTrans;
    followed_changes_ = mainRoleTrans->changes();
    m_updateTwoFrame = !m_updateTwoFrame;

    m_orthographicSize > kLeastSize ? frame_fixed() : fit_to_casters();
    // A forced pass rewrites everything and uses up the request; a pass caused by movement alone
    // writes just the matrix and the light's direction.
    UpdateMatrix(std::exchange(m_forceUpdate, false));
}

// Steps back from the model against the light: with the direction (0, -1, 0), a height of 3 and no
// offset, the light stands 3 above it. The camera's local position and planes are set again
// because `fit_to_casters` may have changed them.
void ProjectionSelfShadowMap::frame_fixed() {
    light_frame().set_position(mainRoleTrans->position() + offset -
                               sceneLightDirection * shadowHeight);
    engine::Camera& light = camera();
    light.transform().set_local_position(Vector3(0));
    light.set_near_plane(kNear);
    light.set_orthographic_size(m_orthographicSize);
    light.set_far_plane(kFar);
}

void ProjectionSelfShadowMap::fit_to_casters() {
    engine::Transform& frame = light_frame();
    // The frame moves first, since the boxes below are measured in its space.
    frame.set_position(mainRoleTrans->position());

    // Whole boxes: seen from the light, any of their corners may be the outermost.
    engine::Extent casters;
    for (const auto& caster : objList) {
        // One skinned renderer per caster counts towards the box. Casters that have ended or have
        // none are passed over.
        const auto* const skin =
            caster ? caster->component_in_children<engine::SkinnedMeshRenderer>() : nullptr;
        if (skin) casters.add(engine::transformed(skin->bounds(), frame.world_to_local()));
    }
    // With no boxes at all, a cube reaching 1 to each side of the model stands in.
    const auto [middle, half] =
        casters.empty() ? engine::Bounds{Vector3(0), Vector3(1)} : casters.bounds();

    engine::Camera& light = camera();
    // The size is half the height of the view, and the map is square, so the larger half covers
    // both directions. For a box centred on 0 with halves (0.5, 1, 0.4) the size is 1 and the
    // camera stands at z = -0.4 - 0.6 = -1, which leaves 0.6 before the nearest side, more than
    // the near plane's 0.3.
    light.set_orthographic_size(std::max({kLeastSize, half.x, half.y}));
    light.transform().set_local_position(
        {middle.x, middle.y, middle.z - half.z - kRoomBeforeCasters});
    light.set_near_plane(kNear);
    // The far side of that box is 0.8 + 0.6 = 1.4 away; a `shadowHeight` of 3 makes it 4.4, so the
    // minimum of 10 applies.
    light.set_far_plane(std::max(kFar, 2 * half.z + kRoomBeforeCasters + shadowHeight));
}

// Call it after the camera has been placed, as the matrix is taken from its present pose and size.
// Materials that have ended are skipped but stay listed.
void ProjectionSelfShadowMap::UpdateMatrix(bool fullRefresh) {
    const engine::Matrix4x4 to_map = world_to_picture(camera());
    for (const auto& material : matsList) {
        if (!material) continue;
        material->set(UIModelLightTransID, to_map);
        material->set(UIModelShadowLightDirID, engine::Vector4(sceneLightDirection, 0));
        if (!fullRefresh) continue;
        material->set(UIModelDepthTexID, renderTexture.get());
        material->set(ShadowColorID, m_shadowColor);
        switch_shadow(*material, true);
    }
}

void ProjectionSelfShadowMap::describe(engine::Describe<ProjectionSelfShadowMap>& c) {
    using Self = ProjectionSelfShadowMap;
    // `mapLevel` goes through its setter, so assigning it from a script changes the map at once.
    // `shadowHeight` and `offset` are plain fields that request no refresh; a new value shows with
    // the next update that runs.
    c.base<Component>()
        .property<&Self::renderTexture>("renderTexture")
        .property<&Self::mainRoleTrans>("mainRoleTrans")
        .property<&Self::sceneLightDirection>("sceneLightDirection")
        .property<&Self::m_cacheTramsform>("m_cacheTramsform")
        .property<&Self::shadowHeight>("shadowHeight")
        .property<&Self::offset>("offset")
        .property<&Self::mapLevel, &Self::set_mapLevel>("mapLevel")
        .function<&Self::NewSelfShadowMapObj>("NewSelfShadowMapObj")
        .function<&Self::Enable>("Enable")
        .function<&Self::Disable>("Disable")
        .function<&Self::SetCameraOrthographicSize>("SetCameraOrthographicSize", "size")
        .function<&Self::SetCameraCullingMask>("SetCameraCullingMask", "mask")
        .function<&Self::SetShadowColor>("SetShadowColor", "color")
        .function<&Self::AddSceneObject>("AddSceneObject", "object")
        .function<&Self::RemoveSceneObject>("RemoveSceneObject", "object")
        .function<&Self::AddMaterials>("AddMaterials", "materials")
        .function<&Self::RemoveMaterials>("RemoveMaterials", "materials")
        .function<&Self::RemoveMaterial>("RemoveMaterial", "material")
        .function<&Self::Clear>("Clear")
        .function<&Self::SetForward>("SetForward", "direction");
}

}  // namespace client
