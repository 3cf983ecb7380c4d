// The sample's rain, as a player sees it.

#include "render/stack/hdr_helper.h"
#include "tests/support/pixels.h"
#include "tests/weather/rain_scene.h"

namespace client {
namespace {

// Takes pictures of the yard at a fixed size and compares them in two ways: with stored ones by
// shows(), and with each other by pixels, where only the rain should make a difference.
class RainPictures : public RainScene {
public:
    RainPictures() : RainScene(480, 270) { build(); }

    // After `script`, without any time passing.
    Image seen(const std::string& script = "") {
        lua(script);
        // Frames of zero length draw the new state without moving the rain on, so two pictures
        // differ by the script alone.
        frames(2, 0);
        return *Graphics::screen_image();
    }

    // The share of pixels that differ, in a part of the picture; each side from 0 to 1.
    static double changed(const Image& a, const Image& b, const Rect& part) {
        // Edges are cut down to whole pixels. At 480 by 270, the part {0.2, 0, 0.6, 0.25} covers
        // columns 96 to 383 and rows 0 to 66, 19296 pixels in all. A part must hold at least one
        // pixel, as their number is the divisor.
        int all = 0, differ = 0;
        for (int y = int(part.y * a.height); y < int((part.y + part.height) * a.height); ++y) {
            for (int x = int(part.x * a.width); x < int((part.x + part.width) * a.width); ++x) {
                const auto at = std::size_t(y * a.width + x);
                differ += difference(a.pixels[at], b.pixels[at]) > 1;
                ++all;
            }
        }
        return double(differ) / all;
    }
    // The mean of red, green and blue over the picture, with alpha left out: a pixel of 30, 60 and
    // 90 counts as 60.
    static double brightness(const Image& image) {
        double sum = 0;
        for (const Color32& pixel : image.pixels) sum += pixel.r + pixel.g + pixel.b;
        return sum / double(image.pixels.size()) / 3;
    }
};

TEST_F(RainPictures, AtEachQuality) {
    const Image dry = seen();
    seen("weather:BeginRaining(eye, eye.transform, 1)");
    EXPECT_TRUE(shows("rain_low"));
    // For the nearest layer that is 9 * 1.8 * 0.19 * 36000 = 110808 repeats, so the same stored
    // picture must fit again.
    frame(36000);  // in which the texture of each layer passes whole times
    EXPECT_TRUE(shows("rain_low"));
    seen(
        "weather:BeginRaining(eye, eye.transform, 3) weather:StopRaining()"
        "weather:BeginRaining(eye, eye.transform, 3)");
    EXPECT_TRUE(shows("rain_high"));

    // A story's camera shows the same, wherever the player's is.
    auto* const story = SceneObject::create("story")->add_component<Camera>();
    // Takes over the view of `eye` before that one is sent away, and with depth 1 draws over it.
    story->copy_from(*eye);
    story->set_depth(1);
    look({30, 1, 30}, {60, 9, 60});
    seen();
    EXPECT_TRUE(shows("rain_high"));
    story->set_enabled(false);
    // The view that build() set, without which the pixels could not equal the dry ones.
    look({0, 1.7f, -9}, {0, 1.9f, 0});
    EXPECT_EQ(seen("weather:StopRaining()").pixels, dry.pixels);
}

TEST_F(RainPictures, NoneFallsUnderARoofAtHigh) {
    look({0, 1.7f, -0.8f}, {0, 0.3f, 2.5f});
    // Row 0 is the lowest, so `floor` is the ground at the camera's feet under the roof, and
    // `beside` the upper part that looks out.
    const Rect floor{0.2f, 0, 0.6f, 0.25f}, beside{0, 0.7f, 1, 0.3f};
    const Image dry = seen();
    const Image low = seen("weather:BeginRaining(eye, eye.transform, 1)");
    EXPECT_GT(changed(dry, low, floor), 0.05);
    EXPECT_GT(changed(dry, low, beside), 0.05);

    const Image high = seen("weather:StopRaining() weather:BeginRaining(eye, eye.transform, 3)");
    EXPECT_EQ(changed(dry, high, floor), 0);
    EXPECT_GT(changed(dry, high, beside), 0.05);
    EXPECT_TRUE(shows("rain_under_a_roof"));

    // Another map's.
    destroy_now(Scene::find("pavilion"));
    seen();
    build();
    // build() has turned the camera to its own view, so the one under the roof is set again before
    // comparing with `dry`.
    look({0, 1.7f, -0.8f}, {0, 0.3f, 2.5f});
    EXPECT_EQ(changed(dry, seen(), floor), 0);
    EXPECT_EQ(seen("weather:StopRaining()").pixels, dry.pixels);
}

TEST_F(RainPictures, DrawnSmallerItLooksTheSame) {
    const char* const small =
        "weather:StopRaining() weather:BeginRaining_DownSample(eye, eye.transform, 3, 0.5, 0.6)";
    const char* const plain = "weather:StopRaining() weather:BeginRaining(eye, eye.transform, 3)";
    const Image dry = seen();
    seen(small);  // the first target has a size of its own
    const auto compare = [&](const Image& without) {
        // Measures what the rain adds to the picture, not the picture itself. If it adds 4 when
        // drawn directly, it must add between 3.6 and 4.4 when drawn smaller; the check for more
        // than 1 keeps the divisor from being close to nothing.
        const double direct = brightness(seen(plain)) - brightness(without);
        const double smaller = brightness(seen(small)) - brightness(without);
        EXPECT_GT(direct, 1);
        EXPECT_NEAR(smaller / direct, 1, 0.1);
    };
    compare(dry);
    EXPECT_TRUE(shows("rain_smaller"));
    EXPECT_EQ(seen("weather:StopRaining()").pixels, dry.pixels);

    eye->object().add_component<HDRHelper>()->set_OpenLut(false);
    forget_log();  // of the colour table that isn't there
    // The effects may change the dry picture too, so the comparison starts from a new one, taken
    // while the rain is off.
    compare(seen());
    EXPECT_TRUE(shows("rain_smaller_with_effects"));
}

}  // namespace
}  // namespace client
