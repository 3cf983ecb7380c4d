// From a label's text to its lines, its size and its quads.

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include "core/text/text.h"
#include "engine/color.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/fonts/font.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/text/ui_font.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

// Stands for no limit in a region or rect, as when a maximum of 0 is given in `process`.
constexpr int kUnlimited = WDGTText::kUnlimited;
// Width or height that a label borrows while its text is measured: finite, yet wide enough that
// lines hardly ever break for lack of room.
constexpr int kRoomToMeasure = 100000;

// A whole number that can still be made even.
int as_size(float size) { return std::min(WDGTMath::RoundToInt(size), 1 << 30); }
// Rounds up, so 7 becomes 8 and 8 stays. The cap in `as_size` leaves room for the added 1.
int even(int size) { return size + (size & 1); }

// The region holds its low corner in x and y and its high corner in z and w, so (0, 0, 1, 1) gives
// the whole label.
Vector2 share_of(Vector4 region) { return {region.z - region.x, region.w - region.y}; }

// The rect is the whole label, the region the part that text may fill: a width of 200 with a share
// of 0.5 leaves a region of 100.
void set_rect(WDGTText& engine, int width, int height, Vector2 share) {
    engine.rectWidth = width;
    engine.rectHeight = height;
    engine.regionWidth = as_size(float(width) * share.x);
    engine.regionHeight = as_size(float(height) * share.y);
}

UIRoot* main_root() {
    const auto found = std::ranges::find(UIRoot::list(), "UI Root", &UIRoot::name);
    return found == UIRoot::list().end() ? nullptr : *found;
}

// Without a root, a child "Camera" or a camera on it, the answer is true.
bool ui_is_orthographic() {
    const UIRoot* const root = main_root();
    const Transform* const child = root ? root->transform().find("Camera") : nullptr;
    const Camera* const camera = child ? child->object().component<Camera>() : nullptr;
    return !camera || camera->orthographic();
}

// Appends a copy of the entries from `first` up to `last`. A list that is absent or too short is
// left alone, which lets callers pass the optional ones unchecked. `begin()` is asked for only
// after `Append`, so the source is read from where the list keeps it by then.
template <typename T>
void repeat(BetterList<T>* list, int first, int last) {
    if (!list || last > list->size) return;
    T* const copies = list->Append(last - first);
    std::copy(list->begin() + first, list->begin() + last, copies);
}

}  // namespace

// ---- Settings for the text engine ----

bool UILabel::keepCrisp() const {
    return keepCrispWhenShrunk == Crispness::Always && trueTypeFont();
}

int UILabel::defaultFontSize() const {
    return trueTypeFont() ? mFontSize : mFont ? mFont->defaultSize() : 16;
}

// Without a root the last density is kept, so `process_if_due` sees no change in it.
float UILabel::pixel_density() const {
    if (!keepCrisp()) return 1;
    return main_root() ? main_root()->pixelSizeAdjustment() : mDensity;
}

// Asks for the glyphs at the size they are rendered in: a font size of 20 with an adjustment of 2
// requests 10. Without a root there is no adjustment to divide by, and nothing is requested.
void UILabel::RequestCharactersInTexture(std::string_view fontName, std::string_view text,
                                         int fontSize) {
    const UIRoot* const root = main_root();
    if (engine::Font* font = root ? GetDynamicFont(fontName) : nullptr) {
        font->request(to_utf16(text), as_size(float(fontSize) / root->pixelSizeAdjustment()));
    }
}

// Measuring and printing have the same, so that a line that was found to fit does.
WDGTText UILabel::text_settings() const {
    WDGTText engine;
    engine.dynamicFont = trueTypeFont();
    engine.fontScale = mScale;
    if (!engine.dynamicFont && mFont) {
        engine.bitmapFont = &mFont->last();
        // A bitmap font has one size of its own, so the label's size becomes a scale: 24 over a
        // default of 16 gives 1.5, times what `fit_text` shrank it by.
        engine.fontScale *= float(mFontSize) / float(mFont->defaultSize());
    }
    engine.fontSize = mPrintedSize;
    engine.fontStyle = mFontStyle;
    engine.pixelDensity = mDensity;
    set_rect(engine, mWidth, mHeight, share_of(mDrawRegion));
    engine.gradient = mApplyGradient && !(mFont && mFont->packedFontShader());
    engine.gradientTop = mGradientTop;
    engine.gradientBottom = mGradientBottom;
    engine.encoding = mEncoding;
    engine.premultiply = mPremultiply;
    engine.symbolStyle = mSymbols;
    engine.maxLines = mMaxLineCount;
    engine.spacingX = effectiveSpacingX();
    engine.spacingY = effectiveSpacingY();
    engine.boldUseShader = true;
    engine.effectStyle = mEffectStyle;
    engine.lblFontSize = float(mFontSize);
    engine.alignment = mAlignment;
    // Automatic follows the pivot: exactly 0 is left, exactly 1 is right, and anything between is
    // centred.
    if (mAlignment == TextAlignment::Automatic) {
        const float x = pivotOffset().x;
        engine.alignment = x == 0   ? TextAlignment::Left
                           : x == 1 ? TextAlignment::Right
                                    : TextAlignment::Center;
    }
    return engine;
}

