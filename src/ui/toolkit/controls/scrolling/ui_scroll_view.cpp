// The scroll view's life and movement. Its bars: `ui_scroll_view_bars.cpp`.
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"

#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/reset.h"
#include "ui/toolkit/controls/bars/ui_progress_bar.h"
#include "ui/toolkit/controls/motion/spring_panel.h"
#include "ui/toolkit/controls/scrolling/ui_center_on_child.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

// In the order of enabling. `enable` adds a view and `disable` takes it out, so the list holds no
// ended view as long as the two come in pairs.
std::vector<UIScrollView*> enabled_views;
const engine::Reset reset{enabled_views};

constexpr std::uint32_t kFramesOfQuickSwipe = 2;

bool by_controller() { return UICamera::currentScheme() == UICamera::ControlScheme::Controller; }

// Depth is left as it is.
Vector3 on_whole_units(Vector3 v) { return {std::nearbyint(v.x), std::nearbyint(v.y), v.z}; }

// The spring adds its offset, which a place that the view can have holds already.
SpringPanel* spring_to(SceneObject& view, Vector3 place, float strength) {
    const auto* const spring = view.component<SpringPanel>();
    return SpringPanel::Begin(&view, spring ? place - spring->offset : place, strength);
}

}  // namespace

const std::vector<UIScrollView*>& UIScrollView::list() { return enabled_views; }

UIPanel* UIScrollView::panel() {
    // Looked up when first asked for, and again while there is none, so that it works before
    // `awake` as well.
    if (!mPanel) mPanel = object().component<UIPanel>();
    return mPanel.get();
}

void UIScrollView::awake() {
    upgrade();
    if (!panel()) return;
    // `restricted` is false without clipping, so the content would never be held within the panel.
    if (mPanel->clipping() == UIPanel::Clipping::None) {
        mPanel->set_clipping(UIPanel::Clipping::ConstrainButDontClip);
    }
    // The listener captures `this`; `end` removes it by the number kept here.
    region_listener_ = mPanel->onClipRegionChanged.add([this] { UpdatePosition(); });
}

void UIScrollView::upgrade() {
    if (movement != Movement::Custom && glm::dot(scale, scale) > 0.001f) {
        const Vector2 weights = std::exchange(scale, Vector3(0));
        // Old weights of (0, 1) become Vertical. Uneven ones such as (1, 0.5) fit no named
        // movement and go on as `customMovement`. The old field is zeroed, so a second call
        // changes nothing.
        movement = weights == Vector2(1, 0)   ? Movement::Horizontal
                   : weights == Vector2(0, 1) ? Movement::Vertical
                   : weights == Vector2(1, 1) ? Movement::Unrestricted
                                              : Movement::Custom;
        if (movement == Movement::Custom) customMovement = weights;
    }
    if (contentPivot == UIWidget::Pivot::TopLeft && relativePositionOnReset != Vector2(0)) {
        const Vector2 amount = std::exchange(relativePositionOnReset, Vector2(0));
        // Amounts count down from the top and pivots up from the bottom, so an old (0.5, 0) is
        // looked up as (0.5, 1).
        contentPivot = WDGTMath::GetPivot({amount.x, 1 - amount.y});
    }
}

void UIScrollView::enable() {
    enabled_views.push_back(this);
    // At the first enabling the bars are left to `start`.
    if (mStarted) CheckScrollbars();
}

void UIScrollView::start() {
    mStarted = true;
    CheckScrollbars();
}

void UIScrollView::disable() { std::erase(enabled_views, this); }

void UIScrollView::end() {
    if (mPanel) mPanel->onClipRegionChanged.remove(region_listener_);
    for (CallbackField<>* callback :
         {&onDragStarted, &onDragFinished, &onMomentumMove, &onStoppedMoving, &onDragCallback}) {
        *callback = nullptr;
    }
    onPressCallback = nullptr;
    simpleBounds = nullptr;
}

// ---- Measures ----

Vector2 UIScrollView::axes() const {
    if (movement == Movement::Custom) return customMovement;
    return Vector2(movement != Movement::Vertical, movement != Movement::Horizontal);
}

Vector2 UIScrollView::softness() {
    const bool soft = panel() && mPanel->clipping() == UIPanel::Clipping::SoftClip;
    return soft ? mPanel->clipSoftness() : Vector2(0);
}

Bounds UIScrollView::bounds() {
    // Kept until `InvalidateBounds`. They are relative to the view's own transform, so moving the
    // view doesn't make them stale, but changing its content does.
    if (!mBounds) mBounds = WDGTMath::CalculateRelativeWidgetBounds(&transform(), &transform());
    return *mBounds;
}

