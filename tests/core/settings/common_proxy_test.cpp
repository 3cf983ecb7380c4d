/*
 * Tests the settings helpers: path clean-up, MD5 digests, screen size, render queue numbers, layer
 * lookup and command line switches. The first group calls CommonProxy directly and puts back the
 * host function that it replaces. The tests on the Settings fixture touch values kept between
 * calls, and several of them depend on the order in which those calls are made.
 */
#include "core/settings/common_proxy.h"

#include <gtest/gtest.h>

#include "core/host.h"
#include "core/settings/command_line_parser.h"
#include "core/settings/common_const.h"
#include "engine/scene/layers.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

TEST(CommonProxy, NormalisesPathsInOnePass) {
    const struct {
        const char *path, *normalised, *stripped;
    } cases[] = {{"", "", ""},
                 {"a/b", "/a/b", "a/b"},
                 {"a//b", "/a/b", "a/b"},
                 {"/x///y", "/x//y", "x//y"},
                 {"//a", "/a", "/a"},
                 {"a\\b", "/a\\b", "a\\b"}};
    for (const auto& [path, normalised, stripped] : cases) {
        EXPECT_EQ(CommonProxy::NormalizePath(path), normalised) << path;
        EXPECT_EQ(CommonProxy::StripFirstSplash(path), stripped) << path;
    }
}

TEST(CommonProxy, DigestsContentInAnyShape) {
    EXPECT_EQ(CommonProxy::MD5Buffer({}), "d41d8cd98f00b204e9800998ecf8427e");
    const std::string text = "message digest";
    EXPECT_EQ(CommonProxy::MD5Buffer(as_bytes(text)), "f96b697d7cb7938d525a2f31aaf161d0");
    std::size_t at = 0;
    // Hands out one byte a call and 0 at the end, so the digest must rely on the returned length
    // and not on a full buffer.
    const auto letter_by_letter = [&](std::span<std::uint8_t> room) -> std::size_t {
        if (at == text.size()) return 0;
        room[0] = static_cast<std::uint8_t>(text[at++]);
        return 1;
    };
    EXPECT_EQ(CommonProxy::MD5Stream(letter_by_letter), "f96b697d7cb7938d525a2f31aaf161d0");
    // Caught by hand because the start of the message matters as well as the throw.
    try {
        CommonProxy::Md5file("/no/such/file");
        FAIL();
    } catch (const std::exception& error) {
        EXPECT_TRUE(std::string_view(error.what()).starts_with("md5file() fail, error:"));
    }
}

TEST(CommonProxy, MeasuresTheScreen) {
    const auto before = host().screen;
    host().screen = [] { return Host::Screen{1080, 1920, 0}; };
    // The diagonal of 1080 x 1920 is about 2203 pixels. A density of 0 is replaced by 100, giving
    // 22.03; 400 gives 5.507.
    EXPECT_NEAR(CommonProxy::GetDeviceScreenSize(), 22.03, 0.01);
    host().screen = [] { return Host::Screen{1080, 1920, 400}; };
    EXPECT_NEAR(CommonProxy::GetDeviceScreenSize(), 5.507, 0.01);
    host().screen = before;
}

using Settings = ClientTest;

TEST_F(Settings, SpreadsRenderQueuesFrom0To200) {
    for (int i = 1; i <= 200; ++i) ASSERT_EQ(CommonConst::GetExtendRenderQueue(), i);
    EXPECT_EQ(CommonConst::GetExtendRenderQueue(), 0);
    EXPECT_EQ(CommonConst::GetExtendRenderQueue(), 1);
}

TEST_F(Settings, LooksLayersUpUntilTheyAreKnown) {
    using engine::Layers;
    // Without a layer called "Default" the lookup does not count as done, so the next call
    // searches again. Once it succeeds, the results stay fixed.
    Layers::set_name(0, "");
    CommonConst::initLayers();
    EXPECT_EQ(CommonConst::DefaultLayer, -1);
    Layers::set_name(0, "Default");
    Layers::set_name(8, "Player");
    CommonConst::initLayers();
    Layers::set_name(9, "Water");
    CommonConst::initLayers();
    EXPECT_EQ(CommonConst::DefaultLayer, 0);
    EXPECT_EQ(CommonConst::UserLayer, 8);
    EXPECT_EQ(CommonConst::PlayerLayer, 8);
    EXPECT_EQ(CommonConst::WaterLayer, -1) << "they were known by then";
}

TEST_F(Settings, StoresSwitchesUpToTheFirstFault) {
    const auto parse = CommandLineParser::ParseCommandLine;
    const auto value = CommandLineParser::GetValue;
    EXPECT_FALSE(parse("game"));
    EXPECT_TRUE(parse("game --a=1 skipped=2 --b=x=y  --c="));
    EXPECT_EQ(value("a"), "1");
    // The value begins after the first equals sign and may contain more of them.
    EXPECT_EQ(value("b"), "x=y");
    EXPECT_EQ(value("c"), "");
    EXPECT_EQ(value("skipped"), "");
    // Parsing stops at --flag, which has no value: d is already stored and e is never reached.
    EXPECT_FALSE(parse("--d=4 --flag --e=5"));
    EXPECT_EQ(value("d") + value("e"), "4");
    // Switches outlive the call that set them, so a second a throws. f was stored before that, and
    // a keeps its 1.
    EXPECT_THROW(parse("--f=6 --a=2"), std::invalid_argument);
    EXPECT_EQ(value("f") + value("a"), "61");
}

}  // namespace
}  // namespace client
