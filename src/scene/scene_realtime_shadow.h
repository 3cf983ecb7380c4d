// `SceneRealtimeShadow`: the shadows of everything around the main role, from the object called
// "Directional light". Its own object becomes the light's camera.
//
//     shadow.mainRoleTrans, shadow.MainCameraTrans = hero:GetTransform(), eye.transform
//     shadow.sceneLightDirection = Vector3.zero        -- whatever the value: it reads the light
//     shadow:OpenShadowmaskDistance()
//
// Whatever has a "RenderType" that "V/Util/ShadowCaster" knows casts. Shaders get the map as
// "_VShadowMapTexture", and "_shadowMapProjectionMatrix", from the world to -1..1.
// `ProjectionShadowMap` writes that name too: never have both on.
//
// To keep shadows still, the camera follows the role in steps of half a unit, and its view grows in
// steps of 1.9, as the player's camera gets far or low.
#pragma once

#include <optional>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace engine {
class Camera;
}

namespace client {

class SceneRealtimeShadow : public engine::Component {
public:
    int mShadowResolution = 4096;
    int shadowHeight = 85, downClipPlane = 20;  // how far it sees before and behind the role
    int shadowRange = 45, maxShadowRange = 50;  // half the side of its view, at first and at most
    engine::Ref<engine::Transform> mainRoleTrans, mainCameraTrans;

    void OpenShadowmaskDistance();    // again: with a new camera and map
    void OpenSceneShadow(bool open);  // shaders have no map while it is shut
    void read_light();

    void update() override;
    void end() override;
    static void describe(engine::Describe<SceneRealtimeShadow>& c);

private:
    void follow_role();
    void fit_view();
    float far_plane() const { return float(shadowHeight) + float(downClipPlane); }

    engine::Ref<engine::Camera> mLightCamera;
    engine::Ref<engine::RenderTexture> map_;
    engine::Vector3 mLightDir{0};  // towards it
    std::optional<engine::Vector3> mPreModelPos;
};

}  // namespace client
