// `EffectLines`: the lightning and the arc of one effect's object. Each is the one that its author
// gave it, or is added on demand, with a plain line if the object has none. `undo` leaves the
// object as it came, for its next user.
#pragma once

#include <vector>

#include "core/once.h"
#include "engine/object/ref.h"

namespace engine {
class Component;
class LineRenderer;
class SceneObject;
}  // namespace engine

namespace client {

class ChainLightingFx;
class DrawBezierLine;

class EffectLines {
public:
    void notice(engine::Component& part, bool node_is_on);  // each of the object's, in order
    void clear() { *this = {}; }

    ChainLightingFx& lightning(engine::SceneObject& object);
    DrawBezierLine& arc(engine::SceneObject& object);

    void set_enabled(bool on) const;
    void undo();

private:
    template <typename Settings, typename Drawer>
    Drawer& borrow(engine::Ref<Drawer>& drawer, bool& borrowed, engine::SceneObject& object);
    void borrow_line(engine::SceneObject& object);

    engine::Ref<engine::LineRenderer> mLineRender;
    engine::Ref<ChainLightingFx> mChainLightingFx;
    engine::Ref<DrawBezierLine> mDrawBezierLine;
    bool lightning_borrowed_ = false, arc_borrowed_ = false;
    std::vector<Once<void()>> undo_;
};

}  // namespace client