bool UIScrollView::overflows(int axis) {
    if (!panel()) return false;
    const float needed = 2 * (bounds().extents[axis] + softness()[axis]);
    // Extents of 200 with a softness of 10 need 420; in a view of 400 that is 20 too many.
    // Rounding keeps an excess of a small fraction from counting.
    return WDGTMath::RoundToInt(needed - mPanel->GetViewSize()[axis]) > 0;
}

bool UIScrollView::shouldMove() {
    if (!disableDragIfFits) return true;
    if (!panel()) return false;
    const Vector4 clip = mPanel->finalClipRegion();
    const Bounds content = bounds();
    const auto sticks_out = [&](int axis) {
        const float size = clip[axis + 2];
        const float half = size == 0 ? WDGTTools::screenSize()[axis] : size / 2;
        // Position counts as well as size: content centered 50 off the clip region, with extents
        // of 100, reaches 150 and sticks out of a half size of 120, though it would fit if it were
        // centered. An axis that can't move doesn't count.
        return can_move()[axis] &&
               std::abs(content.center[axis] - clip[axis]) + content.extents[axis] > half;
    };
    return sticks_out(0) || sticks_out(1);
}

bool UIScrollView::restricted() {
    return restrictWithinPanel && panel() && mPanel->clipping() != UIPanel::Clipping::None;
}

void UIScrollView::take_content_corners() {
    // Called through a copy, so the function may replace `simpleBounds` while it runs.
    if (const SimpleBounds ask = simpleBounds) return ask(boundsMin, boundsMax);
    const Bounds content = bounds();
    boundsMin = content.center - content.extents;
    boundsMax = content.center + content.extents;
}

Vector3 UIScrollView::way_into_bounds() {
    take_content_corners();
    return panel() ? mPanel->CalculateConstrainOffset(boundsMin, boundsMax) : Vector3(0);
}

// ---- Moving ----

void UIScrollView::set_currentMomentum(Vector3 momentum) {
    mMomentum.velocity = momentum;
    // Without this `late_update` returns before it coasts, and the momentum given would have no
    // effect.
    mShouldMove = true;
}

void UIScrollView::MoveRelative(Vector3 relative) {
    // A way that is infinite or not a number would spoil the position for good, since later moves
    // add to it.
    if (!std::isfinite(glm::length(relative))) return;
    transform().set_local_position(transform().local_position() + relative);
    if (panel()) mPanel->set_clipOffset(mPanel->clipOffset() - Vector2(relative));
    // The content's bounds are in the view's space and haven't changed, so they needn't be
    // measured again.
    UpdateScrollbars(false);
}

void UIScrollView::MoveAbsolute(Vector3 absolute) {
    MoveRelative(transform().vector_to_local(absolute));
}

void UIScrollView::SetDragAmount(float x, float y, bool updateScrollbars) {
    DisableSpring();
    take_content_corners();
    const Bounds content = bounds();
    if (!panel() || content.extents.x == 0 || content.extents.y == 0) return;
    if (std::isnan(x) || std::isnan(y)) return;

    // How far the clip region's middle gets from the content's, to either side.
    const Vector2 reach = Vector2(content.extents) - mPanel->GetViewSize() / 2.0f + softness();
    // From fractions to sides, -1 to 1, with y turned round because 0 is the top. With content
    // extents of 300, a view size of 400 and no softness, `reach` is 100: x = 0 puts the clip
    // region's middle 100 left of the content's, x = 0.5 on it and x = 1 100 to the right.
    const Vector2 side = glm::clamp(Vector2(x, 1 - y), 0.0f, 1.0f) * 2.0f - 1.0f;
    const Vector2 before = mPanel->finalClipRegion();
    // Chosen axis by axis: where the view can't move, the clip region stays where it was.
    const Vector2 after = glm::mix(before, Vector2(content.center) + reach * side, can_move());
    if (!updateScrollbars) {
        // The object goes the opposite way by the same amount, which keeps the window in place.
        transform().set_local_position(transform().local_position() + Vector3(before - after, 0));
    }
    mPanel->set_clipOffset(after - Vector2(mPanel->baseClipRegion()));
    if (updateScrollbars) UpdateScrollbars(mDragID == kNoDrag);
}

void UIScrollView::ResetPosition() {
    if (!active()) return;
    InvalidateBounds();
    const Vector2 amount = resting_amount();
    // The first call moves the object and the clip region together. The second finds the region
    // already there, so it moves nothing more and brings the bars along.
    SetDragAmount(amount.x, amount.y, false);
    SetDragAmount(amount.x, amount.y, true);
}

bool UIScrollView::RestrictWithinBounds(bool instant) {
    return RestrictWithinBounds(instant, canMoveHorizontally(), canMoveVertically());
}

