// An input field with the focus: keys, the input method, the screen keyboard, and making way for
// it.
#include "core/log/vlog.h"
#include "core/text/text.h"
#include "engine/application/device.h"
#include "engine/application/text_input.h"
#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/reset.h"
#include "engine/scene/frame.h"
#include "ui/toolkit/controls/navigation/ui_key_navigation.h"
#include "ui/toolkit/controls/tweens/tween_position.h"
#include "ui/toolkit/input/keyboards.h"
#include "ui/toolkit/input/text_units.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/input/ui_input.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

using engine::Input, engine::Key, engine::Time;
using Keyboard = VAndroidKeyboard;

// What a keyboard without a line of its own holds, so that a backspace has something to take.
constexpr std::string_view kSentinel = "|";
// Some keyboards read as empty for a frame or two while they replace their text.
constexpr std::uint32_t kFlickerFrames = 2;
// The gap is in the UI root's units, not in pixels, as it is added to heights measured there.
constexpr float kSlideTime = 0.2f, kGapAboveKeyboard = 20;

Ref<UIInput> lastSelected;
int listener = 0;

const engine::Reset reset{lastSelected,
                          [] { engine::Frame::input.remove(std::exchange(listener, 0)); }};

// Without control characters, and without what some systems send for the arrows.
std::string printable(std::string_view text) {
    // The arrows' codes are single units in UTF-16 but three bytes each in UTF-8, so the filter
    // works on units. A stroke of nothing but such codes comes out empty, and read_strokes then
    // takes it as a key.
    std::u16string units = to_utf16(text);
    std::erase_if(units,
                  [](char16_t unit) { return unit < ' ' || (unit >= 0xF700 && unit <= 0xF703); });
    return to_utf8(units);
}

Vector2 on_screen(UILabel& label, Vector3 local) {
    const Camera* const camera = WDGTTools::FindCameraForLayer(label.object().layer());
    return camera ? camera->world_to_screen(label.transform().point_to_world(local)) : Vector3(0);
}

}  // namespace

bool UIInput::inputShouldBeHidden() const {
    return hideInput && label && !label->multiLine() && inputType != InputType::Password;
}

bool UIInput::edits_in_label() const { return !Keyboard::mKeyboard || inputShouldBeHidden(); }

void UIInput::set_isSelected(bool selected) {
    if (selected) return UICamera::set_selectedObject(&object());
    if (isSelected() && UICamera::selectedObject() == &object())
        UICamera::set_selectedObject(nullptr);
    if (isSelected()) end_editing();  // the camera tells no inactive object
}

void UIInput::OnSelect(bool selected) {
    if (!selected) return isSelected() ? end_editing() : void();
    if (!active()) return;
    // The field before ends first: end_editing sets selection to null, which would wipe out this
    // one if it ran later.
    if (selection && !isSelected()) selection->end_editing();
    selection = this;
    // Only the frame is noted here; begin_editing waits until update finds a later one.
    mSelectMe = Time::frame();
    Init();
}

void UIInput::disable() {
    RemoveFocus();
    Cleanup();
}

void UIInput::begin_editing() {
    // Cleared before the label is looked at, so a field without one doesn't begin anew in each
    // update.
    mSelectMe.reset();
    if (!label) return;
    mDrawStart = 0;
    mSelectionEnd = length();
    mSelectionStart = selectAllTextOnFocus ? 0 : mSelectionEnd;
    if (engine::ScreenKeyboard* const keyboard = engine::ScreenKeyboard::current()) {
        keyboard->hides_text = inputShouldBeHidden();
        if (!keyboard->hides_text) mSelectionStart = mSelectionEnd;
        // The keyboard starts with this text, and take_text later reacts only to a difference from
        // it: from the sentinel when the line is hidden, from the value when it shows.
        mCached = keyboard->hides_text ? kSentinel : mValue;
        mWaitForKeyboard = true;
        VLog::Log("open android keyboard type={0}", akeyboardtype);
        Keyboard::Open(mCached, inputType == InputType::Password);
        // Half the screen is a first guess; read_keyboard corrects it once the keyboard reports
        // its height.
        if (akeyboardtype == 1) follow_keyboard_height(engine::Screen::height() / 2);
    } else {
        engine::InputMethod::wanted_at = on_screen(*label, label->localCorners()[0]);
    }
    UpdateLabel();
}

void UIInput::end_editing() {
    Keyboard::set_active(false);
    Keyboard::mKeyboard = mWaitForKeyboard = false;
    engine::InputMethod::wanted_at.reset();
    mLastIME.clear();
    mSelectMe.reset();
    selection = nullptr;
    // Kept with its cacheIOSMoveObjPos, because the next field may begin while the object they
    // share is still sliding back.
    lastSelected = this;
    slide_back();
    UpdateLabel();
}

// One listener for all fields: a script may have set `selection`, and told none of them.
void UIInput::read_each_frame() {
    if (listener != 0) return;
    listener = engine::Frame::input.add([] {
        if (selection && selection->active() && !selection->mSelectMe) selection->read();
    });
}

