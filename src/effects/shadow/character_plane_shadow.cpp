/*
 * Keeps one extra camera that draws flat shadows over the picture of the view it follows.
 * `OpenPlaneShadow` switches the object, sets the shader globals and makes the camera when there
 * is none; `late_update` then keeps it aligned with the view and passes on the plane of the target
 * model. The camera, its object and the switch are static, so they are common to all instances,
 * while the target and the followed camera belong to the component. `Clear` undoes the camera and
 * its object together, and `CreatePlaneShadow` has to be called again after that.
 */
#include "effects/shadow/character_plane_shadow.h"

#include "core/log/vlog.h"
#include "core/main_camera.h"
#include "core/settings/common_const.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "engine/scene/lasting.h"
#include "model/model_data.h"
#include "render/quality/hard_ware_quality.h"
#include "resources/shaders/shader_manager.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {
namespace {

using engine::Camera;
using engine::shader_globals;

const engine::Property World2ReceiverId{"_World2Receiver"};

}  // namespace

const engine::Reset CharacterPlaneShadow::reset_{planeShadowObject, EnabledShadow};

CharacterPlaneShadow::CharacterPlaneShadow() = default;
CharacterPlaneShadow::~CharacterPlaneShadow() = default;

void CharacterPlaneShadow::Init() {
    ResCommon& bridge = ResCommon::instance();
    // The hooks are static functions, so they can be bound before any component exists; they then
    // find no camera and do nothing or give null.
    bridge.handlePlaneShadowCamForPostEffect = HandlePlaneShadowCamForPostEffect;
    bridge.getOpenPlaneShadow = GetOpenPlaneShadow;
    bridge.getPlaneShadowCamera = GetPlaneShadowCamera;
}

CharacterPlaneShadow* CharacterPlaneShadow::CreatePlaneShadow() {
    return engine::lasting_on<CharacterPlaneShadow>(planeShadowObject, "planeShadowCamera");
}

bool CharacterPlaneShadow::OpenPlaneShadow(bool enable, engine::Color shadowColor,
                                           engine::Vector4 lightDir, int layerMask,
                                           ModelData* model, Camera* followCamera) {
    // The stencil is tested here as well, so that a call that returns false hasn't changed the
    // followed camera. A null `followCamera` goes back to the main camera, whereas the shorter
    // overload keeps the one named before.
    if (HardWareQuality::SupportStencilBuffer()) mFollowCam = followCamera;
    return OpenPlaneShadow(enable, shadowColor, lightDir, layerMask, model);
}

bool CharacterPlaneShadow::OpenPlaneShadow(bool enable, engine::Color shadowColor,
                                           engine::Vector4 lightDir, int layerMask,
                                           ModelData* model) {
    if (!HardWareQuality::SupportStencilBuffer()) return false;
    EnabledShadow = enable;
    object().set_active(enable);
    // Switching off keeps the camera and all its settings, so the next opening needs no new one.
    if (!enable) return true;

    set_enabled(true);
    mTargetModeldata = model;
    mLightDir = engine::direction_of(lightDir);
    shader_globals().set("_ShadowColor", shadowColor);
    shader_globals().set("_LightDirection", mLightDir);
    // Without a view to copy, no camera is made, yet the call still returns true; the next opening
    // tries again.
    if (!PlaneShadowCam) CreateShadowCamera();
    if (PlaneShadowCam) {
        PlaneShadowCam->set_layers(std::uint32_t(layerMask));
        PlaneShadowCam->set_enabled(true);  // an effect may have ended while the shadows were off
    }
    return true;
}

Camera* CharacterPlaneShadow::view() const {
    return mFollowCam ? mFollowCam.get() : MainCamera::GetMainCamera();
}

void CharacterPlaneShadow::CreateShadowCamera() {
    const Camera* const followed = view();
    if (!followed) return VLog::LogWarning("Open scene plane shadow failed, main camera is null.");
    if (!planeShadowObject) planeShadowObject = &object();

    Camera& camera = *(PlaneShadowCam = planeShadowObject->add_component<Camera>());
    camera.transform().set_parent(followed->transform().parent());
    // The copy comes before the settings below, which replace what it brought. The layers are set
    // later still, by `OpenPlaneShadow`.
    camera.copy_from(*followed);
    camera.set_depth(float(CommonConst::PlaneShadowCameraDepth));
    // Clearing nothing keeps the picture that the view has already drawn, onto which the shadows
    // go.
    camera.set_clear_mode(engine::ClearMode::kNothing);
    engine::Shader* const shader =
        ShaderManager::Instance().FindShader("V/ModelEffect/ScenePlaneShadow");
    if (!shader) VLog::LogWarning("Open scene plane shadow failed, plane shadow shader is null !");
    camera.set_replacement(shader);
}

