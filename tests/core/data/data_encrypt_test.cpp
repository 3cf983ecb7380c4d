#include "core/data/data_encrypt.h"

#include <gtest/gtest.h>

#include "core/data/hash_util.h"
#include "core/data/rot_encrypt.h"
#include "native/block_cipher.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

class EncryptBuffer : public ClientTest {
protected:
    EncryptBuffer() {
        TextEncrypt::Key = 0xCAFE1234;
        TextEncrypt::Enabled = true;
    }
};

TEST_F(EncryptBuffer, GivesBackWhatItWraps) {
    for (const Bytes& plain : {Bytes{}, Bytes{1, 2, 3}, Bytes(1001, 'x')}) {
        Bytes buffer = DataEncrypt::MakeEncryptBuffer(plain);
        EXPECT_EQ(buffer.size(), plain.size() + 12);
        EXPECT_EQ(Bytes(buffer.begin(), buffer.begin() + 8),
                  (Bytes{0xB8, 0x22, 0, 0, 0x34, 0x12, 0xFE, 0xCA}));
        EXPECT_TRUE(DataEncrypt::LoadEncryptBufferFromMemory(buffer));
        EXPECT_EQ(buffer, plain);
    }
}

TEST_F(EncryptBuffer, TakesAnythingElseAsPlain) {
    const Bytes wrapped = DataEncrypt::MakeEncryptBuffer(Bytes(9, 'x'));
    Bytes other_mark = wrapped, short_header(wrapped.begin(), wrapped.begin() + 11), empty;
    other_mark[0] ^= 1;
    for (const Bytes& plain : {other_mark, short_header, empty}) {
        Bytes bytes = plain;
        EXPECT_FALSE(DataEncrypt::LoadEncryptBufferFromMemory(bytes));
        EXPECT_EQ(bytes, plain);
    }
    Bytes bytes = wrapped;
    TextEncrypt::Key = 1;
    EXPECT_FALSE(DataEncrypt::LoadEncryptBufferFromMemory(bytes));
}

TEST_F(EncryptBuffer, NeverGrowsOverADamagedLength) {
    const Bytes plain{1, 2, 3, 4, 5, 6, 7, 8};
    Bytes buffer = DataEncrypt::MakeEncryptBuffer(plain);
    buffer[8] = buffer[9] = buffer[10] = buffer[11] = 0xFF;
    EXPECT_TRUE(DataEncrypt::LoadEncryptBufferFromMemory(buffer));
    EXPECT_EQ(buffer, plain);
}

TEST(DataEncrypt, HashesTextsOfUtf16Units) {
    EXPECT_EQ(DataEncrypt::HashString(0, "/assetbundle/android/a.kessab"), 0x76345B48u);
    EXPECT_NE(DataEncrypt::HashString(0, "/a"), DataEncrypt::HashString(0, "/A"));
    // é is one unit below 256, two bytes in UTF-8.
    EXPECT_EQ(DataEncrypt::HashString(1, "é"), native::hash_string(1, u"é"));
}

TEST(DataEncrypt, ReadsWordsWithinBounds) {
    const Bytes bytes{1, 2, 3, 4, 5};
    EXPECT_EQ(DataEncrypt::ToUInt32(bytes, 1), 0x05040302u);
    for (const std::size_t beyond : {2u, 5u, 9u}) {
        EXPECT_EQ(DataEncrypt::ToUInt32(bytes, beyond), 0u);
    }
    EXPECT_EQ(DataEncrypt::ToUInt32({}, 0), 0u);
}

TEST(ROTEncrypt, DrawsTheNumbersThatStoredNamesWereMadeWith) {
    SubtractiveRandom random(0);
    for (const double expected : {0.920463917274244, 0.2566517648550923, 0.9992869980629938}) {
        EXPECT_DOUBLE_EQ(random.next(), expected);
    }
}

TEST(ROTEncrypt, ScramblesLettersOnlyAndBack) {
    const std::string name = "pack/dbpack/Android_data_res.vzdb";
    EXPECT_EQ(ROTEncrypt::Do(name, 12345, 1), "fwvw/isvmdf/Otfdwgl_ypdu_kmd.mjzr");
    // Keys from the whole range, those beyond the signed numbers among them.
    for (const std::uint32_t key : {0u, 1u, 0x7FFFFFFFu, 0x80000000u, 0xFFFFFFFFu}) {
        const std::string text = "Ab 中文-9 zZ";
        EXPECT_EQ(ROTEncrypt::Do(ROTEncrypt::Do(text, key, 1), key, -1), text) << key;
    }
}

TEST(HashUtil, FoldsInBytesLowestFirst) {
    std::uint32_t hash = HashUtil::InitHashValue();
    HashUtil::HashCode(hash, 0);
    EXPECT_EQ(hash, 5381u * 33 * 33 * 33 * 33);
    hash = 0;
    HashUtil::HashCode(hash, -0x7F000000);  // bytes 0, 0, 0, 81h
    EXPECT_EQ(hash, 0x81u);
}

}  // namespace
}  // namespace client
