/*
 * Checks atlases from two sides: as live objects that widgets and scripts ask for sprites, and as
 * the product of the writer that packs a folder of pictures into a bundle. The first tests change
 * the fixture's shared atlas, which holds the sprites compass, frame and odd, or load an atlas
 * stored in an older form. The later ones pass small painted pictures through the writer, then
 * look at the decoded pixels, the error texts or the number of times the recipe ran.
 */
#include "engine/content/text_asset.h"
#include "resources/pictures/webp_image.h"
#include "tests/ui_sprites/atlas_fixture.h"

namespace client {
namespace {

using namespace testing;
using Atlases = AtlasTest;

std::string plain(int width, int height, Color color) {
    return as_png(paint(width, height, [color](Vector2) { return color; }));
}

// The script renames the sprite through the object that GetSprite returned, and the atlas must
// find it under the new name at once, so lookups can't rest on an index of old names. "A m" is
// taken as two parts that a name must both contain, in either case, which fits compass and frame
// but not odd.
TEST_F(Atlases, AnswerByName) {
    expose("atlas", atlas.get());
    lua(R"(
        local frame = atlas:GetSprite("frame")
        assert(frame.borderTop == 8 and frame.width == 32 and not atlas:GetSprite(""))
        assert(table.concat(atlas:GetListOfSprites("A m"), ",") == "compass,frame")
        assert(#atlas:GetListOfSprites("ODD") == 1 and #atlas:GetListOfSprites() == 3)
        assert(atlas:GetRandomSprite("fr") == "frame" and not atlas:GetRandomSprite("x"))
        frame.name = "a"
        assert(not atlas:GetSprite("frame") and atlas:GetSprite("a").borderTop == 8)
        atlas:SortAlphabetically()
        assert(atlas.spriteList[1].name == "a" and atlas:GetSprite("compass").borderTop == 0)
    )");
    EXPECT_TRUE(bundle->load<SceneObject>("hud")->component<UIAtlas>()->GetSprite("frame"));
    // From here an unknown name yields a sprite that carries the name asked for and the measures
    // of odd, 31 pixels wide.
    atlas->UseAsDefaultAtlas("odd");
    EXPECT_EQ(atlas->GetSprite("any")->name, "any");
    EXPECT_EQ(atlas->GetSprite("any")->width, 31);
}

TEST_F(Atlases, ReplacementsNeverFormARing) {
    UIAtlas *a = add<UIAtlas>(), *b = add<UIAtlas>();
    a->set_replacement(b);
    b->set_replacement(atlas.get());
    // This would close the ring atlas, a, b, atlas, so it is refused and the chain from a through
    // b to the atlas stays usable.
    atlas->set_replacement(a);
    EXPECT_EQ(atlas->replacement(), nullptr);
    EXPECT_TRUE(a->GetSprite("odd"));
    EXPECT_TRUE(UIAtlas::CheckIfRelated(atlas.get(), a));
    // Here a already points at b. The newer wish wins in a ring of two: a loses its replacement.
    b->set_replacement(a);
    EXPECT_EQ(a->replacement(), nullptr);
}

TEST_F(Atlases, OlderListsAreConverted) {
    auto* old =
        engine::Bundle::open(tools::pack_bundle({{"m.material.json", "{}"}, {"old.object.json", R"(
        {"components": [{"class": "UIAtlas", "material": {"asset": "m"}, "mCoordinates": 1,
         "sprites": [{"name": "a", "outer": [0, 0.5, 0.25, 0.25], "paddingLeft": 0.5,
                      "inner": [0.0625, 0.5, 0.125, 0.125]}]}]})"}}));
    // The stored fractions count from the bottom, the sprite's pixels from the top. The expected
    // numbers fit a side of 512: y is (1 - 0.5 - 0.25) * 512 = 128 and the left border is 0.0625 *
    // 512 = 32. Padding is a fraction of the sprite itself, so 0.5 of 128 gives 64.
    const auto a = old->load<SceneObject>("old")->component<UIAtlas>()->GetSprite("a");
    ASSERT_TRUE(a);
    EXPECT_THAT(
        (std::array{a->y, a->width, a->paddingLeft, a->borderLeft, a->borderTop, a->borderBottom}),
        ElementsAre(128, 128, 64, 32, 64, 0));
}

TEST_F(Atlases, WebpSpritesKeepTheirColoursAtHalfSize) {
    // The odd sides let sprite edges fall inside a halved pixel, where a neighbour's colour would
    // show.
    UIAtlas* const flags = load("flags", {{"atlas.json", R"({"losslessWebp": true})"},
                                          {"red.png", plain(13, 21, {1, 0, 0, 1})},
                                          {"green.png", plain(20, 7, {0, 1, 0, 1})}});
    const auto& file = bundle->load<engine::TextAsset>("flags")->bytes();
    const WebpInfo size = read_webp_info(file);
    const WebpImage half =
        decode_webp(file, size.width / 2, size.height / 2, engine::TextureFormat::kRgba32);
    for (const auto& [name, channel] : {std::pair("red", 0), std::pair("green", 1)}) {
        const UISpriteData s = *flags->GetSprite(name);
        // The range reaches one full-size pixel beyond the sprite on both sides. A sprite at x 2
        // that is 13 wide is checked from column 0 to 7, which covers the full columns 0 to 15.
        for (int y = (s.y - 1) / 2; y <= (s.y + s.height) / 2; ++y) {
            for (int x = (s.x - 1) / 2; x <= (s.x + s.width) / 2; ++x) {
                // The decoded rows run from the bottom up while y counts from the top, hence the
                // turned row index.
                const std::uint8_t* at =
                    &half.bytes()[((half.height - 1 - y) * half.width + x) * 4];
                ASSERT_TRUE(at[channel] == 255 && at[3] == 255) << name << ' ' << x << ' ' << y;
            }
        }
    }
}

TEST_F(Atlases, TheWriterNamesWhatIsWrong) {
    const std::string good = plain(4, 4, {});
    // The borders 3 and 2 add up to 5 on a picture 4 wide. In the last case a picture exactly as
    // wide as the limit is already refused.
    const std::pair<tools::FolderFiles, const char*> cases[]{
        {{{"a.png", good.substr(0, 40)}}, "a.png: damaged"},
        {{{"a.png", good}, {"atlas.json", "{"}}, "atlas.json: "},
        {{{"a.png", good}, {"atlas.json", R"({"border": {}})"}}, "unknown \"border\""},
        {{{"a.png", good}, {"atlas.json", R"({"borders": {"a": [3, 0, 2, 0]}})"}}, "don't fit it"},
        {{{"a.png", plain(1024, 1, {})}}, "don't fit into 1024"}};
    for (const auto& wrong : cases) {
        EXPECT_THAT([&] { load("x", wrong.first); },
                    ThrowsMessage<std::runtime_error>(HasSubstr(wrong.second)));
    }
}

TEST_F(Atlases, AreMadeAgainOnlyWhenTheirSourcesChange) {
    // The recipe's function captures nothing, so the counter has to be static, and it is reset for
    // runs that repeat the test in one process.
    static int made;
    made = 0;
    const tools::Recipe counted{"atlas.json",
                                [](const std::string& name, const tools::FolderFiles& files) {
                                    ++made;
                                    return tools::kAtlasRecipe.write(name, files);
                                }};
    const auto write = [&](int side) {
        return tools::follow_recipe(counted, "x", {{"a.png", plain(side, 4, {})}},
                                    folder + "/kept/x");
    };
    const tools::FolderFiles first = write(4);
    EXPECT_EQ(write(4), first);
    EXPECT_EQ(made, 1);
    EXPECT_NE(write(5), first);
    // Going back to the first sources must give the first result again, not the one kept for side
    // 5.
    EXPECT_EQ(write(4), first);
}

}  // namespace
}  // namespace client
