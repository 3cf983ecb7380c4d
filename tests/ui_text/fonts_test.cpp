/*
 * Checks fonts and labels that come from bundles, from glyphs rendered on request to finished
 * pictures of clipped text. The sample fonts are installed for every test, and a few broken or
 * old-style assets are packed in place with `bundle_of`. Dynamic fonts render into one texture
 * that can be rebuilt while it is in use, so several checks concern which glyphs exist after a
 * request and which rows changed.
 */
#include "engine/content/bundle.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/fonts/font.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/scene/scene_object.h"
#include "tests/support/ui_fixture.h"
#include "tests/ui_text/hand_font.h"
#include "tools/bundle_writer/bundle_writer.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/text/ui_font.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/ui_draw_call.h"

namespace client {
namespace {

using engine::Font;

class StoredFonts : public UiTest {
public:
    StoredFonts() { install_sample(); }
    // The extension of the file name decides how the content is read; the asset is then loaded by
    // the name in front of it.
    static engine::Bundle* bundle_of(const std::string& file, const std::string& content) {
        return engine::Bundle::open(tools::pack_bundle({{file, content}}));
    }
};

TEST_F(StoredFonts, RenderOnRequestAndUploadOnlyNewRows) {
    Font& font = *UILabel::GetDynamicFont("semibold");  // its bundle is closed by now
    font.request(u"a😀", 40);
    EXPECT_FALSE(font.glyph(U'😀', 40));
    // Glyphs are kept by size, so the request for 40 says nothing about 41.
    EXPECT_FALSE(font.glyph(U'a', 41));
    EXPECT_GT(font.measure(u"a", 40, engine::FontStyle::kBold), font.measure(u"a", 40));

    // This marks the rows so far as uploaded. The letter a at 40 is already there, so the next
    // request may touch only the rows of the new glyph, from its y over its height.
    font.texture()->uploaded();
    font.request(u"a字", 40);
    const Font::Glyph& glyph = *font.glyph(U'字', 40);
    EXPECT_EQ(font.texture()->changed_rows().first, glyph.y);
    EXPECT_EQ(font.texture()->changed_rows().end, glyph.y + glyph.max_y - glyph.min_y);
}

TEST_F(StoredFonts, SettleWhenMoreIsInUseThanFits) {
    Font& font = *UILabel::GetDynamicFont("semibold");
    std::u16string wanted;
    // Thirty characters at 1024 pixels can't fit into the texture together, so some must stay
    // without a glyph.
    for (char16_t c = u'国'; wanted.size() < 30; ++c) wanted += c;
    int depth = 0, events = 0;
    // The listener asks for more from inside the rebuild event, as labels do. Its request can call
    // for another rebuild, but that one has to wait for the running event to finish, so the depth
    // never passes 1.
    const int listener = Font::texture_rebuilt.add([&](Font&) {
        EXPECT_EQ(++depth, 1);
        ++events;
        font.request(wanted, 1024);
        --depth;
    });
    font.request(u"圆", 500);
    const int settled = events;
    // The same request once more must not set off a rebuild, or labels would ask for ever. The
    // first characters keep their glyphs, the last ones go without, and a single error tells of
    // it.
    font.request(wanted, 1024);
    // The event is static and the listener refers to locals of this test, so it must go before
    // they do.
    Font::texture_rebuilt.remove(listener);
    EXPECT_EQ(events, settled);
    EXPECT_TRUE(font.glyph(wanted.front(), 1024));
    EXPECT_FALSE(font.glyph(wanted.back(), 1024));
    EXPECT_EQ(errors().size(), 1u);
}

TEST_F(StoredFonts, GiveOneErrorAndNoAssetWhenDamaged) {
    const std::string head =
        R"({"pointSize":8,"scale":1,"padding":1,"atlasWidth":8,"atlasHeight":8,)";
    // The cases are a file that is no font, a glyph row of the full length with a value that
    // doesn't fit, a row cut short, and a bitmap font that lists index 1 twice.
    const std::pair<const char*, std::string> cases[]{
        {"a.ttf", "no font"},
        {"a.sdf.json", head + R"("glyphs":[[65,0,0,1,1,0,0,1,1,5]]})"},
        {"a.sdf.json", head + R"("glyphs":[[65,0,0]]})"},
        {"a.object.json",
         R"({"components":[{"class":"UIFont","mFont":{"mSaved":[{"index":1},{"index":1}]}}]})"}};
    for (const auto& [file, content] : cases) {
        // Forgetting earlier errors lets each case count just its own.
        forget_log();
        EXPECT_EQ(bundle_of(file, content)->load("a"), nullptr) << content;
        EXPECT_EQ(errors().size(), 1u) << content;
    }
}

TEST_F(StoredFonts, ServeLabelsOfLayoutsNewAndOld) {
    const auto from_layout = [&](const std::string& scale, const std::string& fields) {
        const std::string layout = R"({"scale":)" + scale +
                                   R"(,"components":[{"class":"UILabel","mText":"ab cd",)" +
                                   fields + "}]}";
        const auto* stored = bundle_of("a.object.json", layout)->load<SceneObject>("a");
        // The loaded object is only a template; the copy under the root is what gets frames and is
        // laid out.
        return engine::copy(stored, &root->transform())->component<UILabel>();
    };
    UILabel* const named =
        from_layout("[1,1,1]", R"("mFontName":"semibold","bUseBitmapFont":true)");
    UILabel* const old =
        from_layout("[20,20,1]", R"("mFontName":"semibold","mMaxLineWidth":30,"mMaxLineCount":2)");
    frames(2);
    EXPECT_TRUE(named->bitmapFont());
    // Four letters are drawn with four vertices each; the space gets none.
    EXPECT_EQ(named->geometry.verts.size, 16);
    // The old layout kept its size in the scale of 20, which has to be back at 1 after loading.
    // Its line width of 30 becomes the widget's width, and there the text breaks after "ab".
    EXPECT_EQ(old->transform().local_scale(), Vector3(1));
    EXPECT_EQ(old->overflowMethod(), UILabel::Overflow::ResizeHeight);
    EXPECT_EQ(old->width(), 30);
    EXPECT_EQ(old->processedText(), "ab\ncd");
}

TEST_F(StoredFonts, TakeGlyphsAndSymbolsFromAnAtlas) {
    UIAtlas* const atlas = add<UIAtlas>();
    atlas->set_spriteMaterial(new_material(engine::make<engine::Texture2D>(200, 200)));
    const auto letters = std::make_shared<UISpriteData>(), smile = std::make_shared<UISpriteData>();
    // The sprite was trimmed: 22 empty columns to its left and the 78 that are left make up the
    // 100 of the font's own picture.
    letters->name = "letters", letters->SetRect(122, 0, 78, 100), letters->paddingLeft = 22;
    smile->name = "smile", smile->SetRect(0, 0, 16, 16);
    atlas->set_spriteList({letters, smile});

    UIFont* const font = make_hand_font();
    UILabel* const label = add<UILabel>();
    label->set_bitmapFont(font);
    label->set_text("ab[]a");
    font->set_spriteName("letters");
    font->set_atlas(atlas);
    // Undoing the trimming puts the picture at 122 - 22 = 100 of 200 across. It fills the upper
    // 100 rows, and since v counts from the bottom, both axes start at 0.5.
    EXPECT_EQ(font->uvRect(), (Rect{0.5f, 0.5f, 0.5f, 0.5f}));
    EXPECT_EQ(font->bmFont()->GetGlyph('a')->width, 6);  // the rest lay in the padding
    frames(2);
    EXPECT_EQ(label->geometry.verts.size, 20);

    font->AddSymbol("[]", "smile");
    // A symbol whose sprite is missing must not swallow its text, so a and b are still drawn as
    // letters.
    font->AddSymbol("ab", "missing");
    frame();
    // The quads are now a, b, the smile and a. Vertex 9 is the second corner of the smile, its
    // upper left, and the sprite lies in the upper left of the atlas, hence (0, 1).
    ASSERT_EQ(label->geometry.verts.size, 16);
    EXPECT_EQ(label->geometry.uvs[9], Vector2(0, 1));
    EXPECT_EQ(label->geometry.norms.size, 16);
}

TEST_F(StoredFonts, AreClippedAndShadowed) {
    draw(320, 160);
    camera->set_background({0.3f, 0.45f, 0.6f, 1});
    UIPanel* const panel = add<UIPanel>();
    panel->set_clipping(UIDrawCall::Clipping::SoftClip);
    panel->set_baseClipRegion({0, 0, 260, 110});
    panel->set_clipSoftness({24, 4});
    // The region reaches 55 units up and down, while the outer rows, 36 high around 42 and -42,
    // reach about 60, so their edges are cut.
    for (const float y : {42.0f, 0.0f, -42.0f}) {
        UILabel* const label = UILabel::Create(
            &panel->object(), y < 0 ? "麒麟 from the file" : "你好, distance fields", 36);
        label->transform().set_local_position({0, y, 0});
        if (y == 0) label->set_effectStyle(UILabel::Effect::Outline);
    }
    frames(2);
    // The shadow is set after the labels were drawn, so it has to reach labels that already exist;
    // the frames below let it show.
    UILabel::SetFontShadow("semibold", 2);
    frames(2);
    EXPECT_TRUE(shows("clipped_text", "ui_text/pictures"));
    EXPECT_THAT(errors(), testing::IsEmpty());
}

}  // namespace
}  // namespace client
