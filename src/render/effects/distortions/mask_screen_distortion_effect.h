// `MaskScreenDistortionEffect`: the picture shimmers, as over a fire, wherever a thing on the layer
// "AirWall" stands. A second camera, below the effect's own, draws those things into a mask.
//
// It waits out its delay, runs for its duration, and switches itself off. One camera can have one.
// What it needs is looked for once, when its first run begins; if that fails it stays off.
#pragma once

#include <optional>
#include <string_view>

#include "render/effects/distortions/redirecting_effect.h"

namespace engine {
class Shader;
}

namespace client {

class MaskScreenDistortionEffect : public RedirectingEffect {
public:
    static int SPECIALlAYER();  // -1 in a game without it

    // For authors: shaders by the engine's names, and values take effect with every frame.
    bool mTestMode = false;

    // Begins with the delay. With `useAlphaMask` the things keep their shaders, and their alpha
    // makes the mask. The noise is one of the common textures; the last two divide the screen's
    // sides.
    void SetArg(float distortTimeFactor, float distortStrength, float delayTime, float duration,
                bool useAlphaMask, std::string_view noiseTexture, float maskDownSample,
                float mainDownSample);

    void update() override;
    void before_render() override;
    void disable() override;
    void end() override;
    static void describe(engine::Describe<MaskScreenDistortionEffect>& c);

private:
    bool Init();
    engine::Shader* find_shader(std::string_view name) const;
    void start_mask_camera();
    void write_values();

    float mDistortTimeFactor = 0.15f, mDistortStrength = 0.01f;
    float mDelayTime = 0, mDuration = 10;
    float mMaskTexDownSampleCount = 4, mMainTexDownSampleCount = 1;
    bool mUseAlphaMask = false;
    engine::Ref<engine::Texture> mNoiseTexture;

    std::optional<bool> mCanEnable;  // what `Init` found
    engine::Ref<engine::Shader> mMaskObjShader;
    engine::Ref<engine::Camera> mAdditionalCam;
    PooledTexture mMaskRT;

    bool mBegined = false;
    float mCurPassTime = 0;  // of the delay, or of the run
};

}  // namespace client
