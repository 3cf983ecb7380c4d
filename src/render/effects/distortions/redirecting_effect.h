// `RedirectingEffect`: the base of effects that have their camera draw into a texture, and bring
// that to the camera's target on the shared grid, through a material.
//
//     void ScreenWaveEffect::before_render() { redirect(mDownSampleCount, 16); }
//
// The camera has its own target back before image effects and other cameras get their turn. Of two
// such effects at once, the later on the camera shows.
#pragma once

#include "engine/scene/component.h"
#include "render/pooled_texture.h"

namespace engine {
class Camera;
class Material;
}  // namespace engine

namespace client {

class RedirectingEffect : public engine::Component {
public:
    void after_render() override;
    void disable() override { restore(); }
    void end() override;
    static void describe(engine::Describe<RedirectingEffect>& c);

protected:
    RedirectingEffect() = default;

    // For this one picture, at the screen's size divided. Does nothing without a material that
    // draws.
    void redirect(float divisor, int depth_bits);

    engine::Ref<engine::Material> mDistortionMaterial;  // ends with the effect
    PooledTexture mMainRT;                              // held while the camera is redirected

private:
    void restore();

    engine::Ref<engine::Camera> camera_;
    engine::Ref<engine::RenderTexture> own_target_;  // the camera's
};

}  // namespace client
