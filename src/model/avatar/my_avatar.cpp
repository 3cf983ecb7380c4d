// A preview's model, its camera and its sprite.

#include "model/avatar/my_avatar.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "engine/animation/animation.h"
#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/graphics/textures/render_texture.h"
#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"
#include "model/anim/anim_manager.h"
#include "model/avatar/avatar_manager.h"
#include "model/avatar/projection_self_shadow_map.h"
#include "model/model_data.h"
#include "model/model_data_manager.h"
#include "render/quality/hard_ware_quality.h"
#include "resources/shaders/shader_manager.h"
#include "script/lua_script_mgr.h"
#include "ui/toolkit/input/ui_event_listener.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/sprites/ui_ex_frame_a_sprite.h"
#include "ui/toolkit/sprites/ui_sprite_data.h"

namespace client {
namespace {

using engine::Camera;
using engine::PixelFormat;

// The name of the atlas's single entry. SetUiSprite creates it and CreateAvatarPreview selects it,
// so both have to use the same one.
constexpr const char* kSpriteName = "playerAvatar";
constexpr const char* kPlainShader = "V/UI/UIHeadMask";

const engine::Property SrcAlphaBendModeID{"_AlphaSrcMode"}, DstAlphaBendModeID{"_AlphaDstMode"};

// Keeps a side of the texture between 1 and what the device can make: 0 becomes 1, and with a
// limit of 4096, 5000 becomes 4096. The height can therefore be divided by when the camera's
// aspect is set.
int within_device(int side) {
    return std::clamp(side, 1, engine::Device::current().graphics.largest_texture);
}

// On the sprite's listener. It tells whose it is: the next preview may have taken the sprite over.
struct Handler {
    // Weak, so that a listener which outlives the preview neither keeps it alive nor calls into a
    // dead one: the lock then fails and the event is dropped.
    std::weak_ptr<MyAvatar> preview;

