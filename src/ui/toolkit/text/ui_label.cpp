// A label's making, settings and life.

#include "ui/toolkit/text/ui_label.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/shading/material.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/text/ui_font.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

// Out-of-range sizes are clamped, not refused: 300 gives 256 and -5 gives 0.
int as_font_size(int size) { return std::clamp(size, 0, 256); }

}  // namespace

// ---- Making ----

UILabel* UILabel::Create(SceneObject* parent) {
    UILabel* const label = WDGTTools::AddChild<UILabel>(parent);
    label->set_name("Label");
    label->set_FontName(DefaultFontName());
    label->set_overflowMethod(Overflow::ResizeFreely);
    return label;
}

// No pool and a pool that returns null both lead to a new label. A pooled one may carry its last
// use's state, so position and layer are always set again, but scale only with `resetScale`.
UILabel* UILabel::take_from_pool(SceneObject& parent, bool resetScale) {
    const auto& pool = ResCommon::instance().getLabelFromPool;
    UILabel* const label = pool ? pool() : nullptr;
    if (!label) return Create(&parent);
    Transform& place = label->transform();
    place.set_parent(&parent.transform(), false);
    place.set_local_position(Vector3(0));
    if (resetScale) place.set_local_scale(Vector3(1));
    label->object().set_layer(parent.layer());
    label->ParentHasChanged();
    return label;
}

// Writes the fields directly, so nothing is processed here. The flag matters for a pooled label
// that already holds the wanted text: `set_text` then returns early, and the new size would
// otherwise go unnoticed.
UILabel* UILabel::finish_creation(SceneObject* parent, int size) {
    set_name("Label");
    mFontSize = as_font_size(size);
    mShouldBeProcessed = true;
    set_depth(WDGTTools::CalculateNextDepth(parent));
    return this;
}

UILabel* UILabel::Create(SceneObject* parent, std::string_view text, int size) {
    if (!parent) return nullptr;
    UILabel* const label = take_from_pool(*parent, true);
    label->set_FontName(DefaultFontName());  // it may have changed since that one was made
    label->finish_creation(parent, size);
    // Text comes last, so that it is wrapped with the final font and size.
    label->set_text(text);
    return label;
}

UILabel* UILabel::Create(SceneObject* parent, std::string_view text, int size,
                         std::string_view fontName) {
    if (!parent) return nullptr;
    UILabel* const label = take_from_pool(*parent, true);
    label->set_FontName(std::string(fontName));
    label->finish_creation(parent, size)->set_text(text);
    return label;
}

UILabel* UILabel::CreateSilence(SceneObject* parent, std::string_view text, int size,
                                std::string_view fontName) {
    if (!parent) return nullptr;
    UILabel* const label = take_from_pool(*parent, false);
    label->set_FontName(std::string(fontName));
    // Bypasses `set_text`, so neither the font check nor the wrapping runs now; the flag set by
    // `finish_creation` leaves the wrapping due.
    label->finish_creation(parent, size)->mText = text;
    return label;
}

// ---- Settings ----

void UILabel::MarkAsChanged() {
    fillGeometry = mShouldBeProcessed = true;
    set_changed();
}

// False only clears the flag; true sets it again through `MarkAsChanged`, which also asks for new
// geometry.
void UILabel::set_shouldBeProcessed(bool due) {
    mShouldBeProcessed = false;
    if (due) MarkAsChanged();
}

void UILabel::set_text(std::string_view text) {
    if (text == mText) return;
    // The font has to be chosen before the text is measured, and the collider follows the size
    // that processing leaves.
    SilenceSetText(text);
    ProcessText();
    ResizeCollider();
}

void UILabel::SilenceSetText(std::string_view text) {
    mText = text;
    AutoChangeFont();
}

void UILabel::set_fontSize(int size) {
    // Compares the clamped size, so asking for 300 at 256 does nothing.
    if (!change(mFontSize, as_font_size(size))) return;
    AutoChangeFont();
    ProcessText();
}

void UILabel::set_fontStyle(engine::FontStyle style) {
    if (change(mFontStyle, style)) ProcessText();
}

void UILabel::set_alignment(TextAlignment alignment) {
    if (change(mAlignment, alignment)) ProcessText();
}

void UILabel::change_spacing(float& field, float value) {
    // The tolerance is relative, a millionth of the larger value: 2 and 2.000001 count as the
    // same. Two zeros fail this strict test, but `change` then finds them equal.
    const bool same = std::abs(field - value) < 1e-6f * std::max(std::abs(field), std::abs(value));
    if (!same) change(field, value);
}

void UILabel::set_effectStyle(Effect effect) {
    if (change(mEffectStyle, effect)) RebindPanel();
}

void UILabel::CheckSDFMatStateDirty() {
    MarkAsChanged();
    if (has_effect()) RebindPanel();
}

int UILabel::quadsPerCharacter() const {
    // The text itself plus one copy for a shadow, or four for an outline. Only the effect counts
    // here, not the kind of font.
    return mEffectStyle == Effect::Shadow ? 2 : mEffectStyle == Effect::Outline ? 5 : 1;
}

void UILabel::set_Blink(bool on) {
    if (std::exchange(blink, on) != on) RebindPanel();
}

