/*
 * Fills `shader` by name before the base class starts, so that the base's own start runs with it
 * already set.
 */
#include "render/effects/shadow_out_line.h"

#include "engine/graphics/shading/shader.h"
#include "engine/object/describe.h"
#include "render/effect_shader.h"

namespace client {

void ShadowOutLine::start() {
    shader = find_effect_shader("Hidden/V/Scene/ShadowOutLine");
    ImageEffectBase::start();
}

void ShadowOutLine::describe(engine::Describe<ShadowOutLine>& c) { c.base<ImageEffectBase>(); }

}  // namespace client