// The text is processed before the settings are read, because `process` writes the printed size,
// scale and density that they copy. It may also call `onChange`, so callers can find the label
// changed afterwards.
WDGTText UILabel::UpdateWDGTText() {
    process_if_due();
    WDGTText engine = text_settings();
    // It changes how large glyphs are printed, not how far they advance, so `process` does without.
    if (engine.bitmapFont) engine.orthographic = ui_is_orthographic();
    engine.Update();
    return engine;
}

// ---- Processing ----

void UILabel::ProcessText() {
    MarkAsChanged();
    process();
}

// An invalid label stays due, as `process` returns before it clears the flag.
void UILabel::process_if_due() {
    const bool resized = mLastWidth != mWidth || mLastHeight != mHeight;
    if (mShouldBeProcessed || resized || mDensity != pixel_density()) process();
}

const std::u16string& UILabel::processed_units() { return process_if_due(), mProcessedText; }
std::string UILabel::processedText() { return to_utf8(processed_units()); }
Vector2 UILabel::printedSize() { return process_if_due(), mCalculatedSize; }

// With `legacy` the size of the text comes from the transform's scale and its limits from the
// maximum line width and height; the measured size then becomes the label's own and the scale goes
// back to 1.
void UILabel::process(bool legacy) {
    if (!isValid()) return;
    // Flag, size and density are noted before the work starts, so that whoever calls back into the
    // label meanwhile doesn't start it over.
    mShouldBeProcessed = false;
    mLastWidth = mWidth;
    mLastHeight = mHeight;
    mDensity = pixel_density();
    // An earlier shrinking must not carry over: `text_settings` multiplies by this, and `fit_text`
    // starts from the full scale.
    mScale = 1;
    const float size = legacy ? transform().local_scale().x : float(defaultFontSize());
    // A mirrored transform has a negative scale, of which only the amount counts.
    mPrintedSize = std::min(as_size(std::abs(size)), engine::Font::kLargestSize);

    WDGTText engine = text_settings();
    if (legacy) {
        set_rect(engine, mMaxLineWidth != 0 ? mMaxLineWidth : kUnlimited,
                 mMaxLineHeight != 0 ? mMaxLineHeight : kUnlimited, share_of(mDrawRegion));
    }
    // A region without width ends here, so `resize_to_text` never divides by a horizontal share of
    // 0.
    const bool has_room = engine.regionWidth > 0 && engine.regionHeight >= 0;
    if (!has_room || mPrintedSize <= 0) {
        if (has_room) transform().set_local_scale(Vector3(1));
        mProcessedText.clear();
        return;
    }
    mCalculatedSize = fit_text(engine);
    if (legacy) {
        mWidth = std::max(as_size(mCalculatedSize.x), minWidth());
        mHeight = std::max(as_size(mCalculatedSize.y), minHeight());
        transform().set_local_scale(Vector3(1));
    } else {
        resize_to_text();
    }
}

// Wraps the text, in ever smaller sizes if it may shrink, and gives the size that it takes.
Vector2 UILabel::fit_text(WDGTText& engine) {
    // A side that will be resized to the text must not limit it first. ResizeHeight still wraps at
    // the label's width.
    if (mOverflow == Overflow::ResizeFreely) engine.rectWidth = engine.regionWidth = kUnlimited;
    if (mOverflow == Overflow::ResizeFreely || mOverflow == Overflow::ResizeHeight) {
        engine.rectHeight = engine.regionHeight = kUnlimited;
    }
    const std::u16string text = to_utf16(mText);
    const int full_size = mPrintedSize;
    const float full_scale = engine.fontScale;
    // A size of 20 is tried as 20, 18 and so on down to 2. If none fits, the lines of the last try
    // stay. A label that may not shrink leaves after the first.
    for (int size = full_size; size > 0; size -= 2) {
        // A crisp label has its glyphs rendered smaller. Others keep the full size and scale the
        // quads: 18 of 20 gives 0.9, always taken of `full_scale`, so that the steps don't
        // multiply up.
        if (keepCrisp()) {
            engine.fontSize = mPrintedSize = size;
        } else {
            mScale = float(size) / float(full_size);
            engine.fontScale = mScale * full_scale;
        }
        // No request is needed here, as `WrapText` has the font render the text itself.
        engine.Update(false);
        if (engine.WrapText(text, mProcessedText, !keepCharactorLine) || !shrinkToFit()) break;
    }
    return engine.CalculatePrintedSize(mProcessedText, true);
}

