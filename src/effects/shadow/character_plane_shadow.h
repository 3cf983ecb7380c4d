// `CharacterPlaneShadow`: shadows that lie flat on the plane that one model stands on.
//
//     local shadow = CharacterPlaneShadow.CreatePlaneShadow()
//     shadow:OpenPlaneShadow(true, Color(0, 0, 0, 0.4), Vector4(1, -2, 1, 0), players, hero)
//
// A copy of the view's camera draws after it, and flattens everything on those layers along the
// light. The stencil keeps a pixel from being darkened twice. There is one such camera for all.
//
// A screen effect that has the view drawn into its texture has the shadows drawn there too, through
// the three hooks of `ResCommon` that `Init` binds.
#pragma once

#include "engine/math.h"
#include "engine/reset.h"
#include "engine/scene/component.h"
#include "model/model_ref.h"

namespace engine {
class Camera;
}

namespace client {

class CharacterPlaneShadow : public engine::Component {
public:
    CharacterPlaneShadow();
    ~CharacterPlaneShadow() override;

    static void Init();
    // The one on a lasting object, which is made on first use, and again after `Clear`.
    static CharacterPlaneShadow* CreatePlaneShadow();

    // False, and nothing changes, on a device without a stencil. The view is the main camera's
    // until another has been named.
    bool OpenPlaneShadow(bool enable, engine::Color shadowColor, engine::Vector4 lightDir,
                         int layerMask, ModelData* model);
    bool OpenPlaneShadow(bool enable, engine::Color shadowColor, engine::Vector4 lightDir,
                         int layerMask, ModelData* model, engine::Camera* followCamera);
    void Clear();  // once there is a camera, its object ends, and this component with it
    engine::Vector4 mLightDir{0};

    static inline engine::Ref<engine::Camera> PlaneShadowCam;
    static inline bool OpenHandlePostEffect = true;
    static bool GetOpenPlaneShadow() { return EnabledShadow; }
    static engine::Camera* GetPlaneShadowCamera();  // null while the shadows are off
    // Draws them into the texture now, and leaves their camera switched off.
    static void HandlePlaneShadowCamForPostEffect(engine::RenderTexture* target);

    void late_update() override;
    void end() override;
    static void describe(engine::Describe<CharacterPlaneShadow>& c);

private:
    engine::Camera* view() const;
    void CreateShadowCamera();

    static inline engine::Ref<engine::SceneObject> planeShadowObject;
    static inline bool EnabledShadow = false;
    static const engine::Reset reset_;

    ModelRef mTargetModeldata;
    engine::Ref<engine::Camera> mFollowCam;
};

}  // namespace client
