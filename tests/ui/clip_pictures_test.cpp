/*
 * Checks how panels cut what they hold, by stored pictures and by single pixels. Most tests nest
 * panels, fill them with stripes larger than their regions and run a frame, so that what is seen
 * ends where a region ends. The others look at the order of draw calls within one queue, at a
 * warning and at the sampling of texels. The fixture's constructor turns drawing on, so each test
 * only has to build its panels and run frames.
 */
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/textures/texture_2d.h"
#include "panels_fixture.h"

namespace client {
namespace {

class ClipPictures : public PanelTest {
public:
    ClipPictures() { draw(400, 240); }

    // Stripes that reach beyond the panel's region on all sides.
    void cover(UIPanel* panel, Color color) {
        // The regions in these tests are at most 400 wide, so 512 units reach past them.
        Patch* const made = patch(0, stripes_, panel);
        made->SetDimensions(512, 512);
        made->set_color(color);
    }

private:
    Ref<Material> stripes_ = new_material(WDGTTools::SpriteStripTexture());
};

TEST_F(ClipPictures, FourPanelsInsideEachOther) {
    // A region is its centre, then its width and height. The first spans x from -180 to 180, the
    // second from -140 to 260, so inside the first it ends at 180. What is left for the last one
    // is x from -100 to 20 and y from -40 to 20.
    const std::pair<Vector4, Color> levels[]{{{0, 0, 360, 200}, {0.9f, 0.3f, 0.3f}},
                                             {{60, 0, 400, 150}, {0.3f, 0.9f, 0.3f}},
                                             {{0, 60, 200, 200}, {0.3f, 0.5f, 1}},
                                             {{-60, -40, 160, 120}, {1, 0.9f, 0.3f}}};
    UIPanel* inside = root.get();
    for (const auto& [region, color] : levels) {
        inside = clipping(region, inside);
        cover(inside, color);
    }
    // `inside` is now the innermost panel, so its parent leads to the third one, whose left and
    // right edges become soft.
    UIPanel::Find(inside->transform().parent())->set_clipSoftness({20, 0});
    frame();
    EXPECT_TRUE(shows("nested_clips"));
    // The outermost region is 360 wide and has its left edge at -180: that pixel is the first
    // inside, and the next to the left shows the background.
    EXPECT_GT(pixel(-180, 0).r, 150);
    EXPECT_LT(pixel(-181, 0).r, 30);
}

TEST_F(ClipPictures, ATurnedAndScaledPanelAndAMask) {
    UIPanel* const upright = clipping({-100, 0, 160, 120});
    cover(upright, {0.9f, 0.3f, 0.3f});
    // At half scale the region measures 200 x 60, still wider than the 160 of the upright panel,
    // so both regions cut it.
    UIPanel* const turned = clipping({0, 0, 400, 120}, upright);
    turned->transform().set_local_position({-80, 10, 0});
    turned->transform().set_local_euler_angles({0, 0, 30});
    turned->transform().set_local_scale(Vector3(0.5f));
    cover(turned, {1, 0.9f, 0.3f});

    // Lies at x from 20 to 180, clear of the upright panel, which ends at -20.
    UIPanel* const masked = clipping({100, 0, 160, 120});
    masked->set_clipping(UIPanel::Clipping::TextureMask);
    masked->set_clipTexture(WDGTTools::SpriteTexture());
    cover(masked, {0.3f, 0.9f, 0.3f});
    frame();
    EXPECT_TRUE(shows("turned_and_masked"));
}

TEST_F(ClipPictures, AMirroredPanelIsClippedWhereTheOuterRegionIs) {
    // The inner panel has no clipping of its own, so only the outer region cuts it: x from 20 to
    // 100, y from 20 to 60.
    UIPanel* const inner = panel(5, clipping({60, 40, 80, 40}));
    cover(inner, {1, 0, 0});
    inner->transform().set_local_euler_angles({0, 0, 30});
    for (const Vector3 scale : {Vector3(-1, 1, 1), Vector3(1, -1, 1), Vector3(-1, -1, 1)}) {
        inner->transform().set_local_scale(scale);
        frame();
        // The first two points lie near opposite corners inside the region. The third is just
        // below it, and (60, -40) is its centre mirrored in y, which would light up if the region
        // were flipped along with the panel.
        EXPECT_GT(pixel(28, 28).r, 150);
        EXPECT_GT(pixel(92, 52).r, 150);
        EXPECT_LT(pixel(60, 15).r, 30);
        EXPECT_LT(pixel(60, -40).r, 30);
    }
}

TEST_F(ClipPictures, ATiltedPanelIsToldOfOnce) {
    UIPanel* const tilted = clipping({0, 0, 100, 100}, clipping({0, 0, 200, 200}));
    tilted->transform().set_local_euler_angles({30, 0, 0});
    patch(0, first, tilted);
    patch(1, second, tilted);
    // Two materials make two draw calls, and three frames pass, yet one line is expected.
    frames(3);
    EXPECT_EQ(logged("can only be clipped properly"), 1);
}

TEST_F(ClipPictures, DrawCallsOfOneQueueComeInThePanelsOrder) {
    // With an explicit queue all draw calls of the panel share one number, so the number alone
    // can't order them.
    root->renderQueue = UIPanel::RenderQueue::Explicit;
    patch(1, first)->set_color({1, 0, 0});
    // This frame builds the upper draw call first, so the order of creation is the reverse of the
    // order of depth.
    frame();
    patch(0, second)->set_color({0, 1, 0});  // below, with the younger material
    frame();
    EXPECT_EQ(pixel(0, 0), (Color32{255, 0, 0}));

    // Seen from an eye, the upper one is further off.
    camera->set_orthographic(false);
    camera->set_near_plane(0.1f);
    camera->transform().set_local_position({0, 0, -240});
    patch(3, second)->set_color({0, 1, 0});
    // Its centre is about 241.9 units from the eye against 240 for the one below, so sorting by
    // distance would draw it first and hide it.
    patch(4, first, nullptr, {30, 0})->set_color({1, 0, 0});
    frame();
    EXPECT_EQ(pixel(0, 0), (Color32{255, 0, 0}));
}

TEST_F(ClipPictures, TexelsFallOnPixelsAlsoInAWindowOfOddSize) {
    draw(401, 241);
    patch(0, new_material(WDGTTools::SpriteStripTexture()))->SetDimensions(32, 32);
    frame();
    for (int x = -15; x < 15; ++x) {
        // The stripes have one bright and one dark value. A red from 192 to 249 would be a blend
        // of two texels, which means that sampling fell between them.
        EXPECT_THAT(int{pixel(x, 3).r}, testing::AnyOf(testing::Gt(249), testing::Lt(192))) << x;
    }
}

}  // namespace
}  // namespace client