void CharacterPlaneShadow::late_update() {
    const Camera* const followed = EnabledShadow ? view() : nullptr;
    if (!followed || !PlaneShadowCam) return;
    // These four values are followed; the rest stays as it was copied when the camera was made,
    // even if another `followCamera` is named later.
    PlaneShadowCam->transform().set_position(followed->transform().position());
    PlaneShadowCam->transform().set_rotation(followed->transform().rotation());
    PlaneShadowCam->set_field_of_view(followed->field_of_view());
    PlaneShadowCam->set_orthographic_size(followed->orthographic_size());
    // The others keep their shadows where the target's plane was, when it has gone.
    const engine::SceneObject* const root =
        mTargetModeldata ? mTargetModeldata->GetRootObj() : nullptr;
    // The matrix takes world points into the space of the model's root: for an unturned, unscaled
    // model at height 3, a point at height 3 comes out at 0.
    if (root) shader_globals().set(World2ReceiverId, root->transform().world_to_local());
}

Camera* CharacterPlaneShadow::GetPlaneShadowCamera() {
    return planeShadowObject && planeShadowObject->active() ? PlaneShadowCam.get() : nullptr;
}

void CharacterPlaneShadow::HandlePlaneShadowCamForPostEffect(engine::RenderTexture* target) {
    const engine::Ref<Camera> camera = OpenHandlePostEffect ? GetPlaneShadowCamera() : nullptr;
    if (!camera) return;
    // Switched off, the camera doesn't draw by itself as well; `render` is called by hand.
    // `OpenPlaneShadow` switches it on again.
    camera->set_enabled(false);
    camera->set_target(target);
    camera->render();
    // The camera is tested again in case it has ended during `render`. Its target is taken off so
    // that later drawing doesn't go into the effect's texture.
    if (camera) camera->set_target(nullptr);
}

void CharacterPlaneShadow::Clear() {
    // `PlaneShadowCam` is emptied before the object is destroyed, so if `end` calls `Clear` in the
    // course of that, it finds no camera and doesn't destroy the object again. Without a camera,
    // the object stays and can be opened again.
    if (const auto camera = std::exchange(PlaneShadowCam, nullptr)) {
        engine::destroy(&camera->object());
        planeShadowObject = nullptr;
    }
    mTargetModeldata = nullptr;
    EnabledShadow = false;
}

// After `Clear` its successor may be at work already.
void CharacterPlaneShadow::end() {
    // The state is static, so a component that has been replaced must not clear what now belongs
    // to another object.
    if (planeShadowObject.get() == &object()) Clear();
}

void CharacterPlaneShadow::describe(engine::Describe<CharacterPlaneShadow>& c) {
    using Self = CharacterPlaneShadow;
    using Open = bool (Self::*)(bool, engine::Color, engine::Vector4, int, ModelData*);
    using OpenFor = bool (Self::*)(bool, engine::Color, engine::Vector4, int, ModelData*, Camera*);
    // The casts pick one overload each, so scripts can call `OpenPlaneShadow` with or without a
    // camera to follow.
    c.base<Component>()
        .property<&Self::PlaneShadowCam>("PlaneShadowCam")
        .property<&Self::OpenHandlePostEffect>("OpenHandlePostEffect")
        .property<&Self::mLightDir>("mLightDir")
        .function<&Self::Init>("Init")
        .function<&Self::CreatePlaneShadow>("CreatePlaneShadow")
        .function<static_cast<Open>(&Self::OpenPlaneShadow)>("OpenPlaneShadow")
        .function<static_cast<OpenFor>(&Self::OpenPlaneShadow)>("OpenPlaneShadow")
        .function<&Self::GetOpenPlaneShadow>("GetOpenPlaneShadow")
        .function<&Self::GetPlaneShadowCamera>("GetPlaneShadowCamera")
        .function<&Self::HandlePlaneShadowCamForPostEffect>("HandlePlaneShadowCamForPostEffect")
        .function<&Self::Clear>("Clear");
}

}  // namespace client