void UIInput::read() {
    Init();
    if (mSelectMe) begin_editing();
    Keyboard::mKeyboard ? read_keyboard() : read_strokes();
}

// With an update in each frame, a field selected in frame 100 does nothing in that frame, begins
// here in 101, and is read by the listener from 102 on.
void UIInput::update() {
    if (!isSelected() || mSelectMe == Time::frame()) return;
    if (mSelectMe) read();  // after the finger that brought the focus, which moves the caret
    if (!isSelected()) return;
    blink();
    if (UICamera* const camera = UICamera::FindCameraForLayer(object().layer()))
        read_camera_keys(*camera);
}

void UIInput::read_keyboard() {
    const bool typing = Keyboard::active(), canceled = Keyboard::wasCanceled();
    // A keyboard that was just opened is neither active nor done yet; without this wait it would
    // count as closed and take the focus away.
    if (mWaitForKeyboard && !typing && !Keyboard::done()) return;
    mWaitForKeyboard = false;
    if (typing && akeyboardtype == 1) {
        if (const int height = Keyboard::akeyboardheight();
            height > 0 && height != akeyboardheight) {
            VLog::Log("android keyboard height={0}", height);
            follow_keyboard_height(height);
        }
    }
    // One that is done has the last letters, unless it has gone and reads as empty.
    const std::string text = Keyboard::text();
    if (typing || !(canceled || text.empty())) take_text(text);
    if (typing) return;
    if (!canceled) Submit();
    RemoveFocus();
}

void UIInput::take_text(const std::string& text) {
    if (inputShouldBeHidden()) {
        if (text == kSentinel) return;
        // The sentinel goes back before the insert, so the next key shows as a difference again.
        // When the keyboard reads |a, the first character is cut off and a is inserted; an empty
        // text means that the sentinel itself was deleted, and is passed on as a backspace.
        Keyboard::set_text(kSentinel);
        return Insert(text.empty() ? "\b" : text.substr(first_character(text).size()));
    }
    // The count is the frame of the last text that was let through. With one in frame 100, an
    // empty reading is ignored in 101 and 102 and clears the field in 103.
    if (text.empty() && Time::frame() <= emptyStringFrameCount + kFlickerFrames) return;
    emptyStringFrameCount = Time::frame();
    // Compared with the keyboard's last text and not with mValue, so a value changed elsewhere
    // stands until the keyboard's text changes.
    if (text != mCached) set_value(mCached = text);
}

void UIInput::read_strokes() {
    // Taken before mLastIME is renewed: in the frame in which a composition ends, the keys still
    // belong to the input method.
    const bool was_composing = !mLastIME.empty();
    const bool recomposed = std::exchange(mLastIME, Input::composition()) != Input::composition();
    for (const engine::Stroke& stroke : Input::strokes()) {
        if (!isSelected()) return;
        if (const std::string text = printable(stroke.text); !text.empty()) {
            Insert(text);
        } else if (!was_composing && label) {  // else the keys are the input method's
            edit(stroke);
        }
    }
    if (recomposed && isSelected()) report_change();
}

void UIInput::edit(const engine::Stroke& stroke) {
    const std::u16string text = to_utf16(mValue);
    const int start = selectionStart(), end = selectionEnd();
    // With 2 to 5 selected and no shift, left goes to 2 and right to 5, instead of one character
    // on from the caret.
    const bool collapses = start != end && !stroke.shift;
    const auto move_to = [&](int position) { select(stroke.shift ? start : position, position); };
    switch (stroke.key) {
        case Key::kBackspace:
            return Insert("\b");
        case Key::kDelete:
            // With nothing selected, the character after the caret is selected first, and
            // inserting an empty text then removes it.
            if (start == end) mSelectionEnd = text_units::after(text, end);
            return Insert("");
        case Key::kLeft:
            return move_to(collapses ? std::min(start, end) : text_units::before(text, end));
        case Key::kRight:
            return move_to(collapses ? std::max(start, end) : text_units::after(text, end));
        case Key::kUp:
        case Key::kDown:
        case Key::kHome:
        case Key::kEnd:
            if (label->multiLine()) return move_to(label->GetCharacterIndex(end, stroke.key));
            return move_to(stroke.key == Key::kUp || stroke.key == Key::kHome ? 0 : length());
        default:
            return;
    }
}

void UIInput::read_camera_keys(UICamera& camera) {
    // During a composition, return and cancel are meant for the input method.
    if (!mLastIME.empty()) return;
    for (const Key key : {camera.submitKey0, camera.submitKey1}) {
        if (!UICamera::key_down(key) &&
            !(key == Key::kReturn && UICamera::key_down(Key::kKeypadEnter)))
            continue;
        const bool control =
            UICamera::key_held(Key::kLeftControl) || UICamera::key_held(Key::kRightControl);
        const bool has_lines = label && label->multiLine() && validation == Validation::None &&
                               label->overflowMethod() != UILabel::Overflow::ClampContent;
        if (onReturnKey == OnReturnKey::NewLine ||
            (onReturnKey == OnReturnKey::Default && has_lines && !control)) {
            Insert("\n");
        } else {
            UICamera::controller->clickNotification = UICamera::ClickNotification::None;
            UICamera::set_currentKey(key);
            Submit();
        }
    }
    // The camera's "OnKey" only reaches a field that the controller is on.
    for (const Key key : {camera.cancelKey0, camera.cancelKey1, Key::kTab}) {
        if (UICamera::key_down(key)) OnKey(key);
    }
}

