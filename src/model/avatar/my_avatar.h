// `MyAvatar`: a preview. It shows a model of the world inside a sprite of a window.
//
//     local preview = AvatarManager.GetInstance():CreateAvatar(hero, 400, 600, 1.3, false)
//     preview:SetUiSprite(sprite, true)                  -- true: dragging turns him
//     preview:CreateAvatarPreview(sprite)
//     preview:SetCameraPosition(Vector3(0, 0.6, 0))
//     preview:SetOpenMirror(true, 0, true, true, false, 0.8, 0.4)
//     preview:Destroy()
//
// It moves the model itself to its place far below the world and onto the preview layer, and leaves
// it there at its end. Up to three cameras draw into one texture: the shadow on the floor, the
// reflection, then the model. The first of them clears it. The values of mirror and shadow are
// global: the preview that was switched last decides for all.
//
// Model and sprite may end before it. After `Destroy` it does nothing. Main thread.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>

#include "model/model_ref.h"
#include "render/pooled_texture.h"

namespace engine {
class Camera;
class Material;
class SceneObject;
}  // namespace engine

namespace client {

class ProjectionSelfShadowMap;
class UIAtlas;
class UIEventListener;
class UISprite;
enum class AnimWrapMode : int;

class MyAvatar : public std::enable_shared_from_this<MyAvatar> {
public:
    using Vector3 = engine::Vector3;

    // For `AvatarManager`.
    MyAvatar(ModelData& entity, Vector3 pos, int width, int height, float orsize, bool use3DCamera);
    ~MyAvatar();
    std::size_t positionIndex = 0;

    void Destroy(std::optional<bool> needRemoveFromList = {});  // true when left out

    // For previews made from now on: the texture's alpha says how much of the window shows through,
    // from an opaque black background on, which the models' materials are made to darken.
    static inline bool EnableTransparentBlend = false;
    static void ChangeRendererBlendMode(engine::SceneObject* obj);

    // ---- The sprite ----

    UIAtlas* SetUiSprite(UISprite* uiSprite, bool isDrag);  // sizes it, and gives it a collider
    void CreateAvatarPreview(UISprite* uiSprite);           // then shows the picture in it
    void SetBoxColliderInfo(Vector3 center, Vector3 size);
    UIEventListener* GetEventListener() const;
    void OnPress(engine::SceneObject* go, bool pressed);
    void OnDrag(engine::SceneObject* go, engine::Vector2 delta);
    bool isReaponseClose;  // a press is also told to the script's "OverallOnClickCall"

    // Fades the picture out over these shares of its sides.
    void OpenBorderTransparent(bool open, float top, float down, float left, float right,
                               std::optional<float> alphaDetla = {});
    void ReCreateHDRFullTexture();  // of half floats, where the device has them

    // ---- The model ----

    ModelData* GetLinkModelData() const { return mEntity.get(); }
    bool RefreshAvatar();  // after its object has changed
    void ChangeModel(ModelData* newEntity);
    // Only for an object with an `Animation` component; others play through their `ModelData`.
    bool SetAvatarAnimation(const std::string& aniName, AnimWrapMode mode);

    // ---- The camera. It starts 10 in front of the model and 1 up; offsets count from there ----

    engine::Camera* GetAvatarCamera() const;
    void SetCameraPosition(Vector3 offset);
    void SetCameraArg(Vector3 offset, Vector3 eulerAngle, float farclip);
    void SetActive(bool flag);  // off: the last picture stays

    // ---- Mirror and shadows. Switching on what is on changes nothing ----

    // `openClip` leaves out what is below the floor. With `fadeout` the reflection begins with
    // `mirrorAlpha`, has faded at the height `fadeLength`, and shows no effects.
    void SetOpenMirror(bool open, float mirrorPlaneOffset, bool openClip, bool fadeout,
                       bool useEffect, float fadeLength, float mirrorAlpha,
                       std::optional<bool> alwaysUpdate = {});
    bool GetOpenMirror() const { return mOpenMirror; }

    // It fades with the distance from each renderer, or from the preview's place.
    void SetOpenShadow(bool open, engine::Color shadowColor, engine::Vector4 lightDir,
                       float shadowFallOff, std::optional<bool> useWorldPosForFallOff = {});
    bool GetOpenShadow() const { return mOpenShadow; }

    ProjectionSelfShadowMap* SetOpenSelfShadow(bool open, int textureSize, float height,
                                               float orthSize, Vector3 lightDir, Vector3 offset,
                                               engine::Color color);
    void AddSelfShaodwModelData(ModelData* model);  // a weapon, a mount

    static void describe(engine::Describe<MyAvatar>& c);

private:
    using CameraRef = engine::Ref<engine::Camera>;

    engine::SceneObject* shown() const;  // null once its model has ended
    bool InitAvatar(ModelData& entity);
    void InitCamera();
    void stop_listening();
    void take_texture(engine::PixelFormat pixels, bool deep, bool smooth);
    std::array<engine::Camera*, 3> cameras() const;  // in drawing order; null for those missing
    engine::Camera& add_camera(std::string_view name);
    engine::Camera* add_floor_camera(std::string_view name, float before);
    void drop_camera(CameraRef& camera);
    void ReSetCameraClearFlag();

    void CreateMirrorCamera();
    void UpdateMirrorCamera();
    void UpdateShadowCamera();
    void ResetEffectLayer();
    void RefreshSelfShadow();
    void drop_self_shadow();
    std::uint32_t preview_layer() const;  // as a mask

    const Vector3 mObjPos;
    const int mWidth, mHeight;
    const float mOrthographicSize;
    const bool mUse3DCamera;
    const int mLayer;

    int mEntityId;
    ModelRef mEntity;
    engine::Ref<engine::SceneObject> mGameObj;
    Vector3 mCurRotate{0};
    std::string mCurPlayAnimName;

    engine::Ref<engine::SceneObject> mAtlasSceneObject;  // holds the atlas and the cameras
    engine::Ref<UIAtlas> mAvatarAtlas;
    engine::Ref<engine::Material> FullAvatarMat;
    PooledTexture mFullRenderTexture;
    CameraRef FullAvatarCam, mMirrorAvatarCam, mShadowAvatarCam;
    Vector3 mInitCameraPos{0};

    engine::Ref<UISprite> mUISprite;
    engine::Ref<UIEventListener> mEventListener;
    bool mCanRotate = false;

    bool mOpenMirror = false, mMirrorOpenClip = false, mMirrorFadeOut = false;
    float mMirrorPlaneOffset = 0.01f;
    bool mOpenShadow = false;
    engine::Ref<ProjectionSelfShadowMap> mSelfShadowObj;  // there while it is on
};

}  // namespace client
