/*
 * Checks how a dynamic atlas moves bundled icons from loose textures onto a shared page and when
 * it lets them go. The fixture packs ten small icons and one wide strip into a bundle, registers
 * it as "faces", and hooks ResCommon so that a widget asking for its texture reaches the atlas.
 * The tests add widgets, let frames pass and read texture names, draw calls and refs, which turn
 * false once their object is gone.
 */
#include "engine/color.h"
#include "engine/content/bundle.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/texture_2d.h"
#include "resources/pictures/webp_convert.h"
#include "tests/resources_loading/webp_file.h"
#include "tests/support/allocations.h"
#include "tests/support/ui_fixture.h"
#include "tools/bundle_writer/bundle_writer.h"
#include "ui/framework/assets/dynamic_atlas/ui_dynamic_atlas.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

using testing::IsEmpty;

// Of its own size and colour, with a white corner at the top left.
Bytes icon(int number) {
    // Gives widths of 36, 38 or 40 and heights of 40 or 36, so neighbours differ in size: icon 0
    // is 36 by 40, icon 1 is 38 by 36.
    const int width = 36 + 2 * (number % 3), height = 40 - 4 * (number % 2);
    return webp_file(width, height, [=](int x, int y) {
        if (x < 12 && y < 8) return Color32{255, 255, 255, 255};
        // The distance from the centre in units of the icon's size, so 0.5 is the rim of an
        // ellipse. Alpha is 0 there and full from about 0.467 inwards, which gives a soft edge.
        const float out = glm::length(Vector2(x + 0.5f, y + 0.5f) / Vector2(width, height) - 0.5f);
        const Vector3 hue = 0.6f + 0.4f * glm::cos(float(number) * 0.63f + Vector3(0, 2.1f, 4.2f));
        return engine::to_color32({hue.x, hue.y, hue.z, engine::clamp01((0.5f - out) * 30)});
    });
}

class DynamicAtlas : public UiTest {
public:
    DynamicAtlas() {
        tools::BundleFiles files;
        const auto put = [&](const std::string& name, const Bytes& bytes) {
            files.emplace_back(name + ".bytes", std::string(bytes.begin(), bytes.end()));
        };
        for (int i = 0; i < 10; ++i) put(std::to_string(i), icon(i));
        // With one pixel of padding on both sides this needs 513, one more than a 512 page has.
        put("huge", webp_file(511, 2, Color32{255, 0, 0, 255}));
        atlas = SceneObject::create("Controller")->add_component<UIDynamicAtlas>();
        atlas->CacheTime = 5;
        atlas->AddAssetBundle("faces", engine::Bundle::open(tools::pack_bundle(files)));

        ResCommon& hooks = ResCommon::instance();
        hooks.convertWebpTexture = [](auto bytes, int category, bool rgb565, bool unreadable) {
            return WebPConvert::ConvertTextureImmediately(bytes, TextureCategory(category), rgb565,
                                                          unreadable);
        };
        hooks.getDynamic = [this](UITexture* widget, std::string_view name, auto, auto, bool) {
            atlas->GetTexture("faces", std::string(name), widget);
        };
    }

    UITexture* show(const std::string& name) {
        UITexture* const widget = UITexture::Create(name, &root->object(), "Dynamic/faces");
        const int place = int(widgets.size());
        // Five to a row, 50 apart: place 0 lands at (-100, 25), place 4 at (100, 25) and place 5
        // at (-100, -25).
        widget->transform().set_local_position({place % 5 * 50 - 100, 25 - place / 5 * 50, 0});
        widget->GetTexture();
        widget->MakePixelPerfect();
        return widgets.emplace_back(widget).get();
    }
    void show_up_to(int count) {
        // Continues from the widgets already there, so a test can grow the set in steps; the index
        // doubles as the image name.
        for (int i = int(widgets.size()); i < count; ++i) show(std::to_string(i));
        frames(2);
    }

    Ref<UIDynamicAtlas> atlas;
    // A destroyed widget keeps its slot, so later indices and grid places do not shift.
    std::vector<Ref<UITexture>> widgets;
};

