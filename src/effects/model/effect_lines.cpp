/*
 * Collects the line renderer and the two drawers of an effect's object, and adds what is lacking
 * when lightning or arc is asked for. Both drawers share one line.
 */
#include "effects/model/effect_lines.h"

#include "effects/model/chain_lighting_fx.h"
#include "effects/model/draw_bezier_line.h"
#include "engine/graphics/particles/line_renderer.h"
#include "engine/scene/scene_object.h"
#include "resources/shaders/shader_manager.h"

namespace client {

using engine::LineRenderer;
using engine::Ref;
using engine::SceneObject;

void EffectLines::notice(engine::Component& part, bool node_is_on) {
    // The first line on a node that is on wins, whereas the drawers are taken from nodes that are
    // off too.
    if (!mLineRender && node_is_on) mLineRender = engine::as<LineRenderer>(&part);
    if (!mChainLightingFx) mChainLightingFx = engine::as<ChainLightingFx>(&part);
    if (!mDrawBezierLine) mDrawBezierLine = engine::as<DrawBezierLine>(&part);
}

void EffectLines::clear() {
    // Goes before the reset, which drops the reference to the material. Added components stay on
    // the object.
    destroy(plain_.get());
    *this = {};
}

ChainLightingFx& EffectLines::lightning(SceneObject& object) {
    return drawer_on(object, mChainLightingFx);
}

DrawBezierLine& EffectLines::arc(SceneObject& object) { return drawer_on(object, mDrawBezierLine); }

template <typename Drawer>
Drawer& EffectLines::drawer_on(SceneObject& object, Ref<Drawer>& drawer) {
    // The line has to be there before the drawer, since DrawBezierLine looks for it just when
    // enabled.
    if (!mLineRender) {
        plain_ = engine::make<engine::Material>(
            ShaderManager::Instance().FindShader("V/Particles/Additive"));
        mLineRender = object.add_component<LineRenderer>();
        mLineRender->set_shared_material(plain_.get());
    }
    if (!drawer) drawer = object.add_component<Drawer>();
    return *drawer;
}

void EffectLines::set_enabled(bool on) const {
    if (mLineRender) mLineRender->set_enabled(on);
    if (mChainLightingFx) mChainLightingFx->set_enabled(on);
    if (mDrawBezierLine) mDrawBezierLine->set_enabled(on);
}

}  // namespace client
