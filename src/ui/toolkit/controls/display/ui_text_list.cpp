/*
 * Keeps paragraphs by list name, wraps them to the label's width and shows the lines that fit at
 * the scroll position. `Add`, `Clear` and `update` lead to `Rebuild`, which wraps only what is new
 * where it can, then has `UpdateVisibleText` fill the label. The wheel, dragging and the bar
 * change `mScroll`, a fraction from 0 at the first line to 1 at the last. Nothing is shown before
 * `start`, but paragraphs added earlier are kept.
 */
#include "ui/toolkit/controls/display/ui_text_list.h"

#include <map>

#include "core/text/text.h"
#include "engine/finite.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/bars/ui_scroll_bar.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_math.h"

namespace client {

struct UITextList::History {
    std::deque<std::string> paragraphs;
    std::uint64_t added = 0;  // ever
};

namespace {

constexpr float kLinesPerWheel = 10;  // a notch is 0.1
constexpr float kLineHeightWithoutLabel = 20;

// Outlives the components: a list created later under the same name finds the old paragraphs, and
// two lists with one name share them.
std::map<std::string, UITextList::History> mHistory;
const engine::Reset reset{mHistory};

}  // namespace

UITextList::History& UITextList::history() const { return mHistory[name()]; }

bool UITextList::isValid() const { return textLabel && textLabel->isValid(); }

float UITextList::lineHeight() const {
    if (!textLabel) return kLineHeightWithoutLabel;
    // At least 1, because negative spacing could otherwise make it zero, and others divide by it.
    return std::max(1.0f, float(textLabel->fontSize()) + textLabel->effectiveSpacingY());
}

int UITextList::visible_lines() const {
    // Only whole lines count: a height of 100 with lines of 22 shows 4.
    return textLabel ? WDGTMath::RoundToInt(std::floor(float(textLabel->height()) / lineHeight()))
                     : 0;
}

void UITextList::start() {
    if (!textLabel) textLabel = object().component_in_children<UILabel>();
    if (textLabel) {
        textLabel->set_overflowMethod(UILabel::Overflow::ClampContent);
        textLabel->set_pivot(style == Style::Chat ? UIWidget::Pivot::BottomLeft
                                                  : UIWidget::Pivot::TopLeft);
    }
    mStarted = true;
    set_scrollValue(style == Style::Chat ? 1 : 0);
    if (scrollBar) EventDelegate::Add(scrollBar->onChange, {this, "OnScrollBar"});
    Rebuild();
}

void UITextList::update() { Rebuild(); }

void UITextList::Add(std::string text) {
    History& kept = history();
    kept.paragraphs.push_back(std::move(text));
    // Counts dropped paragraphs too. At the limit the size no longer changes, and this alone tells
    // `Rebuild` that something came.
    ++kept.added;
    while (std::ssize(kept.paragraphs) > std::max(0, paragraphHistory)) kept.paragraphs.pop_front();
    Rebuild();
}

void UITextList::Clear() {
    // `added` stays, so `Rebuild` finds nothing new and just drops its lines.
    history().paragraphs.clear();
    Rebuild();
}

// ---- Scrolling ----

void UITextList::set_scrollValue(float value) {
    mScroll = engine::clamp01(value);
    UpdateVisibleText();
    if (scrollBar) scrollBar->set_value(mScroll);
}

void UITextList::OnScrollBar() {
    // Also ends the echo when the bar reports the value that `set_scrollValue` has just given it.
    if (!scrollBar || scrollBar->value() == mScroll) return;
    mScroll = engine::clamp01(scrollBar->value());
    UpdateVisibleText();
}

void UITextList::scroll_by(float lines) {
    // With 40 hidden lines, 10 lines move the fraction by 0.25.
    if (enabled() && hidden_lines() > 0) set_scrollValue(mScroll + lines / float(hidden_lines()));
}

void UITextList::OnScroll(float wheel) { scroll_by(-wheel * kLinesPerWheel); }
void UITextList::OnDrag(Vector2 delta) { scroll_by(delta.y / lineHeight()); }

// ---- Its lines ----

std::vector<std::string> UITextList::wrap(const std::string& paragraph) {
    textLabel->SilenceSetText(paragraph);  // for a font that has its characters
    WDGTText engine = textLabel->UpdateWDGTText();
    // The height must not limit the wrapping, as lines beyond the label are reached by scrolling.
    engine.rectHeight = engine.regionHeight = WDGTText::kUnlimited;
    engine.maxLines = 0;
    std::u16string wrapped;
    const bool may_have_colors = paragraph.find('[') != paragraph.npos;
    engine.WrapText(to_utf16(paragraph), wrapped, false, may_have_colors);

    // Starts with one line, so an empty paragraph still takes up a line.
    std::vector<std::string> lines(1);
    for (const char c : to_utf8(wrapped)) {
        c == '\n' ? void(lines.emplace_back()) : lines.back().push_back(c);
    }
    return lines;
}

void UITextList::Rebuild() {
    if (!mStarted || !isValid()) return;
    const History& kept = history();
    const Shown now{&kept,      textLabel->width(),    textLabel->fontSize(), textLabel->height(),
                    kept.added, kept.paragraphs.size()};
    const Shown before = std::exchange(shown_, now);
    // `update` comes here in each step, so an unchanged state has to end early.
    if (now == before) return;

    const bool wraps_alike = now.history == before.history && now.width == before.width &&
                             now.fontSize == before.fontSize;
    // If 3 were added to a full history of 50, only the last 3 are wrapped and the 3 oldest leave
    // at the front. Another width, font size or history wraps all 50 again, and the stale ones
    // leave the same way.
    const std::size_t fresh =
        std::size_t(wraps_alike ? std::min<std::uint64_t>(now.added - before.added, now.paragraphs)
                                : now.paragraphs);
    for (std::size_t i = now.paragraphs - fresh; i < now.paragraphs; ++i) {
        lines_.push_back(wrap(kept.paragraphs[i]));
    }
    while (lines_.size() > now.paragraphs) lines_.pop_front();
    mTotalLines = 0;
    for (const auto& lines : lines_) mTotalLines += int(lines.size());

    // `wrap` has silently put single paragraphs into the label.
    textLabel->MarkAsChanged();
    UpdateVisibleText();
    // With 100 lines of which 80 are hidden, the bar's size is 0.2.
    if (auto* const bar = engine::as<UIScrollBar>(scrollBar.get()))
        bar->set_barSize(1 - float(hidden_lines()) / float(std::max(1, mTotalLines)));
}

void UITextList::UpdateVisibleText() {
    if (!mStarted || !isValid()) return;
    const int first = WDGTMath::RoundToInt(mScroll * float(hidden_lines()));
    const int end = first + visible_lines();
    std::string text;
    int number = 0;
    for (const auto& lines : lines_) {
        for (const std::string& line : lines) {
            if (number >= first && number < end) text += (number > first ? "\n" : "") + line;
            ++number;
        }
    }
    textLabel->set_text(text);
}

void UITextList::describe(engine::Describe<UITextList>& c) {
    using L = UITextList;
    c.base<Component>()
        .enumeration<Style>("Style", {{"Text", Style::Text}, {"Chat", Style::Chat}})
        .property<&L::isValid>("isValid")
        .property<&L::scrollValue, &L::set_scrollValue>("scrollValue")
        .operation<&L::Add>("Add", "text")
        .operation<&L::Clear>("Clear")
        .operation<&L::OnScroll>("OnScroll", "wheel")
        .operation<&L::OnDrag>("OnDrag", "delta")
        .handler<&L::OnScrollBar>("OnScrollBar")
        .setting<&L::textLabel>("textLabel")
        .setting<&L::scrollBar>("scrollBar")
        .setting<&L::style>("style")
        .setting<&L::paragraphHistory>("paragraphHistory");
}

}  // namespace client
