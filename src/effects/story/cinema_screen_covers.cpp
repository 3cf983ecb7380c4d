/*
 * Makes the objects that cover the screen or mark an effect's time. Each takes two steps: a static
 * function creates it, then `Init` gives it its values.
 */
#include "effects/story/cinema_screen_covers.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

CinemaFadeInOut* CinemaFadeInOut::BeginFade() {
    // The cast holds because `create` is given this very class.
    return static_cast<CinemaFadeInOut*>(create(engine::class_of<CinemaFadeInOut>()));
}

void CinemaFadeInOut::Init(float duration, Color color, FADEMODE mode) {
    fadeMode = mode;
    UIFadeInOutPanel::Init(duration, color, nullptr);
}

void CinemaFadeInOut::describe(engine::Describe<CinemaFadeInOut>& c) { c.base<UIFadeInOutPanel>(); }

CinemaUIEffect* CinemaUIEffect::Create() {
    return SceneObject::create("CinemaUIEffect")->add_component<CinemaUIEffect>();
}

void CinemaUIEffect::Init(float duration, std::string name) {
    mDuration = duration;
    effectName = std::move(name);
    begin();
}

// Takes the whole object, since `Create` made it for this one effect; pointers to it mustn't be
// kept beyond that.
void CinemaUIEffect::conclude() { engine::destroy(&object()); }

void CinemaUIEffect::describe(engine::Describe<CinemaUIEffect>& c) {
    using T = CinemaUIEffect;
    c.base<TimedValue>().stored<&T::mDuration>("mDuration").stored<&T::effectName>("effectName");
}

}  // namespace client
