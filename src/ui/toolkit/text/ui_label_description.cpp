// What layouts store of a label, and what scripts see of it.

#include <algorithm>

#include "engine/application/input.h"
#include "engine/color.h"
#include "engine/graphics/fonts/font.h"
#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/text/ui_font.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

using L = UILabel;
using Text = std::string_view;

// Tells the engine what a label consists of: the fields a layout stores, and the enums, properties
// and functions that scripts can reach. UILabel::describe does the registering on one description
// object, step after step, and keeps no state of its own. The helpers in front of it adapt calls
// whose C++ form does not suit a script: output parameters and vertex lists become plain arguments
// and return values. The lookups by position are a template that describe runs once for each point
// type, so a script finds both under the same names.
template <typename Point>
void describe_lookups(engine::Describe<L>& c) {
    // c itself does not depend on Point, so this first call needs no "template" keyword. What it
    // returns does depend on Point, because the lambda mentions it, so each chained call after it
    // has to say ".template function" or the "<" would be read as less-than.
    c.function<[](L& label, Point point, bool precise) {
         return label.GetCharacterIndexAtPosition(point, precise);
     }>("GetCharacterIndexAtPosition", "point, precise")
        .template function<[](L& label, Point point) { return label.GetCharacterIndex(point); }>(
            "GetCharacterIndex", "point")
        .template function<&L::GetWordAtPosition<Point>>("GetWordAtPosition", "point")
        .template function<&L::GetUrlAtPosition<Point>>("GetUrlAtPosition", "point");
}

// Scripts give three tables, and get the longer ones back.
auto apply_shadow(L& label, const std::vector<Vector3>& verts, const std::vector<Vector2>& uvs,
                  const std::vector<Color>& cols, int first, int last, float x, float y) {
    // The caller's vectors are const and stay as they were: the work happens in these local lists,
    // and the results are built from them afterwards.
    VertexLists lists;
    std::ranges::copy(verts, lists.verts.Append(int(verts.size())));
    std::ranges::copy(uvs, lists.uvs.Append(int(uvs.size())));
    // Colours go in as 8-bit channels and are turned back into floats below, so they can come back
    // slightly changed. A channel of 0.5 cannot return exactly, since neither 127/255 nor 128/255
    // equals it.
    std::ranges::transform(cols, lists.cols.Append(int(cols.size())), engine::to_color32);
    label.ApplyShadow({lists.verts, lists.uvs, lists.cols}, first, last, x, y);
    // The parentheses matter: they choose the constructor that copies a range. With braces, type
    // deduction would give a vector holding the two iterators instead of the elements.
    const auto table = [](const auto& list) { return std::vector(list.begin(), list.end()); };
    std::vector<Color> colors;
    for (const Color32 c : lists.cols) {
        // The f suffix keeps this from being integer division, which would turn every channel
        // below 255 into 0. A channel of 255 becomes 1, and one of 51 becomes 0.2.
        colors.push_back({c.r / 255.0f, c.g / 255.0f, c.b / 255.0f, c.a / 255.0f});
    }
    // The order is that of the arguments: positions, texture coordinates, colours. Scripts unpack
    // the results by position, so a change here breaks them without an error in C++.
    return std::tuple(table(lists.verts), table(lists.uvs), colors);
}

// Turns the output parameter of UILabel::Wrap into a second return value. The text is handed back
// whether or not it fitted, so a caller has to look at the bool first.
std::pair<bool, std::string> wrap(L& label, Text text, std::optional<int> height) {
    std::string wrapped;
    // Only an omitted height means unlimited. A height of 0 is a value like any other and is
    // passed on as 0.
    const bool fits = label.Wrap(text, wrapped, height.value_or(WDGTText::kUnlimited));
    // A named local inside a braced return would be copied; the move hands its buffer over to the
    // pair.
    return {fits, std::move(wrapped)};
}

}  // namespace