void UILabel::set_shrinkToFit(bool on) {
    if (on) set_overflowMethod(Overflow::ShrinkContent);
}

void UILabel::set_multiLine(bool on) {
    // Compares with `multiLine()`, not the count, so turning it on keeps an existing limit of 3
    // lines instead of lifting it.
    if (on != multiLine()) change(mMaxLineCount, on ? 0 : 1);
}

void UILabel::set_maxLineCount(int count) {
    if (change(mMaxLineCount, std::max(count, 0)) && shrinkToFit()) MakePixelPerfect();
}

// ---- As a widget ----

bool UILabel::isAnchoredHorizontally() const {
    // The text decides the width in this mode, so it counts as fixed even without anchors.
    return UIWidget::isAnchoredHorizontally() || mOverflow == Overflow::ResizeFreely;
}

bool UILabel::isAnchoredVertically() const {
    return UIWidget::isAnchoredVertically() || mOverflow == Overflow::ResizeFreely ||
           mOverflow == Overflow::ResizeHeight;
}

// In these five, processing comes first because it may resize the label, and the base class would
// otherwise answer with the old size.
Corners UILabel::localCorners() { return process_if_due(), UIWidget::localCorners(); }
Corners UILabel::worldCorners() { return process_if_due(), UIWidget::worldCorners(); }
Sides UILabel::GetSides(Transform* to) { return process_if_due(), UIWidget::GetSides(to); }
Vector2 UILabel::localSize() { return process_if_due(), UIWidget::localSize(); }
Vector4 UILabel::drawingDimensions() { return process_if_due(), UIWidget::drawingDimensions(); }

bool UILabel::premultipliedAlpha() {
    return mPremultiply || (mFont && mFont->premultipliedAlphaShader());
}

// ---- Life ----

constinit ChangingList<UILabel> UILabel::mList{&UILabel::place_in_list_};

void UILabel::OnInit() {
    UIWidget::OnInit();
    if (!active()) return;
    listen_to_engine();
    mList.add(this);
    MarkAsChanged();
    give_font_a_shader();
    onDrawCallChanged = [this](UIDrawCall* drawCall) { update_draw_call_material(drawCall); };
}

void UILabel::OnStart() {
    UIWidget::OnStart();
    if (!isValid()) reload_font();
    AutoChangeFont();
    // An art label stays without a font rather than showing its text in the default one.
    if (!isValid() && !useArtFont) set_trueTypeFont(defaultFont());

    // Must come before the next two lines, which reset the old fields it reads. They are reset so
    // that a later start doesn't apply them over newer settings.
    mShouldBeProcessed |= mLineWidth > 0 || !mMultiline;  // a new font has seen to it otherwise
    if (mLineWidth > 0) mMaxLineWidth = WDGTMath::RoundToInt(std::exchange(mLineWidth, 0));
    if (!std::exchange(mMultiline, true)) mMaxLineCount = 1;
    const Shader* const used = shader();
    mPremultiply = used && used->name().find("Premultiplied") != std::string::npos;
    process_if_due();

    const auto& collect = ResCommon::instance().pushLabelIntoCreateContentList;
    // The exchange stands first, so `dirty` is cleared even when nobody collects or the label is
    // inactive.
    if (std::exchange(dirty, false) && collect && active()) collect(this);
}

void UILabel::disable() {
    dirty = true;
    mList.remove(this);
    UIWidget::disable();
}

void UILabel::OnAnchor() {
    // Anchors that fix the size a text would set leave it nothing to resize, so the text shrinks
    // instead. With `ResizeFreely` this takes full anchoring; with `ResizeHeight`, top and bottom
    // are enough.
    const bool held = mOverflow == Overflow::ResizeHeight
                          ? topAnchor.target && bottomAnchor.target
                          : mOverflow == Overflow::ResizeFreely && isFullyAnchored();
    if (held) set_overflowMethod(Overflow::ShrinkContent);
    UIWidget::OnAnchor();
}

void UILabel::UpgradeFrom265() {
    if (!isValid()) reload_font();
    // Runs before the conversion, while the old fields still hold their values.
    process(true);
    if (std::exchange(mShrinkToFit, false)) {
        mOverflow = Overflow::ShrinkContent;
        mMaxLineCount = 0;
    }
    if (mMaxLineWidth != 0) {
        mWidth = std::max(std::exchange(mMaxLineWidth, 0), minWidth());
        // An old width of 200 becomes the widget's width; with a limit of 2 lines the height then
        // follows the text, and without a limit the text shrinks.
        mOverflow = mMaxLineCount > 0 ? Overflow::ResizeHeight : Overflow::ShrinkContent;
    } else {
        mOverflow = Overflow::ResizeFreely;
    }
    if (mMaxLineHeight != 0) mHeight = std::max(std::exchange(mMaxLineHeight, 0), minHeight());
    if (mFont) {
        // Leaves room for at least one line at the font's own size, which also replaces the
        // label's.
        mHeight = std::max(mHeight, mFont->defaultSize());
        mFontSize = as_font_size(mFont->defaultSize());
    }
    // The fields above were written without `change`, so the label is marked once here.
    MarkAsChanged();
    WDGTTools::UpdateWidgetCollider(&object(), true);
}

}  // namespace client
