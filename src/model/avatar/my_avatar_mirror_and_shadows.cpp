// A preview's reflection, its shadow on the floor, and the shadow that it casts on itself.

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/rotations.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"
#include "model/avatar/avatar_reflection_cam_helper.h"
#include "model/avatar/my_avatar.h"
#include "model/avatar/projection_self_shadow_map.h"
#include "model/model_data.h"
#include "render/mirror.h"
#include "resources/shaders/shader_manager.h"

namespace client {
namespace {

using engine::Camera;
using engine::ClearMode;
using engine::shader_globals;

// The parent itself isn't tested, only what is below it. A child whose lower-cased name contains
// "effect/" moves with its whole subtree, so the search doesn't go deeper there; other children
// are searched in turn.
void move_effects_to(int layer, const engine::Transform& parent) {
    for (const engine::Transform* child : parent.children()) {
        if (in_lower_case(child->name()).find("effect/") != std::string::npos) {
            Util::SetObjectAndChildrenLayer(&child->object(), layer);
        } else {
            move_effects_to(layer, *child);
        }
    }
}

// A shader that can't be found is only logged, and the camera is then given null as its
// replacement.
void replace_shader(Camera& camera, std::string_view name, std::string_view when_missing) {
    engine::Shader* const shader = ShaderManager::Instance().FindShader(name);
    if (!shader) VLog::LogWarningOrError(when_missing);
    camera.set_replacement(shader);
}

}  // namespace

// A copy of the main camera that draws so much before it; null without that one.
Camera* MyAvatar::add_floor_camera(std::string_view name, float before) {
    if (!FullAvatarCam || !mAtlasSceneObject) return nullptr;
    Camera& camera = add_camera(name);
    // The copy comes first, because the lines after it set what must differ from the main camera.
    // With the main camera at depth 5, the mirror (1 before) gets 4 and the shadow (2 before) gets
    // 3, so the shadow is drawn first. A camera made while the main one is disabled starts
    // disabled too.
    camera.copy_from(*FullAvatarCam);
    camera.set_depth(FullAvatarCam->depth() - before);
    camera.set_enabled(FullAvatarCam->enabled());
    return &camera;
}

// Gives the job of clearing to whichever camera draws first. With all three, the shadow clears the
// colour, the mirror clears nothing and the main camera clears only depth: the floor pictures
// stay, but their depth can't hide the model. Alone, the main camera clears the colour itself. It
// depends on which cameras exist, so it has to run again after one is added.
void MyAvatar::ReSetCameraClearFlag() {
    if (!FullAvatarCam) return;
    if (mShadowAvatarCam) mShadowAvatarCam->set_clear_mode(ClearMode::kColor);
    if (mMirrorAvatarCam) {
        mMirrorAvatarCam->set_clear_mode(mShadowAvatarCam ? ClearMode::kNothing
                                                          : ClearMode::kColor);
    }
    FullAvatarCam->set_clear_mode(mShadowAvatarCam || mMirrorAvatarCam ? ClearMode::kDepth
                                                                       : ClearMode::kColor);
}

// ---- The mirror ----

void MyAvatar::SetOpenMirror(bool open, float mirrorPlaneOffset, bool openClip, bool fadeout,
                             bool /*useEffect*/, float fadeLength, float mirrorAlpha,
                             std::optional<bool> alwaysUpdate) {
    // The new state is stored even when the call ends here. `alwaysUpdate` lets a mirror that is
    // already open be rebuilt with new values; without it they are ignored.
    if (std::exchange(mOpenMirror, open) == open && !alwaysUpdate.value_or(false)) return;
    drop_camera(mMirrorAvatarCam);
    if (!open) return;

    mMirrorPlaneOffset = mirrorPlaneOffset;
    mMirrorOpenClip = openClip;
    mMirrorFadeOut = fadeout;
    // Written as a negation so that NaN is caught as well as zero and negative lengths; all of
    // them become 1.
    if (!(fadeLength > 0)) {
        VLog::LogWarning(
            "fadeHeight can't be small or equal zero, it recommend set the value equals the model "
            "height !");
        fadeLength = 1;
    }
    // The shader compares heights in the world, so the length is added to the height of the
    // preview's place: at y = -100 with a length of 2, the fade ends at -98. `mirrorPlaneOffset`
    // isn't part of this.
    shader_globals().set("_WorldPosMirrorFadeHeight", fadeLength + mObjPos.y);
    shader_globals().set("_WorldPosMirrorFadeLength", fadeLength);
    shader_globals().set("_MirrorAlpha", mirrorAlpha);
    CreateMirrorCamera();
    UpdateMirrorCamera();
}

// Builds one of two kinds of reflection. Without fading, the camera keeps the layers copied from
// the main one and gets a helper component. With fading, it draws the preview layer alone through
// a replacement shader. Does nothing more if there is no main camera to copy.
void MyAvatar::CreateMirrorCamera() {
    mMirrorAvatarCam = add_floor_camera("mirrorAvatarCamera", 1);
    if (!mMirrorAvatarCam) return;
    // Must follow the assignment above: the copy brought the main camera's clear mode with it, and
    // the choice looks at which cameras are set.
    ReSetCameraClearFlag();
    if (!mMirrorFadeOut) {
        mMirrorAvatarCam->object().add_component<AvatarReflectionCamHelper>();
        return;
    }
    // Effects leave the preview layer before the camera is limited to it; that is what keeps them
    // out of the fading reflection.
    ResetEffectLayer();
    mMirrorAvatarCam->set_layers(preview_layer());
    replace_shader(*mMirrorAvatarCam, "V/ModelEffect/ReflectionModelWorldPos",
                   "CreateMirrorCamera ReflectionModel shader is null!");
}

// The floor is a horizontal plane through the preview's place, shifted by the stored offset. The
// camera is reflected first, since the clipping works on the reflected camera. To be called again
// whenever the main camera changes, as the reflection is derived from it.
void MyAvatar::UpdateMirrorCamera() {
    if (!mMirrorAvatarCam) return;
    const engine::Plane floor = plane_through(mObjPos, engine::kUp, mMirrorPlaneOffset);
    reflect_camera(*mMirrorAvatarCam, *FullAvatarCam, floor);
    if (mMirrorOpenClip) clip_behind_mirror(*mMirrorAvatarCam, *FullAvatarCam, floor);
}

// Does nothing once the model has ended, or if the effect layer has no bit in a layer mask.
void MyAvatar::ResetEffectLayer() {
    const int layer = CommonConst::AttachEffectLayer;
    if (shown() && engine::Layers::bit(layer)) move_effects_to(layer, shown()->transform());
}

// ---- The shadow on the floor ----

void MyAvatar::SetOpenShadow(bool open, engine::Color shadowColor, engine::Vector4 lightDir,
                             float shadowFallOff, std::optional<bool> useWorldPosForFallOff) {
    // There is no forced update here: a new colour, direction or falloff takes effect only after
    // switching off and on again.
    if (std::exchange(mOpenShadow, open) == open) return;
    drop_camera(mShadowAvatarCam);
    if (open) mShadowAvatarCam = add_floor_camera("shadowAvatarCamera", 2);
    // Ends the call both when closing and when no camera could be made, so the global values stay
    // as they were.
    if (!mShadowAvatarCam) return;
    mShadowAvatarCam->set_layers(preview_layer());
    ReSetCameraClearFlag();

    engine::ShaderGlobals& globals = shader_globals();
    // The height of the floor is read once, from where the model stands now; a later change of its
    // height isn't followed here. Without a model, the preview's place serves.
    globals.set("_AvatarShadowOffsetY", shown() ? shown()->transform().position().y : mObjPos.y);
    globals.set("_UIShadowColor", shadowColor);
    globals.set("_UIShadowLightDirection", engine::direction_of(lightDir));
    globals.set("_UIShadowFallOff", shadowFallOff);
    // Fading from the preview's place needs both the fixed point and the shader that reads it, so
    // one flag selects the two together.
    const bool from_place = useWorldPosForFallOff.value_or(false);
    if (from_place) globals.set("_AvtarZeroPosInWorldSpace", engine::Vector4(mObjPos, 0));
    replace_shader(
        *mShadowAvatarCam,
        from_place ? "V/ModelEffect/PlaneShadowUseFixWorldPos" : "V/ModelEffect/planarShadow",
        "CreateShadowCamera: avatar shadow shader is null !");
}

// Carries the main camera's pose and far plane over, so that the shadow lines up with the model.
// The rotation is taken as a local one, which relies on both cameras hanging under the same
// object.
void MyAvatar::UpdateShadowCamera() {
    if (!mShadowAvatarCam) return;
    const engine::Transform& main = FullAvatarCam->transform();
    mShadowAvatarCam->transform().set_position(main.position());
    mShadowAvatarCam->transform().set_local_rotation(main.local_rotation());
    mShadowAvatarCam->set_far_plane(FullAvatarCam->far_plane());
}

// ---- The shadow on itself ----

ProjectionSelfShadowMap* MyAvatar::SetOpenSelfShadow(bool open, int textureSize, float height,
                                                     float orthSize, Vector3 lightDir,
                                                     Vector3 offset, engine::Color color) {
    // While a map exists, another opening call returns it unchanged and ignores the new arguments.
    // The result is null after closing, or when the object that holds the cameras is gone.
    if (!open) drop_self_shadow();
    if (!open || mSelfShadowObj || !mAtlasSceneObject) return mSelfShadowObj.get();

    ProjectionSelfShadowMap* const shadow = ProjectionSelfShadowMap::NewSelfShadowMapObj();
    mSelfShadowObj = shadow;
    shadow->transform().set_parent(&mAtlasSceneObject->transform());
    shadow->set_mapLevel(textureSize);
    shadow->shadowHeight = height;
    shadow->offset = offset;
    // Model, direction and colour are all set before `Enable`, because `Enable` writes them
    // straight into the materials that are listed by then.
    RefreshSelfShadow();
    shadow->SetForward(lightDir);
    shadow->SetCameraOrthographicSize(orthSize);
    shadow->SetCameraCullingMask(int(preview_layer()));
    shadow->SetShadowColor(color);
    shadow->Enable();
    return shadow;
}

// Does nothing while the self shadow is off or the model has no object yet. What is added here
// lasts until the next `RefreshSelfShadow`, which empties the lists and puts back only the
// preview's own model, so weapons and mounts must then be added again.
void MyAvatar::AddSelfShaodwModelData(ModelData* model) {
    if (!mSelfShadowObj || !model || !model->GetInstanceObj()) return;
    mSelfShadowObj->AddSceneObject(model->GetInstanceObj());
    mSelfShadowObj->AddMaterials(model->GetCopyMaterials());
}

void MyAvatar::RefreshSelfShadow() {
    if (!mSelfShadowObj) return;
    mSelfShadowObj->Clear();
    AddSelfShaodwModelData(mEntity.get());
    // The map follows this transform. With null its `update` stops, and the forced refresh
    // requested below waits until there is one.
    mSelfShadowObj->mainRoleTrans = shown() ? &shown()->transform() : nullptr;
    mSelfShadowObj->SetForceUpdate();
}

// Destroys the whole object and not just the component, since the light's camera is a child of it.
void MyAvatar::drop_self_shadow() {
    if (mSelfShadowObj) engine::destroy_now(&mSelfShadowObj->object());
    mSelfShadowObj = nullptr;
}

}  // namespace client
