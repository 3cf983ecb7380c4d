/*
 * Throws a straight-down shadow: a camera draws the casting layers from above into a pooled
 * texture, and a projector lays it over what lies below. `start` builds the child that carries
 * both, `late_update` takes the texture when there is none and follows the main camera, and
 * `disable` gives it back. Camera and projector must keep the same size and clip planes, or the
 * picture would not fall where its casters stand. Settings may come before `start`: they wait in
 * fields or go to the material, which is made when first needed.
 */
#include "effects/shadow/character_shadow.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "core/main_camera.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/marks/projector.h"
#include "engine/object/describe.h"
#include "engine/scene/lasting.h"
#include "model/model_data.h"
#include "render/divisors.h"
#include "render/effect_shader.h"
#include "render/light_camera.h"
#include "resources/loading/sync_res_loader.h"
#include "resources/shaders/shader_manager.h"

namespace client {
namespace {

using engine::Camera;
using engine::SceneObject;

const engine::Property kShadowTex{"_ShadowTex"};

}  // namespace

const engine::Reset CharacterShadow::reset_{ProjectorShadowObject};

CharacterShadow::CharacterShadow() = default;
CharacterShadow::~CharacterShadow() = default;

CharacterShadow* CharacterShadow::CreateProjectShadow() {
    return engine::lasting_on<CharacterShadow>(ProjectorShadowObject, "ProjectShadowObj");
}

void CharacterShadow::SetLayerRecursive(engine::Transform* root, int layer, int whereLayer) {
    if (!root) return;
    // Only objects on `whereLayer` change, but the walk goes on below those that don't match, so a
    // matching child under another layer's parent is still reached.
    if (root->object().layer() == whereLayer) root->object().set_layer(layer);
    for (engine::Transform* child : root->children()) SetLayerRecursive(child, layer, whereLayer);
}

void CharacterShadow::SetActive(bool active) {
    set_enabled(active);
    if (m_child) m_child->set_active(active);
    if (active && m_projectCom) show_falloff();
}

void CharacterShadow::SetTarget(ModelData* model, engine::Vector3 offset, float forward) {
    m_targetModel = model;
    m_targetOffset = offset;
    m_targetForward = forward;
}

void CharacterShadow::SetArg(float, float, float lightness, int texSize, float offsetX,
                             float offsetY) {
    m_lightness = lightness;
    m_textureSize = texSize;
    m_UVOffset = {offsetX, offsetY};
    show_offset();
}

int CharacterShadow::ShadowCullingMask() const { return camera_ ? int(camera_->layers()) : -1; }

void CharacterShadow::set_ShadowCullingMask(int mask) {
    // The field keeps the mask for `start`, which hands it to the camera it makes. The getter asks
    // the camera, so a mask set earlier can't be read back yet.
    m_cameraCullingLayer = std::uint32_t(mask);
    if (camera_) camera_->set_layers(m_cameraCullingLayer);
}

int CharacterShadow::ProjectIgnoreLayer() const {
    return m_projectCom ? int(m_projectCom->ignored_layers) : -1;
}

void CharacterShadow::set_ProjectIgnoreLayer(int mask) {
    m_projectIgnoreLayers = std::uint32_t(mask);
    if (m_projectCom) m_projectCom->ignored_layers = m_projectIgnoreLayers;
}

engine::Material& CharacterShadow::ProjectorMaterial() {
    if (!m_ProjectorMaterial) {
        m_ProjectorMaterial = engine::make<engine::Material>(
            ShaderManager::Instance().FindShader("V/ModelEffect/ProjectorMultiply"));
    }
    return *m_ProjectorMaterial;
}

void CharacterShadow::show_offset() {
    ProjectorMaterial().set("_OffsetX", m_UVOffset.x);
    ProjectorMaterial().set("_OffsetY", m_UVOffset.y);
}

void CharacterShadow::show_falloff() {
    engine::Texture* const falloff = SyncResLoader::LoadTexture("textures/fadeout.png");
    // Clamped, the border pixels go on beyond the edge; a repeating texture would start the fade
    // anew there.
    if (falloff) falloff->set_wrap(engine::WrapMode::kClamp);
    ProjectorMaterial().set("_FalloffTex", falloff);
}

void CharacterShadow::start() {
    m_child = SceneObject::create("ChildCamProjector");
    m_child->transform().set_parent(&transform(), false);

    Camera& camera = *(camera_ = m_child->add_component<Camera>());
    set_up_light_camera(camera, camera.depth(), camera.orthographic_size(), {0, 0, 0, 0});
    camera.set_layers(m_cameraCullingLayer);
    camera.set_replacement(find_effect_shader("V/ModelEffect/RawModel"));
    camera.set_enabled(false);  // without its texture it would draw over the screen

    engine::Projector& projector = *(m_projectCom = m_child->add_component<engine::Projector>());
    projector.aspect = camera.aspect();
    projector.ignored_layers = m_projectIgnoreLayers;
    projector.material = &ProjectorMaterial();
    projector.material->set(ShaderManager::ColorId,
                            engine::Color{m_lightness, m_lightness, m_lightness, 1});
    show_offset();
    show_falloff();

    const Camera* const main = MainCamera::GetMainCamera();
    if (!main) {
        return VLog::LogWarning("Set Shadow camera clip plane failed! main camera is null !!");
    }
    camera.set_orthographic_size(projector.orthographic_size = main->orthographic_size());
    camera.set_near_plane(projector.near_plane = main->near_plane());
    camera.set_far_plane(projector.far_plane = main->far_plane());
    // One turn of the child, a quarter about x, points the camera and the projector down together.
    m_child->transform().set_euler_angles({90, 0, 0});
}

// Runs in `late_update` whenever `m_shadowmap` is empty: at first, and again after a `disable`.
// The width is held between 1 and what the device can do, so a size of 0 or -5 gives 1 pixel; the
// height follows from the width and the projector's aspect.
void CharacterShadow::take_texture() {
    const int width =
        std::clamp(m_textureSize, 1, engine::Device::current().graphics.largest_texture);
    m_shadowmap.take(
        {width, reduced(width, m_projectCom->aspect), 0, engine::PixelFormat::kRgb565, 2});
    camera_->set_target(m_shadowmap.get());
    camera_->set_enabled(true);
    ProjectorMaterial().set(kShadowTex, m_shadowmap.get());
}

void CharacterShadow::late_update() {
    if (!camera_ || !m_projectCom) return;
    if (!m_shadowmap) take_texture();
    // Without a target the child stays where it was; the camera still has its texture and goes on
    // drawing.
    const Camera* const main = m_targetModel ? MainCamera::GetMainCamera() : nullptr;
    if (!main) return;
    m_child->transform().set_position(main->transform().position());
    camera_->set_orthographic_size(m_projectCom->orthographic_size = main->orthographic_size());
}

// Everything that refers to the texture lets go before `give_back`: the camera that draws into it,
// the material that samples it and the current render target. A pooled texture may go to another
// user next, and a link left behind would mix the two pictures.
void CharacterShadow::disable() {
    if (camera_) {
        camera_->set_enabled(false);
        camera_->set_target(nullptr);
    }
    if (m_ProjectorMaterial) {
        m_ProjectorMaterial->set(kShadowTex, static_cast<engine::Texture*>(nullptr));
    }
    engine::Graphics::set_target(nullptr);
    m_shadowmap.give_back();
    m_targetModel = nullptr;
}

void CharacterShadow::end() {
    engine::destroy(m_child.get());
    engine::destroy(m_ProjectorMaterial.get());
}

void CharacterShadow::describe(engine::Describe<CharacterShadow>& c) {
    using Self = CharacterShadow;
    // The masks go through getters and setters, so a script's assignment reaches an existing
    // camera or projector at once; the two target fields are plain values.
    c.base<Component>()
        .property<&Self::m_targetOffset>("m_targetOffset")
        .property<&Self::m_targetForward>("m_targetForward")
        .property<&Self::ShadowCullingMask, &Self::set_ShadowCullingMask>("ShadowCullingMask")
        .property<&Self::ProjectIgnoreLayer, &Self::set_ProjectIgnoreLayer>("ProjectIgnoreLayer")
        .function<&Self::CreateProjectShadow>("CreateProjectShadow")
        .function<&Self::SetActive>("SetActive")
        .function<&Self::SetTarget>("SetTarget")
        .function<&Self::SetArg>("SetArg");
}

}  // namespace client