// The strings registered below are the names that layouts and scripts use, so they are part of a
// contract: renaming a C++ member is harmless as long as its string stays, odd spellings such as
// "keepCharactorLine" included.
void UILabel::describe(engine::Describe<UILabel>& c) {
    // Stored entries name the fields themselves, not their setters. No setter such as set_FontName
    // is given here, so the reloading of fonts that those setters do is not tied to these entries.
    c.base<UIWidget>()
        .operation<&UILabel::SetCurrentSelection>("SetCurrentSelection")
        .operation<&L::SetCurrentProgress>("SetCurrentProgress")
        .operation<&L::SetCurrentPercent>("SetCurrentPercent")
        .stored<&L::keepCrispWhenShrunk>("keepCrispWhenShrunk")
        .stored<&L::mFontName>("mFontName")
        .stored<&L::mDesignedMat>("mDesignedMat")
        .stored<&L::mTrueTypeFont>("mTrueTypeFont")
        .stored<&L::mFont>("mFont")
        .stored<&L::keepCharactorLine>("keepCharactorLine")
        .stored<&L::useArtFont>("useArtFont")
        .stored<&L::forUseDynamicFont>("forUseDynamicFont")
        .stored<&L::mText>("mText")
        .stored<&L::mFontSize>("mFontSize")
        .stored<&L::mFontStyle>("mFontStyle")
        .stored<&L::mAlignment>("mAlignment")
        .stored<&L::mEncoding>("mEncoding")
        .stored<&L::mMaxLineCount>("mMaxLineCount")
        .stored<&L::mEffectStyle>("mEffectStyle")
        .stored<&L::mEffectColor>("mEffectColor")
        .stored<&L::mSymbols>("mSymbols")
        .stored<&L::mEffectDistance>("mEffectDistance")
        .stored<&L::mEffectOutlineDilate>("mEffectOutlineDilate")
        .stored<&L::mEffectUnderlayDilate>("mEffectUnderlayDilate")
        .stored<&L::mOverflow>("mOverflow")
        .stored<&L::mMaterial>("mMaterial")
        .stored<&L::mApplyGradient>("mApplyGradient")
        .stored<&L::mGradientTop>("mGradientTop")
        .stored<&L::mGradientBottom>("mGradientBottom")
        .stored<&L::mSpacingX>("mSpacingX")
        .stored<&L::mSpacingY>("mSpacingY")
        .stored<&L::mUseFloatSpacing>("mUseFloatSpacing")
        .stored<&L::mFloatSpacingX>("mFloatSpacingX")
        .stored<&L::mFloatSpacingY>("mFloatSpacingY")
        .stored<&L::mShrinkToFit>("mShrinkToFit")
        .stored<&L::mMaxLineWidth>("mMaxLineWidth")
        .stored<&L::mMaxLineHeight>("mMaxLineHeight")
        .stored<&L::mLineWidth>("mLineWidth")
        .stored<&L::mMultiline>("mMultiline")
        .stored<&L::blink>("blink")
        .stored<&L::bUseBitmapFont>("bUseBitmapFont")
        .stored<&L::mUseShaderBold>("mUseShaderBold");
    // The names are listed by hand, so a new enumerator stays unknown here until a line is added
    // for it. Two enums go by a shorter name than their C++ type: TextAlignment is "Alignment" and
    // TextSymbolStyle is "SymbolStyle".
    c.enumeration<Effect>("Effect", {{"None", Effect::None},
                                     {"Shadow", Effect::Shadow},
                                     {"Outline", Effect::Outline},
                                     {"Outline8", Effect::Outline8},
                                     {"Outline16", Effect::Outline16},
                                     {"Outline32", Effect::Outline32},
                                     {"OutlineAndShadow", Effect::OutlineAndShadow}})
        .enumeration<Overflow>("Overflow", {{"ShrinkContent", Overflow::ShrinkContent},
                                            {"ClampContent", Overflow::ClampContent},
                                            {"ResizeFreely", Overflow::ResizeFreely},
                                            {"ResizeHeight", Overflow::ResizeHeight}})
        .enumeration<Crispness>("Crispness", {{"Never", Crispness::Never},
                                              {"OnDesktop", Crispness::OnDesktop},
                                              {"Always", Crispness::Always}})
        .enumeration<TextAlignment>("Alignment", {{"Automatic", TextAlignment::Automatic},
                                                  {"Left", TextAlignment::Left},
                                                  {"Center", TextAlignment::Center},
                                                  {"Right", TextAlignment::Right},
                                                  {"Justified", TextAlignment::Justified}})
        .enumeration<TextSymbolStyle>("SymbolStyle", {{"None", TextSymbolStyle::None},
                                                      {"Normal", TextSymbolStyle::Normal},
                                                      {"Colored", TextSymbolStyle::Colored}});
    // An entry with two members has a getter and a setter; an entry with one names just what is
    // read. That makes a difference where a value appears twice: "FontName" writes through
    // set_FontName, which loads the font, while "mFontName" exposes the bare field with no setter
    // beside it. The same goes for "effectDistance" and "mEffectDistance".
    c.property<&L::text, &L::set_text>("text")
        .property<&L::fontSize, &L::set_fontSize>("fontSize")
        .property<&L::fontStyle, &L::set_fontStyle>("fontStyle")
        .property<&L::alignment, &L::set_alignment>("alignment")
        .property<&L::FontName, &L::set_FontName>("FontName")
        .property<&L::useBitmapFont, &L::set_useBitmapFont>("useBitmapFont")
        .property<&L::bitmapFont, &L::set_bitmapFont>("bitmapFont")
        .property<&L::trueTypeFont, &L::set_trueTypeFont>("trueTypeFont")
        .property<&L::ambigiousFont, &L::set_ambigiousFont>("ambigiousFont")
        .property<&L::applyGradient, &L::set_applyGradient>("applyGradient")
        .property<&L::gradientTop, &L::set_gradientTop>("gradientTop")
        .property<&L::gradientBottom, &L::set_gradientBottom>("gradientBottom")
        .property<&L::spacingX, &L::set_spacingX>("spacingX")
        .property<&L::spacingY, &L::set_spacingY>("spacingY")
        .property<&L::useFloatSpacing, &L::set_useFloatSpacing>("useFloatSpacing")
        .property<&L::floatSpacingX, &L::set_floatSpacingX>("floatSpacingX")
        .property<&L::floatSpacingY, &L::set_floatSpacingY>("floatSpacingY")
        .property<&L::supportEncoding, &L::set_supportEncoding>("supportEncoding")
        .property<&L::symbolStyle, &L::set_symbolStyle>("symbolStyle")
        .property<&L::overflowMethod, &L::set_overflowMethod>("overflowMethod")
        .property<&L::multiLine, &L::set_multiLine>("multiLine")
        .property<&L::maxLineCount, &L::set_maxLineCount>("maxLineCount")
        .property<&L::effectStyle, &L::set_effectStyle>("effectStyle")
        .property<&L::effectColor, &L::set_effectColor>("effectColor")
        .property<&L::effectOutlineDilate, &L::set_effectOutlineDilate>("effectOutlineDilate")
        .property<&L::effectUnderlayDilate, &L::set_effectUnderlayDilate>("effectUnderlayDilate")
        .property<&L::effectDistance, &L::set_effectDistance>("effectDistance")
        .property<&L::Blink, &L::set_Blink>("Blink")
        .property<&L::ForceDefaultFontName, &L::set_ForceDefaultFontName>("ForceDefaultFontName")
        .property<&L::effectiveSpacingX>("effectiveSpacingX")
        .property<&L::effectiveSpacingY>("effectiveSpacingY")
        .property<&L::defaultFontSize>("defaultFontSize")
        .property<&L::processedText>("processedText")
        .property<&L::printedSize>("printedSize")
        .property<&L::quadsPerCharacter>("quadsPerCharacter")
        .property<&L::keepCrispWhenShrunk>("keepCrispWhenShrunk")
        .property<&L::mFontName>("mFontName")
        .property<&L::dirty>("dirty")
        .property<&L::keepCharactorLine>("keepCharactorLine")
        .property<&L::useArtFont>("useArtFont")
        .property<&L::forUseDynamicFont>("forUseDynamicFont")
        .property<&L::defaultFontPrefix>("defaultFontPrefix")
        .property<&L::sStaticFont>("sStaticFont")
        .property<&L::mEffectDistance>("mEffectDistance")
        .property<&L::mEffectOutlineDilate>("mEffectOutlineDilate")
        .property<&L::mEffectUnderlayDilate>("mEffectUnderlayDilate");
    // Overloaded methods have no single address, so each static_cast picks one signature. "Create"
    // is registered three times, with one, three and four arguments, and the argument names in the
    // string have to follow the order of the chosen signature.
    c.function<&L::ChangeFontParent>("ChangeFontParent")
        .function<&L::SetForceUseDynamicFont>("SetForceUseDynamicFont", "on")
        .function<&L::SetFontShadow>("SetFontShadow", "fontName, offset")
        .operation<&L::AssumeNaturalSize>("AssumeNaturalSize")
        .function<&L::GetWordAtCharacterIndex>("GetWordAtCharacterIndex", "index")
        .function<&L::GetUrlAtCharacterIndex>("GetUrlAtCharacterIndex", "index")
        .function<&L::CalculateOffsetToFit>("CalculateOffsetToFit", "text")
        .function<&L::MarkMatDirty>("MarkMatDirty")
        .function<static_cast<L* (*)(SceneObject*)>(&L::Create)>("Create", "parent")
        .function<static_cast<L* (*)(SceneObject*, Text, int)>(&L::Create)>("Create",
                                                                            "parent, text, size")
        .function<static_cast<L* (*)(SceneObject*, Text, int, Text)>(&L::Create)>(
            "Create", "parent, text, size, fontName")
        .function<static_cast<int (L::*)(int, engine::Key)>(&L::GetCharacterIndex)>(
            "GetCharacterIndex", "currentIndex, key")
        .function<[](L& label, const std::vector<Vector3>& verts, const std::vector<Vector2>& uvs,
                     const std::vector<Color>& cols, int first, int last, float x, float y) {
            return apply_shadow(label, verts, uvs, cols, first, last, x, y);
        }>("ApplyShadow", "verts, uvs, cols, first, last, x, y")
        .function<[](L& label, Text text, std::optional<int> height) {
            return wrap(label, text, height);
        }>("Wrap", "text, height")
        .function<[](L& label) { label.UpdateWDGTText(); }>("UpdateWDGTText");
    // These two calls add to names already in use: with the version registered above that takes an
    // index and a key, "GetCharacterIndex" ends up with three signatures, told apart by their
    // arguments.
    describe_lookups<Vector3>(c);
    describe_lookups<Vector2>(c);
}

}  // namespace client