void UIInput::OnKey(Key key) {
    if (mSelectMe == Time::frame()) return;  // the key that brought the focus
    const UICamera* const camera = UICamera::FindCameraForLayer(object().layer());
    if (key == Key::kTab || (camera && (key == camera->cancelKey0 || key == camera->cancelKey1)))
        RemoveFocus();
    // Comes after the focus is given up, so that a field chosen by the navigation isn't deselected
    // again.
    if (auto* const navigation = object().component<UIKeyNavigation>()) navigation->OnKey(key);
}

void UIInput::follow_keyboard_height(int height) {
    akeyboardheight = height;
    VLog::Log("OnKeyboardChangeHeight  receiver:{0}", name());
    if (label) slide_above(float(height));
}

void UIInput::slide_above(float height) {
    UIRoot* const root = label->root();
    if (!root || !mIOSMoveObj || !mIOSMoveObj->transform().parent()) {
        return VLog::Log(
            "lbRoot == null || mIOSMoveObj == null || mIOSMoveObj.transform.parent == null  "
            "return");
    }
    VLog::Log("OnChangeHeight begin height is {0}", height);
    UIPanel* const panel = root->object().component<UIPanel>();
    if (!panel) return VLog::Log("lbRoot.GetComponent<UIPanel> () == null  return");

    const Corners window = panel->localCorners();
    const float root_height = window[1].y - window[0].y;
    // From screen pixels to the root's units: a keyboard of 600 pixels on a screen of 1440, with a
    // root 720 high, covers 300.
    const float covered = root_height * height / float(engine::Screen::height());
    VLog::Log("keyboard move msg:h={0} rootHeight= {1} Screen.height = {2}", covered, root_height,
              engine::Screen::height());
    const float label_bottom = root->transform().point_to_local(label->worldCorners()[0]).y;
    const Vector3 at = mIOSMoveObj->transform().local_position();
    // Only the first slide stores the resting place; at later height changes the object is already
    // raised.
    if (!std::exchange(keyBoardShow, true)) {
        // The field before may have left it on its way back.
        const TweenPosition* const sliding = mIOSMoveObj->component<TweenPosition>();
        const bool returning = sliding && sliding->enabled() && lastSelected &&
                               lastSelected->mIOSMoveObj == mIOSMoveObj;
        cacheIOSMoveObjPos = returning ? lastSelected->cacheIOSMoveObjPos.value_or(at) : at;
    }
    // The root's origin counts as the middle of the window, so the lower edge is at minus half the
    // height: 300 - 360 = -60.
    const float keyboard_top = covered - root_height / 2;
    VLog::Log("keyboard move msg:{0} {1} {2} {3} {4}", at.x, at.y, keyboard_top, label_bottom,
              at.z);
    // With the label's bottom at -200, that is -60 + 200 + 20 = 160 up. Both the object and the
    // label are measured anew, so a call in mid-slide goes on from where they are, and a lower
    // keyboard gives a negative rise that brings them down.
    const float rise = keyboard_top - label_bottom + kGapAboveKeyboard;
    TweenPosition::Begin(mIOSMoveObj.get(), kSlideTime, at + rise * engine::kUp)
        ->onfinishedDelegate = [self = Ref(this)] {
        if (self && self->isSelected() && self->label && Keyboard::mKeyboard)
            self->log_text_anchor();
    };
}

void UIInput::slide_back() {
    // slide_above sets keyBoardShow together with the resting place; clearing it here makes a
    // second call do nothing.
    if (!std::exchange(keyBoardShow, false) || !mIOSMoveObj) return;
    // A window that closes has no time to slide.
    TweenPosition* const sliding = mIOSMoveObj->component<TweenPosition>();
    if (mIOSMoveObj->active() && active()) {
        TweenPosition::Begin(mIOSMoveObj.get(), kSlideTime, *cacheIOSMoveObjPos);
    } else if (sliding) {
        sliding->set_enabled(false);
        sliding->set_value(*cacheIOSMoveObjPos);
    }
}

void UIInput::log_text_anchor() {
    const Corners corners = label->localCorners();
    const float bottom = corners[0].y, top = corners[1].y, size = float(label->fontSize());
    // With corners at -50 and 50 and a font size of 24, y is 26 for TOP, -26 for BOTTOM and 0
    // otherwise.
    const float y = editBoxAlign == EditboxAlign::TOP      ? top - size
                    : editBoxAlign == EditboxAlign::BOTTOM ? bottom + size
                                                           : (top + bottom) / 2;
    const Vector2 anchor = on_screen(*label, {corners[0].x, y, 0});
    VLog::Log("new Position is pos.x = {0}, pos.y = {1}", anchor.x, anchor.y);
}

}  // namespace client
