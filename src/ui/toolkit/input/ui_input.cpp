// The value of an input field: what may be in it, editing it, and keeping it.
#include "ui/toolkit/input/ui_input.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "core/text/text.h"
#include "engine/application/preferences.h"
#include "engine/graphics/fonts/character_table.h"
#include "engine/reset.h"
#include "ui/toolkit/controls/navigation/ui_key_navigation.h"
#include "ui/toolkit/input/keyboards.h"
#include "ui/toolkit/input/text_units.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

using engine::Preferences;
using Validation = UIInput::Validation;

// Keeps a field's text and lets changes in by two ways: set_value replaces the whole, Insert edits
// at the selection. Both filter characters through append_valid, which works in UTF-16 units, and
// end a change in report_change, which redraws the label and runs the callbacks. Init has to read
// the placeholder off the label before the field first writes there, so the entry points call it
// early. With a name in savedAs, the text also goes to and from the preferences.
constexpr std::size_t kAnyLength = std::u16string::npos;

std::vector<Ref<UIInput>> inputList;

const engine::Reset reset{inputList, UIInput::selection, UIInput::current, UIInput::akeyboardtype};

std::string with_line_breaks(std::string text) {
    for (std::size_t at = 0; (at = text.find("\\n", at)) != text.npos;) text.replace(at, 2, "\n");
    return text;
}

// The character that a rule lets follow the text; 0 for none.
char32_t by_rule(Validation rule, std::u16string_view text, char32_t c) {
    const bool digit = c >= '0' && c <= '9', lower = c >= 'a' && c <= 'z',
               upper = c >= 'A' && c <= 'Z';
    const char32_t in_lower = upper ? c - 'A' + 'a' : c, in_upper = lower ? c - 'a' + 'A' : c;
    const auto lacks = [&](char16_t sign) { return text.find(sign) == text.npos; };
    const bool whole_number = digit || (c == '-' && text.empty());
    switch (rule) {
        case Validation::None:
            return c;
        case Validation::Integer:
            return whole_number ? c : 0;
        case Validation::Float:
            // One point at most: "1.2.3" is taken as "1.23", its second point being dropped.
            return whole_number || (c == '.' && lacks('.')) ? c : 0;
        case Validation::Alphanumeric:
            return digit || lower || upper ? c : 0;
        case Validation::Username:
            return digit || lower || upper ? in_lower : 0;
        case Validation::Filename:
            return std::u32string_view(U"\t\n\"*/:;<>\\^`|").find(c) == text.npos ? c : 0;
        case Validation::Name: {
            // The start counts as following a space, so "mary o'neil" becomes "Mary O'neil": a
            // letter after an apostrophe keeps its case, and a second space in a row is dropped.
            const char16_t last = text.empty() ? ' ' : text.back();
            if (lower || upper) return last == ' ' ? in_upper : last == '\'' ? c : in_lower;
            if (last == ' ' || last == '\'') return 0;
            return c == ' ' || (c == '\'' && lacks('\'')) ? c : 0;
        }
    }
    return 0;
}

}  // namespace

// Does its work once, when there is a label; until then mDoInit stays set and a later call tries
// again. The flag goes down before UpdateLabel, which calls Init itself and would otherwise
// recurse without end.
void UIInput::Init() {
    if (!mDoInit || !label) return;
    mDoInit = false;
    mDefaultText = label->text();
    mDefaultColor = label->color();
    mPivot = label->pivot();
    label->set_supportEncoding(false);
    if (label && label->alignment() == TextAlignment::Justified) {
        label->set_alignment(TextAlignment::Left);
        VLog::Log(
            "Input fields using labels with justified alignment are not supported at this time");
    }
    UpdateLabel();
}

void UIInput::start() {
    read_each_frame();
    inputList.push_back(this);
    if (!mDoInit) adopt_label();
    if (const auto next = std::exchange(selectOnTab, nullptr))
        WDGTTools::AddMissingComponent<UIKeyNavigation>(object())->onDown = next;
    // set_value lowers mLoadSavedValue when it changes the value, so a text set before the start
    // wins over the saved one.
    if (mLoadSavedValue && !savedAs.empty()) return LoadValue();
    set_value(with_line_breaks(mValue));
}

// A copy has what its original wrote there, which may have had the focus, or a script's new hint.
void UIInput::adopt_label() {
    if (label && label->text() != written_) mDefaultText = label->text();
    UpdateLabel();
}

void UIInput::end() {
    std::erase(inputList, Ref(this));
    onChangeCallBack = nullptr;
    onValidate = nullptr;
}

void UIInput::UpdateAllInput() {
    for (const Ref<UIInput>& field : std::vector(inputList)) {
        if (field) field->UpdateLabel();
    }
}

const std::string& UIInput::value() {
    Init();
    return mValue;
}