bool UIScrollView::RestrictWithinBounds(bool instant, bool horizontal, bool vertical) {
    const Vector3 way = way_into_bounds() * Vector3(horizontal, vertical, 0);
    // The length is squared, so a way shorter than about 0.3 counts as being within bounds. That
    // keeps tiny remainders from starting a spring again and again. Written with a negation, it
    // also turns away a way that is not a number.
    if (!(glm::dot(way, way) > 0.1f)) return false;
    if (!instant && dragEffect == DragEffect::MomentumAndSpring) {
        spring_to(object(), on_whole_units(transform().local_position() + way), 8);
        // True means that a correction was needed; the spring has only set out, and the view is
        // still out of bounds.
        return true;
    }
    MoveRelative(way);
    for (const int axis : {0, 1}) {
        // Stops the momentum on a corrected axis, which would push the content out again in the
        // next frame. The other axis keeps its own.
        if (std::abs(way[axis]) > 0.01f) mMomentum.velocity[axis] = 0;
    }
    mMomentum.stop_wheel();
    return true;
}

SpringPanel* UIScrollView::spring_to_center(const Transform& item, float strength) {
    if (!panel()) return nullptr;
    const Vector2 place = space_between(&item, &transform())[3];
    // An item at 300 with the clip region's middle at 100 is 200 away, so the view has to go 200
    // back. An axis that can't move gives 0.
    const Vector2 away = (place - Vector2(mPanel->finalClipRegion())) * Vector2(can_move());
    return spring_to(object(), transform().local_position() - Vector3(away, 0), strength);
}

bool UIScrollView::is_springing() const {
    const auto* const spring = object().component<SpringPanel>();
    return spring && spring->enabled();
}

void UIScrollView::DisableSpring() {
    if (auto* const spring = object().component<SpringPanel>()) spring->set_enabled(false);
}

// ---- The player ----

void UIScrollView::set_drag_state(bool pressed, bool started) {
    mPressed = pressed;
    mDragStarted = started;
    if (mPanel) mPanel->set_dragged(isDragging());
}

void UIScrollView::Press(bool pressed) {
    // The grip is asked before `active`, so that a finger's press or release is noted even in a
    // hidden view. Otherwise the grip would still count a lifted finger as its holder.
    if (by_controller() || !grip_.press(pressed) || !active()) return;
    // A new press has yet to become a drag; the old state would make `Drag` skip its start and the
    // offset that goes with it.
    if (smoothDragStart && pressed) set_drag_state(mPressed, false);
    if (!pressed) mDragID = kNoDrag;

    InvalidateBounds();
    // Decided once for the whole press, from fresh bounds: `Drag` and `late_update` go by this
    // flag.
    mShouldMove = shouldMove();
    const bool was_pressed = mPressed;
    set_drag_state(pressed && mShouldMove, mDragStarted);
    if (!mShouldMove) return;

    if (pressed) {
        begin_press();
    } else {
        // Before the check of the bounds, since this may still move the view and give it momentum.
        if (mDragStarted) catch_up();
        // The first and the last page of a pager may rest out of bounds.
        const bool centers = WDGTTools::GetActive(centerOnChild.get());
        if (restricted() && !centers) RestrictWithinBounds(dragEffect == DragEffect::None);
        if (!was_pressed) return;  // a finger took over from the script, and has ended it
        if (mDragStarted) {
            onDragFinished();
        } else if (centers && caught_ && !is_springing()) {
            centerOnChild->CenterOnNearest();
        }
    }
    onPressCallback(pressed);
}

void UIScrollView::begin_press() {
    // Has to be read before `DisableSpring`, after which it would be false.
    caught_ = is_springing();
    pressed_in_ = engine::Time::frame();
    mMomentum.stop();
    DisableSpring();
    // The finger is followed on a plane through the point touched, turned like the view, so tilted
    // views move as they look.
    mPlane = {UICamera::lastWorldPosition, transform().rotation()};
    mDragStartOffset = Vector2(0);
    // A stopped spring or fling may leave fractions behind; the position and the clip offset are
    // both put on whole units.
    transform().set_local_position(on_whole_units(transform().local_position()));
    if (panel()) mPanel->set_clipOffset(on_whole_units({mPanel->clipOffset(), 0}));
    // Without a smooth start the press itself begins the drag, so `onDragStarted` comes before the
    // finger has moved.
    if (smoothDragStart || !active()) return;
    set_drag_state(true, true);
    onDragStarted();
}

void UIScrollView::Drag() {
    if (by_controller()) return;
    // Told before the checks, so it also hears of drags that move nothing here, and what it
    // changes counts in the checks below.
    onDragCallback();
    const UICamera::Pointer touch = UICamera::currentTouch;
    if (!active() || !mShouldMove || !touch || !grip_.holds()) return;
    if (mDragID == kNoDrag) mDragID = UICamera::currentTouchID;
    touch->clickNotification = UICamera::ClickNotification::BasedOnDelta;

    if (smoothDragStart && !mDragStarted) {
        set_drag_state(mPressed, true);
        // `follow` takes this off the finger's place, so the view doesn't jump when the drag
        // begins: if 12 pixels made it a drag, a finger at 112 is followed as if at 100.
        mDragStartOffset = touch->totalDelta;
        onDragStarted();
    }
    // Asked again, as `onDragStarted` may have hidden the view.
    if (active()) follow(touch->pos);
}

