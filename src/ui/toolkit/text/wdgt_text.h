// `WDGTText`: the text engine. A value holds the settings; its functions wrap, measure and print
// with them. Labels make theirs with `UILabel::UpdateWDGTText`; anybody else fills in one:
//
//     WDGTText engine;
//     engine.bitmapFont = font;
//     engine.fontScale = 24.0f / font->defaultSize();
//     engine.Update();                                   // after every change of the settings
//     const float width = engine.GetGlyphWidth(U'字', 0);
//
// Texts are UTF-16 units and indices count them; no index that comes out halves a character. A
// text begins at (0, 0) and goes right and down, in the label's units. Characters that the font
// lacks are skipped. `text_markup.h` has the tags.
//
// The fonts are plain pointers: don't keep a value beyond the frame. Every function that takes a
// text first has a dynamic font render it, which may refill any label. Main thread.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/fonts/font_style.h"
#include "engine/math.h"
#include "ui/toolkit/text/text_styles.h"

namespace engine {
class Font;
}

namespace client {

class BMSymbol;
class UIFont;
template <typename T>
class BetterList;

// Where text is printed to. The last three are for the distance-field shader, and may be absent.
struct TextLists {
    BetterList<engine::Vector3>& verts;
    BetterList<engine::Vector2>& uvs;
    BetterList<engine::Color32>& cols;
    BetterList<engine::Vector2>* uv2s = nullptr;  // the channel; the size, negative for bold
    BetterList<engine::Vector4>* effectColors = nullptr;  // and the outline's thickness
    BetterList<engine::Vector3>* effectArgs = nullptr;    // the shadow's offset and thickness

    // No draw call takes so many vertices: more would only fill the memory.
    static constexpr int kTooMany = 65000;

    void reserve(int vertices) const;  // room for so many in all
};

class WDGTText {
public:
    using Alignment = TextAlignment;
    using SymbolStyle = TextSymbolStyle;
    using Text = std::u16string_view;

    static constexpr int kUnlimited = 1000000;

    // One of the two. The bitmap font may be a distance-field font, and has no replacement.
    UIFont* bitmapFont = nullptr;
    engine::Font* dynamicFont = nullptr;

    int fontSize = 16;
    float fontScale = 1;     // from the font's units to the label's
    float pixelDensity = 1;  // a dynamic font renders at `fontSize` divided by this
    engine::FontStyle fontStyle = engine::FontStyle::kNormal;
    Alignment alignment = Alignment::Left;
    engine::Color tint{1, 1, 1, 1};
    int rectWidth = kUnlimited, rectHeight = kUnlimited;      // lines are aligned in this
    int regionWidth = kUnlimited, regionHeight = kUnlimited;  // and fill no more than this
    int maxLines = 0;                                         // 0 for any number
    bool boldUseShader = false;  // of a bitmap font: one quad that says so, in place of four
    bool gradient = false;
    engine::Color gradientBottom{1, 1, 1, 1}, gradientTop{1, 1, 1, 1};
    bool encoding = false;  // markup and symbols count
    float spacingX = 0, spacingY = 0;
    bool premultiply = false;
    SymbolStyle symbolStyle = SymbolStyle::None;

    // For distance-field fonts, whose shader draws the effect.
    engine::Vector4 effectArgs{0};  // the shadow's x, y and thickness; the outline's thickness
    TextEffect effectStyle = TextEffect::None;
    engine::Color effectColor{0, 0, 0, 0};
    float lblFontSize = 16;
    bool padForEffect = false;  // quads leave room for it
    bool orthographic = true;   // of the UI's camera; else glyphs are a tenth as large

    // What follows from the above.
    int finalSize = 0;
    float finalSpacingX = 0, finalLineHeight = 0;
    float baseline = 0;  // only with `request`
    bool useSymbols = false;
    void Update(bool request = true);

    // A dynamic font's baseline is measured on this character, after these were rendered.
    static inline char32_t standardChar = U')';
    static inline std::u16string standardString = u")_-";

    // ---- Glyphs ----

