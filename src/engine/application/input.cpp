/*
 * Gathers what the back end reports between two frames and shows it to the game a frame at a time.
 * Calls such as `touch`, `press` and `type` write to the `coming_` half of `state`; `next_frame`
 * carries that over to the half that the getters read, so touches and keys hold still during a
 * frame. Changes that would hide one another within a frame wait in the queue for a later one.
 * What begins where `Input::covers` says so goes to a second list of touches, in which the mouse
 * counts as a finger.
 */
#include "engine/application/input.h"

#include <algorithm>
#include <bitset>
#include <map>
#include <optional>
#include <utility>

#include "engine/object/describe.h"
#include "engine/reset.h"

namespace engine {
namespace {

using Keys = std::bitset<static_cast<std::size_t>(Key::kLast) + 1>;
using Axes = std::map<std::string, float, std::less<>>;

// The mouse's number among the covered touches. `Fingers` counts from 0, so the two don't meet.
constexpr int kMouse = -1;

// A key that went up or down, or a typed text.
struct Happening {
    Stroke stroke;
    bool down = true;
    // Where the pointer was at that moment; a click is shown there, even if the pointer has moved
    // on since.
    Vector2 pointer{0};
};

struct State {
    std::vector<Touch> touches, covered;
    std::vector<int> covered_fingers;  // until they begin elsewhere
    bool feels_pressure = false;
    // `held` lasts from frame to frame, the other two are for one frame. A key that is pressed and
    // let go between two frames is in both `down` and `up`, and not in `held`.
    Keys held, down, up;
    Vector2 pointer{0};
    Vector3 acceleration{0};
    // An axis keeps its value until it is set again; a wheel's turns are added up and last one
    // frame.
    Axes axes, wheels;
    std::string typed, composition;
    std::vector<Stroke> strokes;

