// The frame step: from what fingers, mouse and keys did to the events that it means.
#include "ui/toolkit/controls/selection/ui_popup_list.h"
#include "ui/toolkit/input/dispatch_state.h"
#include "ui/toolkit/tools/real_time.h"

namespace client {
namespace {

using dispatch::announce, dispatch::state;
using engine::Input, engine::Key, engine::TouchPhase;
using C = UICamera;
using Click = UICamera::ClickNotification;
using Scheme = UICamera::ControlScheme;

constexpr float kDoubleClickTime = 0.35f;
constexpr float kSlowFrame = 0.05f;
constexpr float kRestingRaycastPeriod = 0.02f;
constexpr float kAxisThreshold = 0.75f, kAxisRepeat = 0.25f;
constexpr int kMostTouches = 256;  // that a hook is believed

// A hook may replace itself.
template <typename Result, typename Argument>
Result ask(std::function<Result(Argument)> hook, Result (*otherwise)(Argument), Argument argument) {
    // The hook came in by value, so the function that is running stays alive even if its call
    // assigns another one to the static field.
    return hook ? hook(argument) : otherwise(argument);
}

float axis(const std::string& name) {
    return name.empty() ? 0 : ask(C::GetAxis, Input::axis, std::string_view(name));
}

// What is gone counts as none.
bool same(const Ref<SceneObject>& a, const Ref<SceneObject>& b) { return a.get() == b.get(); }

float squared(Vector2 vector) { return dot(vector, vector); }

Key mouse_key(int button) { return Key(int(Key::kMouse0) + button); }

// Handlers and ProcessTouch learn from these two statics which pointer is meant, so they are set
// together. Mouse buttons have the ids -1, -2 and -3, and fingers go by their own.
void attend_to(const C::Pointer& pointer, int id) {
    C::currentTouch = pointer;
    C::currentTouchID = id;
}

// A press stays with the camera that it began in.
void keep_camera(C::MouseOrTouch& pointer, bool pressed) {
    // At the press the pointer notes the current camera. On later frames, the one of the release
    // included, that camera is put back over whichever became current since, so this has to come
    // after the raycast.
    if (pressed) {
        pointer.pressedCam = C::currentCamera;
    } else if (pointer.pressed) {
        C::currentCamera = pointer.pressedCam;
    }
}

std::vector<engine::Touch> read_touches() {
    std::vector<engine::Touch> touches = Input::touches();
    for (engine::Touch& touch : touches) {
        if (!Input::feels_pressure() || touch.pressure <= C::minPressureValue) touch.pressure = 0;
    }
    const auto count_hook = C::GetInputTouchCount;
    // A hook's count is held between 0 and 256: -1 gives 0, and 1000 gives 256. A count hook alone
    // also cuts the device's own touches. With three of them, a count of 2 drops the last, while a
    // count of 5 still leaves three, as the resize below can't lengthen the list.
    const int count = std::clamp(count_hook ? count_hook() : int(touches.size()), 0, kMostTouches);
    if (const auto hook = C::GetInputTouch) {
        touches.clear();
        for (int index = 0; index < count; ++index) {
            const auto given = hook(index);
            if (!given) continue;
            touches.push_back(
                {given->fingerId, given->phase, given->position, {}, given->tapCount, 0});
        }
    }
    touches.resize(std::min(touches.size(), std::size_t(count)));
    return touches;
}

void press(C::MouseOrTouch& p) {
    C::HideTooltip();
    p.pressStarted = true;
    // A press that follows another without a release in between first tells the former object that
    // it is let go.
    if (p.pressed) announce(C::onPress, "OnPress", p.pressed, false);
    p.pressed = p.dragged = p.current;
    p.clickNotification = Click::BasedOnDelta;
    p.totalDelta = {0, 0};
    p.dragStarted = false;
    if (p.pressed) announce(C::onPress, "OnPress", p.pressed, true);
    C::HideTooltip();
    // Pressing on nothing counts as a change too and clears the selection. end_selection runs
    // while mSelected still names the old object, begin_selection once it names the new one.
    if (same(state.mSelected, p.pressed)) return;
    dispatch::end_selection();
    state.mSelected = p.pressed;
    dispatch::begin_selection();
}

void drag(C::MouseOrTouch& p, float drag_limit, float click_limit) {
    const bool crossed = !same(p.last, p.current);
    if (!p.pressed || (p.delta == Vector2(0) && !crossed)) return;
    p.totalDelta += p.delta;
    const float moved = squared(p.totalDelta);
    // A drag starts beyond the limit, or at once when the pointer comes over another object. With
    // a threshold of 4 the limit is 16: a move of 2 gives 4 and waits, 3 more make 5, so 25, and
    // the drag starts. Its first OnDrag then carries the whole 5, not just the last 3.
    if (!p.dragStarted && !crossed && !(moved > drag_limit)) return;

    const bool begins = !std::exchange(p.dragStarted, true);
    if (begins) p.delta = p.totalDelta;
    C::HideTooltip();
    C::isDragging = true;
    // Read before the handlers run: a click that was already ruled out stays so, even if one of
    // them sets clickNotification to something else.
    const bool spent = p.clickNotification == Click::None;
    if (begins) {
        announce(C::onDragStart, "OnDragStart", p.dragged);
        announce(C::onDragOver, "OnDragOver", p.last, p.dragged.get());
    }
    if (crossed) {
        announce(C::onDragOut, "OnDragOut", p.last, p.dragged.get());
        announce(C::onDragOver, "OnDragOver", p.current, p.dragged.get());
    }
    announce(C::onDrag, "OnDrag", p.dragged, p.delta);
    p.last = p.current;
    C::isDragging = false;
    if (spent || (p.clickNotification == Click::BasedOnDelta && moved > click_limit)) {
        p.clickNotification = Click::None;
    }
}

// With few frames a second, the frame of a release may be the first to see that it was a swipe, or
// have seen most of its way.
void drag_at_release(C::MouseOrTouch& p, float drag_limit, float click_limit) {
    // A drag under way gets this last step only if the frame was slower than 0.05, that is, under
    // 20 frames a second. One that has not started is judged by its whole way: with a limit of 16,
    // a finger that moves 30 and lifts in the same frame gives 900 and still drags.
    const bool counts = p.dragStarted ? p.delta != Vector2(0) && RealTime::deltaTime() > kSlowFrame
                                      : squared(p.totalDelta + p.delta) > drag_limit;
    if (!counts || p.canceled) return;
    p.pressStarted = false;  // so who is dragged knows that it coasts from here
    drag(p, drag_limit, click_limit);
}

void click(C::MouseOrTouch& p) {
    C::HideTooltip();
    const float now = RealTime::time();
    announce(C::onClick, "OnClick", p.pressed);
    // After a click at 10.0, one at 10.3 is double, since 10.35 is later, and one at 10.4 is not.
    // Each click renews clickTime, so a third quick one is double again.
    if (p.clickTime + kDoubleClickTime > now)
        announce(C::onDoubleClick, "OnDoubleClick", p.pressed);
    p.clickTime = now;
}

void click_or_drop(C::MouseOrTouch& p, float drag_limit) {
    const bool may_click = p.clickNotification != Click::None;
    // A slip below the drag limit leads to the click branch as well, but a click still needs the
    // pointer over what it pressed. A slight slip onto a neighbour thus gives neither click nor
    // drop.
    if (same(p.dragged, p.current) || (C::currentScheme() != Scheme::Controller && may_click &&
                                       squared(p.totalDelta) < drag_limit)) {
        if (may_click && p.pressed && same(p.pressed, p.current)) click(p);
    } else if (p.dragStarted) {
        announce(C::onDrop, "OnDrop", p.current, p.dragged.get());
    }
}

void release(C::MouseOrTouch& p, bool is_mouse, float drag_limit) {
    p.pressStarted = false;
    if (p.pressed) {
        // The click or drop waits in the shared state until the drag, press and hover handlers
        // have heard of the release. It holds p by reference and reads pressed and dragged, which
        // is why those are cleared only at the end. The slot is emptied before the call, so it
        // runs once. A canceled pointer sends the other events but no click or drop.
        state.due = [&p, drag_limit] {
            if (!p.canceled) click_or_drop(p, drag_limit);
        };
        if (p.dragStarted) {
            announce(C::onDragOut, "OnDragOut", p.last, p.dragged.get());
            announce(C::onDragEnd, "OnDragEnd", p.dragged);
        }
        announce(C::onPress, "OnPress", p.pressed, false);
        if (is_mouse && has_enabled_collider(p.pressed.get())) {
            if (same(state.mHover, p.current)) {
                announce(C::onHover, "OnHover", p.current, true);
            } else {
                // A mouse that arrived and went down in one frame hovers only now, and still
                // clicks.
                const Click pending = p.clickNotification;
                C::set_hoveredObject(p.current.get());
                if (same(p.pressed, p.current)) p.clickNotification = pending;
            }
        }
        if (const auto due = std::exchange(state.due, nullptr)) due();
    }
    p.dragStarted = false;
    p.pressed = p.dragged = nullptr;
}

// 1, -1, or 0 while the axis rests or waits to repeat.
int direction_of(const std::string& name) {
    // Both axes share mNextEvent. If the vertical one fires at 10.0, the horizontal one is quiet
    // in that frame and until after 10.25, so a slanted stick moves one way at a time. A value of
    // exactly 0.75 does not count.
    if (!(state.mNextEvent < RealTime::time())) return 0;
    const float value = axis(name);
    if (!(std::abs(value) > kAxisThreshold)) return 0;
    C::set_currentKey(Key::kGamepad0);
    state.mNextEvent = RealTime::time() + kAxisRepeat;
    return value > 0 ? 1 : -1;
}

SceneObject* turn_to_controller() {
    C::HideTooltip();
    C::set_currentScheme(Scheme::Controller);
    return C::controllerNavigationObject();
}

}  // namespace

bool UICamera::key_down(Key key) { return ask(GetKeyDown, Input::key_down, key); }
bool UICamera::key_up(Key key) { return ask(GetKeyUp, Input::key_up, key); }
bool UICamera::key_held(Key key) { return ask(GetKey, Input::key, key); }

const std::vector<Key>& UICamera::keys() {
    static const std::vector<Key> keys = [] {
        // Both ends of a run are included, so {8, 9} gives two codes and {19, 19} one, 145 in all.
        // The list is built at the first call and kept, in rising order, which is also the order
        // in which ProcessOthers announces keys.
        constexpr std::pair<int, int> kRuns[] = {{8, 9},     {12, 13},   {19, 19},  {27, 27},
                                                 {32, 36},   {38, 64},   {91, 122}, {127, 127},
                                                 {256, 296}, {300, 308}, {326, 349}};
        std::vector<Key> all;
        for (const auto& [first, last] : kRuns) {
            for (int code = first; code <= last; ++code) all.push_back(Key(code));
        }
        return all;
    }();
    return keys;
}

void UICamera::update() {
    if (!handlesEvents()) return;
    current = this;
    // With touch on, the mouse is not forgotten: ProcessTouches turns to it itself when there are
    // no fingers.
    if (useTouch) {
        ProcessTouches();
    } else if (useMouse) {
        ProcessMouse();
    }
    onCustomInput();
    if ((useKeyboard || useController) && !disableController()) ProcessOthers();
    if (useMouse && state.mHover) {
        if (const float by = axis(scrollAxisName); by != 0) {
            announce(onScroll, "OnScroll", state.mHover, by);
        }
        if (showTooltips && state.mTooltipTime != 0 && !UIPopupList::isOpen() &&
            (state.mTooltipTime < RealTime::time() || shift_held())) {
            attend_to(state.mMouse[0], -1);
            ShowTooltip(state.mHover.get());
        }
    }
    if (state.mTooltip && !state.mTooltip->active()) HideTooltip();
    current = nullptr;
    attend_to(nullptr, kNoTouchID);
}

// Those whose end came while no camera read the input. What they held is let go, without a click.
void UICamera::release_lifted(const std::vector<engine::Touch>& touches) {
    // The loop runs over a copy of the ids, because handlers and RemoveTouch may change the list
    // meanwhile.
    for (const int id : std::vector(state.mTouchIDs)) {
        const Pointer finger = GetTouch(id);
        if (!finger || !finger->pressStarted) continue;
        const bool is_down = std::ranges::any_of(touches, [&](const engine::Touch& touch) {
            return (allowMultiTouch ? touch.finger : 1) == id;
        });
        // A finger that came from a hook is not taken for lifted just because the hook left it out
        // of one frame. It goes only once the hook was replaced or removed.
        if (is_down || (GetInputTouch && finger->touch_hook == state.touch_hook)) continue;
        attend_to(finger, id);
        finger->canceled = true;
        ProcessTouch(false, true);
        RemoveTouch(id);
    }
}

void UICamera::ProcessTouches() {
    const std::vector<engine::Touch> touches = read_touches();
    release_lifted(touches);
    for (const engine::Touch& touch : touches) {
        const int id = allowMultiTouch ? touch.finger : 1;
        const Pointer finger = GetTouch(id, true);
        if (!finger) continue;
        attend_to(finger, id);
        finger->touch_hook = GetInputTouch ? state.touch_hook : 0;
        // A finger with touchBegan still set is pressed whatever phase is reported, so one first
        // met in mid-touch gets its press. The exchange comes first, so the flag is cleared even
        // when the phase says kBegan.
        const bool pressed =
            std::exchange(finger->touchBegan, false) || touch.phase == TouchPhase::kBegan;
        finger->canceled = touch.phase == TouchPhase::kCanceled;
        const bool released = finger->canceled || touch.phase == TouchPhase::kEnded;
        finger->delta = touch.position - finger->pos;
        finger->pos = touch.position;
        finger->pressure = touch.pressure;
        set_currentKey(Key::kNone);
        Raycast(*finger);
        keep_camera(*finger, pressed);
        if (touch.taps > 1) finger->clickTime = RealTime::time();
        ProcessTouch(pressed, released);
        if (released) RemoveTouch(id);
        finger->last = nullptr;
        currentTouch = nullptr;
        if (!allowMultiTouch) break;
    }
    // The mouse has to wait for a second empty frame: the one that first finds the fingers gone
    // only clears the flag.
    const bool had_fingers = std::exchange(state.mUsingTouchEvents, !touches.empty());
    if (touches.empty() && !had_fingers && useMouse) ProcessMouse();
}

void UICamera::ProcessMouse() {
    bool held = false, just_pressed = false;
    for (int button = 0; button < 3; ++button) {
        const bool down = Input::mouse_button_down(button);
        if (!down && !Input::mouse_button(button)) continue;
        set_currentKey(mouse_key(button));
        held = true;
        just_pressed |= down;
    }
    if (currentScheme() == Scheme::Touch) return;

    const auto& buttons = state.mMouse;
    MouseOrTouch& left = *buttons[0];
    currentTouch = buttons[0];
    left.delta = Input::pointer() - left.pos;
    if (left.ignoreDelta > 0) {
        --left.ignoreDelta;
        left.delta = {0, 0};
    }
    lastTouchPosition = left.pos = Input::pointer();
    const bool moved = squared(left.delta) > 0.001f;
    if (currentScheme() != Scheme::Mouse) {
        if (!moved) {
            currentTouch = nullptr;
            return;
        }
        set_currentKey(Key::kMouse0);
    }
    // A mouse that neither moves nor has a button down is cast again only after 0.02, which still
    // notices objects that move under it.
    if (held || moved || mNextRaycast < RealTime::time()) {
        mNextRaycast = RealTime::time() + kRestingRaycastPeriod;
        Raycast(left);
    }
    // Position, movement and target are worked out once, for the left button, and copied to the
    // others, which keep their own press and drag.
    for (const Pointer& button : buttons) {
        button->pos = left.pos;
        button->delta = left.delta;
        button->current = left.current;
    }

    const bool crossed = !same(left.last, left.current);
    const bool was_pressed = bool(left.pressed);
    if (!was_pressed) set_hoveredObject(left.current.get());
    currentTouchID = -1;
    if (crossed) set_currentKey(Key::kMouse0);
    // Moving puts off a tooltip that is still due and hides one if none is. With stickyTooltip,
    // only coming over another object does so.
    if (!held && moved && (!stickyTooltip || crossed)) {
        if (state.mTooltipTime != 0) {
            state.mTooltipTime = RealTime::time() + tooltipDelay;
        } else {
            HideTooltip();
        }
    }
    if (moved && onMouseMove) {
        onMouseMove(left.delta);
        currentTouch = nullptr;
    }
    if (crossed && (just_pressed || (was_pressed && !held))) set_hoveredObject(nullptr);

    for (int button = 0; button < 3; ++button) {
        const Pointer& pointer = buttons[std::size_t(button)];
        const bool down = Input::mouse_button_down(button);
        attend_to(pointer, -1 - button);
        set_currentKey(mouse_key(button));
        keep_camera(*pointer, down);
        if (down) pointer->pressTime = RealTime::time();
        const bool up = Input::mouse_button_up(button);
        // The pointer thinks it is pressed, yet the button is neither down nor just up, so its
        // release went unseen. It is let go now, without a click.
        pointer->canceled = pointer->pressStarted && !up && !Input::mouse_button(button);
        ProcessTouch(down, up || pointer->canceled);
    }
    if (!held && crossed) {
        attend_to(buttons[0], -1);
        state.mTooltipTime = RealTime::time() + tooltipDelay;
        set_currentKey(Key::kMouse0);
        set_hoveredObject(left.current.get());
    }
    currentTouch = nullptr;
    for (const Pointer& button : buttons) button->last = left.current;
}

void UICamera::ProcessOthers() {
    attend_to(controller, kNoTouchID);
    const auto submits = [this](bool (*went)(Key)) {
        for (const Key key : {submitKey0, submitKey1}) {
            if (key == Key::kNone || !went(key)) continue;
            set_currentKey(key);
            return true;
        }
        // The keypad's enter stands in for Return when either submit key is Return, and is
        // reported as submitKey0.
        if ((submitKey0 != Key::kReturn && submitKey1 != Key::kReturn) ||
            !went(Key::kKeypadEnter)) {
            return false;
        }
        set_currentKey(submitKey0);
        return true;
    };
    const bool down = submits(key_down), up = submits(key_up);
    if (down) controller->pressTime = RealTime::time();
    if ((down || up) && currentScheme() == Scheme::Controller) {
        controller->current = controllerNavigationObject();
        ProcessTouch(down, up);
        controller->last = controller->current;
    }

    const Key navigated = useController ? ProcessAxes() : Key::kNone;
    if (useMouse && Input::any_key_down()) {
        for (const Key key : keys()) {
            if (key == navigated || !key_down(key)) continue;
            // Mouse keys lie between the two bounds and pass regardless of both settings. The key
            // that ProcessAxes reported was skipped above, so that it isn't announced as
            // OnNavigate and OnKey at once.
            if ((key < Key::kMouse0 && !useKeyboard) || (key >= Key::kGamepad0 && !useController))
                continue;
            set_currentKey(key);
            announce(onKey, "OnKey", controller->current, key);
        }
    }
    currentTouch = nullptr;
}

Key UICamera::ProcessAxes() {
    if (currentScheme() == Scheme::Controller && !disableController())
        controller->current = controllerNavigationObject();
    Key navigated = Key::kNone;
    const auto navigate = [&](const std::string& name, Key forward, Key back) {
        const int direction = direction_of(name);
        SceneObject* const target = direction != 0 ? turn_to_controller() : nullptr;
        if (!target) return;
        navigated = direction > 0 ? forward : back;
        announce(onNavigate, "OnNavigate", target, navigated);
    };
    // Vertical is asked first and so wins when both axes are pushed, since it starts the wait that
    // they share.
    navigate(verticalAxisName, Key::kUp, Key::kDown);
    navigate(horizontalAxisName, Key::kRight, Key::kLeft);

    const Vector2 pan{axis(horizontalPanAxisName), axis(verticalPanAxisName)};
    if (SceneObject* const target = pan != Vector2(0) ? turn_to_controller() : nullptr) {
        announce(onPan, "OnPan", target, pan * RealTime::deltaTime());
    }
    return navigated;
}

void UICamera::ProcessTouch(bool pressed, bool released) {
    // This copy keeps the pointer alive to the end, even if a handler changes currentTouch or
    // removes the touch.
    const Pointer kept = currentTouch;
    if (!kept) return;
    MouseOrTouch& p = *kept;
    if (pressed) state.mTooltipTime = RealTime::time() + tooltipDelay;
    const bool is_mouse = currentScheme() == Scheme::Mouse;
    const float drag_limit = squared({is_mouse ? mouseDragThreshold : touchDragThreshold, 0});
    const float click_limit = squared({is_mouse ? mouseClickThreshold : touchClickThreshold, 0});

    if (!p.pressed) {
        if (pressed) press(p);
        if (released) release(p, is_mouse, drag_limit);
        return;
    }
    // Something is still held from before. If a release and a press come in one frame, the old
    // press is ended first, with no extra drag, and the new one follows. After a plain release
    // pressed is empty, so the drag below returns at once.
    if (released) {
        if (!pressed) drag_at_release(p, drag_limit, click_limit);
        release(p, is_mouse, drag_limit);
    }
    if (pressed) {
        press(p);
    } else {
        drag(p, drag_limit, click_limit);
    }

    if (p.pressure > minPressureValue) {
        state.mTooltipTime = 0;
        p.clickNotification = Click::None;
        Notify(p.current.get(), "OnPressure", p.pressure);
    } else if (p.pressed && same(p.pressed, p.current) && state.mTooltipTime != 0 &&
               p.clickNotification != Click::None && !p.dragStarted &&
               p.deltaTime() > tooltipDelay) {
        // Clearing the time and the click makes a long press fire once, and its release does not
        // click as well. Pressure above the minimum rules out both in the same way.
        state.mTooltipTime = 0;
        p.clickNotification = Click::None;
        if (longPressTooltip) ShowTooltip(p.pressed.get());
        Notify(p.current.get(), "OnLongPress");
    }
}

}  // namespace client
