// `EffectLines`: the lightning and the arc of one effect's object. Each is the one that its author
// gave it, or is added on demand, with a plain line if the object has none.
#pragma once

#include "engine/object/ref.h"

namespace engine {
class Component;
class LineRenderer;
class Material;
class SceneObject;
}  // namespace engine

namespace client {

class ChainLightingFx;
class DrawBezierLine;

class EffectLines {
public:
    void notice(engine::Component& part, bool node_is_on);  // each of the object's, in order
    void clear();                                           // before another object, and at its end

    ChainLightingFx& lightning(engine::SceneObject& object);
    DrawBezierLine& arc(engine::SceneObject& object);

    void set_enabled(bool on) const;

private:
    template <typename Drawer>
    Drawer& drawer_on(engine::SceneObject& object, engine::Ref<Drawer>& drawer);

    engine::Ref<engine::LineRenderer> mLineRender;
    engine::Ref<engine::Material> plain_;  // of a line that was added
    engine::Ref<ChainLightingFx> mChainLightingFx;
    engine::Ref<DrawBezierLine> mDrawBezierLine;
};

}  // namespace client
