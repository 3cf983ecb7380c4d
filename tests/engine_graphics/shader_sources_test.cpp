/*
 * Feeds small shader texts to resolve_shaders, which takes a list of own files and a map of shared
 * ones, and reads the results back with ShaderDescription::parse. The first test follows one
 * source through includes and twin groups to a set of finished shaders. The second sends faulty
 * texts through the same two calls and compares the message, whichever call throws.
 */
#include "tools/bundle_writer/shader_sources.h"

#include <gmock/gmock.h>

#include "engine/graphics/shading/shader.h"

namespace {

using engine::ShaderDescription;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Key;

TEST(ShaderSources, OneSourceMakesAllItsTwins) {
    // Both sides hold a code.inc, and the own one must win. The two groups multiply: gray gives
    // UI/A and UI/A_Gray, and clip adds two twins to each, so six shaders follow the record.
    const auto files = tools::resolve_shaders(
        {{"ShaderEXConfig.record.json", "{}"},
         {"code.inc", "own code"},
         {"a.shader",
          "shader UI/A\ntwin gray {}_Gray GRAY\ninclude \"ui/clip.inc\"  # a remark\n"
          "variant\npass\nvertex\n    include code.inc\nend"}},
        {{"code.inc", "shared code"},
         {"ui/clip.inc", "twin clip \"Hidden/{} 1\" N=1\r\ntwin clip \"Hidden/{} 2\" N=2 SOFT"}});
    ASSERT_THAT(files, ElementsAre(Key("ShaderEXConfig.record.json"), Key("a.shader"),
                                   Key("UI/A_Gray.shader"), Key("Hidden/UI/A 1.shader"),
                                   Key("Hidden/UI/A 2.shader"), Key("Hidden/UI/A_Gray 1.shader"),
                                   Key("Hidden/UI/A_Gray 2.shader")));
    EXPECT_THAT(files[0].second, HasSubstr("\"Hidden/UI/A_Gray 2\""));
    EXPECT_EQ(ShaderDescription::parse(files[1].second).name, "UI/A");

    const ShaderDescription last = ShaderDescription::parse(files.back().second);
    EXPECT_EQ(last.name, "Hidden/UI/A_Gray 2");
    const std::string& code = last.variants.at(0).passes.at(0).vertex;
    // Each word of a twin becomes a define, with 1 where it has no value, in the order of the
    // groups: GRAY from the first, N=2 and SOFT from the second.
    EXPECT_TRUE(code.starts_with("#define GRAY 1\n#define N 2\n#define SOFT 1\n")) << code;
    EXPECT_THAT(code, HasSubstr("own code"));
}

TEST(ShaderSources, AFaultKeepsItsFileAndLine) {
    const std::pair<const char*, const char*> cases[]{
        {"\ninclude none.inc", "a.shader, line 2: there is no \"none.inc\""},
        {"include ring.inc", "ring.inc, line 1: \"a.shader\" includes itself"},
        {"twin gray Gray", "a.shader, line 1: \"twin\" needs a group, and a name with {} in it"},
        {"include bad.inc", "bad.inc, line 3: unknown word \"shine\""},
        {"include good.inc\ntwin a {}2\nglow", "a.shader, line 3: unknown word \"glow\""},
        {"vertex\ninclude good.inc", "a.shader, line 1: code without an \"end\""},
    };
    const std::map<std::string, std::string> shared{
        {"ring.inc", "include a.shader"}, {"bad.inc", "\n\nshine"}, {"good.inc", "\n\n\ncull off"}};
    for (const auto& [text, message] : cases) {
        try {
            ShaderDescription::parse(
                tools::resolve_shaders({{"a.shader", text}}, shared).back().second);
            ADD_FAILURE() << text;
        } catch (const std::exception& error) {
            EXPECT_STREQ(error.what(), message);
        }
    }
}

}  // namespace