// Turns the text's size into the label's. Dividing by the share makes the region, not the whole
// label, hold the text: 50.2 units with a share of 0.5 become 51, then 102. Other overflow modes
// leave the size alone.
void UILabel::resize_to_text() {
    const Vector2 share = share_of(mDrawRegion), size = mCalculatedSize;
    if (mOverflow == Overflow::ResizeFreely) {
        const auto side = [](float text, int least, float share) {
            return even(as_size(std::ceil(std::max(float(least), std::ceil(text)) / share)));
        };
        mWidth = std::max(side(size.x, minWidth(), share.x), minWidth());
        mHeight = std::max(side(size.y, minHeight(), share.y), minHeight());
    } else if (mOverflow == Overflow::ResizeHeight) {
        const float height = float(std::max(minHeight(), as_size(size.y))) / share.y;
        mHeight = std::max(even(as_size(height)), minHeight());
    }
    // Without this, every processing would call `onChange`, changed or not.
    if (mWidth == mLastWidth && mHeight == mLastHeight) return;
    // Noted before the listeners run, so the new size alone doesn't make the label due again when
    // they read it.
    mLastWidth = mWidth;
    mLastHeight = mHeight;
    set_changed();
    ResizeCollider();
    // Stays last, as a listener may destroy the label.
    onChange();
}

void UILabel::AssumeNaturalSize() {
    if (!isValid()) return;
    mWidth = mHeight = kRoomToMeasure;
    // With ClampContent the text neither shrinks nor resizes the label, so what is measured is its
    // size at full scale.
    const Overflow overflow = std::exchange(mOverflow, Overflow::ClampContent);
    process();
    mOverflow = overflow;
    // `process` noted the borrowed size as the last one, so the label is due again at its real
    // size.
    mWidth = std::max(even(as_size(mCalculatedSize.x)), minWidth());
    mHeight = std::max(even(as_size(mCalculatedSize.y)), minHeight());
    MarkAsChanged();
}

void UILabel::MakePixelPerfect() {
    if (!isValid()) return UIWidget::MakePixelPerfect();
    transform().set_local_position(WDGTTools::Round(transform().local_position()));
    transform().set_local_scale(Vector3(1));
    if (mOverflow == Overflow::ResizeFreely) return AssumeNaturalSize();

    const int width = mWidth, height = mHeight;
    const Overflow overflow = std::exchange(mOverflow, Overflow::ShrinkContent);
    // Only ResizeHeight keeps its width, since its lines must go on breaking there.
    if (overflow != Overflow::ResizeHeight) mWidth = kRoomToMeasure;
    mHeight = kRoomToMeasure;
    process();
    mOverflow = overflow;
    // The label only grows: at a width of 120, text of 133 gives 134, and text of 90 leaves 120.
    mWidth = std::max(width, even(std::max(as_size(mCalculatedSize.x), minWidth())));
    mHeight = std::max(height, even(std::max(as_size(mCalculatedSize.y), minHeight())));
    MarkAsChanged();
}

// Markup is switched off in this copy of the settings, so tags count as the characters they are
// written with.
int UILabel::CalculateOffsetToFit(std::string_view text) {
    WDGTText engine = UpdateWDGTText();
    engine.encoding = false;
    engine.Update(false);
    return static_cast<int>(engine.CalculateOffsetToFit(to_utf16(text)));
}

// Wraps any text as this label would, but within the given height. `finalText` is written even
// when the result is false.
bool UILabel::Wrap(std::string_view text, std::string& finalText, int height) {
    WDGTText engine = UpdateWDGTText();
    engine.rectHeight = engine.regionHeight = height;
    std::u16string wrapped;
    const bool fits = engine.WrapText(to_utf16(text), wrapped);
    finalText = to_utf8(wrapped);
    return fits;
}

// ---- Filling ----

Vector2 UILabel::text_offset() const {
    const Vector2 pivot = pivotOffset();
    const auto height = float(mHeight);
    return {std::nearbyint(-float(mWidth) * pivot.x),
            std::nearbyint(WDGTMath::Lerp(height, 0, pivot.y) +
                           WDGTMath::Lerp(mCalculatedSize.y - height, 0, pivot.y))};
}

void UILabel::OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) {
    OnFill(verts, uvs, cols, nullptr, nullptr, nullptr);
}

