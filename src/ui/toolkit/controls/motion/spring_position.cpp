/*
 * Pulls an object to a target in local or world space, a step in each update, in game time or real
 * time. Begin aims and enables the spring; the first update fixes how near counts as landed, and
 * the later ones keep to that. The update that lands goes through arrive(), which disables the
 * spring before it tells the scroll view, the callback and the message receiver, in that order.
 */
#include "ui/toolkit/controls/motion/spring_position.h"

#include "engine/object/describe.h"
#include "ui/toolkit/controls/motion/spring.h"
#include "ui/toolkit/controls/notifications.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/script_members.h"
#include "ui/toolkit/tools/real_time.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

SpringPosition* SpringPosition::Begin(SceneObject* object, Vector3 position, float strength) {
    auto* const spring = object ? WDGTTools::AddMissingComponent<SpringPosition>(*object) : nullptr;
    if (!spring) return nullptr;
    spring->target = position;
    spring->strength = strength;
    // A spring that is already under way gets a new target here, so its landing distance must be
    // measured afresh, and not only when enable() runs.
    spring->mThreshold.reset();
    spring->set_enabled(true);
    return spring;
}

void SpringPosition::bring_back(Transform& moved, Vector3 way, bool immediate) {
    const Vector3 place = moved.local_position() + way;
    if (immediate) {
        // A spring still running would pull the object off its new place in its next update.
        stop(moved.object());
        moved.set_local_position(place);
    } else if (SpringPosition* const spring = Begin(&moved.object(), place, 13)) {
        // Begin keeps the flags that an existing spring had, and `place` is a local position, so
        // both are set each time.
        spring->ignoreTimeScale = true;
        spring->worldSpace = false;
    }
}

void SpringPosition::stop(SceneObject& object) {
    if (auto* const spring = object.component<SpringPosition>()) spring->set_enabled(false);
}

void SpringPosition::update() {
    const Vector3 from = worldSpace ? transform().position() : transform().local_position();
    if (!mThreshold) {
        // A share of the squared distance. In local space a way of 100 units gives 10,000 *
        // 0.00001 = 0.1, so it lands from within about 0.32 units; in world space the same way
        // gives 10, or about 3.2 units.
        mThreshold = glm::dot(target - from, target - from) * (worldSpace ? 0.001f : 0.00001f);
    }
    const float seconds = ignoreTimeScale ? RealTime::deltaTime() : engine::Time::delta();
    const auto [next, arrived] = spring_towards(from, target, strength, seconds, *mThreshold);
    worldSpace ? transform().set_position(next) : transform().set_local_position(next);
    if (arrived) arrive();
}

void SpringPosition::arrive() {
    const Ref<SpringPosition> self = this;
    // Off before anyone is told, so that a callback can call Begin on the same object and leave it
    // running.
    set_enabled(false);
    if (updateScrollView) {
        if (auto* const view = WDGTTools::FindInParents<UIScrollView>(&object())) {
            view->UpdateScrollbars(true);
        }
    }
    const AsCurrent telling(current, this);
    if (self) onFinished();
    // Asked again, since onFinished may have destroyed the spring, and with it the fields read
    // here.
    if (self && eventReceiver && !callWhenFinished.empty()) {
        // The receiver gets a copy of the name, so it may change the field or destroy the spring
        // meanwhile.
        eventReceiver->send_message(std::string(callWhenFinished), this);
    }
}

void SpringPosition::describe(engine::Describe<SpringPosition>& c) {
    using S = SpringPosition;
    c.base<Component>()
        .stored<&S::target>("target")
        .stored<&S::strength>("strength")
        .stored<&S::worldSpace>("worldSpace")
        .stored<&S::ignoreTimeScale>("ignoreTimeScale")
        .stored<&S::updateScrollView>("updateScrollView")
        .stored<&S::eventReceiver>("eventReceiver")
        .stored<&S::callWhenFinished>("callWhenFinished")
        .property<&S::current>("current")
        .property<&S::target>("target")
        .property<&S::strength>("strength")
        .property<&S::worldSpace>("worldSpace")
        .property<&S::ignoreTimeScale>("ignoreTimeScale")
        .property<&S::updateScrollView>("updateScrollView")
        .property<&S::callWhenFinished>("callWhenFinished")
        .property<get_callback<&S::onFinished>, set_callback<&S::onFinished>>("onFinished")
        .function<&S::Begin>("Begin");
}

}  // namespace client
