// How a `UIScrollViewSystem` moves: under the finger, flung, and where scripts send it. Whatever
// isn't a drag is one tween of the window.
#include "engine/application/time.h"
#include "engine/scene/scene_object.h"
#include "script/lua_script_mgr.h"
#include "ui/framework/scrollview/ui_scroll_view_system.h"
#include "ui/toolkit/input/ui_camera.h"

namespace client {
namespace {

using View = UIScrollViewSystem;
using engine::Time;

constexpr double kSpeedSmoothing = 10;  // a second
constexpr double kDecay = 0.135;        // what a second leaves of the speed
constexpr double kStopSpeed = 1, kShortestFling = 0.01, kShortestStep = 0.001;
constexpr double kFlingSeconds = 0.3;  // at least
constexpr double kMoveSeconds = 0.2, kSnapBackSeconds = 0.5;

struct Coasting {
    double distance = 0, seconds = 0;
};

// Sums the way step by step until the speed falls below `kStopSpeed`; the sign of the speed stays
// in the distance. From 100 with steps of a second, the speeds are 13.5 and 1.8, then 0.25 ends
// it: 2 seconds and about 15.3 units. The step must be above zero, or the speed would never fall
// and the loop never end.
Coasting coasting_from(double speed, double step) {
    const double decay = std::pow(kDecay, step);
    Coasting coasting;
    for (speed *= decay; std::abs(speed) >= kStopSpeed; speed *= decay) {
        coasting.seconds += step;
        coasting.distance += step * speed;
    }
    return coasting;
}

}  // namespace

// ---- The finger ----

Vector2 View::touch_point() const {
    const UICamera::Pointer& touch = UICamera::currentTouch;
    return touch ? stage_->touch_point(touch->pos) : mLastTouchPos;
}

void View::Press(bool pressed) {
    if (pressed && GlobalOpenReaponseClose && isReaponseClose) {
        Singleton<LuaScriptMgr>::Instance().CallLuaFunction("OverallOnClickCall", &object());
    }
    if (!stage_ || !grip_.press(pressed)) return;
    if (pressed) {
        // This halts a running move where it is, without the stop callback. A press let go without
        // a drag still goes through `Release`, which docks the view again.
        mShouldMove = false;
        mMoveSpeed = 0;
        mLastTouchPos = touch_point();
    } else {
        Release();
    }
    request_camera(true);
}

void View::OnDragStart() {
    if (!stage_ || !grip_.holds()) return;
    mDragging = true;
    mLastClipPos = scrolled();
}

void View::Drag() {
    if (!stage_ || !grip_.holds()) return;
    // The last point is followed even while the view is stopped, so that it doesn't jump when
    // dragging works again.
    const Vector2 before = std::exchange(mLastTouchPos, touch_point());
    const glm::dvec2 to = stage_->scrolled() - axis().point(axis().along(mLastTouchPos - before));
    dirty = true;
    if (movementType == MovemenType::Clamped) {
        drag_clamped(to);
    } else if (!mStopScrollView) {
        stage_->scroll_to(to);
    }
}

// On both axes: cells that don't fill the window are centred from left to right, and at its top.
void View::drag_clamped(glm::dvec2 to) {
    if (row().count() == 0) return;
    const auto corner = [&](int index, glm::dvec2 toward) {
        // Finds the scroll at which a cell's corner meets the window's. For a first cell of 100 in
        // a horizontal window of 300, the middle gives 50 - 150 = -100, and half the spare of
        // -200, turned by -1, adds 100: scroll 0.
        const glm::dvec2 spare = glm::dvec2(row().size(index)) - glm::dvec2(stage_->size());
        return axis().point(row().span(index).middle() - half_view()) + toward * spare / 2.0;
    };
    const glm::dvec2 top_left = corner(0, {-1, 1}), bottom_right = corner(CellCount() - 1, {1, -1});
    const glm::dvec2 low(top_left.x, std::min(top_left.y, bottom_right.y));
    const glm::dvec2 high(bottom_right.x, top_left.y);

    const int side = axis().vertical;
    const double now = stage_->scrolled()[side];
    if (now < low[side] || now > high[side]) mMoveSpeed = 0;
    // The limits cross when the cells are narrower than the window. One cell of 100 in 300 has
    // limits 0 and -200, and their mean of -100 centres it.
    to.x = low.x > high.x ? (low.x + high.x) / 2 : std::clamp(to.x, low.x, high.x);
    to.y = std::clamp(to.y, low.y, high.y);
    stage_->scroll_to(to);
}

void View::Release() {
    const double step = std::max<double>(Time::unscaled_delta(), kShortestStep);
    const Coasting fling = coasting_from(std::exchange(mMoveSpeed, 0), step);
    move_ = {stage_->scrolled(), fling.distance, Time::unscaled_now(),
             std::max(kFlingSeconds, fling.seconds * ReduceAcce), scrollTweenType};
    mShouldMove = std::abs(fling.distance) >= kShortestFling;

    const double goal = scrolled() + fling.distance;
    // Only marks the view: the next `advance` replaces this fling with a move to an end, picked by
    // where the fling was heading.
    if (goal >= travel() || goal <= 0) {
        needDock = true;
    } else if (autoDock) {
        DockWithCell();
    }
    const double predicted = scrolled() + move_.distance;
    // Subtracting from 0, rather than negating, keeps a goal of 0 from reaching the script as -0.
    mOnRelease.call(axis().vertical ? 0 - predicted : predicted);
}

void View::DockWithCell() {
    mShouldMove = true;
    const double edge = scrolled() + move_.distance;
    const int index = row().first_where([&](CellSpan cell) { return cell.to > edge; });
    if (!row().has(index)) return;
    const CellSpan cell = row().span(index);
    // With cells of 100, a goal of 230 docks at 200 and one of 270 at 300. The last cell has no
    // next one to dock at, so its own start is taken.
    const bool stays = cell.middle() >= edge || index == CellCount() - 1;
    move_.distance = (stays ? cell.from : cell.to) - scrolled();
}

// ---- Each step ----

// The list may have got shorter than it is scrolled. Who drags it docks it on release.
bool View::leaves_its_cells() {
    const bool shorter = cells_.has_got_shorter();
    const double goal = mShouldMove ? axis().along(move_.from) + move_.distance : scrolled();
    return shorter && !mDragging && goal > std::max(0.0, end_position());
}

void View::AutoDock() {
    // A list shorter than the window has negative travel and goes to its start.
    const bool to_start = scrolled() + move_.distance < travel() / 2 || travel() < 0;
    begin_move((to_start ? 0 : travel()) - scrolled(), firstWrap ? 0 : kSnapBackSeconds);
}

void View::advance() {
    if (leaves_its_cells() || needDock) AutoDock();
    if (!mShouldMove) {
        const double seconds = Time::unscaled_delta();
        if (mDragging && seconds <= 0) return;  // the way counts in the next step that takes time
        if (mDragging) {
            const double speed = (scrolled() - mLastClipPos) / seconds;
            // A frame of 0.02 seconds takes a fifth of the difference, so one jerky frame doesn't
            // decide the fling, and a finger that rests before lifting loses its speed. From 0.1
            // seconds on, the new speed replaces the old.
            mMoveSpeed += (speed - mMoveSpeed) * std::min(1.0, kSpeedSmoothing * seconds);
        }
        mLastClipPos = scrolled();
        return;
    }

    const double passed = Time::unscaled_now() - move_.began;
    mShouldMove = passed < move_.seconds;
    // A move of zero seconds is over at once and lands on its goal, without reaching the division.
    const double way = mShouldMove ? Tween::tweenTo(float(passed / move_.seconds), move_.ease) : 1;
    stage_->scroll_to(move_.from + axis().point(move_.distance * way));
    mLastClipPos = scrolled();
    dirty = true;
    if (mShouldMove) return mOnScroll.call();
    // Cleared before the callback, which may begin a new move. `AutoDock` adds this distance to
    // the position, so a finished one mustn't linger.
    move_.distance = 0;
    mMoveStopCallBack.call();
}

// ---- For scripts ----

void View::begin_move(double distance, double seconds) {
    // Replaces any running move, starting from where the window is now. Even a jump only happens
    // in the next `advance`.
    move_ = {stage_->scrolled(), distance, Time::unscaled_now(), seconds, scrollTweenType};
    needDock = false;
    mShouldMove = dirty = true;
}

void View::move_to(double position, std::optional<bool> force) {
    begin_move(position - scrolled(), force.value_or(false) || just_opened() ? 0 : kMoveSeconds);
}

bool View::can_move() {
    apply_requested_count();
    return stage_ && row().count() > 0;
}

void View::MoveTo(int index, std::optional<bool> force) {
    apply_requested_count();
    if (!row().has(index)) return;
    if (!stage_) returns_to_ = index;
    if (!stage_ || travel() <= 0) return;
    const double position = row().span(index).from;
    // A cell too near the end can't come first: in a list of 1000 with a window of 300, a cell at
    // 800 stops at 700.
    position > end_position() ? MoveToMax(force) : move_to(position, force);
}

void View::MoveToMin(std::optional<bool> force) {
    if (!stage_ && returns_to_) returns_to_ = 0;
    if (can_move() && scrolled() > 0) move_to(0, force);
}

void View::MoveToMax(std::optional<bool> force) {
    apply_requested_count();
    if (row().count() == 0) return;
    if (!stage_) returns_to_ = kLast;
    if (!stage_ || travel() <= 0) return;
    if (axis().vertical || scrolled() < end_position()) move_to(end_position(), force);
}

void View::ScrollNext() {
    if (!stage_ && !returns_to_) return MoveTo(1);
    if (!can_move() || travel() <= 0 || scrolled() >= end_position() || mShouldMove) return;
    const int first = first_within();
    // Goes on by the length of the first cell that begins in the window, so a view between two
    // edges stays between them: with cells of 100, 150 becomes 250.
    begin_move(row().has(first) ? row().span(first).length() : move_.distance, kMoveSeconds);
}

void View::ScrollPrevious() {
    if (!can_move() || travel() <= 0 || scrolled() <= 0 || mShouldMove) return;
    const int first = first_within();  // not the first of all, which begins before the window
    begin_move(row().has(first) ? -row().span(first - 1).length() : move_.distance, kMoveSeconds);
}

void View::ForceToStop(bool stillCallBack) {
    mShouldMove = false;
    // A pending dock isn't cancelled here, and it would count a leftover distance as still to
    // come.
    move_.distance = 0;
    if (stillCallBack) mMoveStopCallBack.call();
}

}  // namespace client
