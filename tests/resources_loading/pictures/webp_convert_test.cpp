/*
 * Checks how WebP bytes become textures: which pixel format is chosen, how a category's scale
 * changes the size, and which files are refused. The pictures are built in memory, so the expected
 * pixels and sizes are known exactly. Converting an unusable file returns null, whereas asking for
 * its info throws a WebpError when the bytes are not WebP.
 */
#include "resources/pictures/webp_convert.h"

#include <gmock/gmock.h>

#include "core/settings/common_const.h"
#include "tests/resources_loading/webp_file.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using engine::Color;
using engine::Color32;
using engine::Texture2D;
using engine::TextureFormat;

constexpr auto kUI = TextureCategory::UITexture;

using WebP = ClientTest;

TEST_F(WebP, BecomesATextureOfTheSmallestFormatThatServes) {
    // Three pixels wide, so that rows don't end on a multiple of four bytes.
    const auto corners = [](std::uint8_t alpha) {
        // Red and green sit in opposite corners with blue elsewhere, so a flipped or shifted
        // picture would show. Only the red corner takes the given alpha.
        return webp_file(3, 2, [=](int x, int y) {
            if (x == 0 && y == 0) return Color32{255, 0, 0, alpha};
            if (x == 2 && y == 1) return Color32{0, 255, 0, 255};
            return Color32{0, 0, 255, 255};
        });
    };
    const Bytes opaque = corners(255), clear = corners(0);
    const struct {
        const Bytes& file;
        bool use_16_bits;
        TextureFormat format;
        float alpha;
    } cases[]{
        {opaque, true, TextureFormat::kRgb565, 1},
        {opaque, false, TextureFormat::kRgb24, 1},
        {clear, true, TextureFormat::kRgba32, 0},
    };
    for (const auto& test : cases) {
        Texture2D* made =
            WebPConvert::ConvertTextureImmediately(test.file, kUI, test.use_16_bits, false);
        EXPECT_EQ(made->format(), test.format);
        // Texture rows count from the bottom, so the file's top left (0, 0) is read at (0, 1), and
        // its green corner (2, 1) at (2, 0).
        EXPECT_EQ(made->pixel(0, 1).a, test.alpha);
        EXPECT_EQ(made->pixel(0, 1).b, 0);
        EXPECT_EQ(made->pixel(2, 0), Color(0, 1, 0, 1));
        EXPECT_EQ(made->pixel(1, 0), Color(0, 0, 1, 1));
    }
    EXPECT_FALSE(WebPConvert::HaveAlpha(opaque));
    // The last argument gives up readability; the loop above passes false because it reads pixels
    // back.
    EXPECT_FALSE(WebPConvert::ConvertTextureImmediately(opaque, kUI, true, true)->readable());
}

TEST_F(WebP, IsScaledByItsCategory) {
    // With 0.4, a width of 10 becomes 4, and a height of 2 gives 0.8, which ends as 1 and not 0.
    // Model textures ignore this scale.
    CommonConst::UIWebpScale = 0.4f;
    const Bytes file = webp_file(10, 2, Color32{9, 9, 9, 255});
    const auto info = WebPConvert::GetTextureInfo(file, kUI);
    EXPECT_EQ(info->width, 4);
    EXPECT_EQ(info->height, 1);
    Texture2D* made = WebPConvert::ConvertTextureImmediately(file, kUI, false, false);
    EXPECT_EQ(made->width(), 4);
    EXPECT_EQ(made->height(), 1);
    EXPECT_EQ(WebPConvert::GetTextureInfo(file, TextureCategory::ModelTexture)->width, 10);
    CommonConst::UIWebpScale = 1e30f;  // scripts may set anything
    // Ten times this scale fits no integer, and the width falls back to 1.
    EXPECT_EQ(WebPConvert::GetTextureInfo(file, kUI)->width, 1);
    // The scale is shared by the whole process, so it is put back for later tests.
    CommonConst::UIWebpScale = 1;
}

TEST_F(WebP, IsRefusedWhenTooLargeOrDamaged) {
    EXPECT_EQ(WebPConvert::ConvertTextureImmediately({}, kUI, false, false), nullptr);
    // A sound file of 1,049,600 pixels, just above 1024 by 1024, so size alone gets it refused.
    Bytes file = webp_file(1025, 1024, Color32{9, 9, 9, 255});
    EXPECT_EQ(WebPConvert::ConvertTextureImmediately(file, kUI, false, false), nullptr);
    file = webp_file(64, 64, [](int x, int y) { return Color32(x * 9, y * 7, x * y, 255); });
    // The header survives and gives an acceptable 64 by 64, so the failure has to be noticed while
    // decoding the pixels.
    file.resize(file.size() / 2);
    EXPECT_EQ(WebPConvert::ConvertTextureImmediately(file, kUI, false, false), nullptr);
    file.assign(100, 7);
    EXPECT_EQ(WebPConvert::ConvertTextureImmediately(file, kUI, false, false), nullptr);
    // Written out by hand because the message is compared too; ADD_FAILURE is reached only if
    // nothing was thrown.
    try {
        WebPConvert::GetTextureInfo(file, kUI);
        ADD_FAILURE();
    } catch (const WebpError& error) {
        EXPECT_STREQ(error.what(), "Failed WebPGetFeatures with error VP8_STATUS_BITSTREAM_ERROR.");
    }
}

}  // namespace
}  // namespace client
