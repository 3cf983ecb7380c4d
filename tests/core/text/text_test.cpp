/*
 * Checks text helpers that take UTF-8 but count in UTF-16 units, and the replacement of broken
 * bytes.
 */
#include "core/text/text.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(Text, CountsAndCutsInUnitsWithoutHalvingACharacter) {
    const std::string_view text = "a路😀b";  // 1, 1, 2 and 1 units
    EXPECT_EQ(utf16_length(text), 5u);

    // Indexed by the number of units asked for. Three units would split the emoji, so the cut
    // falls back to two; six exceeds the length and gives the whole text.
    const std::string_view firsts[] = {"", "a", "a路", "a路", "a路😀", "a路😀b", "a路😀b"};
    for (std::size_t units = 0; units < std::size(firsts); ++units) {
        EXPECT_EQ(utf16_first(text, units), firsts[units]) << units;
    }
    EXPECT_EQ(utf16_part(text, 1, 3), "路😀");
    EXPECT_EQ(utf16_part(text, 4), "b");
    EXPECT_EQ(utf16_part(text, 9, 2), "");
    EXPECT_EQ(first_character("😀b"), "😀");
    EXPECT_EQ(first_character(""), "");
}

TEST(Text, ReplacesWhatIsNotUtf8) {
    EXPECT_EQ(valid_utf8("a路😀b"), "a路😀b");
    // The stray 80 and ff become one mark each, and the unfinished f0 9f one mark together.
    EXPECT_EQ(valid_utf8("\xe8\xb7\x80\x80 b\xff\xf0\x9f"), "\xe8\xb7\x80\uFFFD b\uFFFD\uFFFD");
}

}  // namespace
}  // namespace client
