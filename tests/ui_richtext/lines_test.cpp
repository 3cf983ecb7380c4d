/*
 * Tests how `RichLines` breaks pieces into lines and where it places them. `Paper` collects texts,
 * images and breaks as nodes with simple fixed sizes, and `print` turns the resulting lines into a
 * short string. `places` is asked afterwards on the same `RichLines`, since it uses the lines made
 * before.
 */
#include <gtest/gtest.h>

#include "core/text/text.h"
#include "ui/framework/richtext/rich_lines.h"

namespace client {
namespace {

// Every character is 10 wide and 20 high, but "W" 100; pieces get the size that was measured.
struct Paper {
    // A deque doesn't move its elements when it grows, so characters that earlier nodes refer to
    // stay where they are.
    std::deque<std::vector<RichCharacter>> texts;
    std::vector<UIRichNode> nodes;
    UIRichText plain;
    UIRichImage centred;

    Paper& text(std::u32string_view codes) {
        auto& characters = texts.emplace_back();
        int width = 0;
        for (const char32_t code : codes) {
            width +=
                int(characters.emplace_back(RichCharacter{code, code == 'W' ? 100.f : 10}).width);
        }
        nodes.push_back({UIRichType::RichTypeText, &plain, width, 20, -1, characters, false, true});
        return *this;
    }
    Paper& image(int width, int height) {
        nodes.push_back({UIRichType::RichTypeImage, &centred, width, height, -1, {}});
        return *this;
    }
    Paper& line_break() { return nodes.emplace_back(), *this; }

    // With "|" between lines, and "#" for an image.
    std::string print(RichLines& lines) const {
        std::string printed;
        std::size_t line = 1;
        lines.GenerateLine(nodes, [&](const UIRichNode& node, RichText text) {
            // `lines()` grows while `GenerateLine` runs. A bar is written for each line opened
            // since the last piece, so an empty line shows as two bars in a row.
            for (; line < lines.lines().size(); ++line) printed += '|';
            printed += text.empty() ? "#" : to_utf8(units_of(text));
            // The answer is the piece's size after cutting: the sum of its own characters, not the
            // width of the whole text.
            float width = text.empty() ? float(node.width) : 0;
            for (const RichCharacter& character : text) width += character.width;
            return RichLines::Size{int(width), node.height};
        });
        return printed;
    }
    std::string print(RichLines::Rules rules) const {
        RichLines lines(rules);
        return print(lines);
    }
};

TEST(RichLines, CutTextsByTheirRules) {
    const struct {
        std::u32string_view first, second;
        std::string_view anywhere, by_words;
    } cases[]{
        {U"", U"ab cdef gh", "ab cd|ef gh", "ab |cdef |gh"},
        {U"", U"abcde fg", "abcde |fg", "abcde |fg"},
        {U"", U"abcdefghijkl", "abcde|fghij|kl", "abcde|fghij|kl"},
        {U"abc", U"defg", "abcde|fg", "abc|defg"},
        {U"abcd", U"efg", "abcde|fg", "abcde|fg"},  // a text's first character may stand alone
        {U"abc", U"你好世界", "abc你好|世界", "abc你好|世界"},
        {U"", U"😀😀😀😀😀😀", "😀😀😀😀😀|😀", "😀😀😀😀😀|😀"},
        {U"a bWc", U"d", "a b", "a |b"},
    };
    // Five characters fit into 50. By words, "defg" moves down whole because only 20 are left
    // after "abc", while a blank may hang over the edge, as in "abcde ". Chinese characters may
    // part anywhere. "W" is wider than any line: the output ends before it, and the second text is
    // dropped too.
    for (const auto& [first, second, anywhere, by_words] : cases) {
        Paper paper;
        if (!first.empty()) paper.text(first);
        paper.text(second);
        EXPECT_EQ(paper.print({50, true, false}), anywhere);
        EXPECT_EQ(paper.print({50, true, true}), by_words);
    }
}

TEST(RichLines, MoveImagesWholeAndNothingWithoutWrapping) {
    Paper paper;
    paper.text(U"abc").image(30, 10).image(60, 10).text(U"defghi");
    // 30 + 30 is more than 50, so the first image moves down. The second, at 60, is too wide for
    // any line and still gets one to itself.
    EXPECT_EQ(paper.print({50}), "abc|#|defgh|i");
    EXPECT_EQ(paper.print({50, false}), "abc##defghi");
}

TEST(RichLines, PlacePiecesByTheirAlignments) {
    Paper paper;
    paper.text(U"ab").image(10, 10).line_break().line_break().image(20, 40).text(U"c");
    RichLines lines({100});
    paper.print(lines);
    using Places = std::vector<Vector3>;
    // Places are the centres of the pieces. The empty line is 18 high, so the third line starts at
    // 20 + 2 + 18 + 2 = 42, and its image, 40 high, has its centre at -62.
    EXPECT_EQ(lines.places({0, 0}, UIHAlign::UIAlign_AtLeft, 2),
              (Places{{10, -10, 0}, {25, -10, 0}, {10, -62, 0}, {25, -52, 0}}));
    paper.plain.align = UIVAlign::UIAlign_AtBottom;
    paper.centred.hasPosition = true;
    paper.centred.position = {7, 8, 0};
    // A fixed position replaces the computed one, but the image keeps its width in the line: 30 of
    // 100 are used, the line starts at 20, and "c" has its centre at 45.
    EXPECT_EQ(lines.places({-50, 5}, UIHAlign::UIAlign_AtRight, 0),
              (Places{{30, -5, 0}, {7, 8, 0}, {7, 8, 0}, {45, -63, 0}}));
}

}  // namespace
}  // namespace client