// What begins a smooth drag moves nothing. Of a quick swipe on a slow phone that is nearly all.
void UIScrollView::catch_up() {
    const UICamera::Pointer touch = UICamera::currentTouch;
    // A press in frame 100 that lifts in frame 102 is caught up with; one that lifts in frame 103
    // is not. Nor is one whose offset is zero, as nothing was held back.
    if (!touch || mDragStartOffset == Vector2(0) ||
        engine::Time::frame() - pressed_in_ > kFramesOfQuickSwipe) {
        return;
    }
    // With the offset gone, the same finger position now yields the distance that was held back.
    mDragStartOffset = Vector2(0);
    follow(touch->pos);
    mMomentum.velocity /= 2;  // as after a swipe of two steps
}

void UIScrollView::follow(Vector2 finger) {
    const Camera* const camera = UICamera::currentCamera.get();
    if (!camera) return;
    const auto moved = mPlane.advance(camera->screen_ray({finger - mDragStartOffset, 0}));
    if (!moved) return;

    // The weights of `axes` belong to the view's own directions, so the way is turned into its
    // space, weighted and turned back: (3, 4) becomes (3, 0) in a horizontal view.
    Vector3 way =
        transform().direction_to_world(transform().direction_to_local(*moved) * Vector3(axes(), 0));
    mMomentum.follow(way, momentumAmount, dragEffect);
    const bool springs = dragEffect == DragEffect::MomentumAndSpring;
    // Measured before the move: once the content is more than 1 unit out of bounds, both the way
    // and the momentum are halved, which feels like a pull against the finger.
    if (springs && iOSDragEmulation && glm::length(way_into_bounds()) > 1) {
        way /= 2;
        mMomentum.velocity /= 2;
    }
    MoveAbsolute(way);
    // With no spring to bring it back later, the content is put back within bounds at once, during
    // the drag.
    if (!springs && restricted()) RestrictWithinBounds(true);
}

void UIScrollView::Scroll(float delta) {
    if (!active() || scrollWheelFactor == 0) return;
    DisableSpring();
    // The wheel needs no press, so this has to let `late_update` run. It only adds: a view that is
    // still coasting isn't stopped by content that fits.
    mShouldMove |= shouldMove();
    mMomentum.turn_wheel(delta * scrollWheelFactor);
}

void UIScrollView::OnPan(Vector2 delta) {
    if (horizontalScrollBar) horizontalScrollBar->OnPan(delta);
    if (verticalScrollBar) verticalScrollBar->OnPan(delta);
    if (horizontalScrollBar || verticalScrollBar) return;
    if (scale.x != 0 || scale.y != 0) Scroll(scale.x != 0 ? delta.x : delta.y);
}

void UIScrollView::late_update() {
    fade_bars();
    if (mPressed && !grip_.is_held()) {  // what the finger held went, or was hidden as it lifted
        // What the grip knew is dropped first. With no holder and no current touch, `Press` then
        // accepts this release as a script's; the old holder would make it refuse.
        grip_ = {};
        return Press(false);
    }
    if (!mShouldMove) return;
    // Returns before the coasting, so momentum gathered under the finger doesn't move the view
    // until it lifts.
    if (mPressed) return mMomentum.hold();
    if (mMomentum.moving()) return coast();

    mMomentum.stop();
    // `mShouldMove` stays set while a spring runs, so `onStoppedMoving` waits for its end.
    // Clearing the flag then makes it come once for each movement.
    if (is_springing()) return;
    mShouldMove = false;
    onStoppedMoving();
}

void UIScrollView::coast() {
    // The weights are in the view's space and `MoveAbsolute` takes a way in the world, so they are
    // turned first.
    const Vector3 push = transform().direction_to_world(Vector3(axes(), 0) * -0.05f);
    MoveAbsolute(mMomentum.coast(push, dampenStrength));
    if (active() && WDGTTools::GetActive(centerOnChild.get())) {
        if (centerOnChild->nextPageThreshold != 0) {
            // With paging, the release has already chosen the item, and a fling on top would carry
            // the view past it.
            mMomentum.stop();
        } else {
            // As the momentum fades, the item that the fling would end nearest to can change, so
            // it is chosen anew after each step.
            centerOnChild->KeepCentered();
        }
    } else if (active() && restricted()) {
        RestrictWithinBounds(false);
    }
    onMomentumMove();
}

}  // namespace client
