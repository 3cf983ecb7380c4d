// What an input field shows: its text in the label, and the caret and the selection above that.
#include "core/text/text.h"
#include "engine/graphics/fonts/sdf_font_asset.h"
#include "engine/graphics/textures/texture_2d.h"
#include "ui/toolkit/input/text_units.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/input/ui_input.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/text/ui_font.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/real_time.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

using Pivot = UIWidget::Pivot;

// Turns the value into what is seen. UpdateLabel is the centre: it masks a password, adds the text
// being composed, scrolls to the caret and fills the label, then draws the caret and highlight or,
// without the focus, cleans them up. All of these share mDrawStart, the first unit that shows, so
// positions in the label and in the value differ by it. Presses and drags take the way back, from
// a point on the label to a position in the value.
constexpr float kBlinkTime = 0.5f;
constexpr int kLeftColumn = 0, kRightColumn = 2;

// Pivots are numbered in rows of three, so the division finds the row: 4 becomes 3 in the left
// column and 5 in the right one.
Pivot in_column(Pivot pivot, int column) { return Pivot(int(pivot) / 3 * 3 + column); }

Texture* new_blank_texture() {
    constexpr Color32 kWhite{255, 255, 255, 255};
    auto* const texture = engine::make<engine::Texture2D>(2, 2);
    texture->set_pixels(0, 0, 2, 2, std::array{kWhite, kWhite, kWhite, kWhite});
    texture->apply();
    return texture;
}

}  // namespace

UITexture* UIInput::caret() const { return mCaret.get(); }

void UIInput::UpdateLabel() {
    Init();
    UILabel* const shows = label.get();
    if (!shows) return;
    std::u16string shown = shown_text();
    const int caret = text_units::whole(shown, selectionEnd());
    const std::u16string composed = to_utf16(mLastIME);
    // The composed text goes only into what shows; mValue stays without it.
    shown.insert(std::size_t(caret), composed);

    const bool placeholder = shown.empty() && !isSelected();
    shows->set_color(placeholder ? mDefaultColor : activeTextColor);
    scroll_to_caret(shown, caret + int(composed.size()));
    mDrawStart = text_units::whole(shown, mDrawStart);
    shows->set_text(placeholder ? mDefaultText : to_utf8(shown.substr(std::size_t(mDrawStart))));
    if (!label) return;
    // Read back from the label, so that adopt_label later compares with what the label really
    // holds.
    written_ = label->text();
    mLastAlpha = label->CalculateFinalAlpha();
    mNextBlink = RealTime::time() + kBlinkTime;
    isSelected() && edits_in_label() ? draw_caret() : Cleanup();
}

std::u16string UIInput::shown_text() {
    if (inputType != InputType::Password) return to_utf16(mValue);
    const UIFont* const font = label->bitmapFont();
    const bool has_star = !font || (font->sdfFontAsset ? font->sdfFontAsset->glyph('*') != nullptr
                                                       : label->GlyphAvailable('*'));
    // One sign for each UTF-16 unit, not each character, so that positions in the masked text are
    // those in mValue.
    return std::u16string(std::size_t(length()), has_star ? u'*' : u'x');
}

void UIInput::scroll_to_caret(const std::u16string& shown, int caret) {
    const bool scrolls = isSelected() && !label->multiLine() &&
                         label->overflowMethod() == UILabel::Overflow::ClampContent;
    // The offset is where drawing must start for the end of the text to fit. Drawing from 12, a
    // caret at 5 moves the start to 5; with the caret at 14, a text shortened to an offset of 8
    // moves it to 8.
    const int offset = scrolls ? label->CalculateOffsetToFit(to_utf8(shown)) : 0;
    if (offset == 0) {
        mDrawStart = 0;
        label->set_pivot(mPivot);
    } else if (std::min(caret, offset) < mDrawStart) {
        mDrawStart = caret < mDrawStart ? caret : offset;
        label->set_pivot(in_column(mPivot, kLeftColumn));
    } else if (const int to_caret =
                   label->CalculateOffsetToFit(to_utf8(shown.substr(0, std::size_t(caret))));
               to_caret > mDrawStart) {
        mDrawStart = to_caret;
        label->set_pivot(in_column(mPivot, kRightColumn));
    }
}

// The label prints its quads in its own space, so it lies exactly on the label.
UITexture* UIInput::overlay(Ref<UITexture>& widget, std::string_view name) {
    if (!mBlankTex) mBlankTex = new_blank_texture();
    if (!widget) {
        widget = WDGTTools::AddWidget<UITexture>(&label->object());
        widget->set_name(name);
    }
    widget->fillGeometry = false;  // a copy's would fill itself
    widget->set_mainTexture(mBlankTex.get());
    widget->set_rawPivot(label->pivot());
    widget->SetDimensions(label->width(), label->height());
    widget->MarkAsChanged();
    return widget.get();
}

void UIInput::draw_caret() {
    int start = selectionStart() - mDrawStart, end = selectionEnd() - mDrawStart;
    // While text is being composed no selection is drawn: an end of 4 with 2 composed units puts
    // both ends at 6.
    if (!mLastIME.empty()) start = end += int(utf16_length(mLastIME));
    UITexture* const highlight = start != end ? overlay(mHighlight, "Input Highlight") : nullptr;
    UITexture* const caret = overlay(mCaret, "Input Caret");
    label->PrintOverlay(start, end, &caret->geometry, highlight ? &highlight->geometry : nullptr,
                        caretColor, selectionColor);
    if (mHighlight) mHighlight->set_enabled(highlight && highlight->hasVertices());
    caret->set_enabled(true);
}

void UIInput::blink() {
    if (label && label->finalAlpha != mLastAlpha) return UpdateLabel();
    // Cleanup leaves the caret widget but destroys the texture, so a missing texture means that
    // the caret must not blink back on.
    if (!mCaret || !mBlankTex) return;
    if (label && label->localSize() != mCaret->localSize()) return UpdateLabel();
    if (mNextBlink >= RealTime::time()) return;
    mNextBlink = RealTime::time() + kBlinkTime;
    mCaret->set_enabled(!mCaret->enabled());
}

void UIInput::Cleanup() {
    if (mHighlight) mHighlight->set_enabled(false);
    if (mCaret) mCaret->set_enabled(false);
    if (mBlankTex) destroy(std::exchange(mBlankTex, nullptr).get());
}

int UIInput::character_under_pointer() {
    const engine::Ray ray = UICamera::currentRay();
    const Vector3 normal = label->transform().rotation() * engine::kForward;
    const float along =
        dot(label->transform().position() - ray.origin, normal) / dot(ray.direction, normal);
    // A ray parallel to the label divides by zero and one that points away gives a negative
    // distance; both count as the start of the text.
    if (!std::isfinite(along) || along < 0) return 0;
    return mDrawStart +
           label->GetCharacterIndexAtPosition(ray.origin + along * ray.direction, false);
}

void UIInput::OnPress(bool pressed) {
    if (!pressed || !label || UICamera::currentScheme() == UICamera::ControlScheme::Controller)
        return;
    const int position = character_under_pointer();
    // With shift the start stays: from 2, a press at 7 selects 2 to 7.
    select(UICamera::shift_held() ? mSelectionStart : position, position);
}

void UIInput::OnDrag(Vector2) {
    if (!label || UICamera::currentScheme() == UICamera::ControlScheme::Controller) return;
    // Only the end follows the pointer, so dragging left puts it before the start; Insert sorts
    // the two.
    set_selectionEnd(character_under_pointer());
}

}  // namespace client
