// `UIScrollView`: lets the player move the content of its object's panel: by dragging, with
// momentum and a spring back into bounds, by the wheel, and by scroll bars.
//
// The object moves while the panel's clip offset goes the other way, so the window stays where it
// is. It hears no events itself: whatever can be grabbed carries a collider and a
// `UIDragScrollView`. The content is measured at each press; after changing it, say
// `InvalidateBounds` or `UpdateScrollbars`.
//
// One drag, as its callbacks tell it. Any of them may destroy the view. It ends so, too, when what
// the finger holds is destroyed, or hidden as the finger lifts; in a hidden view, once that shows.
//
//     onPressCallback(true)   onDragCallback, and once onDragStarted   onDragFinished
//     onPressCallback(false)  onMomentumMove in each frame             onStoppedMoving
#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "ui/toolkit/controls/motion/drag_plane.h"
#include "ui/toolkit/controls/motion/momentum.h"
#include "ui/toolkit/controls/scrolling/grip.h"
#include "ui/toolkit/ui_widget.h"

namespace client {

class SpringPanel;
class UICenterOnChild;
class UIPanel;
class UIProgressBar;

class UIScrollView : public engine::Component {
public:
    enum class Movement { Horizontal, Vertical, Unrestricted, Custom };
    enum class ShowCondition { Always, OnlyIfNeeded, WhenDragging };
    enum class contentAlign { AlignMin, AlignMax };
    using DragEffect = client::DragEffect;
    using SimpleBounds = std::function<void(Vector3& min, Vector3& max)>;

    static const std::vector<UIScrollView*>& list();  // the enabled ones

    Movement movement = Movement::Horizontal;
    Vector2 customMovement{1, 0};  // how much of a drag counts on each axis
    DragEffect dragEffect = DragEffect::MomentumAndSpring;
    bool restrictWithinPanel = true, disableDragIfFits = false;
    bool smoothDragStart = true;      // the way that made a press a drag doesn't count
    bool iOSDragEmulation = true;     // half the speed outside the bounds, with the spring
    float scrollWheelFactor = 0.25f;  // 0: no wheel
    float momentumAmount = 35, dampenStrength = 9;
    UIWidget::Pivot contentPivot = UIWidget::Pivot::TopLeft;  // where `ResetPosition` goes

    // They move the view from when it next starts or is enabled. 0 is the left, and the top.
    Ref<UIProgressBar> horizontalScrollBar, verticalScrollBar;
    ShowCondition showScrollBars = ShowCondition::OnlyIfNeeded;

    CallbackField<> onDragStarted, onDragFinished, onMomentumMove, onStoppedMoving, onDragCallback;
    CallbackField<bool> onPressCallback;
    // The content's corners for dragging and restricting, in place of `bounds`. It is handed those
    // that were taken last.
    SimpleBounds simpleBounds;
    Ref<UICenterOnChild> centerOnChild;  // takes over the spring while the view coasts

    // Only kept, for recycling lists.
    contentAlign mContentAlgin = contentAlign::AlignMin;
    int contentSize = 0;

    UIPanel* panel();
    virtual Bounds bounds();  // of the widgets below it, in its own space
    void InvalidateBounds() { mBounds.reset(); }
    bool canMoveHorizontally() const { return can_move().x; }
    bool canMoveVertically() const { return can_move().y; }
    virtual bool shouldMoveHorizontally() { return overflows(0); }  // the content is the larger
    virtual bool shouldMoveVertically() { return overflows(1); }
    bool isPressed() const { return mPressed && active(); }
    bool isDragging() const { return isPressed() && mDragStarted; }
    Vector3 currentMomentum() const { return mMomentum.velocity; }  // in the world
    void set_currentMomentum(Vector3 momentum);
    void stop_momentum() { mMomentum.stop(); }

    virtual void MoveRelative(Vector3 relative);
    void MoveAbsolute(Vector3 absolute);  // by a way in the world
    // Scrolls to these fractions, as the bars count them. With `updateScrollbars` only the clip
    // region goes there.
    virtual void SetDragAmount(float x, float y, bool updateScrollbars);
    void ResetPosition();
    // Brings the content back into the panel; false when it is there.
    bool RestrictWithinBounds(bool instant);
    bool RestrictWithinBounds(bool instant, bool horizontal, bool vertical);
    SpringPanel* spring_to_center(const Transform& item, float strength);  // along its axes
    bool is_springing() const;
    void DisableSpring();

    virtual void UpdateScrollbars(bool recalculateBounds = true);  // the bars follow the view
    void OnScrollBar();                                            // the view follows the bars
    void UpdatePosition();                                         // both, with new bounds

    // For the pointer at hand (`UICamera::currentTouch`). A script may press without any: `grip.h`.
    void Press(bool pressed);
    void Drag();
    void Scroll(float delta);
    void OnPan(Vector2 delta);

    void awake() override;
    void enable() override;
    void start() override;
    void late_update() override;
    void disable() override;
    void end() override;

    static void describe(engine::Describe<UIScrollView>& c);

protected:
    virtual bool shouldMove();

private:
    static constexpr int kNoDrag = -10;

    Vector2 axes() const;
    glm::bvec2 can_move() const { return glm::notEqual(axes(), Vector2(0)); }
    Vector2 softness();
    bool overflows(int axis);
    bool restricted();
    void take_content_corners();
    Vector3 way_into_bounds();
    void upgrade();
    void begin_press();
    void set_drag_state(bool pressed, bool started);
    void follow(Vector2 finger);
    void catch_up();
    void coast();

    // In `ui_scroll_view_bars.cpp`.
    UIProgressBar* bar(int axis) const;
    Vector2 bar_values(Vector2 without) const;
    Vector2 resting_amount() const;
    void CheckScrollbars();
    void update_bar(int axis);
    void fade_bars();

    // What older layouts have for `movement` and `contentPivot`.
    Vector3 scale{0};
    Vector2 relativePositionOnReset{0};

    Ref<UIPanel> mPanel;
    int region_listener_ = 0;
    std::optional<Bounds> mBounds;
    Vector3 boundsMin{0}, boundsMax{0};
    Grip grip_;
    DragPlane mPlane;
    Momentum mMomentum;
    Vector2 mDragStartOffset{0};
    int mDragID = kNoDrag;
    std::uint32_t pressed_in_ = 0;  // the frame
    bool caught_ = false;           // the press stopped a spring on its way
    bool mStarted = false, mPressed = false, mDragStarted = false, mShouldMove = false;
    bool mIgnoreCallbacks = false;  // the view and its bars don't answer each other
};

}  // namespace client
