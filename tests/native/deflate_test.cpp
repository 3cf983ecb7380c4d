/*
 * Checks packing and unpacking as a pair: what comes back, which length is returned, and that -1
 * reports too little room or damaged input.
 */
#include "native/deflate.h"

#include <gtest/gtest.h>

#include <vector>

using Bytes = std::vector<std::uint8_t>;

namespace {

Bytes deflated(const Bytes& plain) {
    // Small inputs grow when packed, an empty one to 8 bytes, so the buffer has to be larger than
    // the input.
    Bytes out(plain.size() + 64);
    const int length = native::Deflate(out.data(), static_cast<int>(out.size()), plain.data(),
                                       static_cast<int>(plain.size()));
    out.resize(length);
    return out;
}

int inflate(const Bytes& packed, Bytes& plain) {
    return native::Inflate(packed.data(), static_cast<int>(packed.size()), plain.data(),
                           static_cast<int>(plain.size()));
}

TEST(Deflate, GivesBackWhatItTook) {
    for (const Bytes& plain : {Bytes{}, Bytes{7}, Bytes(5000, 'x')}) {
        const Bytes packed = deflated(plain);
        Bytes exact(plain.size());
        EXPECT_EQ(inflate(packed, exact), static_cast<int>(plain.size()));
        EXPECT_EQ(exact, plain);

        Bytes roomy(plain.size() + 10);
        // The result is the size of the buffer, not of the text: one byte unpacked into 11 gives
        // 11, so a caller has to know the plain length beforehand.
        EXPECT_EQ(inflate(packed, roomy), static_cast<int>(roomy.size()));
    }
    EXPECT_EQ(deflated({}).size(), 8u);
}

TEST(Deflate, FailsWithoutRoomAndOnDamage) {
    const Bytes plain(5000, 'x');
    Bytes packed = deflated(plain);
    Bytes small(4999);
    EXPECT_EQ(inflate(packed, small), -1);

    Bytes exact(5000);
    Bytes cut(packed.begin(), packed.end() - 1);
    EXPECT_EQ(inflate(cut, exact), -1);
    packed[packed.size() / 2] ^= 0xff;
    EXPECT_EQ(inflate(packed, exact), -1);

    std::uint8_t tiny[4];
    EXPECT_EQ(native::Deflate(tiny, 4, plain.data(), 5000), -1);
}

}  // namespace