TEST_F(DynamicAtlas, IconsLookTheSameBeforeAndAfterPacking) {
    draw(260, 110);
    // Nine images stay below this threshold and remain loose, one draw call apiece; the tenth
    // starts the packing.
    atlas->PackGradient = 10;
    show_up_to(9);
    widgets[4]->set_Gray(true);
    frame();
    EXPECT_TRUE(shows("icons", "ui_dynamic_atlas/pictures"));
    EXPECT_EQ(root->drawCallCount(), 9);

    const Ref<Texture> loose = widgets[0]->mainTexture();
    // The tenth icon is there just to trigger packing. Disabling it keeps the picture at nine
    // icons, so the same reference image serves before and after.
    show("9")->set_enabled(false);
    frame();
    EXPECT_FALSE(loose);
    EXPECT_EQ(widgets[0]->mainTexture()->name(), "Controller atlasTexture 1");
    EXPECT_TRUE(shows("icons", "ui_dynamic_atlas/pictures"));
    widgets[1]->MakePixelPerfect();
    // The size is that of icon 1, not of the page it now lies on.
    EXPECT_EQ(widgets[1]->localSize(), Vector2(38, 36));

    // With no grey widget left, the nine share one page and one material and fit in a single draw
    // call.
    widgets[4]->set_Gray(false);
    frames(2);
    EXPECT_EQ(root->drawCallCount(), 1);
    if (allocations_are_counted()) {
        EXPECT_EQ(allocations_of([&] { atlas->update(); }), 0);
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(DynamicAtlas, ReleasesAnImageSomeTimeAfterItsLastWidget) {
    const Ref<Texture> image = show("0")->mainTexture();
    EXPECT_EQ(show("0")->mainTexture(), image.get());
    widgets[0]->Clear();
    // Widget 0 lets go first, but widget 1 still holds the image, so 8 units pass without effect.
    // Later the third widget restarts the wait: 4 after the second Clear plus 4 more would exceed
    // the CacheTime of 5, yet the image lives until 4 + 1 have passed since that last widget.
    frames(2, 4);
    widgets[1]->Clear();
    frame(4);
    destroy_now(show("0"));
    frame(4);
    EXPECT_TRUE(image);
    frame(1);
    EXPECT_FALSE(image);
    EXPECT_EQ(atlas->ReferenceCount(), 0);
    EXPECT_TRUE(atlas->MainMaterial());
}

TEST_F(DynamicAtlas, EndsAPageWithItsLastWidgetAndLoadsItsImagesAgain) {
    show_up_to(8);
    EXPECT_FALSE(widgets[0]->useDynamicAtlas);
    show_up_to(9);
    const Ref<Texture> page = widgets[0]->mainTexture();
    for (std::size_t i = 1; i < 9; ++i) destroy_now(&widgets[i]->object());
    frame(4);
    widgets[0]->set_TextureName("8");  // as a recycled cell does: "0" is due later than the others
    widgets[0]->GetTexture();
    // Now 6 units have passed for images 1 to 7, but "8" is in use again and keeps the page alive.
    // Image "0" has waited for 2 and is still cached when "8" is released, yet the page ends, so
    // "0" must be loaded afresh as a loose texture.
    frame(2);
    EXPECT_EQ(widgets[0]->mainTexture(), page.get());
    ASSERT_TRUE(page);

    atlas->ReleaseTexture("faces/8");
    EXPECT_FALSE(page);
    EXPECT_EQ(widgets[0]->mainTexture(), nullptr);
    EXPECT_EQ(show("0")->mainTexture()->name(), "faces/0");
    EXPECT_EQ(logged("faces/0 is not contains in atlasTemp"), 1);
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(DynamicAtlas, AnOversizedFirstImageStopsThePass) {
    show("huge");
    // The strip holds index 0, so this adds icons 1 to 9. They stay loose but must still be drawn.
    show_up_to(10);
    EXPECT_FALSE(widgets[5]->useDynamicAtlas);
    EXPECT_TRUE(widgets[5]->hasVertices());
}

TEST_F(DynamicAtlas, LogsWhatItRefuses) {
    UITexture* const widget = show("0");
    EXPECT_FALSE(atlas->GetTexture("other", "0", widget));
    EXPECT_FALSE(atlas->GetTexture("faces", "none", widget));
    EXPECT_FALSE(atlas->AddAssetBundle("faces", atlas->GetAssetBundle("faces")));
    // Bears the key under which the atlas already holds icon 0, bundle name and image name joined
    // by a slash.
    auto* const twin = engine::make<engine::Texture2D>(2, 2);
    twin->set_name("faces/0");
    EXPECT_FALSE(atlas->AddTexture(twin));
    for (const char* line : {"without a AssetBundle named other", "named faces not contains none",
                             "contains a key named faces", "faces/0 which is already in dynamic"}) {
        EXPECT_EQ(logged(line), 1) << line;
    }
    // Still icon 0, 36 wide: the refused requests left the widget's texture alone.
    EXPECT_EQ(widget->mainTexture()->width(), 36);
}

TEST_F(DynamicAtlas, TakesAllThatItOwnsWithIt) {
    // Two steps, so that the first nine are packed before the tenth arrives.
    show_up_to(9);
    show_up_to(10);
    const std::vector<engine::AnyRef> owned{widgets[0]->mainTexture(), widgets[9]->mainTexture(),
                                            atlas->MainMaterial(), atlas->GrayMaterial(),
                                            &atlas->object()};
    // Destroying the component must take its scene object along too, as the last entry checks.
    destroy_now(atlas.get());
    frames(2);
    for (const engine::AnyRef& one : owned) EXPECT_FALSE(one);
    EXPECT_EQ(root->drawCallCount(), 0);
}

TEST_F(DynamicAtlas, SuggestsSizes) {
    // A 256 page is rated for up to 18 images, so the 19th asks for 512.
    atlas->LevelNums = {{256, 18}};
    EXPECT_EQ(std::pair(atlas->GetSizeByNum(18), atlas->GetSizeByNum(19)), std::pair(256, 512));
    const Rect wide{0, 0, 300, 1}, huge{0, 0, 1, 600};
    // The order matters: ending with the 600 high one gives -1, ending with the 300 wide one gives
    // 512.
    EXPECT_EQ(atlas->GetAtlasSize(std::array{wide, huge}), -1);
    EXPECT_EQ(atlas->GetAtlasSize(std::array{huge, wide}), 512);
}

}  // namespace
}  // namespace client
