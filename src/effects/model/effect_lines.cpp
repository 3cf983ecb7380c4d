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
    if (!mLineRender && node_is_on) mLineRender = engine::as<LineRenderer>(&part);
    if (!mChainLightingFx) mChainLightingFx = engine::as<ChainLightingFx>(&part);
    if (!mDrawBezierLine) mDrawBezierLine = engine::as<DrawBezierLine>(&part);
}

ChainLightingFx& EffectLines::lightning(SceneObject& object) {
    return borrow<BoltSettings>(mChainLightingFx, lightning_borrowed_, object);
}

DrawBezierLine& EffectLines::arc(SceneObject& object) {
    return borrow<ArcSettings>(mDrawBezierLine, arc_borrowed_, object);
}

template <typename Settings, typename Drawer>
Drawer& EffectLines::borrow(Ref<Drawer>& drawer, bool& borrowed, SceneObject& object) {
    if (undo_.empty() || !mLineRender) borrow_line(object);
    if (!drawer) {
        drawer = object.add_component<Drawer>();
        undo_.emplace_back([drawer] { destroy_now(drawer.get()); });
    } else if (!borrowed) {
        undo_.emplace_back([drawer, authored = Settings(*drawer)] {
            if (drawer) static_cast<Settings&>(*drawer) = authored;
        });
    }
    borrowed = true;
    return *drawer;
}

void EffectLines::borrow_line(SceneObject& object) {
    if (const LineRenderer* const now = mLineRender.get()) {
        undo_.emplace_back([line = mLineRender, points = now->positions(),
                            in_world = now->world_space(),
                            widths = std::pair(now->start_width(), now->end_width()),
                            colors = std::pair(now->start_color(), now->end_color())] {
            if (!line) return;
            line->set_positions(points);
            line->set_world_space(in_world);
            line->set_widths(widths.first, widths.second);
            line->set_colors(colors.first, colors.second);
        });
        return;
    }
    const Ref plain = engine::make<engine::Material>(
        ShaderManager::Instance().FindShader("V/Particles/Additive"));
    mLineRender = object.add_component<LineRenderer>();
    mLineRender->set_shared_material(plain.get());
    undo_.emplace_back([line = mLineRender, plain] {
        destroy_now(line.get());
        destroy(plain.get());
    });
}

void EffectLines::set_enabled(bool on) const {
    if (mLineRender) mLineRender->set_enabled(on);
    if (mChainLightingFx) mChainLightingFx->set_enabled(on);
    if (mDrawBezierLine) mDrawBezierLine->set_enabled(on);
}

void EffectLines::undo() {
    for (auto& step : std::exchange(undo_, {})) step();
    lightning_borrowed_ = arc_borrowed_ = false;
}

}  // namespace client
