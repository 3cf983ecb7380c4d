// `Input`: touches, keys, pointer and axes as they stand in this frame.
//
//     for (const Touch& touch : Input::touches()) ...
//     if (Input::key_down(Key::kEscape)) close();
//
// A back end or a test tells what happened, at any time; the next frame shows it. However fast a
// finger is, the game sees it begin in one frame and end in a later one. So it is with the mouse's
// buttons: each press and release has a frame, in which the pointer is where it was made.
//
//     Input::touch(1, TouchPhase::kBegan, {100, 50});
//     Frame::run();
//
// Positions are in pixels from the bottom left.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/lua/value_type.h"
#include "engine/math.h"

namespace engine {

template <typename T>
class Describe;

enum class TouchPhase { kBegan, kMoved, kStationary, kEnded, kCanceled };

struct Touch {
    int finger = 0;
    TouchPhase phase = TouchPhase::kBegan;
    Vector2 position{0};
    Vector2 moved{0};  // since the last frame
    int taps = 1;
    float pressure = 1;
};

template <>
struct lua::ValueType<Touch> {
    static constexpr const char* name = "Touch";
    static constexpr std::tuple fields{
        ValueField{"finger", &Touch::finger},     ValueField{"phase", &Touch::phase},
        ValueField{"position", &Touch::position}, ValueField{"moved", &Touch::moved},
        ValueField{"taps", &Touch::taps},         ValueField{"pressure", &Touch::pressure}};
};

// Letters, digits and signs have the code of their character, letters in lower case.
enum class Key : int {
    kNone = 0,
    kBackspace = 8,
    kTab = 9,
    kClear = 12,
    kReturn = 13,
    kPause = 19,
    kEscape = 27,
    kSpace = 32,
    kDelete = 127,
    kKeypad0 = 256,  // to 9, then . / * - + Enter =
    kKeypadEnter = 271,
    kUp = 273,
    kDown = 274,
    kRight = 275,
    kLeft = 276,
    kInsert = 277,
    kHome = 278,
    kEnd = 279,
    kPageUp = 280,
    kPageDown = 281,
    kF1 = 282,  // to 15
    kNumLock = 300,
    kCapsLock = 301,
    kScrollLock = 302,
    kRightShift = 303,
    kLeftShift = 304,
    kRightControl = 305,
    kLeftControl = 306,
    kRightAlt = 307,
    kLeftAlt = 308,
    kMouse0 = 323,    // left, right, middle, and four more
    kGamepad0 = 330,  // to 19; the cross from 4, shoulders and triggers from 8, the face from 12
    kLast = 349,
};

// A key that went down or repeats itself, or else a text that was typed.
struct Stroke {
    Key key = Key::kNone;
    bool shift = false;  // was held at that moment
    std::string text = {};
};

class Input {
public:
    static const std::vector<Touch>& touches();
    // Of those that began on something in front of the game, which sees none of them; the left
    // mouse button is finger -1.
    static const std::vector<Touch>& covered();
    static inline bool (*covers)(Vector2 position) = nullptr;  // says where that is; may be null

    static bool feels_pressure();  // known from the first touch that had one of its own

    static bool key(Key key);       // is held
    static bool key_down(Key key);  // went down in this frame
    static bool key_up(Key key);
    static bool any_key_down();
    static bool mouse_button(int button) { return key(mouse_key(button)); }
    static bool mouse_button_down(int button) { return key_down(mouse_key(button)); }
    static bool mouse_button_up(int button) { return key_up(mouse_key(button)); }
    static Vector2 pointer();
    static inline bool pointer_visible = true;

    static float axis(std::string_view name);  // 0 for one that nobody set

    // In multiples of gravity: (0, 0, -1) for a phone that lies on its back. Zero without a sensor.
    static Vector3 acceleration();

    static const std::string& typed();            // in this frame
    static const std::string& composition();      // what an input method has in the making
    static const std::vector<Stroke>& strokes();  // of this frame in their order, for editing text

    // What happened.
    static void touch(int finger, TouchPhase phase, Vector2 position, int taps = 1,
                      float pressure = 1);
    static void press(Key key, bool down);  // down again: it repeats
    static void press_mouse(int button, bool down) { press(mouse_key(button), down); }
    static void move_pointer(Vector2 position);
    static void set_axis(std::string_view name, float value);  // stays until it is set again
    static void turn_wheel(std::string_view axis, float by);   // lasts for one frame
    static void type(std::string_view text);                   // ends a composition
    static void compose(std::string_view text);
    static void set_acceleration(Vector3 acceleration);

    // Cancels every touch and lets go of every key, as when the game loses the player's input.
    static void let_go();
    // Keeps what went down since the last frame from the game. False when nothing did.
    static bool take_new_presses();

    static void describe(Describe<Input>& c);

private:
    friend class Frame;

    static Key mouse_key(int button) {
        return static_cast<Key>(static_cast<int>(Key::kMouse0) + button);
    }
    static void next_frame();
};

}  // namespace engine
