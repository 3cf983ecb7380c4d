/*
 * Keeps a bitmap font's glyphs in a list, with an index from character to place in it. Only the
 * list is stored, so `Init` has to build the index before a glyph is looked up. `GetGlyph` and
 * `Clear` then change both together.
 */
#include "ui/toolkit/text/bm_font.h"

#include <algorithm>

#include "engine/object/describe.h"

namespace client {
namespace {

constexpr int kLargestNumber = 65536;

bool are_pixels(std::initializer_list<int> numbers) {
    return std::ranges::all_of(numbers,
                               [](int n) { return n >= -kLargestNumber && n <= kLargestNumber; });
}

// Cuts one axis to the limits and moves the offset along with the start. Start 10, size 20, offset
// 0 within 15 to 25 becomes start 15, size 10, offset 5. What lies wholly outside gets size 0.
void trim(int& start, int& size, int& offset, int least, int most) {
    const int end = start + size;
    // The limits are clamped so that the subtraction can't overflow.
    const int before = std::max(std::clamp(least, -kLargestNumber, kLargestNumber) - start, 0);
    const int behind = std::max(end - std::clamp(most, -kLargestNumber, kLargestNumber), 0);
    start += before;
    offset += before;
    size = std::max(size - before - behind, 0);
}

}  // namespace

// The list holds pairs of character and amount: with {65, -2, 86, 1}, setting 86 to 3 gives {65,
// -2, 86, 3}. An unknown character is appended.
void BMGlyph::SetKerning(int previousChar, int amount) {
    for (std::size_t i = 0; i + 1 < kerning.size(); i += 2) {
        if (kerning[i] != previousChar) continue;
        kerning[i + 1] = amount;
        return;
    }
    kerning.insert(kerning.end(), {previousChar, amount});
}

void BMGlyph::Trim(int xMin, int yMin, int xMax, int yMax) {
    trim(x, width, offsetX, xMin, xMax);
    trim(y, height, offsetY, yMin, yMax);
}

void BMGlyph::describe(engine::Describe<BMGlyph>& c) {
    c.stored<&BMGlyph::index>("index")
        .stored<&BMGlyph::x>("x")
        .stored<&BMGlyph::y>("y")
        .stored<&BMGlyph::width>("width")
        .stored<&BMGlyph::height>("height")
        .stored<&BMGlyph::offsetX>("offsetX")
        .stored<&BMGlyph::offsetY>("offsetY")
        .stored<&BMGlyph::advance>("advance")
        .stored<&BMGlyph::channel>("channel")
        .stored<&BMGlyph::fontChannel>("fontChannel")
        .stored<&BMGlyph::kerning>("kerning");
}

// After false, the index holds just the glyphs before the one that failed.
bool BMFont::Init() {
    mDict = {};
    for (std::size_t place = 0; place < mSaved.size(); ++place) {
        const BMGlyph& g = mSaved[place];
        if (!are_pixels({g.x, g.y, g.width, g.height, g.offsetX, g.offsetY, g.advance}) ||
            !mDict.add(static_cast<char32_t>(g.index), place)) {
            return false;
        }
    }
    return are_pixels({charSize, texWidth, texHeight});
}

BMGlyph* BMFont::GetGlyph(int index, bool createIfMissing) {
    const auto character = static_cast<char32_t>(index);
    // `add` refuses a character that is already there, so no second glyph is made.
    if (createIfMissing && mDict.add(character, mSaved.size())) mSaved.emplace_back().index = index;
    const std::size_t* place = mDict.find(character);
    // Points into the list, so creating another glyph may make it invalid.
    return place ? &mSaved[*place] : nullptr;
}

bool BMFont::ExistChar(char32_t c) const { return mDict.find(drawn_as(c)) != nullptr; }

void BMFont::Clear() {
    mSaved.clear();
    mDict = {};
}

void BMFont::Trim(int xMin, int yMin, int xMax, int yMax) {
    for (BMGlyph& glyph : mSaved) glyph.Trim(xMin, yMin, xMax, yMax);
}

void BMFont::describe(engine::Describe<BMFont>& c) {
    c.stored<&BMFont::charSize>("mSize")
        .stored<&BMFont::baseOffset>("mBase")
        .stored<&BMFont::texWidth>("mWidth")
        .stored<&BMFont::texHeight>("mHeight")
        .stored<&BMFont::spriteName>("mSpriteName")
        .stored<&BMFont::mSaved>("mSaved");
}

}  // namespace client
