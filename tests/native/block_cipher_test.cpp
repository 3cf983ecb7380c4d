/*
 * Holds the cipher table, the word cipher and the text hash to fixed expected values, because a
 * change could still undo itself correctly and yet no longer read data that was enciphered before.
 */
#include "native/block_cipher.h"

#include <gtest/gtest.h>

#include <vector>

using Bytes = std::vector<std::uint8_t>;

namespace {

TEST(BlockCipher, HasTheTableThatStoredFilesWereMadeWith) {
    const std::pair<int, std::uint32_t> entries[] = {{0, 0x55C636E2},    {1, 0x02BE0170},
                                                     {255, 0x708C9EEC},  {256, 0x76F8C1B1},
                                                     {1024, 0x193AA698}, {1279, 0x7303286C}};
    for (const auto& [index, word] : entries) EXPECT_EQ(native::crypt_table[index], word) << index;
}

TEST(BlockCipher, EnciphersWholeWordsAndGivesThemBack) {
    // Eleven bytes make two whole 32-bit words and three bytes over; the expected 09 0a 0b at the
    // end show that such a rest stays plain.
    const Bytes plain{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11};
    Bytes data = plain;
    native::encipher(data, 0x12345678);
    EXPECT_EQ(data, (Bytes{0x13, 0xc2, 0x17, 0x2f, 0x71, 0x96, 0xf4, 0x8a, 0x09, 0x0a, 0x0b}));
    native::decipher(data, 0x12345678);
    EXPECT_EQ(data, plain);

    Bytes none;
    native::encipher(none, 1);
    EXPECT_TRUE(none.empty());
}

TEST(BlockCipher, HashesTextsByRow) {
    const std::u16string_view path = u"/assetbundle/android/a.kessab";
    EXPECT_EQ(native::hash_string(0, path), 0x76345B48u);
    EXPECT_EQ(native::hash_string(1, path), 0x7B0F53B8u);
    EXPECT_EQ(native::hash_string(2, path), 0x8B4FB840u);
    EXPECT_EQ(native::hash_string(3, u""), 0x7FED7FEDu);
    // No value is compared here; characters far above 255 only have to be hashed without an index
    // outside the table.
    native::hash_string(4, u"\uFFFF中文");  // stays inside the table
}

}  // namespace
