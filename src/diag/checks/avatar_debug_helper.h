// `AvatarDebugHelper`: tunes the camera, the shadow, the mirror and the border of a preview while
// it shows, from fields that are edited live.
//
//     helper->Init(preview);
//     helper->SetShadowArg({0, 0, 0, 0.25f}, {-1.63f, 6.04f, 5.16f, 0}, 0.1f);
//     helper->enableDebug = true;
//
// From then on its fields hold in every frame, and what the preview was set to doesn't. Without a
// preview it does nothing.
#pragma once

#include <memory>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace engine {
class Camera;
}

namespace client {

class MyAvatar;

class AvatarDebugHelper : public engine::Component {
public:
    using Vector3 = engine::Vector3;
    using Vector4 = engine::Vector4;
    using Color = engine::Color;

    bool enableDebug = false;

    bool openDebugCamera = false;
    Vector3 offset{0}, eulerAngle{0};  // from where the camera was at `Init`; degrees
    float farclip = 0;

    bool openShadow = false;
    Color shadowColor{0, 0, 0, 0.25f};
    Vector4 lightDir{-1.63f, 6.04f, 5.16f, 0};
    float shadowFallOff = 0.1f;
    bool useWorldPosForFallOff = false;

    bool openMirror = false;
    float mirrorPlaneOffset = 0;
    bool openClip = false, fadeOut = false;
    float fadeLength = 0, mirrorAlpha = 0;

    bool openBoderTransparent = false;
    float bodertop = 0.1f, boderdown = 0.1f, boderleft = 0.1f, boderright = 0.1f;
    float alphadelta = 0;

    void Init(std::shared_ptr<MyAvatar> avatar);
    void SetShadowArg(Color shadowColor, Vector4 lightDir, float shadowFallOff);
    void SetMirrorArg(float mirrorPlaneOffset, bool openClip, bool fadeOut, float fadeLength,
                      float mirrorAlpha);

    void update() override;
    static void describe(engine::Describe<AvatarDebugHelper>& c);

private:
    void tune_camera();
    void tune_shadow();
    void tune_mirror();
    void tune_border();

    std::shared_ptr<MyAvatar> avatar;
    engine::Ref<engine::Camera> avatarCam;
    Vector3 initCamerePos{0};
    bool initedCamArg = false;
};

}  // namespace client