    // What the next frame will show.
    std::vector<Touch> coming_touches, coming_covered;
    std::vector<Happening> coming_keys;
    Vector2 coming_pointer{0};
    Vector3 coming_acceleration{0};
    Axes coming_axes, coming_wheels;
    std::string coming_composition;
};

State state;

bool over(TouchPhase phase) {
    return phase == TouchPhase::kEnded || phase == TouchPhase::kCanceled;
}

bool on_mouse(Key key) { return key >= Key::kMouse0 && key < Key::kGamepad0; }

// Codes outside of 1 to `kLast` share bit 0 instead of reaching past the set. `press` refuses
// them, so nobody finds them held.
std::size_t bit(Key key) {
    const int code = static_cast<int>(key);
    return code > 0 && code <= static_cast<int>(Key::kLast) ? code : 0;
}

// Shows one touch event. False when the finger's last one has to be seen first.
bool show(std::vector<Touch>& touches, const Touch& event, std::vector<int>& busy) {
    // A quick tap may send its begin, a move and its end before one frame. The first frame shows
    // the begin and leaves the others waiting; the next shows the move and the end together, as
    // one ended touch.
    if (std::find(busy.begin(), busy.end(), event.finger) != busy.end()) return false;
    const auto found = std::find_if(touches.begin(), touches.end(),
                                    [&](const Touch& t) { return t.finger == event.finger; });
    if (event.phase == TouchPhase::kBegan) {
        busy.push_back(event.finger);
        if (found == touches.end()) {
            touches.push_back(event);
        } else {
            *found = event;
        }
    } else if (found != touches.end()) {
        // Events come with a `moved` of 0, so the way is added up here, before the old position is
        // overwritten. From 0 to 3 and on to 5 within a frame gives 3, then 3 + 5 - 3 = 5.
        const Vector2 moved = found->moved + event.position - found->position;
        *found = event;
        found->moved = moved;
        if (over(event.phase)) busy.push_back(event.finger);
    }
    // True as well for a move or an end of a finger that isn't shown, as when `take_new_presses`
    // took its begin: it is dropped, or it would wait for good.
    return true;
}

void next_touches(std::vector<Touch>& touches, std::vector<Touch>& coming) {
    // Ended touches have been seen for one frame and go first. The others count as stationary
    // unless an event below says otherwise.
    std::erase_if(touches, [](const Touch& touch) { return over(touch.phase); });
    for (Touch& touch : touches) {
        touch.phase = TouchPhase::kStationary;
        touch.moved = {0, 0};
    }
    std::vector<int> busy;  // fingers that began or ended in this frame
    std::erase_if(coming, [&](const Touch& touch) { return show(touches, touch, busy); });
}

// Shows what keys did, in their order, up to a second click. Gives the pointer's place.
Vector2 next_keys() {
    std::optional<Vector2> clicked_at;
    auto next = state.coming_keys.begin();
    // Letting go of a mouse button counts as a change too. Down at 10 and up at 12 before the same
    // frame gives one frame with the button down and the pointer at 10, then one with the button
    // up and the pointer at 12. Keys and text behind the second change wait with it, so the order
    // stays.
    for (; next != state.coming_keys.end(); ++next) {
        auto& [stroke, down, pointer] = *next;
        // Read from `held` as it is at this point of the queue: Shift and then a letter before the
        // same frame gives the letter with Shift.
        stroke.shift = Input::key(Key::kLeftShift) || Input::key(Key::kRightShift);
        const Key key = stroke.key;
        const bool changes = state.held[bit(key)] != down;  // else a held key repeats itself
        if (changes && on_mouse(key)) {
            if (clicked_at) break;
            clicked_at = pointer;
        }
        if (changes && key != Key::kNone) {
            state.held[bit(key)] = down;
            (down ? state.down : state.up)[bit(key)] = true;
        }
        // Before the next line, which moves the stroke and its text away.
        state.typed += stroke.text;
        if (down && key < Key::kMouse0) state.strokes.push_back(std::move(stroke));
    }
    state.coming_keys.erase(state.coming_keys.begin(), next);
    return clicked_at.value_or(state.coming_pointer);
}

// Keeps a touch that began on something in front of the game from it. False when the game is to see
// it.
bool take_covered(const Touch& touch) {
    std::vector<int>& fingers = state.covered_fingers;
    if (touch.phase == TouchPhase::kBegan) {
        // Where a finger begins decides anew which side it belongs to.
        std::erase(fingers, touch.finger);
        if (Input::covers && Input::covers(touch.position)) fingers.push_back(touch.finger);
    }
    // A finger stays listed beyond its end, until it begins again. Moves of the mouse with no
    // button held may still land here; they find no touch in `show` and are dropped.
    if (std::ranges::find(fingers, touch.finger) == fingers.end()) return false;
    state.coming_covered.push_back(touch);
    return true;
}

const Reset reset{state, Input::pointer_visible};

}  // namespace

const std::vector<Touch>& Input::touches() { return state.touches; }
const std::vector<Touch>& Input::covered() { return state.covered; }
bool Input::feels_pressure() { return state.feels_pressure; }
bool Input::key(Key key) { return state.held[bit(key)]; }
bool Input::key_down(Key key) { return state.down[bit(key)]; }
bool Input::key_up(Key key) { return state.up[bit(key)]; }
bool Input::any_key_down() { return state.down.any(); }
Vector2 Input::pointer() { return state.pointer; }
Vector3 Input::acceleration() { return state.acceleration; }

// In a frame in which a wheel has turned, it goes before an axis of the same name.
float Input::axis(std::string_view name) {
    const auto wheel = state.wheels.find(name);
    if (wheel != state.wheels.end()) return wheel->second;
    const auto axis = state.axes.find(name);
    return axis == state.axes.end() ? 0 : axis->second;
}

const std::string& Input::typed() { return state.typed; }
const std::string& Input::composition() { return state.composition; }
const std::vector<Stroke>& Input::strokes() { return state.strokes; }

void Input::touch(int finger, TouchPhase phase, Vector2 position, int taps, float pressure) {
    const Touch touch{finger, phase, position, {0, 0}, taps, pressure};
    if (!take_covered(touch)) state.coming_touches.push_back(touch);
    // Once true it stays so until the state is reset: one pressure other than 1 is enough.
    state.feels_pressure |= pressure != 1 && !over(phase);  // where a finger ends, some give 0
}

void Input::press(Key key, bool down) {
    if (bit(key) == 0) return;
    const TouchPhase phase = down ? TouchPhase::kBegan : TouchPhase::kEnded;
    // A covered click becomes a touch and no key event. Its release follows it even if the cover
    // is gone by then, so the game doesn't see half a click. The place is the last one from
    // `move_pointer`, which therefore has to come before the press.
    if (key == Key::kMouse0 && take_covered({kMouse, phase, state.coming_pointer})) return;
    state.coming_keys.push_back({{key}, down, state.coming_pointer});
}

void Input::move_pointer(Vector2 position) {
    state.coming_pointer = position;
    // The result doesn't matter: the game's pointer moves either way, and a covered drag hears of
    // it too.
    take_covered({kMouse, TouchPhase::kMoved, position});
}
void Input::set_acceleration(Vector3 acceleration) { state.coming_acceleration = acceleration; }

void Input::set_axis(std::string_view name, float value) {
    state.coming_axes.insert_or_assign(std::string(name), value);
}

void Input::turn_wheel(std::string_view axis, float by) {
    state.coming_wheels[std::string(axis)] += by;
}

void Input::type(std::string_view text) {
    // Text goes into the same queue as the keys, which keeps the order in which both came.
    state.coming_keys.push_back({{.text = std::string(text)}});
    state.coming_composition.clear();
}

void Input::compose(std::string_view text) { state.coming_composition = text; }

void Input::let_go() {
    // Also those that begin with the next frame.
    std::vector<Touch> begun = state.touches;
    begun.insert(begun.end(), state.covered.begin(), state.covered.end());
    begun.insert(begun.end(), state.coming_touches.begin(), state.coming_touches.end());
    begun.insert(begun.end(), state.coming_covered.begin(), state.coming_covered.end());
    // Goes over a copy, because `Input::touch` adds to the lists that were gathered. A finger that
    // is in several of them is cancelled more than once; `show` drops what comes after the first.
    for (const Touch& touch : begun) {
        if (!over(touch.phase)) Input::touch(touch.finger, TouchPhase::kCanceled, touch.position);
    }
    // Releases keys whose press is still waiting, too. For a key that isn't held by then the
    // release changes nothing in `next_keys`.
    for (int code = 1; code <= static_cast<int>(Key::kLast); ++code) {
        press(static_cast<Key>(code), false);
    }
}

// Adds the counts up rather than joining them with `||`, which would stop at the first list that
// had something. Typed text goes as well, since it is stored with `down` true. Moves and releases
// stay behind; without their beginning they have no effect.
bool Input::take_new_presses() {
    const auto begins = [](const Touch& touch) { return touch.phase == TouchPhase::kBegan; };
    const auto goes_down = [](const Happening& key) { return key.down; };
    return std::erase_if(state.coming_touches, begins) +
               std::erase_if(state.coming_covered, begins) +
               std::erase_if(state.coming_keys, goes_down) >
           0;
}

void Input::next_frame() {
    next_touches(state.touches, state.coming_touches);
    next_touches(state.covered, state.coming_covered);
    // Emptied before `next_keys`, which fills these four again.
    state.down.reset();
    state.up.reset();
    state.typed.clear();
    state.strokes.clear();
    state.pointer = next_keys();
    state.acceleration = state.coming_acceleration;
    state.axes = state.coming_axes;
    // Taken out and left empty, so a turn counts once; the axes above are copied and go on.
    state.wheels = std::exchange(state.coming_wheels, {});
    state.composition = state.coming_composition;
}

// Offers what a frame shows. The calls that feed events in, such as `press` and `touch`, aren't
// among them.
void Input::describe(Describe<Input>& c) {
    c.property<&Input::touches>("touches")
        .property<&Input::pointer>("pointer")
        .property<&Input::typed>("typed")
        .function<&Input::key>("IsHeld", "key")
        .function<&Input::key_down>("WentDown", "key")
        .function<&Input::key_up>("WentUp", "key")
        .function<&Input::axis>("Axis", "name")
        .enumeration<Key>("Key", {{"Backspace", Key::kBackspace},
                                  {"Tab", Key::kTab},
                                  {"Clear", Key::kClear},
                                  {"Return", Key::kReturn},
                                  {"Pause", Key::kPause},
                                  {"Escape", Key::kEscape},
                                  {"Space", Key::kSpace},
                                  {"Delete", Key::kDelete},
                                  {"Keypad0", Key::kKeypad0},
                                  {"KeypadEnter", Key::kKeypadEnter},
                                  {"Up", Key::kUp},
                                  {"Down", Key::kDown},
                                  {"Right", Key::kRight},
                                  {"Left", Key::kLeft},
                                  {"Insert", Key::kInsert},
                                  {"Home", Key::kHome},
                                  {"End", Key::kEnd},
                                  {"PageUp", Key::kPageUp},
                                  {"PageDown", Key::kPageDown},
                                  {"F1", Key::kF1},
                                  {"NumLock", Key::kNumLock},
                                  {"CapsLock", Key::kCapsLock},
                                  {"ScrollLock", Key::kScrollLock},
                                  {"RightShift", Key::kRightShift},
                                  {"LeftShift", Key::kLeftShift},
                                  {"RightControl", Key::kRightControl},
                                  {"LeftControl", Key::kLeftControl},
                                  {"RightAlt", Key::kRightAlt},
                                  {"LeftAlt", Key::kLeftAlt},
                                  {"Mouse0", Key::kMouse0},
                                  {"Gamepad0", Key::kGamepad0}});
}

}  // namespace engine