void UILabel::OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols,
                     BetterListVector2* uv2s, BetterListVector4* uv3s, BetterListVector3* normals) {
    if (!isValid()) return;
    WDGTText engine = UpdateWDGTText();
    if (hasBeenDestroyed) return;  // by whoever heard of its new size

    engine.tint = {mColor.r, mColor.g, mColor.b, finalAlpha};
    if (mFont && mFont->premultipliedAlphaShader()) engine.tint = WDGTTools::ApplyPMA(engine.tint);
    if (has_effect()) engine.effectColor = mEffectColor;
    mDesignedMat = mMaterial = nullptr;
    // When this is true the shader draws the effect, and no copies are added below. `UpdateMat`
    // isn't called for art fonts or dynamic fonts.
    engine.padForEffect = !useArtFont && engine.bitmapFont && UpdateMat(engine.effectArgs);

    const TextLists lists{verts, uvs, cols, uv2s, uv3s, normals};
    // The lists may hold other quads already; only those from here on are moved and copied.
    const int first = verts.size;
    engine.Print(mProcessedText, lists);
    times_printed_ = 1;
    const Vector3 offset(text_offset(), 0);
    for (Vector3& vertex : std::span(verts.begin() + first, verts.end())) vertex += offset;

    const bool packed = mFont && mFont->packedFontShader();
    if (has_effect() && !packed && !useArtFont && !engine.padForEffect) {
        add_effect_copies(lists, first);
    }
}

// Draws the effect as shifted copies behind the text: one for a shadow, four for Outline, eight
// for Outline8, and for the larger outlines a circle of 16 or 32 besides the first.
void UILabel::add_effect_copies(const TextLists& lists, int first) {
    const float x = mEffectDistance.x, y = mEffectDistance.y;
    std::vector<Vector2> offsets{{x, -y}};
    if (mEffectStyle == Effect::Outline || mEffectStyle == Effect::Outline8) {
        offsets.insert(offsets.end(), {{-x, y}, {x, y}, {-x, -y}});
    }
    if (mEffectStyle == Effect::Outline8) {
        offsets.insert(offsets.end(), {{-x, 0}, {x, 0}, {0, y}, {0, -y}});
    }
    const int around = mEffectStyle == Effect::Outline16   ? 16
                       : mEffectStyle == Effect::Outline32 ? 32
                                                           : 0;
    // The radius is the length of the effect distance, 5 for (3, 4). Step 4 of 16 is a quarter
    // turn and points left.
    for (int step = 1; step <= around; ++step) {
        const float angle = 2 * std::numbers::pi_v<float> * float(step) / float(around);
        offsets.push_back(Vector2(-std::sin(angle), std::cos(angle)) *
                          glm::length(mEffectDistance));
    }

    const int count = lists.verts.size - first;
    // Also keeps the division below from dividing by 0.
    if (count == 0) return;
    // Copies that no draw call could take are dropped: at 4000 vertices 65000 / 4000 leaves 16 of
    // the 33 offsets.
    offsets.resize(std::min(offsets.size(), std::size_t(TextLists::kTooMany / count)));
    lists.reserve(lists.verts.size + count * int(offsets.size()));
    for (const Vector2 offset : offsets) {
        ApplyShadow(lists, first, first + count, offset.x, offset.y);
        // Each round leaves the untouched text in the newest copy, at the end of the lists. The
        // next must start from there, or it would copy a shadow.
        first += count;
    }
    times_printed_ += int(offsets.size());
}

// Appends a copy of the range, then turns the original into the shadow. So the text comes after
// its shadow in the lists and is drawn over it.
void UILabel::ApplyShadow(const TextLists& lists, int first, int last, float x, float y) {
    if (first < 0 || last <= first) return;
    if (last > std::min({lists.verts.size, lists.uvs.size, lists.cols.size})) return;
    repeat(&lists.verts, first, last);
    repeat(&lists.uvs, first, last);
    repeat(&lists.cols, first, last);
    repeat(lists.uv2s, first, last);
    repeat(lists.effectColors, first, last);
    repeat(lists.effectArgs, first, last);

    const bool premultiplied = mFont && mFont->premultipliedAlphaShader();
    for (int i = first; i < last; ++i) {
        Color color = mEffectColor;
        // A faint glyph casts a faint shadow: an effect alpha of 0.5 on a vertex alpha of 51 gives
        // 0.1 at full `finalAlpha`.
        color.a *= finalAlpha * (float(lists.cols[i].a) / 255);
        lists.cols[i] = engine::to_color32(premultiplied ? WDGTTools::ApplyPMA(color) : color);
        lists.verts[i] += Vector3(x, y, 0);
    }
}

}  // namespace client
