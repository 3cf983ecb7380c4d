// `ImageEffectBase`: the base of effects that change a camera's picture through one material.
//
//     void GrayScreenEffect::start() {
//         shader = find_effect_shader("V/ScreenEffect/GrayScreen_Effect_Shader");
//         ImageEffectBase::start();
//     }
//     void GrayScreenEffect::apply_effect(RenderTexture* source, RenderTexture* destination) {
//         draw(source, destination);
//     }
//
// An effect that can't work here switches itself off at its start. That is checked once only.
#pragma once

#include "engine/scene/component.h"

namespace engine {
class Material;
class Shader;
}  // namespace engine

namespace client {

class ImageEffectBase : public engine::Component {
public:
    ImageEffectBase();
    ~ImageEffectBase() override;

    engine::Ref<engine::Shader> shader;

    // Made on first use, and destroyed whenever the effect is switched off. Null without a shader.
    engine::Material* material();

    void start() override;
    void disable() override;
    void end() override;
    static void describe(engine::Describe<ImageEffectBase>& c);

protected:
    // Through one pass of the material, or all. Without a material the picture passes as it is.
    void draw(engine::RenderTexture* source, engine::RenderTexture* destination, int pass = -1);

private:
    engine::Ref<engine::Material> m_Material;
};

}  // namespace client
