/*
 * Moves an object a step nearer to its target in each update, and shifts its panel's clip offset
 * the other way. Begin finds or adds the component, aims it and enables it; the updates then run
 * until spring_towards reports an arrival, which disables the component and calls onFinished.
 */
#include "ui/toolkit/controls/motion/spring_panel.h"

#include "engine/object/describe.h"
#include "engine/reset.h"
#include "ui/toolkit/controls/motion/spring.h"
#include "ui/toolkit/controls/notifications.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/tools/real_time.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

const engine::Reset reset{SpringPanel::current};

}  // namespace

SpringPanel* SpringPanel::Begin(SceneObject* object, Vector3 position, float strength) {
    auto* const spring = object ? WDGTTools::AddMissingComponent<SpringPanel>(*object) : nullptr;
    if (!spring) return nullptr;
    // This adds the kept offset: with an offset of (0, 10, 0), a position of (0, 200, 0) makes the
    // target (0, 210, 0).
    spring->set_target(position);
    spring->strength = strength;
    spring->set_enabled(true);
    return spring;
}

void SpringPanel::start() {
    mPanel = object().component<UIPanel>();
    mDrag = object().component<UIScrollView>();
}

void SpringPanel::AdvanceTowardsPosition() {
    const Ref<SpringPanel> self = this;
    const Vector3 before = transform().local_position();
    // The 0.01 is a squared distance, so it lands from within 0.1 units.
    const auto [after, arrived] =
        spring_towards(before, mTarget, strength, RealTime::deltaTime(), 0.01f);
    // Disabled before the callback, so that an onFinished that calls Begin leaves the spring
    // running.
    if (arrived) set_enabled(false);
    transform().set_local_position(after);
    if (mPanel) mPanel->set_clipOffset(mPanel->clipOffset() - Vector2(after - before));
    if (mDrag) mDrag->UpdateScrollbars(false);
    if (!arrived || !self) return;
    const AsCurrent telling(current, this);
    onFinished();
}

void SpringPanel::describe(engine::Describe<SpringPanel>& c) {
    c.base<Component>()
        .stored<&SpringPanel::mTarget>("mTarget")
        .stored<&SpringPanel::strength>("strength")
        .stored<&SpringPanel::offset>("offset");
}

}  // namespace client
