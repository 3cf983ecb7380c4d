/*
 * Writes pixels, raw bytes and picture files into Texture2D objects and compares what comes back.
 * The cases cover sizes of raw data, the precision of each format, blocks that reach over the
 * edge, the direction of rows in files, and the loss of the readable copy. Textures come from the
 * fixture, which also ends them.
 */
#include <gtest/gtest.h>

#include "engine/graphics/textures/texture_2d.h"

using namespace engine;

namespace {

struct TextureTest : testing::Test {
    ~TextureTest() override { Objects::end_frame(); }
    static Texture2D* texture(int width, int height,
                              TextureFormat format = TextureFormat::kRgba32) {
        Texture2D* made = make<Texture2D>(width, height, format);
        // Marked for destruction at once, but the object stays usable until end_frame runs in the
        // fixture's destructor, so no test has to clean up.
        destroy(made);
        return made;
    }
};

TEST_F(TextureTest, RefusesTooFewBytes) {
    Texture2D* half = texture(3, 2, TextureFormat::kRgbaHalf);
    // Four half floats take 8 bytes a pixel, so 3 x 2 pixels need 48 bytes, and 47 are refused.
    std::vector<std::uint8_t> bytes(3 * 2 * 8 - 1, 1);
    EXPECT_FALSE(half->load_raw(bytes));
    bytes.resize(100, 1);  // more is fine
    EXPECT_TRUE(half->load_raw(bytes));
    EXPECT_EQ(half->raw().size(), 48u);

    // Moving hands over the vector's own storage. It is cut from 100 to 48 bytes in place, so the
    // address must stay the same.
    const std::uint8_t* const place = bytes.data();
    EXPECT_TRUE(half->load_raw(std::move(bytes)));
    EXPECT_EQ(half->raw().size(), 48u);
    EXPECT_EQ(half->raw().data(), place) << "it was copied";
}

TEST_F(TextureTest, KeepsColoursAsEachFormatCan) {
    const Color orange{1, 0.5f, 0, 0.25f};
    // Channels a format lacks read as 0 or 1: alpha as 1, and the colour of kAlpha8 as white. The
    // last number is the allowed error: eight bits miss by at most 0.002, five bits by about
    // 0.016, and half floats hold 0.5 and 0.25 exactly.
    const std::tuple<TextureFormat, Color, float> cases[]{
        {TextureFormat::kRgba32, orange, 0.003f},
        {TextureFormat::kArgb32, orange, 0.003f},
        {TextureFormat::kRgb24, {1, 0.5f, 0, 1}, 0.003f},
        {TextureFormat::kRgb565, {1, 0.5f, 0, 1}, 0.02f},
        {TextureFormat::kAlpha8, {1, 1, 1, 0.25f}, 0.003f},
        {TextureFormat::kHalf, {1, 0, 0, 1}, 0},
        {TextureFormat::kRgbaHalf, orange, 0},
    };
    for (const auto& [format, expected, error] : cases) {
        Texture2D* one = texture(2, 2, format);
        one->set_pixel(1, 1, orange);
        const Color read = one->pixel(1, 1);
        EXPECT_NEAR(read.r, expected.r, error) << int(format);
        EXPECT_NEAR(read.g, expected.g, error) << int(format);
        EXPECT_NEAR(read.b, expected.b, error) << int(format);
        EXPECT_NEAR(read.a, expected.a, error) << int(format);
    }
    Texture2D* large = texture(1, 1, TextureFormat::kRgbaHalf);
    // Half floats are not limited to 1, and have enough digits for 257.
    large->set_pixel(0, 0, {257, 0, 0, 1});
    EXPECT_EQ(large->pixel(0, 0).r, 257);
}

TEST_F(TextureTest, PixelBlocksAreCutAtTheEdges) {
    Texture2D* small = texture(2, 2);
    const Color32 block[]{{1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}};
    small->set_pixels(1, 1, 2, 2, block);
    // The column at x = -1 is dropped together with its source pixel, so x = 0 gets the second
    // entry, 2, and not the first.
    small->set_pixels(-1, 0, 2, 1, block);
    EXPECT_EQ(small->pixels(1, 1, 1, 1)[0].r, 1);
    EXPECT_EQ(small->pixels(0, 0, 1, 1)[0].r, 2);
    // Reading past the edge keeps the size asked for and fills the outside with zeros.
    EXPECT_EQ(small->pixels(1, 1, 2, 1)[1], (Color32{0, 0, 0, 0}));
}

TEST_F(TextureTest, FilesKeepTheirRowsUpright) {
    Texture2D* picture = texture(16, 16);
    for (int y = 0; y < 16; ++y) {
        for (int x = 0; x < 16; ++x) picture->set_pixel(x, y, {0, y < 8 ? 1.0f : 0, 0, 1});
    }
    for (const auto& file : {picture->to_png(), picture->to_jpeg()}) {
        Texture2D* read = texture(1, 1);
        ASSERT_TRUE(read->load_image(file));
        EXPECT_EQ(read->width(), 16);
        // The lower half is green. Rows 3 and 14 lie well away from the border between 7 and 8,
        // where JPEG may blur, and would swap values if the picture were turned over.
        EXPECT_NEAR(read->pixel(3, 1).g, 1, 0.02f);
        EXPECT_NEAR(read->pixel(3, 14).g, 0, 0.02f);
        // A file cut short is refused, and the earlier picture stays.
        EXPECT_FALSE(read->load_image(std::span(file).first(20)));
        EXPECT_EQ(read->width(), 16);
    }
}

TEST_F(TextureTest, WithoutReadableCopyNothingCanBeRead) {
    Texture2D* icon = texture(2, 2);
    icon->apply(false);
    EXPECT_TRUE(icon->to_png().empty());
    EXPECT_TRUE(icon->pixels(0, 0, 1, 1).empty());
    EXPECT_FALSE(icon->upload().empty());  // still there for the back end
}

}  // namespace
