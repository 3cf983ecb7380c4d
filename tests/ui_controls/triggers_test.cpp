#include "engine/physics/collider.h"
#include "tests/ui_controls/controls_fixture.h"
#include "ui/toolkit/controls/feedback/button_feedback.h"
#include "ui/toolkit/controls/feedback/ui_play_tween.h"
#include "ui/toolkit/controls/relays/ui_button_activate.h"
#include "ui/toolkit/controls/relays/ui_button_message.h"
#include "ui/toolkit/controls/relays/ui_event_trigger.h"
#include "ui/toolkit/controls/relays/ui_forward_events.h"
#include "ui/toolkit/controls/selection/ui_toggle.h"
#include "ui/toolkit/controls/tweens/tween_alpha.h"

namespace client {
namespace {

class Triggers : public ControlsTest {
public:
    UIEventTrigger* ear(Vector2 at) {
        UIEventTrigger* const made = control<UIEventTrigger>(at);
        listen(made->onHoverOver, "hover"), listen(made->onHoverOut, "leave");
        listen(made->onPress, "press"), listen(made->onRelease, "release");
        listen(made->onSelect, "select"), listen(made->onDeselect, "deselect");
        listen(made->onClick, "click"), listen(made->onDoubleClick, "double");
        listen(made->onDragStart, "start"), listen(made->onDragEnd, "end");
        listen(made->onDragOver, "over"), listen(made->onDragOut, "out");
        listen(made->onDrag, "drag");
        return made;
    }
    TweenAlpha* fade(const engine::Component* parent, float seconds) {
        TweenAlpha* const tween = add<UIWidget>(parent)->object().add_component<TweenAlpha>();
        tween->from = 0;
        tween->duration = seconds;
        tween->set_enabled(false);
        return tween;
    }
};

TEST_F(Triggers, AnEventTriggerRunsTheListOfEachEvent) {
    UIEventTrigger* const trigger = ear({0, 0});
    news();
    tap({0, 0});
    EXPECT_THAT(news(), ElementsAre("press", "select", "release", "click"));
    drag({-30, 0}, {30, 0}, 1);
    EXPECT_THAT(news(), testing::IsSupersetOf({"start", "over", "drag", "out", "end"}));

    trigger->object().component<engine::Collider>()->set_enabled(false);
    for (const char* event : {"OnClick", "OnDragOver", "OnDragStart"}) {
        trigger->object().send_message(event);
    }
    EXPECT_THAT(news(), ElementsAre("start"));
    EventDelegate::Add(trigger->onDragEnd, [&] { trigger->object().send_message("OnDragEnd"); });
    trigger->object().send_message("OnDragEnd");
    EXPECT_THAT(news(), ElementsAre("end"));
}

TEST_F(Triggers, AButtonMessageWaitsForItsOwn) {
    using enum UIButtonMessage::Trigger;
    UIButtonMessage* const button = control<UIButtonMessage>();
    button->target = &ear({300, 0})->object();
    button->functionName = "OnClick";
    const std::tuple<UIButtonMessage::Trigger, const char*, engine::Value> events[] = {
        {OnClick, "OnClick", {}},       {OnMouseOver, "OnHover", true},
        {OnMouseOut, "OnHover", false}, {OnPress, "OnPress", true},
        {OnRelease, "OnPress", false},  {OnDoubleClick, "OnDoubleClick", {}}};
    for (const auto& wanted : events) {
        button->trigger = get<0>(wanted);
        for (const auto& [trigger, name, argument] : events) {
            button->object().send_message(name, argument);
            EXPECT_EQ(news().size(), std::size_t(trigger == button->trigger)) << name;
        }
    }

    button->trigger = OnMouseOver;
    for (const auto scheme :
         {UICamera::ControlScheme::Mouse, UICamera::ControlScheme::Controller}) {
        UICamera::set_currentScheme(scheme);
        button->object().send_message("OnSelect", true);
        EXPECT_EQ(news().size(), std::size_t(scheme == UICamera::ControlScheme::Controller));
    }
}

TEST_F(Triggers, RelaysPassOnWhatIsChosenAndRingsEnd) {
    UIForwardEvents* const first = control<UIForwardEvents>();
    SceneObject& second = ear({300, 0})->object();
    first->target = &second;
    first->onPress = first->onDoubleClick = true;
    auto* const back = second.add_component<UIForwardEvents>();
    back->target = &first->object();
    back->onPress = true;
    auto* const message = first->object().add_component<UIButtonMessage>();
    message->functionName = "OnClick";
    auto* const closer = first->object().add_component<UIButtonActivate>();
    closer->target = &second;
    closer->state = false;
    tap({0, 0});
    EXPECT_THAT(news(), ElementsAre("press", "release"));
    EXPECT_FALSE(second.active());
}

TEST_F(Triggers, FeedbackFollowsThePointerAndIsTakenBack) {
    SceneObject& button = control<UIButtonScale>({200, 0})->object();
    button.add_component<UIButtonOffset>();
    button.add_component<UIButtonRotation>()->pressed = {0, 0, -5};
    const Transform& pose = button.transform();
    const auto settles_at = [&](float scale, float x) {
        frames(14);
        EXPECT_FLOAT_EQ(pose.local_scale().x, scale);
        EXPECT_FLOAT_EQ(pose.local_position().x, x);
    };
    point({200, 0});
    settles_at(1.1f, 200);
    mouse(true), frames(6);
    EXPECT_GT(std::abs(pose.local_rotation().w), 0.99f);  // not the long way round
    settles_at(1.05f, 202);
    point({-200, 0});
    settles_at(1.05f, 200);
    mouse(false);
    settles_at(1, 200);

    drag({170, 0}, {230, 0});
    settles_at(1, 200);

    press({200, 0}), frames(6);
    button.set_active(false);
    EXPECT_EQ(pose.local_scale().x, 1);
    lift({200, 0});
    button.set_active(true);
    settles_at(1, 200);
}

TEST_F(Triggers, APlayerTellsWhenTheLastTweenOfItsGroupIsThrough) {
    UIPlayTween* const player = control<UIPlayTween>();
    UIWidget* const window = add<UIWidget>(nullptr, {300, 0});
    TweenAlpha *const fast = fade(window, 0.1f), *const slow = fade(window, 0.5f);
    fade(window, 9)->tweenGroup = 1;
    window->object().set_active(false);
    player->object().add_component<UIToggle>();
    player->set_enabled(false), player->set_enabled(true);
    listen(player->onFinished, "finished");
    expose("player", player), expose("window", &window->object());
    lua("player.tweenTarget = window player.includeChildren = true player.trigger = 7");
    frame();
    EXPECT_FALSE(window->object().active());
    lua("player.ifDisabledOnPlay = 1 player.disableWhenFinished = -1");

    tap({0, 0}), frames(16);
    EXPECT_EQ(fast->value(), 1);
    EXPECT_THAT(news(), IsEmpty());
    frames(20);
    EXPECT_THAT(news(), ElementsAre("finished"));
    EXPECT_TRUE(window->object().active());

    tap({0, 0}), frames(36);
    EXPECT_EQ(slow->value(), 0);
    EXPECT_THAT(news(), ElementsAre("finished"));
    EXPECT_FALSE(window->object().active());
}

TEST_F(Triggers, APlayerFlipsOrRestartsItsTweens) {
    UIPlayTween* const player = control<UIPlayTween>();
    TweenAlpha* const tween = fade(player, 0.25f);
    player->includeChildren = true;
    player->playDirection = UIPlayTween::Direction::Toggle;
    for (const float end : {1, 0, 1}) {
        tap({0, 0}), frames(30);
        EXPECT_EQ(tween->value(), end);
    }
    player->playDirection = UIPlayTween::Direction::Forward;
    player->resetIfDisabled = true;
    player->Play(true);
    EXPECT_EQ(tween->value(), 0);
    frames(8);
    player->Play(true);
    EXPECT_EQ(tween->value(), 0.5f);
}

}  // namespace
}  // namespace client