void UIInput::set_value(std::string_view text) {
    std::string next(text);
    Init();
    next = Validate(next);
    // Compared with what the keyboard last held, not with mValue: the keyboard gets the filtered
    // text even when the value stays the same.
    if (isSelected() && !edits_in_label() && next != mCached)
        VAndroidKeyboard::set_text(mCached = next);
    if (next == mValue) return;
    mValue = std::move(next);
    mLoadSavedValue = false;
    mDrawStart = 0;
    mSelectionStart = mSelectionEnd = length();
    if (!isSelected()) SaveToPlayerPrefs();
    report_change();
}

const std::string& UIInput::defaultText() {
    Init();
    return mDefaultText;
}

void UIInput::set_defaultText(std::string text) {
    Init();
    mDefaultText = std::move(text);
    UpdateLabel();
}

char32_t UIInput::validated(const std::u16string& text, char32_t character) {
    // Called through a copy, as the hook may replace onValidate while it runs. Its answer is
    // final: validation isn't applied on top.
    if (const OnValidate hook = onValidate)
        return char32_t(hook(to_utf8(text), int(text.size()), int(character)));
    return enabled() ? by_rule(validation, text, character) : character;
}

// Up to a length of `room`.
void UIInput::append_valid(std::u16string& to, std::u16string_view text, std::size_t room) {
    for (int at = 0; at < int(text.size()); at = text_units::after(text, at)) {
        if (to.size() >= room) return;
        const std::u16string units =
            text_units::of(validated(to, engine::character_at(text, std::size_t(at))));
        // A character goes in whole or ends the copying: with room for 5 units and 4 taken, one of
        // two units is left out with all that follows.
        if (to.size() + units.size() > room) return;
        to += units;
    }
}

std::string UIInput::Validate(std::string_view text) {
    std::u16string result;
    append_valid(result, to_utf16(text),
                 characterLimit > 0 ? std::size_t(characterLimit) : kAnyLength);
    return to_utf8(result);
}

void UIInput::Insert(std::string_view text) {
    const std::u16string old = to_utf16(value()), typed = to_utf16(text);
    const int low = text_units::whole(old, std::min(mSelectionStart, mSelectionEnd));
    const int high = text_units::whole(old, std::max(mSelectionStart, mSelectionEnd));
    std::u16string next = old.substr(0, std::size_t(low));
    const std::u16string right = old.substr(std::size_t(high));
    // What stands right of the selection counts against the limit: of 12, with 5 units there, 7
    // remain for the left part and the typed text together.
    const std::size_t room = characterLimit > 0
                                 ? std::size_t(std::max(characterLimit - int(right.size()), 0))
                                 : kAnyLength;
    for (std::size_t at = 0; at < typed.size();) {
        const std::size_t backspace = std::min(typed.find(u'\b', at), typed.size());
        append_valid(next, typed.substr(at, backspace - at), room);
        // A leading backspace only removes the selection, which next already lacks: "abcd" with
        // "bc" selected becomes "ad". Others delete the character before them, so "xy\bz" adds
        // "xz".
        const bool took_selection = backspace == 0 && low != high;
        if (backspace < typed.size() && !took_selection) {
            next.resize(std::size_t(text_units::before(next, int(next.size()))));
        }
        at = backspace + 1;
    }
    mSelectionStart = mSelectionEnd = int(next.size());
    // The right part is filtered again behind its new left part: with Float, a point put before
    // "1.5" gives ".15". The caret was set before this, so it stays after the typed text.
    append_valid(next, right, kAnyLength);
    if (next == old) return UpdateLabel();
    mValue = to_utf8(next);
    report_change();
}

void UIInput::report_change() {
    UpdateLabel();
    run(onChange);
    onChangeCallBack.call();
}

void UIInput::run(EventDelegate::List& list) {
    // A change made from inside a running list still alters its field and calls onChangeCallBack,
    // but starts no second list.
    if (current.id() != 0) return;
    current = this;
    EventDelegate::Execute(list);
    current = nullptr;
}

void UIInput::Submit() {
    if (!active()) return;
    Init();
    run(onSubmit);
    // Saved after the list has run, so that what onSubmit did to the value is kept.
    SaveToPlayerPrefs();
}

void UIInput::SaveToPlayerPrefs() {
    if (savedAs.empty()) return;
    if (mValue.empty()) return Preferences::remove(savedAs);
    Preferences::set_text(savedAs, mValue);
}

void UIInput::LoadValue() {
    if (savedAs.empty()) return;
    Init();
    // mValue is emptied first, so that set_value reports a change even when the saved text equals
    // the old one, which serves as the fallback. An empty result is no change, hence the
    // UpdateLabel that follows.
    set_value(Preferences::text(savedAs, with_line_breaks(std::exchange(mValue, ""))));
    UpdateLabel();
}

int UIInput::length() const { return int(utf16_length(mValue)); }

int UIInput::caret_or_end(int position) {
    return isSelected() && edits_in_label() ? std::min(position, length()) : length();
}

void UIInput::select(int start, int end) {
    if (!isSelected() || !edits_in_label()) return;
    const std::u16string units = to_utf16(mValue);
    mSelectionStart = text_units::whole(units, start);
    mSelectionEnd = text_units::whole(units, end);
    UpdateLabel();
}

}  // namespace client
