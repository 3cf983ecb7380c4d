/*
 * Checks controls that change what a widget displays: buttons that swap sprites, frame animations,
 * stored animated values and property bindings. Controls are built in code or from a JSON layout,
 * then driven by simulated pointer moves, frames of chosen length or changes of properties.
 * Results are read from the widget itself, often as a sprite's name or width.
 */
#include "engine/graphics/sprites/sprite_renderer.h"
#include "tests/ui_controls/pictured_fixture.h"
#include "ui/toolkit/controls/display/animated_values.h"
#include "ui/toolkit/controls/display/sprite_animations.h"
#include "ui/toolkit/controls/feedback/ui_image_button.h"

namespace client {
namespace {

using Displays = PicturedControlsTest;

TEST_F(Displays, AnImageButtonShowsItsState) {
    UIImageButton* const button = control<UIImageButton>({200, 0});
    UISprite* const face = box({0, 0}, 50, 50, button);
    // A simple sprite takes the size of its picture here, so the widths 10, 20 and 30 tell which
    // of the three steps is displayed.
    face->set_type(UISprite::Type::Simple);
    expose("button", button);
    lua("button.normalSprite = 'step1' button.hoverSprite = 'step2' "
        "button.pressedSprite = 'step3' button.disabledSprite = 'missing'");
    point({200, 0});
    EXPECT_EQ(face->width(), 20);
    mouse(true);
    EXPECT_EQ(face->width(), 30);
    // The pointer leaves before the button is released, so the face goes back to normal and not to
    // hover.
    point({0, 0}), mouse(false);
    EXPECT_EQ(face->width(), 10);
    EXPECT_EQ(lua("button.isEnabled = false return button.isEnabled"), "false");
    // The sprite for the disabled state doesn't exist, so the face keeps its last one.
    EXPECT_EQ(face->spriteName(), "step1");
}

TEST_F(Displays, ASpriteAnimationGoesByNameAndRealTime) {
    UISprite* const sprite = box({0, 0}, 50, 50);
    expose("flame", sprite->object().add_component<UISpriteAnimation>());
    // At 8 frames per second a step of 0.125 seconds is one picture, and the last letter of each
    // name records which one it was.
    const auto watch = [&](int steps) {
        std::string seen;
        while (steps--) frame(0.125), seen += sprite->spriteName().back();
        return seen;
    };
    // The game's time stands still for the whole test, so progress has to come from real time.
    engine::Time::set_scale(0);
    lua("flame.framesPerSecond = 8 flame.namePrefix = 'step3'");
    // Just one name matches, which is too few to animate, and the sprite keeps its own name.
    EXPECT_EQ(watch(2), "ee");
    lua("flame.namePrefix = 'step'");
    // The first step already moves on from step1, hence 2, 3, 1, 2.
    EXPECT_EQ(watch(4), "2312");
    lua("flame:Pause()");
    EXPECT_EQ(watch(2), "22");
    lua("flame.loop = false flame:ResetToBeginning()");
    // Resetting also ends the pause. Without looping the animation stays on its last picture and
    // reports that it has stopped.
    EXPECT_EQ(watch(4), "2333");
    EXPECT_EQ(lua("flame.isPlaying, flame.frames"), "false, 3");
}

TEST_F(Displays, AFlatAnimationMayGoByTheGamesTime) {
    auto* const renderer = add<engine::SpriteRenderer>();
    auto* const animation = renderer->object().add_component<UI2DSpriteAnimation>();
    animation->frames = {engine::make<engine::Sprite>(), engine::make<engine::Sprite>()};
    animation->ignoreTimeScale = false;
    engine::Time::set_scale(0.5f);
    frames(4);
    // At half speed the second sprite appears after the fourth frame and by the eighth. Real time
    // would be twice as far at this first check.
    EXPECT_EQ(renderer->sprite(), animation->frames[0].get());
    frames(4);
    EXPECT_EQ(renderer->sprite(), animation->frames[1].get());
}

TEST_F(Displays, StoredValuesReachTheirWidget) {
    SceneObject* const object = layout(R"({"components": [{"class": "UIWidget"},
        {"class": "AnimatedColor", "color": [1, 0, 0, 1]}, {"class": "AnimatedAlpha", "alpha": 0.5},
        {"class": "AnimatedWidget", "width": 30.6, "height": 20}, {"class": "UISnapshotPoint"}]})");
    frame();
    // The stored colour has alpha 1, so 0.5 shows that the alpha is applied after the colour. The
    // width 30.6 is rounded to 31.
    EXPECT_EQ(object->component<UIWidget>()->color(), (Color{1, 0, 0, 0.5f}));
    EXPECT_EQ(object->component<UIWidget>()->localSize(), Vector2(31, 20));
    EXPECT_EQ(object->tag(), "EditorOnly");
}

TEST_F(Displays, BindingsConvertGoBothWaysAndComplainOnce) {
    scripts();
    SceneObject* const object = layout(R"({"id": "me", "components": [
        {"class": "UIWidget", "mWidth": 40},
        {"class": "PropertyBinding", "direction": 2,
         "source": {"mTarget": {"object": "me", "component": 1}, "mName": "width"},
         "target": {"mTarget": {"object": "text", "component": 1}, "mName": "text"}},
        {"class": "PropertyBinding", "update": 2,
         "source": {"mTarget": {"object": "me", "component": 1}, "mName": "color"},
         "target": {"mTarget": {"object": "me", "component": 1}, "mName": "height"}}],
        "children": [{"name": "text", "id": "text", "components": [{"class": "UILabel"}]}]})");
    UILabel* const text = child(object, "text").component<UILabel>();
    UIWidget* const widget = object->component<UIWidget>();
    frame();
    // On the first frame the source wins, so the width fills the empty label. From then on
    // whichever side changed is copied to the other, with text and numbers converted.
    EXPECT_EQ(text->text(), "40");
    text->set_text("64"), frame();
    EXPECT_EQ(widget->width(), 64);
    widget->set_width(12), frame();
    EXPECT_EQ(text->text(), "12");
    // The second binding tries to put a colour into a height on every frame, but complains just
    // once.
    EXPECT_EQ(logged("Unable to convert Color to number"), 1);
}

}  // namespace
}  // namespace client
