/*
 * Checks the recipe that turns a folder with a font.json into font bundles: equal sources must
 * give equal bytes, and a faulty source must be named in the error. The recipe is called directly,
 * without a scene or a client.
 */
#include "tools/font_writer/font_writer.h"

#include <gmock/gmock.h>

namespace tools {
namespace {

// Most cases read this installed font, so the tests need a system that has it at this path.
const std::string kFile = R"("file": "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc")";

TEST(FontWriter, GivesEqualBundlesForEqualSources) {
    const FolderFiles folder{{"font.json", "{" + kFile + R"(, "size": 16, "characters": "字"})"}};
    const auto bundles = kFontRecipe.write("body", folder);
    EXPECT_THAT(bundles, testing::ElementsAre(testing::Key("body"), testing::Key("body_sdf")));
    // The whole maps are compared, so bytes that vary from run to run in either bundle would fail
    // here.
    EXPECT_TRUE(bundles == kFontRecipe.write("body", folder));
}

TEST(FontWriter, NamesTheFileThatIsWrong) {
    // The font file is missing in the third case and holds no font in the fourth. "\xe4" starts a
    // UTF-8 character of three bytes that never comes to its end. The last text is valid, but the
    // font has no glyph for U+1F600, which is 128512.
    const std::pair<FolderFiles, const char*> cases[]{
        {{{"font.json", "{"}}, "font.json"},
        {{{"font.json", "{" + kFile + R"(, "size": 1e9})"}}, "font.json"},
        {{{"font.json", R"({"file": "a.ttf"})"}}, "a.ttf"},
        {{{"font.json", R"({"file": "a.ttf"})"}, {"a.ttf", "no font"}}, "a.ttf"},
        {{{"font.json", "{" + kFile + "}"}, {"characters.txt", "\xe4"}}, "characters.txt"},
        {{{"font.json", "{" + kFile + R"(, "characters": "😀"})"}}, "no character 128512"}};
    for (const auto& c : cases) {
        EXPECT_THAT([&] { kFontRecipe.write("body", c.first); },
                    testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr(c.second)));
    }
}

}  // namespace
}  // namespace tools
