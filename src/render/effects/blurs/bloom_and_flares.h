// `BloomAndFlares`: a bloom as an effect of a camera. What is bright is taken out at a quarter of
// the size, spread by separable blurs or by a filter of three passes, and blended over the picture.
//
// When one of its four shaders is missing or the device can't, it says so and switches itself off.
#pragma once

#include <array>

#include "engine/scene/component.h"

namespace engine {
class Material;
}

namespace client {

class PooledTexture;

class BloomAndFlares : public engine::Component {
public:
    enum class TweakMode34 : int { Basic, Complex };
    enum class BloomScreenBlendMode : int { Screen, Add };
    enum class HDRBloomMode : int { Auto, On, Off };

    BloomScreenBlendMode screenBlendMode = BloomScreenBlendMode::Add;  // with HDR it always adds
    HDRBloomMode hdr = HDRBloomMode::Auto;
    float sepBlurSpread = 1.5f;
    float bloomIntensity = 1;
    float bloomThreshold = 0.5f;
    int bloomBlurIterations = 2;  // at least 1
    bool useMobileBloom = false;  // the filter of three passes

    // Only kept.
    TweakMode34 tweakMode = TweakMode34::Basic;
    float useSrcAlphaAsMask = 0;

    void SetArg(int tweak, int blendMode, int HDR, float intensity, float threshold,
                int blurIteration, float blurSpread);

    void start() override;
    void end() override;
    void apply_effect(engine::RenderTexture* source, engine::RenderTexture* destination) override;
    static void describe(engine::Describe<BloomAndFlares>& c);

private:
    enum Role { kBlend, kSeparableBlur, kBrightPass, kMobileBloom, kRoles };

    bool CheckResources();
    bool wants_hdr(const engine::RenderTexture& source) const;
    void spread_separably(engine::RenderTexture& source, bool doHdr, PooledTexture& glow);
    void spread_in_three_passes(engine::RenderTexture& source, bool doHdr, PooledTexture& glow);

    std::array<engine::Ref<engine::Material>, kRoles> materials_;
};

}  // namespace client
