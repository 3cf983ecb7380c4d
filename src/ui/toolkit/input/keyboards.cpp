/*
 * Reads and steers the phone's keyboard in two ways. The first works on the engine's screen
 * keyboard, and only while the shared flag `mKeyboard` is set; otherwise its readings fall back to
 * hidden, false or empty. The second keeps no keyboard state here: it sends a named request with
 * some text through the platform hook and reads the answer from the text that comes back.
 */
#include "ui/toolkit/input/keyboards.h"

#include "core/data/json_helper.h"
#include "core/log/vlog.h"
#include "engine/application/text_input.h"
#include "engine/reset.h"
#include "platform/bridge_text.h"
#include "platform/host_activity.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {
namespace {

using engine::ScreenKeyboard;
using Status = ScreenKeyboard::Status;

constexpr int kTextLineHeight = 180;

const engine::Reset reset{VAndroidKeyboard::mKeyboard, VKeyboard::fontColor};

// The flag gates the engine's keyboard, so callers must expect null both before `Open` and where
// the engine has none.
ScreenKeyboard* opened() {
    return VAndroidKeyboard::mKeyboard ? ScreenKeyboard::current() : nullptr;
}
Status status() { return opened() ? opened()->status() : Status::kHidden; }

std::string send(std::string_view key, std::string_view data = "") {
    // Without a hook the request is dropped and the answer is empty.
    const auto& hook = ResCommon::instance().callPlatformFunc;
    return hook ? hook(key, data, "") : "";
}

template <typename T>
T ask(std::string_view key) try {
    return read_answer<T>(key, send(key));
} catch (const AnswerError&) {
    return T();
}

}  // namespace

void VAndroidKeyboard::Open(std::string_view initialText, bool secure) {
    // Set first, since `opened` reads this flag: the other way round, the call below would go
    // through null.
    mKeyboard = ScreenKeyboard::current() != nullptr;
    if (mKeyboard) opened()->open(initialText, secure);
}

bool VAndroidKeyboard::active() { return status() == Status::kActive; }
bool VAndroidKeyboard::done() { return status() == Status::kDone || wasCanceled(); }
bool VAndroidKeyboard::wasCanceled() { return status() == Status::kCanceled; }
std::string VAndroidKeyboard::text() { return opened() ? opened()->text() : ""; }

void VAndroidKeyboard::set_active(bool active) {
    if (!active && opened()) opened()->close();
}

void VAndroidKeyboard::set_text(std::string_view text) {
    if (opened()) opened()->set_text(text);
}

engine::Rect VAndroidKeyboard::GetKeyboardRect() try {
    if (!active()) return {};
    const HostActivity::WindowSizes window = HostActivity::current().window_sizes();
    const int top = window.visible_bottom;
    // A visible bottom at the window's full height means that nothing is covered. With a height of
    // 2400, a bottom of 2300 and a visible bottom of 1500, the result starts at 1500 and is 800
    // high.
    if (top <= 0 || top >= window.height) return {};
    return {0, float(top), float(window.width), float(window.bottom - top)};
} catch (const HostError& error) {
    VLog::LogError("get android keyboard rect error {0}", error.what());
    return {};
}

int VAndroidKeyboard::akeyboardheight() {
    const int covered = int(GetKeyboardRect().height);
    // A covered height of 800 gives 980; 0 or less gives 0, without the extra line.
    return covered > 0 ? covered + kTextLineHeight : 0;
}

void VKeyboard::Open(std::string_view initialText, bool secure, int keyboardtype) {
    send("ShowSoftInput", JsonHelper::ToJson({{"initialText", std::string(initialText)},
                                              {"typeInt", "0"},
                                              {"correction", "false"},
                                              {"multiline", "false"},
                                              {"secure", secure ? "True" : "False"},
                                              {"alert", "false"},
                                              {"placeholder", ""},
                                              {"keyboardtype", std::to_string(keyboardtype)}}));
}

bool VKeyboard::active() { return ask<bool>("VnkeyboardIsActive"); }
bool VKeyboard::done() { return ask<bool>("VnkeyboardIsDone"); }
int VKeyboard::akeyboardheight() { return ask<std::int32_t>("VnKeyboardGetHeight"); }
std::string VKeyboard::text() { return send("VnkeyboardGetText"); }
void VKeyboard::set_text(std::string_view text) { send("VnkeyboardSetText", text); }

void VKeyboard::set_active(bool active) {
    if (!active) send("VnkeyboardSetActive", "False");
}

}  // namespace client