    void operator()(engine::SceneObject* go, bool pressed) const {
        if (const auto shown = preview.lock()) shown->OnPress(go, pressed);
    }
    void operator()(engine::SceneObject* go, engine::Vector2 delta) const {
        if (const auto shown = preview.lock()) shown->OnDrag(go, delta);
    }
};

// Clears the callback only if it holds a Handler of this very preview. One of another type gives a
// null target and stays, and so does the Handler of a preview that has taken the sprite over.
void take_back(auto& callback, const MyAvatar& preview) {
    const auto* const handler = callback.assigned().template target<Handler>();
    if (handler && handler->preview.lock().get() == &preview) callback = nullptr;
}

}  // namespace

// The atlas object has to exist before InitAvatar, which refuses to work without it and hangs the
// camera under it. The id is kept so that RefreshAvatar can look the model up again.
MyAvatar::MyAvatar(ModelData& entity, Vector3 pos, int width, int height, float orsize,
                   bool use3DCamera)
    : isReaponseClose(CommonConst::AvatarIsReaponseClose),
      mObjPos(pos),
      mWidth(within_device(width)),
      mHeight(within_device(height)),
      mOrthographicSize(orsize),
      mUse3DCamera(use3DCamera),
      mLayer(CommonConst::AvatarLayer),
      mEntityId(entity.GetId()),
      mAtlasSceneObject(SceneObject::create("AvatarObject")),
      mAvatarAtlas(mAtlasSceneObject->add_component<UIAtlas>()) {
    mAtlasSceneObject->keep_across_scenes();
    InitAvatar(entity);
}

MyAvatar::~MyAvatar() = default;

// Without an argument it also leaves the manager's list; the manager itself passes false, having
// unlisted it before. The preview must be owned by a shared pointer, or shared_from_this throws.
void MyAvatar::Destroy(std::optional<bool> needRemoveFromList) {
    // The list may hold the last other reference, which RemoveFromList lets go while this method
    // is still running.
    const auto keep = shared_from_this();
    mEntity = nullptr;
    mGameObj = nullptr;
    // The cameras go before the texture is given back, since each has it as its target until
    // drop_camera clears that.
    for (CameraRef* camera : {&FullAvatarCam, &mMirrorAvatarCam, &mShadowAvatarCam}) {
        drop_camera(*camera);
    }
    drop_self_shadow();
    if (const auto sprite = std::exchange(mUISprite, nullptr)) {
        stop_listening();
        // Another preview may have put its own atlas on the sprite meanwhile, which must stay.
        if (sprite->atlas() == mAvatarAtlas.get()) sprite->set_atlas(nullptr);
    }
    engine::destroy(std::exchange(mAtlasSceneObject, nullptr).get());
    mAvatarAtlas = nullptr;
    // The texture must not be the current target when it is given back.
    engine::Graphics::set_target(nullptr);
    mFullRenderTexture.give_back();
    engine::destroy(std::exchange(FullAvatarMat, nullptr).get());
    if (needRemoveFromList.value_or(true)) AvatarManager::Instance().RemoveFromList(this);
}

// ---- The model ----

SceneObject* MyAvatar::shown() const { return mEntity ? mGameObj.get() : nullptr; }

std::uint32_t MyAvatar::preview_layer() const { return engine::Layers::bit(mLayer); }

// Points the preview at the model's present object and moves that to the preview's place. It runs
// again for each refresh or change of model; InitCamera then makes only what is missing.
bool MyAvatar::InitAvatar(ModelData& entity) {
    SceneObject* const object = entity.GetInstanceObj();
    if (!object || !mAtlasSceneObject) return false;
    mEntity = &entity;
    mGameObj = object;
    if (preview_layer()) Util::SetObjectAndChildrenLayer(object, mLayer);
    if (mOpenMirror && mMirrorFadeOut) ResetEffectLayer();
    entity.SetPosition(mObjPos);
    for (auto* skin : object->components_in_children<engine::SkinnedMeshRenderer>()) {
        if (skin->bones_per_vertex() == 1) skin->set_bones_per_vertex(2);
    }
    if (EnableTransparentBlend) ChangeRendererBlendMode(object);
    InitCamera();
    return true;
}

void MyAvatar::ChangeRendererBlendMode(SceneObject* obj) {
    if (!obj) return;
    for (const auto* renderer : obj->components_in_children<engine::Renderer>()) {
        for (const auto& material : renderer->shared_materials()) {
            if (!material) continue;
            // With these factors the alpha written is 0 * source + (1 - source) * target. Over the
            // background alpha of 1 that InitCamera sets in this mode, a source of 0.25 leaves
            // 0.75 and an opaque one leaves 0, so the texture holds the alpha inverted. The shared
            // materials themselves are changed, so others that use them are affected too.
            material->set(SrcAlphaBendModeID, float(engine::Blend::kZero));
            material->set(DstAlphaBendModeID, float(engine::Blend::kOneMinusSourceAlpha));
        }
    }
}

// Finds the model by its id, takes over the object that it has now, and puts back the remembered
// rotation and clip. Only the clip's name is kept, so it comes back as a loop whatever mode it was
// started with. False when the model is no longer found or the preview was destroyed.
bool MyAvatar::RefreshAvatar() {
    ModelData* const entity = ModelDataManager::Instance().find(mEntityId);
    if (!entity || !mAtlasSceneObject) return false;
    InitAvatar(*entity);
    entity->SetRotateByEuler(mCurRotate);
    if (!mCurPlayAnimName.empty()) SetAvatarAnimation(mCurPlayAnimName, AnimWrapMode::Loop);
    RefreshSelfShadow();
    return true;
}

void MyAvatar::ChangeModel(ModelData* newEntity) {
    if (!newEntity || !newEntity->GetInstanceObj()) {
        VLog::LogWarningOrError("Change avatar model failed, new modeldata have not ready!");
        return;
    }
    mEntityId = newEntity->GetId();
    // Forgotten, so that a later RefreshAvatar doesn't force the old model's clip and rotation on
    // the new one. The camera stays where the first model put it, because InitCamera doesn't place
    // it twice.
    mCurPlayAnimName.clear();
    mCurRotate = Vector3(0);
    InitAvatar(*newEntity);
    RefreshSelfShadow();
}

bool MyAvatar::SetAvatarAnimation(const std::string& aniName, AnimWrapMode mode) {
    // A non-null shown() also means that mEntity is set, which the call below relies on. The name
    // is remembered only for a model that has an Animation, for RefreshAvatar to play again.
    if (!shown() || !shown()->component<engine::Animation>()) return false;
    mCurPlayAnimName = aniName;
    mEntity->SetAnimation(aniName, mode, EAnimCrossFadeType::Default, 0);
    return true;
}

// ---- The cameras ----

void MyAvatar::InitCamera() {
    // The order matters: take_texture writes into the material, and the camera draws into the
    // texture. Each is made only if it is missing. Without the shader none of them is made, and
    // the next InitAvatar tries again.
    if (!FullAvatarMat) {
        Shader* const shader = ShaderManager::Instance().FindShader(kPlainShader);
        if (!shader) return;
        FullAvatarMat = engine::make<Material>(shader);
        // Read when the material is made, as the background's alpha is when the camera is made.
        // Changing the flag afterwards doesn't alter either of them here.
        FullAvatarMat->set("_AlphaInverted", float(EnableTransparentBlend));
    }
    if (!mFullRenderTexture) {
        take_texture(PixelFormat::kArgb32, mUse3DCamera && CommonConst::Avatar3DCameraUse24Depth,
                     CommonConst::AvatarUseAntiAliasing);
    }
    if (FullAvatarCam) return;

    Camera& camera = add_camera("UIAvatarCamera");
    camera.set_background({0, 0, 0, float(EnableTransparentBlend)});
    camera.set_layers(preview_layer() | engine::Layers::bit(CommonConst::AttachEffectLayer));
    camera.set_near_plane(0.3f);
    camera.set_far_plane(50);
    // A preview of 400 by 600 gives about 0.67.
    camera.set_aspect(float(mWidth) / float(mHeight));
    camera.set_depth(float(CommonConst::AvatarCameraDepth));
    camera.set_orthographic(!mUse3DCamera);
    mUse3DCamera ? camera.set_field_of_view(mOrthographicSize)
                 : camera.set_orthographic_size(mOrthographicSize);
    camera.set_target(mFullRenderTexture.get());
    camera.allow_hdr = camera.allow_msaa = false;

    const Vector3 mount = mEntity->GetMountSceneObjectPosition();
    // A mount at exactly zero counts as none, and the object's own position is used. For one at
    // (100, -500, 0) the camera starts at (100, -499, 10).
    mInitCameraPos =
        (mount != Vector3(0) ? mount : mGameObj->transform().position()) + Vector3(0, 1, 10);
    camera.transform().set_position(mInitCameraPos);
    camera.transform().set_local_euler_angles({5, 180.1f, 0});
    FullAvatarCam = &camera;
}

// Takes a texture of the preview's size and passes it to all who use it: the cameras that exist
// and the material, which must be there already. One left out would go on using the texture
// before. On the first call there is no main camera yet, so InitCamera sets its target itself.
void MyAvatar::take_texture(PixelFormat pixels, bool deep, bool smooth) {
    mFullRenderTexture.take({mWidth, mHeight, deep ? 24 : 16, pixels, smooth ? 2 : 1});
    for (Camera* camera : cameras()) {
        if (camera) camera->set_target(mFullRenderTexture.get());
    }
    FullAvatarMat->set(ShaderManager::MainTexId, mFullRenderTexture.get());
}

void MyAvatar::ReCreateHDRFullTexture() {
    // Where the device lacks the format, the present texture stays in use. The material is needed
    // by take_texture.
    if (!HardWareQuality::supportRenderTextureARGBHalf || !FullAvatarMat) return;
    engine::Graphics::set_target(nullptr);
    take_texture(PixelFormat::kArgbHalf, CommonConst::Avatar3DCameraUse24Depth,
                 CommonConst::HDRAvatarUseAntiAliasing);
    if (mUISprite) mUISprite->RebindPanel();
}

// Those that haven't been made are null, so callers test each one.
std::array<Camera*, 3> MyAvatar::cameras() const {
    return {mShadowAvatarCam.get(), mMirrorAvatarCam.get(), FullAvatarCam.get()};
}

Camera& MyAvatar::add_camera(std::string_view name) {
    SceneObject* const object = SceneObject::create(name);
    object->transform().set_parent(&mAtlasSceneObject->transform());
    return *object->add_component<Camera>();
}

void MyAvatar::drop_camera(CameraRef& camera) {
    if (!camera) return;
    camera->set_target(nullptr);
    // add_camera gave the camera an object of its own, so the whole object goes with it.
    engine::destroy_now(&camera->object());
    camera = nullptr;
    ReSetCameraClearFlag();
}

Camera* MyAvatar::GetAvatarCamera() const { return FullAvatarCam.get(); }

void MyAvatar::SetCameraPosition(Vector3 offset) {
    if (!FullAvatarCam) return;
    // Counted from the starting position and not from the present one: two calls with (0, 1, 0)
    // leave the camera one unit up, not two. The mirror and shadow cameras are then updated to
    // match.
    FullAvatarCam->transform().set_position(mInitCameraPos + offset);
    UpdateMirrorCamera();
    UpdateShadowCamera();
}

void MyAvatar::SetCameraArg(Vector3 offset, Vector3 eulerAngle, float farclip) {
    if (!FullAvatarCam) return;
    FullAvatarCam->transform().set_local_euler_angles(eulerAngle);
    FullAvatarCam->set_far_plane(farclip);
    // Comes last, because it also updates the other two cameras, which should find the new angle
    // and far plane in place.
    SetCameraPosition(offset);
}

// Switches the cameras alone; the model, the texture and the sprite stay as they are.
void MyAvatar::SetActive(bool flag) {
    for (Camera* camera : cameras()) {
        if (camera) camera->set_enabled(flag);
    }
}

// ---- The sprite ----

UIAtlas* MyAvatar::SetUiSprite(UISprite* uiSprite, bool isDrag) {
    if (!uiSprite) {
        VLog::LogWarningOrError("Create avatar failed, uiSprite is null");
        return nullptr;
    }
    // The atlas is gone after Destroy, and nothing on the sprite has been touched yet.
    if (!mAvatarAtlas) return nullptr;
    mUISprite = uiSprite;
    uiSprite->set_width(mWidth);
    uiSprite->set_height(mHeight);

    const auto entry = std::make_shared<UISpriteData>();
    entry->name = kSpriteName;
    // The entry covers the whole texture. The sprite doesn't show it until CreateAvatarPreview
    // gives it the atlas.
    entry->SetRect(0, 0, mWidth, mHeight);
    if (mAvatarAtlas) mAvatarAtlas->set_spriteList({entry});

    SceneObject& object = uiSprite->object();
    // A collider that is already there keeps its size; SetBoxColliderInfo can change either.
    if (!object.component<engine::BoxCollider>()) {
        object.add_component<engine::BoxCollider>()->set_size(
            {uiSprite->width(), uiSprite->height(), 0});
    }
    // The old listener must be let go before mEventListener is replaced, since stop_listening
    // works on that field.
    if (UIEventListener* own = UIEventListener::Get(&object); mEventListener != own) {
        stop_listening();  // to the sprite before
        mEventListener = own;
    }
    if (isDrag) {
        mEventListener->onPress = Handler{weak_from_this()};
        mEventListener->onDrag = Handler{weak_from_this()};
    }
    // Starts from the model's actual rotation, so that a refresh before the first drag doesn't
    // turn it.
    if (shown()) mCurRotate = shown()->transform().euler_angles();
    return mAvatarAtlas.get();
}

void MyAvatar::stop_listening() {
    if (!mEventListener) return;
    // Only the callbacks are cleared, each after its own check; the listener stays on the sprite.
    take_back(mEventListener->onPress, *this);
    take_back(mEventListener->onDrag, *this);
}

void MyAvatar::CreateAvatarPreview(UISprite* uiSprite) {
    if (!uiSprite || !mAvatarAtlas) return;
    // SetUiSprite has to come first, as it puts the entry chosen below into the atlas. Until there
    // is a camera to fill the texture, the atlas gets no material.
    mAvatarAtlas->set_spriteMaterial(FullAvatarCam ? FullAvatarMat.get() : nullptr);
    if (auto* const animated = dynamic_cast<UIExFrameASprite*>(uiSprite)) animated->Clear();
    uiSprite->set_atlas(mAvatarAtlas.get());
    uiSprite->set_spriteName(kSpriteName);
}

void MyAvatar::SetBoxColliderInfo(Vector3 center, Vector3 size) {
    if (!mUISprite) {
        VLog::LogWarningOrError(
            "Set Avatar info error: mUISprite is null, use SetUiSprite before SetBoxColliderInfo "
            "!!!");
    } else if (auto* const box = mUISprite->object().component<engine::BoxCollider>()) {
        box->set_center(center);
        box->set_size(size);
    }
}

UIEventListener* MyAvatar::GetEventListener() const { return mEventListener.get(); }

void MyAvatar::OnPress(SceneObject*, bool pressed) {
    // Runs on the press and on the release alike, and passes null when no model is shown.
    if (isReaponseClose) {
        Singleton<LuaScriptMgr>::Instance().CallLuaFunction("OverallOnClickCall", shown());
    }
    mCanRotate = pressed;
}

void MyAvatar::OnDrag(SceneObject*, Vector2 delta) {
    // True from a press until its release, so a drag that didn't begin with a press here is
    // ignored.
    if (!mCanRotate || !shown()) return;
    // A drag of 12 to the right passes -12. The resulting rotation is read back from the object,
    // for RefreshAvatar to restore.
    mEntity->SetRotateZ(-delta.x);
    mCurRotate = shown()->transform().euler_angles();
}

void MyAvatar::OpenBorderTransparent(bool open, float top, float down, float left, float right,
                                     std::optional<float> alphaDetla) {
    if (!FullAvatarMat) {
        VLog::LogWarning("FullAvatarMat is null, avatar OpenBorderTransparent failed.");
        return;
    }
    // The shader is changed before the border's values are set. Closing sets only the plain shader
    // and leaves those values alone.
    FullAvatarMat->set_shader(
        ShaderManager::Instance().FindShader(open ? "V/UI/UIHeadMaskAlphaBlend" : kPlainShader));
    if (open) {
        // The order differs from the parameters: top 0.1, down 0.2, left 0.3 and right 0.4 become
        // (0.3, 0.4, 0.2, 0.1).
        FullAvatarMat->set("_AlphaOffset", Vector4(left, right, down, top));
        FullAvatarMat->set("_AlphaDelta", alphaDetla.value_or(0));
    }
    if (mUISprite) mUISprite->RebindPanel();
}

void MyAvatar::describe(engine::Describe<MyAvatar>& c) {
    // EnableTransparentBlend is one flag for all previews, whereas isReaponseClose belongs to
    // each. The strings are given separately from the C++ names, so renaming a method doesn't
    // change them.
    c.property<&EnableTransparentBlend>("EnableTransparentBlend")
        .property<&MyAvatar::isReaponseClose>("isReaponseClose")
        .function<&MyAvatar::ChangeRendererBlendMode>("ChangeRendererBlendMode", "obj")
        .function<&MyAvatar::Destroy>("Destroy", "needRemoveFromList")
        .function<&MyAvatar::CreateAvatarPreview>("CreateAvatarPreview", "uiSprite")
        .function<&MyAvatar::SetUiSprite>("SetUiSprite", "uiSprite, isDrag")
        .function<&MyAvatar::SetBoxColliderInfo>("SetBoxColliderInfo", "center, size")
        .function<&MyAvatar::GetEventListener>("GetEventListener")
        .function<&MyAvatar::OnPress>("OnPress", "object, pressed")
        .function<&MyAvatar::OnDrag>("OnDrag", "object, delta")
        .function<&MyAvatar::SetAvatarAnimation>("SetAvatarAnimation", "aniName, mode")
        .function<&MyAvatar::RefreshAvatar>("RefreshAvatar")
        .function<&MyAvatar::SetCameraPosition>("SetCameraPosition", "offset")
        .function<&MyAvatar::SetCameraArg>("SetCameraArg", "offset, eulerAngle, farclip")
        .function<&MyAvatar::SetOpenMirror>("SetOpenMirror",
                                            "open, mirrorPlaneOffset, openClip, fadeout, "
                                            "useEffect, fadeLength, mirrorAlpha, alwaysUpdate")
        .function<&MyAvatar::SetOpenShadow>(
            "SetOpenShadow", "open, shadowColor, lightDir, shadowFallOff, useWorldPosForFallOff")
        .function<&MyAvatar::OpenBorderTransparent>("OpenBorderTransparent",
                                                    "open, top, down, left, right, alphaDetla")
        .function<&MyAvatar::SetActive>("SetActive", "flag")
        .function<&MyAvatar::ChangeModel>("ChangeModel", "newEntity")
        .function<&MyAvatar::GetAvatarCamera>("GetAvatarCamera")
        .function<&MyAvatar::SetOpenSelfShadow>(
            "SetOpenSelfShadow", "open, textureSize, height, orthSize, lightDir, offset, color")
        .function<&MyAvatar::AddSelfShaodwModelData>("AddSelfShaodwModelData", "model")
        .function<&MyAvatar::ReCreateHDRFullTexture>("ReCreateHDRFullTexture");
}

}  // namespace client
