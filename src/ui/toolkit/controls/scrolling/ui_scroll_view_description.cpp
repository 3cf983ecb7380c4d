/*
 * Registers UIScrollView with the engine under string names: its enumerations, its fields, its
 * callbacks and the methods that may be called by name. No scrolling happens here; the one
 * function only fills in the description it is handed, as a single chain that is broken once to
 * let a helper add its part. The strings are what the outside goes by, so they have to agree with
 * whoever uses them, whatever the C++ members are called.
 */
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/bars/ui_progress_bar.h"
#include "ui/toolkit/controls/scrolling/ui_center_on_child.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/script_members.h"
#include "ui/toolkit/ui_panel.h"

namespace client {

// The bars depend on one of these names: CheckScrollbars hooks itself to a bar's onChange with the
// string "OnScrollBar", not with a member pointer. Renaming the method in C++ alone would be
// caught by the compiler, but a changed string here would not be, and it must match the one used
// there.
void UIScrollView::describe(engine::Describe<UIScrollView>& c) {
    using V = UIScrollView;
    // The panel is named as a need because the view works through it: the clip region that the
    // bars are measured against is the panel's, and update_bar gives up without one.
    c.base<Component>()
        .needs<UIPanel>()
        .enumeration<Movement>("Movement", {{"Horizontal", Movement::Horizontal},
                                            {"Vertical", Movement::Vertical},
                                            {"Unrestricted", Movement::Unrestricted},
                                            {"Custom", Movement::Custom}})
        .enumeration<ShowCondition>("ShowCondition",
                                    {{"Always", ShowCondition::Always},
                                     {"OnlyIfNeeded", ShowCondition::OnlyIfNeeded},
                                     {"WhenDragging", ShowCondition::WhenDragging}})
        .enumeration<contentAlign>("contentAlign", {{"AlignMin", contentAlign::AlignMin},
                                                    {"AlignMax", contentAlign::AlignMax}})
        .stored<&V::scale>("scale")
        .stored<&V::relativePositionOnReset>("relativePositionOnReset")
        .property<&V::list>("list")
        .property<&V::centerOnChild>("centerOnChild")
        .property<&V::panel>("panel")
        .property<&V::isDragging>("isDragging")
        .property<&V::bounds>("bounds")
        .property<&V::canMoveHorizontally>("canMoveHorizontally")
        .property<&V::canMoveVertically>("canMoveVertically")
        .property<&V::shouldMoveHorizontally>("shouldMoveHorizontally")
        .property<&V::shouldMoveVertically>("shouldMoveVertically")
        .property<&V::currentMomentum, &V::set_currentMomentum>("currentMomentum")
        .property<get_callback<&V::onDragStarted>, set_callback<&V::onDragStarted>>("onDragStarted")
        .property<get_callback<&V::onDragFinished>, set_callback<&V::onDragFinished>>(
            "onDragFinished")
        .property<get_callback<&V::onMomentumMove>, set_callback<&V::onMomentumMove>>(
            "onMomentumMove")
        .property<get_callback<&V::onStoppedMoving>, set_callback<&V::onStoppedMoving>>(
            "onStoppedMoving")
        .property<get_callback<&V::onPressCallback>, set_callback<&V::onPressCallback>>(
            "onPressCallback")
        .property<get_callback<&V::onDragCallback>, set_callback<&V::onDragCallback>>(
            "onDragCallback")
        .function<[](V& view, bool instant) { return view.RestrictWithinBounds(instant); }>(
            "RestrictWithinBounds", "instant")
        .function<[](V& view, bool instant, bool horizontal, bool vertical) {
            // RestrictWithinBounds is overloaded, so a plain member pointer would be ambiguous as
            // a template argument. Each lambda picks one overload by its parameters, and both go
            // under the same name, told apart by their argument lists.
            return view.RestrictWithinBounds(instant, horizontal, vertical);
        }>("RestrictWithinBounds", "instant, horizontal, vertical")
        .function<[](V& view, std::optional<bool> recalculate) {
            // The argument may be left out, which counts as true: the bounds are then measured
            // again before the bars are set. Only an explicit false keeps the bounds as they are.
            view.UpdateScrollbars(recalculate.value_or(true));
        }>("UpdateScrollbars", "recalculate")
        .function<&V::SetDragAmount>("SetDragAmount", "x, y, updateScrollbars")
        .function<&V::MoveRelative>("MoveRelative", "relative")
        .function<&V::MoveAbsolute>("MoveAbsolute", "absolute")
        .function<&V::Press>("Press", "pressed")
        .function<&V::Drag>("Drag")
        .operation<&V::DisableSpring>("DisableSpring")
        .operation<&V::InvalidateBounds>("InvalidateBounds")
        .operation<&V::ResetPosition>("ResetPosition")
        .operation<&V::UpdatePosition>("UpdatePosition")
        .operation<&V::OnScrollBar>("OnScrollBar")
        .operation<&V::Scroll>("Scroll", "delta")
        .operation<&V::OnPan>("OnPan", "delta");
    // Adds to the same description, so it stands between the two halves of the chain and has to be
    // a statement of its own.
    describe_drag_effect(c);
    // These names include mContentAlgin, spelled just as the field is; anything that refers to the
    // setting has to use that spelling.
    c.setting<&V::movement>("movement")
        .setting<&V::dragEffect>("dragEffect")
        .setting<&V::restrictWithinPanel>("restrictWithinPanel")
        .setting<&V::disableDragIfFits>("disableDragIfFits")
        .setting<&V::smoothDragStart>("smoothDragStart")
        .setting<&V::iOSDragEmulation>("iOSDragEmulation")
        .setting<&V::scrollWheelFactor>("scrollWheelFactor")
        .setting<&V::momentumAmount>("momentumAmount")
        .setting<&V::dampenStrength>("dampenStrength")
        .setting<&V::horizontalScrollBar>("horizontalScrollBar")
        .setting<&V::verticalScrollBar>("verticalScrollBar")
        .setting<&V::showScrollBars>("showScrollBars")
        .setting<&V::customMovement>("customMovement")
        .setting<&V::contentPivot>("contentPivot")
        .setting<&V::mContentAlgin>("mContentAlgin")
        .setting<&V::contentSize>("contentSize");
}

}  // namespace client
