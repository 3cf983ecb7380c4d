/*
 * Puts a growing part of a text into the label until the whole is there. `update` takes any label
 * text it didn't write as a new one, types the characters that are due, drops finished fades and
 * writes what `compose` builds. `mFullText` keeps the whole text and `mCurrentOffset` how far it
 * is typed. At the end `Finish` restores the full text and runs `onFinished`.
 */
#include "ui/toolkit/controls/display/typewriter_effect.h"

#include "core/text/text.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "ui/toolkit/controls/notifications.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/controls/tweens/tween_targets.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

using Text = std::u16string_view;

std::u16string alpha_tag(float alpha) { return to_utf16("[" + WDGTText::EncodeAlpha(alpha) + "]"); }

// They would bring back what a tag before them has hidden.
void append_without_alpha_tags(std::u16string& out, Text text) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        const Text tag = text.substr(i, 4);
        // Matches only two hex digits in brackets: "[80]" is dropped, while the colour "[ff0000]"
        // stays.
        if (tag.size() == 4 && tag[0] == '[' && tag[3] == ']' && WDGTText::IsHex(tag[1]) &&
            WDGTText::IsHex(tag[2])) {
            i += 3;
        } else {
            out += text[i];
        }
    }
}

}  // namespace

// After `stop` has emptied `written_` no text matches, so the next update reads the label afresh.
bool TypewriterEffect::owns_text() const { return mLabel && written_ == mLabel->text(); }

void TypewriterEffect::stop() {
    mActive = false;
    // A text that something else has set meanwhile is left alone.
    if (owns_text()) write(mFullText);
    written_.reset();
}

void TypewriterEffect::ResetToBeginning() {
    stop();
    mActive = true;
}

void TypewriterEffect::Finish() {
    if (!mActive) return;
    // Comes before the handlers, so one that calls `ResetToBeginning` starts a new run that stays
    // active.
    stop();
    const AsCurrent notifying(current, this);
    EventDelegate::Execute(onFinished);
}

void TypewriterEffect::update() {
    if (!mActive || !kept_component(mLabel, *this)) return;
    const double now = engine::Time::unscaled_now();
    if (!owns_text()) {
        mFullText = to_utf16(mLabel->text());
        mCurrentOffset = skip_markup(0);
        mNextChar = now;
        mFade.clear();
    } else if (mFade.empty() && now < mNextChar) {
        return;
    }
    while (mCurrentOffset < mFullText.size() && mNextChar <= now) type_one();
    while (!mFade.empty() && !(now - mFade.front().since < fadeInTime)) mFade.pop_front();
    if (mCurrentOffset == mFullText.size() && mFade.empty()) return Finish();
    write(compose(now));
}

std::size_t TypewriterEffect::skip_markup(std::size_t index) const {
    // Passes a whole run of tags, such as "[b][i]", at once.
    while (mLabel->supportEncoding() && WDGTText::ParseSymbol(mFullText, index)) {
    }
    return index;
}

void TypewriterEffect::type_one() {
    const char16_t typed = mFullText[mCurrentOffset];
    // The fade starts when the character was due, not at this update, so several typed together
    // still fade in turn.
    if (fadeInTime > 0 && mLabel->supportEncoding()) mFade.push_back({mCurrentOffset, mNextChar});
    // A character outside the basic plane, such as an emoji, is two units and must not be split.
    const bool first_half = typed >= 0xD800 && typed < 0xDC00;
    mCurrentOffset = skip_markup(std::min(mCurrentOffset + 1 + first_half, mFullText.size()));

    // The full stop in "3.5" causes no pause. At the end of the text the string yields a zero,
    // which counts as a space.
    const bool ends_sentence =
        Text(u".!?").find(typed) != Text::npos && mFullText[mCurrentOffset] <= ' ';
    const float pause = typed == '\n' ? delayOnNewLine : ends_sentence ? delayOnPeriod : 0;
    // Added to the due time rather than to now, so slow frames don't lower the rate: at 20 a
    // second, 0.2 s brings about four characters.
    mNextChar += 1.0 / std::max(1, charsPerSecond) + (pause > 0 ? pause : 0);
}

std::u16string TypewriterEffect::compose(double now) const {
    const Text full = mFullText;
    std::u16string text(full.substr(0, mFade.empty() ? mCurrentOffset : mFade.front().index));
    for (std::size_t i = 0; i < mFade.size(); ++i) {
        const std::size_t end = i + 1 < mFade.size() ? mFade[i + 1].index : mCurrentOffset;
        // With a `fadeInTime` of 0.5, a character 0.2 s old gets an alpha of 0.4.
        text += alpha_tag(float(now - mFade[i].since) / fadeInTime);
        text += full.substr(mFade[i].index, end - mFade[i].index);
    }
    if (keepFullDimensions && mLabel->supportEncoding()) {
        // The untyped rest takes up its room unseen, so lines don't break anew as typing goes on.
        text += u"[00]";
        append_without_alpha_tags(text, full.substr(mCurrentOffset));
    }
    return text;
}

void TypewriterEffect::write(Text text) {
    written_ = to_utf8(text);
    mLabel->set_text(*written_);
    if (scrollView) scrollView->UpdatePosition();
}

void TypewriterEffect::describe(engine::Describe<TypewriterEffect>& c) {
    using T = TypewriterEffect;
    c.base<Component>()
        .property<&T::current>("current")
        .property<&T::isActive>("isActive")
        .operation<&T::Finish>("Finish")
        .operation<&T::ResetToBeginning>("ResetToBeginning")
        .setting<&T::charsPerSecond>("charsPerSecond")
        .setting<&T::fadeInTime>("fadeInTime")
        .setting<&T::delayOnPeriod>("delayOnPeriod")
        .setting<&T::delayOnNewLine>("delayOnNewLine")
        .setting<&T::scrollView>("scrollView")
        .setting<&T::keepFullDimensions>("keepFullDimensions")
        .setting<&T::onFinished>("onFinished");
}

}  // namespace client
