// `UIFadeInOutPanel` and `UIFocusToCirclePanel`.
#include "engine/graphics/shading/material.h"
#include "engine/scene/scene.h"
#include "resources/shaders/shader_manager.h"
#include "tests/ui_panels/plain_pictures_fixture.h"
#include "ui/toolkit/input/ui_event_listener.h"

namespace client {
namespace {

using testing::IsEmpty;

class Covers : public PlainPicturesTest {
public:
    Covers() {
        // Lets the root outlive `Scene::clear()`, so that a cover which is gone afterwards was
        // removed by its own doing.
        root->object().keep_across_scenes();
        ShaderManager::Instance().AddShader(Shader::find("V/ScreenEffect/ScreenCircleEffect"),
                                            false);
        // `tell` only returns a function; `told` grows when that is called. A repeated or missing
        // callback thus shows in the string.
        lua("told = ''  function tell(what) return function() told = told .. what end end "
            "Mode = UIFadeInOutPanel.FADEMODE  black = Color(0, 0, 0, 1)");
        forget_log();
    }
    UITexture* cover(std::string_view name = "FadeInOutPanel") const {
        const Transform* const panel = root->transform().find(name);
        return panel ? panel->object().component_in_children<UITexture>() : nullptr;
    }
    UITexture* circle() const { return cover("FocusToCirclePanel"); }
};

TEST_F(Covers, EachModeFadesItsOwnWay) {
    const struct {
        const char* arguments;
        std::array<float, 4> alphas;  // a quarter of a second apart
    } fades[] = {
        {"1, black, tell('.')", {0, 0.707f, 1, 0.707f}},
        {"1, black, Mode.FADE_IN, tell('.')", {0, 0.75f, 1, 1}},
        {"1, black, Mode.FADE_OUT, tell('.')", {1, 0.75f, 0.5f, 0.25f}},
        {"0.5, 0.5, black, Mode.FADE_OUT, tell('.')", {1, 1, 1, 0.5f}},
        {"1, 0, black, Mode.FADE_INOUT, tell('.')", {1, 1, 1, 1}},
    };
    lua("Engine.Time.scale = 0");  // a paused game changes its screens all the same
    // 16 frames are a quarter of a second, so the four checks and the waits between them span the
    // whole second. Without a mode the alpha follows half a sine wave: sin(45°) = 0.707 after a
    // quarter, 1 at the middle. With two times the cover stays full for the first and fades during
    // the second, which may be 0.
    for (const auto& [arguments, alphas] : fades) {
        lua(std::string("told = '' UIFadeInOutPanel.BeginFade():Init(") + arguments + ")");
        const Ref<Texture> paint = cover()->mainTexture();
        for (const float alpha : alphas) {
            EXPECT_NEAR(cover()->alpha(), alpha, 0.002f) << arguments;
            frames(16);
        }
        frames(3);
        EXPECT_EQ(lua("told"), ".") << arguments;
        // `paint` is still held here, yet must read as false: the fade destroys its texture along
        // with the panel.
        EXPECT_FALSE(cover() || paint || engine::Scene::find("UIFadeInOutPanel")) << arguments;
    }
}

TEST_F(Covers, AFadeSwallowsTouchesUntilItEndsAlsoWhenBegunTwice) {
    int clicks = 0;
    UIEventListener::Get(&add_target<UIWidget>({600, 300})->object())->onClick = [&](SceneObject*) {
        ++clicks;
    };
    // The second `Init` replaces the first together with its callback. Its end callback starts a
    // third fade of no length on the same panel, which must still report its end.
    lua(R"(
        fade = UIFadeInOutPanel.BeginFade()
        fade:Init(9, black, tell("never"))
        fade:Init(1, black, function()
            tell("end ")()
            fade:Init(0, black, tell("again"))
        end, tell("half ")))");
    // Half of the second is reached at frame 32. The tap has to fit between frame 28 and that
    // point, or "half " would be told too early for the next check.
    frames(28);
    tap({600, 300});
    EXPECT_EQ(lua("told"), "");
    frames(3);
    EXPECT_EQ(lua("told"), "half ");
    frames(40);
    EXPECT_EQ(lua("told"), "half end again");
    EXPECT_EQ(clicks, 0);
    tap({600, 300});
    EXPECT_EQ(clicks, 1);
}

TEST_F(Covers, TheCircleClosesThenSoftensAndStaysUntilItIsClosed) {
    draw(240, 160);
    add_patch(nullptr, {0, 0}, {240, 160}, {0.33f, 0.6f, 0.86f, 1});
    add_patch(nullptr, {50, 20}, {24, 24}, {1, 0.8f, 0.2f, 1}, 1);
    lua("focus = UIFocusToCirclePanel.BeginFocus() "
        "focus:Init(1, 135, 40, Vector2(50, 20), 0.8, black, 0, tell('.'))");
    frames(2 + 16);
    const auto value = [&](const char* name) {
        return circle()->drawCall()->dynamicMaterial()->get<float>(name);
    };
    // Halfway from 135 to 40 after a quarter of a second: 135 - 95 / 2 = 87.5. The blur keeps its
    // 100 until the circle has closed.
    EXPECT_NEAR(value("_Radius"), 87.5f, 0.01f);
    EXPECT_EQ(value("_BlurRadius"), 100);
    frames(70);
    EXPECT_EQ(value("_BlurRadius"), 5);
    EXPECT_TRUE(shows("circle"));
    // The callback comes when the movement is done, while the circle still shows; with a delay of
    // 0 it stays until `Close()`, which removes it without waiting for a frame.
    EXPECT_EQ(lua("told"), ".");
    lua("focus:Close()");
    EXPECT_FALSE(circle());
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Covers, TheCircleEndsAfterItsDelayAndWithTheScene) {
    draw(32, 32);
    lua("UIFocusToCirclePanel.BeginFocus():Init(0, 9, 4, Vector2(0, 0), 1, black, 0.5, tell('.'))");
    // 30 frames are 0.47 seconds, just short of the delay of 0.5; the 8 that follow pass it.
    frames(30);
    EXPECT_EQ(circle()->drawCall()->dynamicMaterial()->get<float>("_Radius"), 4);
    frames(8);
    EXPECT_FALSE(circle());

    lua("UIFocusToCirclePanel.BeginFocus():Init(1, 9, 4, Vector2(0, 0), 1, black, 0, tell('!')) "
        "UIFadeInOutPanel.BeginFade():Init(1, black, nil)");
    // The circle goes with the scene and never calls back, so `told` keeps only the dot of the
    // first one. The fade, begun without a callback, stays.
    engine::Scene::clear();
    frame();
    EXPECT_FALSE(circle());
    EXPECT_TRUE(cover());
    EXPECT_EQ(lua("told"), ".");
}

}  // namespace
}  // namespace client
