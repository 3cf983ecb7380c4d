// Lights for characters alone, which a scene's authors place: a main light that shines as the
// object is turned, a back light, and what their flat shadows need.
//
// They publish as they wake and when told to, also by a message of the operation's name; moving
// them changes nothing. The last one to publish wins, and its values outlast it. "VModelLightNum"
// says how many there are: without any, shaders had better not go by values of an earlier scene.
#pragma once

#include "engine/animation/curve.h"
#include "engine/math.h"
#include "engine/scene/component.h"

namespace client {

// What both kinds have.
class ModelLightSet : public engine::Component {
public:
    engine::Color color{1, 1, 1, 1};
    float Intensity = 1;

    engine::Vector3 shadowLightEulerAngles{30, 50, 0};
    engine::Color shadowColor{0.1f, 0.1f, 0.1f, 0.5f};
    float shadowHeight = 0, shadowFalloff = 0.12f;

    engine::Vector3 backLightEulerAngles{30, 50, 0};
    engine::Color backLightColor{1, 1, 1, 1};
    float backLightIntensity = 1;

    // Also turns the object.
    void SetMainLight(engine::Vector3 eulerAngles, engine::Color mainColor, float mainIntensity);
    void SetBackLight(engine::Vector3 eulerAngles, engine::Color bColor, float bIntensity);

    void awake() override;
    void end() override;
    static void describe(engine::Describe<ModelLightSet>& c);

protected:
    void publish_set(engine::Vector3 back_light_angles) const;

private:
    virtual void turn(engine::Vector3 angles) = 0;
};

// Its back light begins at an angle to its main light.
class SceneModelLight : public ModelLightSet {
public:
    engine::Vector3 backLightOffsetByMainLight{0, 90, 0};

    void Reset();

    void awake() override;
    static void describe(engine::Describe<SceneModelLight>& c);

private:
    void turn(engine::Vector3 angles) override;
};

// Also a point light where its object stands, which it publishes in every frame, and which goes out
// with it. `SetMainLight` turns it within its parent.
class SceneModelPointLight : public ModelLightSet {
public:
    float pointLightRange = 5;
    engine::Color pointLightColor{1, 0, 0, 1};
    engine::Curve pointLightIntensity;  // by real seconds since `AllReset`, or since the start
    float pointShadowLightHeightOffset = 2;

    void AllReset();

    void awake() override;
    void update() override;
    void disable() override;
    static void describe(engine::Describe<SceneModelPointLight>& c);

private:
    void turn(engine::Vector3 angles) override;
    void publish_point(double seconds) const;

    double lastTime = 0;
};

}  // namespace client
