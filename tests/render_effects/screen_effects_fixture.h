// A running game with the sample's shaders, whose main camera looks at three boards and a lamp.
//
// Its scripts have `fx`, the facade, and `effects`: for each effect a function that opens or closes
// it. `ended` counts the calls of `done`.
#pragma once

#include "core/main_camera.h"
#include "engine/scene/layers.h"
#include "tests/support/game_fixture.h"
#include "tests/support/pixels.h"
#include "tests/support/stack_fixture.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {

class ScreenEffectsTest : public GameTest {
public:
    using Pixels = std::vector<Color32>;
    static constexpr int kWidth = 256, kHeight = 144;

    explicit ScreenEffectsTest(bool drawn = true) {
        if (drawn) draw_off_screen(kWidth, kHeight);
        start_game_with(R"(
            fx, middle, ended = ImageEffectManager, Vector2(0.5, 0.5), 0
            function done() ended = ended + 1 end
            mask_path = "model/auxTexture/commonTexture/mask.kessab"
            effects = {
                gray = function(on) fx.GrayScreenEffect(on) end,
                blur = function(on) fx.BlurScreenEffect(on, 2, 2, 0.6) end,
                radial_blur = function(on)
                    local blur = fx.MotionBlurScreenEffect(on)
                    blur.distanceCurve = Engine.Curve.Linear(0, 0.26, 100, 0.26)
                    blur:Reset()
                end,
                ring = function(on) fx.ScreenDistortionEffect(on, middle, 0.05, 1e6, 0.12, 0, done) end,
                ring2 = function(on) fx.ScreenDistortionEffect2(on, Vector2(0.3, 0.4), 0.02, 1e6, 0.15, 0, done) end,
                wave = function(on) fx.ScreenWaveEffect(on, 1, middle, 60, 0, 1.5, 1) end,
                mask = function(on) fx.MaskScreenDistortionEffect(on, 0, 0.05, 0, 100, false, "noise", 4, 1) end,
                bloom = function(on) fx.BloomAndFlare(on, 0, 1, 0, 1, 0.8, 2, 4) end,
                circle_bloom = function(on) fx.BloomAndFlareUseCircleBloom(on, 0, 1, 0, 1, 0.8, 2, 1.5) end,
            }
            function all(on)
                for name in ("gray blur radial_blur ring ring2 mask wave circle_bloom bloom"):gmatch("%S+") do
                    effects[name](on)
                end
            end
            GameUIManager.instance.UIPoolSize = 0
        )");
        eye = MainCamera::GetMainCamera();
        eye->set_layers(1);
        StackTest::show({-1.5f, -0.5f, 3}, 1.1f, {0.9f, 0.3f, 0.2f, 1}, 6);
        StackTest::show({0, 0, 10}, 4, {0.8f, 0.8f, 0.7f, 1}, 8);
        StackTest::show({15, -3, 30}, 14, {0.3f, 0.8f, 0.4f, 1}, 8);
        StackTest::show({4.5f, 3, 10}, 0.8f, {4, 3, 1, 1});
        // Over the left half of the middle board, and seen by the mask's camera alone.
        StackTest::show({-1.5f, 0, 9}, 3, {1, 1, 1, 0})
            ->object()
            .set_layer(Layers::find("AirWall"));
        frames(2);
    }
    ~ScreenEffectsTest() override { EXPECT_THAT(errors(), testing::IsEmpty()); }

    Ref<Camera> eye;

    // Shaders go on coming in the background when the game has started.
    void finish_loading() {
        frames_until([] { return logged("Load All ShaderEx complete") > 0; });
    }

    Pixels picture(const std::string& script = {}, int after_frames = 1) {
        lua(script);
        frames(after_frames);
        return Graphics::screen_image().value().pixels;
    }
};

}  // namespace client
