/*
 * Owns the one material of an effect and copies the camera's picture through it. `material` makes
 * it from `shader` on demand, so a derived class sets `shader` before it calls `start` here.
 * Switching off destroys the material, and the next use makes a fresh one without the values set
 * before.
 */
#include "render/effects/image_effect_base.h"

#include "engine/graphics/graphics.h"
#include "engine/object/describe.h"
#include "render/effect_shader.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/bridge/ui_helper.h"

namespace client {

ImageEffectBase::ImageEffectBase() = default;
ImageEffectBase::~ImageEffectBase() = default;

engine::Material* ImageEffectBase::material() {
    if (!m_Material && shader) m_Material = engine::make<engine::Material>(shader.get());
    return m_Material.get();
}

void ImageEffectBase::start() {
    if (!UIHelper::GameRunning) return;
    const auto& supported = ResCommon::instance().supportImageEffects;
    // A missing `supportImageEffects` callback counts as support.
    if ((supported && !supported()) || !check_effect_shader(shader.get())) set_enabled(false);
}

void ImageEffectBase::disable() { engine::destroy_now(m_Material.get()); }
void ImageEffectBase::end() { engine::destroy_now(m_Material.get()); }

void ImageEffectBase::draw(engine::RenderTexture* source, engine::RenderTexture* destination,
                           int pass) {
    // The plain copy still fills the destination, so a broken effect doesn't lose the picture.
    if (!can_draw(material())) return engine::Graphics::copy(source, destination);
    engine::Graphics::copy(source, destination, material(), pass);
}

void ImageEffectBase::describe(engine::Describe<ImageEffectBase>& c) {
    c.base<Component>()
        .stored<&ImageEffectBase::shader>("shader")
        .property<&ImageEffectBase::shader>("shader");
}

}  // namespace client
