// Two ways to the phone's keyboard. `VAndroidKeyboard` is the one that input fields take: the
// engine's screen keyboard. `VKeyboard` asks the host activity for a text view of its own.
#pragma once

#include <string>
#include <string_view>

#include "engine/math.h"

namespace client {

class VAndroidKeyboard {
public:
    // From `Open` until a field is done with the keyboard. Without it, readings are false or empty.
    static inline bool mKeyboard = false;

    // Always one line, in the default layout. Does nothing where there is no screen keyboard.
    static void Open(std::string_view initialText, bool secure);

    static bool active();
    static void set_active(bool active);  // can only hide it
    static bool done();                   // also when it was cancelled
    static bool wasCanceled();
    static std::string text();
    static void set_text(std::string_view text);

    // What it covers of the window, in pixels from the top; all 0 while that is nothing.
    static engine::Rect GetKeyboardRect();
    static int akeyboardheight();  // with room for the line above it
};

class VKeyboard {
public:
    static void Open(std::string_view initialText, bool secure, int keyboardtype);

    // False or 0 when the host's answer is something else.
    static bool active();
    static void set_active(bool active);  // can only hide it
    static bool done();
    static bool wasCanceled() { return false; }
    static int akeyboardheight();
    static std::string text();
    static void set_text(std::string_view text);
    static inline engine::Color fontColor;  // only kept

    // Hints that this platform's keyboards have no use for.
    static void SetHorizontal(bool /*isHorizontal*/) {}
    static void SetUIScreenSize() {}
};

}  // namespace client
