/*
 * Holds the clipboard's text in memory for when no hooks are set, and the one installed screen
 * keyboard.
 */
#include "engine/application/text_input.h"

#include "engine/reset.h"

namespace engine {
namespace {

std::string copied;
std::unique_ptr<ScreenKeyboard> installed;

const Reset reset{copied, installed, InputMethod::wanted_at, Clipboard::read, Clipboard::write};

}  // namespace

std::string Clipboard::text() { return read ? read() : copied; }

void Clipboard::set_text(const std::string& text) {
    if (write) return write(text);
    copied = text;
}

ScreenKeyboard* ScreenKeyboard::current() { return installed.get(); }

void ScreenKeyboard::install(std::unique_ptr<ScreenKeyboard> keyboard) {
    // Destroys the keyboard installed before, so pointers from `current` don't outlive this call.
    installed = std::move(keyboard);
}

}  // namespace engine
