// `VLight`: one of a scene's own lights, beside its main one: from a direction, or from a point
// with a range. It counts while it is active, and `VLightManager` hands it to the shaders. Whatever
// moves, turns or tints it, an animation for one, is noticed in its frame step.
#pragma once

#include "engine/math.h"
#include "engine/scene/component.h"

namespace client {

class VLight : public engine::Component {
public:
    enum class VLightType : int { Directional, Point };

    // Each setter tells the manager, and makes one if there is none. That of the type has it
    // collect its lights anew: those that aren't below it drop out, until they are switched on
    // again.
    VLightType LightType() const { return lightType; }
    void set_LightType(VLightType type);
    engine::Color Color() const { return mColor; }
    void set_Color(engine::Color color);
    float Intensity() const { return mIntensity; }
    void set_Intensity(float intensity);
    float Range() const { return mRange; }
    void set_Range(float range);
    engine::Vector3 LDir() const { return mDir; }  // only kept: it shines as its object is turned
    void set_LDir(engine::Vector3 direction);
    bool LowProfilerLight() const { return mLowProfilerLight; }  // the one of the lowest level
    void set_LowProfilerLight(bool marked);

    void enable() override;
    void disable() override;
    void update() override;
    static void describe(engine::Describe<VLight>& c);

private:
    VLightType lightType = VLightType::Directional;
    engine::Color mColor{1, 1, 1, 1};
    float mIntensity = 1, mRange = 10;
    bool mLowProfilerLight = false;
    engine::Vector3 mDir{0};

    engine::Color lastColor{0, 0, 0, 0};
    float lastIntensity = 0, lastRange = 0;
    engine::Quaternion lastRotation{0, 0, 0, 0};
    engine::Vector3 lastPosition{0};
};

}  // namespace client
