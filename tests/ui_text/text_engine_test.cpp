/*
 * Checks the text engine without labels or frames: settings go into one engine object, Update()
 * takes them in, and wrapping, printing or caret functions then give results to compare. The font
 * is the hand-made one at size 10, so the expected coordinates are sums of its advances. Printed
 * text lands in vertex lists with four vertices to a quad, and y falls by 10 with each line. One
 * test joins fonts to each other instead.
 */
#include "core/text/text.h"
#include "engine/graphics/fonts/sdf_font_asset.h"
#include "tests/support/client_fixture.h"
#include "tests/ui_text/hand_font.h"
#include "ui/toolkit/text/wdgt_text.h"
#include "ui/toolkit/ui_geometry.h"

namespace client {
namespace {

using testing::ElementsAre;

class TextEngine : public ClientTest {
public:
    TextEngine() {
        text.bitmapFont = make_hand_font();
        text.fontSize = 10;
        text.encoding = true;
    }
    // Clears the lists first, because a test may print more than once, and calls Update() so that
    // changed settings count.
    void print(std::u16string_view units) {
        out.Clear();
        text.Update();
        text.Print(units, {out.verts, out.uvs, out.cols, &out.uv2s, &out.uv3s, &out.norms});
    }
    // Takes vertex 1 of each quad, its top left corner. A first letter gives (1, 0), as the
    // glyph's offset is 1.
    std::vector<Vector2> corners() const {
        std::vector<Vector2> found;
        for (int i = 1; i < out.verts.size; i += 4) found.emplace_back(out.verts[i]);
        return found;
    }
    WDGTText text;
    VertexLists out;
};

// A limit of 0 lines means no limit. The text fits only if no word had to be broken and nothing
// was cut: "abcde" in 30 is broken and fails, whereas Chinese may break between any two
// characters. "ab cd" needs 10 + 10 + 4 + 10 + 10 = 44 and fits in exactly that. With anywhere set
// and no limit of lines the text comes back unwrapped.
TEST_F(TextEngine, Wraps) {
    const struct {
        const char* text;
        int width, lines;
        bool anywhere;
        const char* wrapped;
        bool fits;
    } cases[]{
        {"ab cd", 30, 0, false, "ab\ncd", true},
        {"ab cd", 20, 0, false, "ab\ncd", true},
        {"ab cd", 44, 0, false, "ab cd", true},
        {"abcde", 30, 0, false, "abc\nde", false},
        {"ab cd", 30, 1, false, "ab ", false},
        {"你好世界", 30, 0, false, "你好世\n界", true},
        {"你😀😀", 20, 0, false, "你😀\n😀", true},
        {"[FF0000]ab[-] cd", 30, 0, false, "[FF0000]ab[-]\ncd", true},
        {"a\nb\nc", 30, 2, false, "a\nb", true},
        {"abcde", 30, 0, true, "abcde", true},
        {"abcde", 30, 1, true, "abc", false},
        {"ab", 5, 0, false, "\na\nb", false},
        {"", 30, 0, false, " ", true},
        {"a", 0, 0, false, "", false},
    };
    for (const auto& c : cases) {
        text.regionWidth = c.width;
        text.maxLines = c.lines;
        text.Update();
        std::u16string wrapped;
        EXPECT_EQ(text.WrapText(to_utf16(c.text), wrapped, c.anywhere), c.fits) << c.text;
        EXPECT_EQ(to_utf8(wrapped), c.wrapped) << c.text << " in " << c.width;
    }
}

// Tags go even when they don't pair up, such as [sub] with [/sup], and an unclosed [url= takes the
// rest with it. What is no tag stays: a capital [B], three hex digits, or letters beyond F.
TEST_F(TextEngine, StripsOnlyTags) {
    const std::pair<const char*, const char*> cases[]{
        {"[b]a[/b][sub]b[/sup][c][7f][-]", "ab"},
        {"[ff00Aa]a[FF00AA80]b", "ab"},
        {"[B]a[fff][gg0000][]", "[B]a[fff][gg0000][]"},
        {"[url=x]a[/url]b[url=never closed", "ab"}};
    for (const auto& [marked, plain] : cases) EXPECT_EQ(WDGTText::StripSymbols(marked), plain);
}

TEST_F(TextEngine, PlacesKernsAndAlignsGlyphs) {
    print(u"AV\u2009a?\nb");
    // V stands at 10 - 3 + 1 = 8. The thin space is half a space, 2, so a stands at 17 + 2 + 1 =
    // 20. The question mark has no glyph and leaves nothing.
    EXPECT_THAT(corners(),
                ElementsAre(Vector2(1, 0), Vector2(8, 0), Vector2(20, 0), Vector2(1, -10)));
    EXPECT_NEAR(out.uvs[0].x, 0.2f, 1e-6);
    // The texture's y counts from the bottom: 1 - (30 + 10) / 100 = 0.6.
    EXPECT_NEAR(out.uvs[0].y, 0.6f, 1e-6);
    EXPECT_EQ(text.CalculatePrintedSize(u"[b]AV\u2009a?\nb"), Vector2(29, 20));

    text.rectWidth = 40;
    // "abc" leaves 10 of the 40 free and c would stand at 21. Right adds 10 and Center 5;
    // Justified spreads the 10 over the two gaps, which also brings c to 31.
    const std::pair<TextAlignment, float> lasts[]{
        {TextAlignment::Right, 31}, {TextAlignment::Center, 26}, {TextAlignment::Justified, 31}};
    for (const auto& [alignment, last] : lasts) {
        text.alignment = alignment;
        print(u"abc");
        EXPECT_EQ(corners().back().x, last);
    }
}

TEST_F(TextEngine, FollowsTheMarkup) {
    text.tint = {1, 1, 0, 1};
    // Colours are multiplied by the tint, so magenta under yellow gives red. Within [c] the tint
    // is left out. The second [-] has nothing to close and does no harm, and [80] sets only the
    // alpha, 128.
    print(u"[FF00FF]a[c]b[/c][-][-][80]c");
    EXPECT_EQ(out.cols[0], (Color32{255, 0, 0, 255}));
    EXPECT_EQ(out.cols[4], (Color32{255, 0, 255, 255}));
    EXPECT_EQ(out.cols[8], (Color32{255, 255, 0, 128}));

    print(u"[b]a[/b][u] [/u][sup]a[/sup]a");
    // A bold letter is four quads, the underlined space two, and the other letters one each.
    EXPECT_EQ(out.verts.size, 4 * (4 + 2 + 1 + 1));
    EXPECT_EQ(out.norms.size, out.verts.size);
    // The raised letter is at 0.75 of the size: 10 + 4 + 0.75 = 14.75. It advances 7.5, so the
    // last one stands at 21.5 + 1 = 22.5.
    EXPECT_EQ(corners()[6], Vector2(14.75f, 0.5f));
    EXPECT_EQ(corners()[7], Vector2(22.5f, 0));
}

TEST_F(TextEngine, PrintsDistanceFieldsByTheCorrections) {
    engine::SdfFontAsset::Table table{10, 1, 5, 100, 100, {}, {}};
    table.glyphs.add(U'a', {20, 30, 8, 10, 1, 24, 10, 1, 3});
    text.bitmapFont->sdfFontAsset = engine::make<engine::SdfFontAsset>(table);
    text.boldUseShader = text.padForEffect = true;
    text.effectStyle = TextEffect::Outline;
    text.effectArgs = {1, -1, 0, 6};
    print(u"[b]aa");
    // One quad per letter, though bold and outlined, since the shader does both here. Without
    // boldUseShader a bold letter takes four quads.
    ASSERT_EQ(out.verts.size, 8);
    // The quad is 14 x 16 for a glyph of 8 x 10, so 3 are added on each side to leave room for the
    // effect.
    EXPECT_EQ(out.verts[0], Vector3(-1, -12, 0));
    EXPECT_EQ(out.verts[2], Vector3(13, 4, 0));
    EXPECT_NEAR(out.verts[4].x, -1 + 7.007f, 1e-4);
    EXPECT_NEAR(out.uvs[1].x, 0.18f, 1e-6);
    EXPECT_NEAR(out.uvs[1].y, 0.74f, 1e-6);
    EXPECT_EQ(out.uv2s[0], Vector2(2, -16 * 0.08f));
    EXPECT_EQ(out.uv3s[0].w, 6);
}

TEST_F(TextEngine, CaretsStandBetweenWholeCharacters) {
    text.Update();
    const auto stops = text.PrintApproximateCharacterPositions(u"a😀\nb");
    // The emoji takes two units, so the stops in the first line are 0, 1 and 3 at x = 0, 10 and
    // 20, and 17 is nearest to the last. An exact index names the character under the point
    // instead, here 1. No stop falls inside the pair.
    EXPECT_EQ(WDGTText::GetApproximateCharacterIndex(stops, {17, 0}), 3);
    EXPECT_EQ(WDGTText::GetApproximateCharacterIndex(stops, {2, -30}), 4);
    EXPECT_EQ(WDGTText::GetExactCharacterIndex(text.PrintExactCharacterPositions(u"a😀"), {17, -5}),
              1);

    const auto quads = text.PrintCaretAndSelection(u"ab\ncd", 4, 1);
    EXPECT_EQ(quads.caret[0], Vector3(9, -10, 0));
    // Twelve vertices are three quads, for a selection that runs from b over the line break to d.
    EXPECT_EQ(quads.highlight.size(), 12u);

    text.regionWidth = 25;
    // The longest end of the text that fits in 25 is "bc" with 20; the emoji before it would make
    // 30. So the offset is 3, past both of its units.
    EXPECT_EQ(text.CalculateOffsetToFit(u"a😀bc"), 3u);
    text.regionWidth = 5;
    EXPECT_TRUE(text.PrintExactCharacterPositions(u"ab").indices.empty());
}

// The third link would close a ring in which looking for the last font never ends, so it is
// refused and c keeps no replacement. The size asked of a is then that of c, 7.
TEST_F(TextEngine, FontsRefuseARingOfReplacements) {
    UIFont *a = text.bitmapFont, *b = make_hand_font(), *c = make_hand_font();
    c->bmFont()->charSize = 7;
    a->set_replacement(b);
    b->set_replacement(c);
    c->set_replacement(a);
    EXPECT_EQ(c->replacement(), nullptr);
    EXPECT_EQ(a->defaultSize(), 7);
}

}  // namespace
}  // namespace client
