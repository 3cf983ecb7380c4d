// `SceneRippleEffect`: sends one ring outward through a mesh renderer's shared material, and then
// gives that its shader back. Distances are texture coordinates, and speeds are for each frame.
#pragma once

#include "effects/timed_value.h"

namespace engine {
class Material;
class Shader;
}  // namespace engine

namespace client {

class SceneRippleEffect : public TimedValue {
public:
    SceneRippleEffect();
    ~SceneRippleEffect() override;

    float maxWaveSpeed = 0, minWaveSpeed = 0.01f, dampSpeed = 0.0015f;
    float waveIntensity = 0, ringWidth = 0, radius = 0;
    bool testMode = false;  // it repeats, and shows changes of the values above at once

    void Init(float centerX, float centerY, float waveIntensity, float ringWidth, float radius,
              float maxWaveSpeed, float minWaveSpeed, float dampSpeed);

    static void describe(engine::Describe<SceneRippleEffect>& c);

private:
    bool show(Moment) override;
    void conclude() override;
    void rewind();
    void write_shape();

    float curWaveSpeed = 0, pastDistance = 0, endDistance = 0;
    engine::Ref<engine::Shader> oldShader;
    engine::Ref<engine::Material> material;
};

}  // namespace client