    struct GlyphInfo {
        engine::Vector2 v0, v1;  // opposite corners, from the pen
        engine::Vector2 u0, u2;  // in the texture at these; in pixels for a bitmap font
        engine::Vector2 uv0;     // for the distance-field shader: the channel, the size
        float advance;
        int channel, fontChannel;  // as in `BMGlyph`
    };

    // The two below know only what a dynamic font has been asked for.
    void Prepare(Text text) const;
    float GetGlyphWidth(char32_t ch, char32_t prev, bool bold = false) const;
    std::optional<GlyphInfo> GetGlyph(char32_t ch, char32_t prev, bool bold = false) const;
    const BMSymbol* GetSymbol(Text text, std::size_t index) const;

    // What a distance-field glyph's quad grows by on each side, in pixels of its texture.
    float GetStylePadding(bool bold, TextEffect effect) const;

    // ---- Laying out ----

    // Breaks the text into lines, and gives as many as fit the region. False when something is
    // left out, or a word had to be broken. With `keepCharCount` lines end anywhere, and only
    // spaces become line feeds: printing finds the other ends again. With `wrapLineColors`, where
    // markup counts, each line opens and closes its colours by itself.
    bool WrapText(Text text, std::u16string& finalText, bool keepCharCount = false,
                  bool wrapLineColors = false) const;

    // With `prepared`, a dynamic font has already been asked for the characters.
    engine::Vector2 CalculatePrintedSize(Text text, bool prepared = false) const;

    // Where the longest tail begins that fits the region on one line, and that tail.
    std::size_t CalculateOffsetToFit(Text text) const;
    Text GetEndOfLineThatFits(Text text) const { return text.substr(CalculateOffsetToFit(text)); }

    // Appends the text's quads, as many entries to every list that is there. It stops once there
    // are more than a draw call takes.
    void Print(Text text, const TextLists& out) const;

    // Moves the vertices of one line, of which each character has `elements`.
    void Align(std::span<engine::Vector3> line, float printedWidth, int elements = 4) const;

    // ---- Carets ----

    struct CharacterPositions {
        std::vector<engine::Vector3> verts;
        std::vector<int> indices;
    };

    // A point before and behind each character, and the index of the nearest.
    CharacterPositions PrintApproximateCharacterPositions(Text text) const;
    static int GetApproximateCharacterIndex(const CharacterPositions& stops, engine::Vector2 point);

    // Two corners around each character, and the index of the one around the point, else 0.
    CharacterPositions PrintExactCharacterPositions(Text text) const;
    static int GetExactCharacterIndex(const CharacterPositions& boxes, engine::Vector2 point);

    // Quads: the caret at `end`, and what lies between the two.
    struct CaretAndSelection {
        std::vector<engine::Vector3> caret, highlight;
    };
    CaretAndSelection PrintCaretAndSelection(Text text, int start, int end) const;

    // ---- Markup ----

    // Moves `index` behind the tag that begins there, if one does.
    static bool ParseSymbol(Text text, std::size_t& index);
    static std::u16string StripSymbols(Text text);
    static std::string StripSymbols(std::string_view text);

    // What is no hexadecimal digit, or isn't there, counts as "F".
    static engine::Color ParseColor(std::string_view text, int offset) {
        return ParseColor24(text, offset);
    }
    static engine::Color ParseColor24(std::string_view text, int offset);
    static engine::Color ParseColor32(std::string_view text, int offset);
    static float ParseAlpha(std::string_view text, int index);  // of the bracket before it

    static std::string EncodeColor(const engine::Color& color) { return EncodeColor24(color); }
    static std::string EncodeColor24(const engine::Color& color);
    static std::string EncodeColor32(const engine::Color& color);
    static std::string EncodeAlpha(float alpha);
    static std::string EncodeColor(std::string_view text, const engine::Color& color);

    static constexpr bool IsHex(char32_t c) {
        return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F');
    }
    static constexpr bool IsSpace(char32_t c) { return c == ' ' || (c >= 0x2009 && c <= 0x200b); }

    // Both make a line feed of a space at the end; the first appends one where there is no space.
    static void EndLine(std::u16string& text);
    static void ReplaceSpaceWithNewline(std::u16string& text);
};

}  // namespace client
