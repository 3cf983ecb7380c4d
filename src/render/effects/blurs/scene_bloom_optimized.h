// `SceneBloomOptimized`: the cheap bloom (`fast_bloom.h`) as an effect of a camera, with or without
// the stack. Without its shader it switches itself off at its start.
#pragma once

#include "engine/scene/component.h"
#include "render/effects/blurs/fast_bloom.h"

namespace engine {
class Shader;
}

namespace client {

class SceneBloomOptimized : public engine::Component {
public:
    using Resolution = FastBloom::Resolution;
    using BlurType = FastBloom::BlurType;

    engine::Ref<engine::Shader> shader;
    float threshold = 0.25f, intensity = 0.75f, blurSize = 1;
    Resolution resolution = Resolution::Low;
    int blurIterations = 1;
    BlurType blurType = BlurType::Standard;

    void SetArg(Resolution _resolution, BlurType _blurType, float _threshold, float _intensity,
                float _blurSize, int _iterations);

    void awake() override;
    void start() override;
    void disable() override;
    void apply_effect(engine::RenderTexture* source, engine::RenderTexture* destination) override;
    static void describe(engine::Describe<SceneBloomOptimized>& c);

private:
    engine::Ref<engine::Material> m_Material;
};

}  // namespace client
