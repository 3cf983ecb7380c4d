// `BMFont`: the glyph table of a bitmap font. All numbers are pixels of its texture, y from the
// top.
#pragma once

#include <string>
#include <vector>

#include "engine/graphics/fonts/character_table.h"

namespace engine {
template <typename T>
class Describe;
}

namespace client {

class BMGlyph {
public:
    int index = 0;  // the character
    int x = 0, y = 0, width = 0, height = 0;
    int offsetX = 0, offsetY = 0;  // from the pen and the top of the line
    int advance = 0;
    int channel = 0;           // of a packed font: 1 blue, 2 green, 4 red, 8 alpha; else 0 or 15
    int fontChannel = 0;       // reaches the shader as ten times itself, added to u
    std::vector<int> kerning;  // pairs: the previous character, the amount

    int GetKerning(int previousChar) const {
        for (std::size_t i = 0; previousChar != 0 && i + 1 < kerning.size(); i += 2) {
            if (kerning[i] == previousChar) return kerning[i + 1];
        }
        return 0;
    }
    void SetKerning(int previousChar, int amount);

    // Cuts off what lies outside.
    void Trim(int xMin, int yMin, int xMax, int yMax);

    static void describe(engine::Describe<BMGlyph>& c);
};

class BMFont {
public:
    int charSize = 16;
    int baseOffset = 0;
    int texWidth = 0, texHeight = 0;
    std::string spriteName;  // where the glyphs are a sprite of an atlas

    bool isValid() const { return !mSaved.empty(); }
    int glyphCount() const { return static_cast<int>(mSaved.size()); }
    const std::vector<BMGlyph>& glyphs() const { return mSaved; }

    // Builds the index anew. False when the table is corrupt: two glyphs of one character, or
    // numbers that no texture has.
    bool Init();

    // Null when there is none. A glyph holds until the next is created.
    const BMGlyph* GetGlyph(int index) const {
        const std::size_t* place = mDict.find(static_cast<char32_t>(index));
        return place ? &mSaved[*place] : nullptr;
    }
    BMGlyph* GetGlyph(int index, bool createIfMissing);
    bool ExistChar(char32_t c) const;

    void Clear();
    void Trim(int xMin, int yMin, int xMax, int yMax);

    static void describe(engine::Describe<BMFont>& c);

private:
    std::vector<BMGlyph> mSaved;
    engine::CharacterTable<std::size_t> mDict;  // places in `mSaved`
};

// Every font draws the thin space as half of its space.
inline constexpr char32_t kThinSpace = 0x2009;
constexpr char32_t drawn_as(char32_t c) { return c == kThinSpace ? U' ' : c; }

}  // namespace client
