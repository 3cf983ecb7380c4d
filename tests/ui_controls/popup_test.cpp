#include "engine/audio/audio_clip.h"
#include "engine/audio/mixer.h"
#include "engine/graphics/fonts/font.h"
#include "tests/ui_controls/pictured_fixture.h"
#include "ui/toolkit/controls/display/ui_tooltip.h"
#include "ui/toolkit/controls/feedback/ui_play_sound.h"
#include "ui/toolkit/controls/selection/ui_popup_list.h"
#include "ui/toolkit/input/ui_event_listener.h"
#include "ui/toolkit/localization/localization.h"

namespace client {
namespace {

class Popups : public PicturedControlsTest {
public:
    // Its rows are about 24 high.
    UIPopupList* popup(Vector2 at) {
        UISprite* const face = box(at, 120, 30);
        WDGTTools::AddWidgetCollider(&face->object());
        auto* const list = face->object().add_component<UIPopupList>();
        EventDelegate::Add(list->onChange, {label("?", face), "SetCurrentSelection"});
        EventDelegate::Add(list->onChange,
                           [this] { heard.push_back(UIPopupList::current->value()); });
        list->atlas = atlas;
        list->backgroundSprite = list->highlightSprite = "frame";
        list->backgroundColor = {0.5f, 0.5f, 0.5f, 1};
        list->trueTypeFont = UILabel::defaultFont();
        list->fontSize = 20;
        list->items = {"English", "Deutsch", "中文"};
        frame();
        return list;
    }
    Transform* dropped() { return root->transform().find("Drop-down List"); }
    UITooltip* tooltip() {
        UITooltip* const tip = add<UITooltip>();
        tip->background = box({0, 0}, 10, 10, tip);
        tip->background->set_depth(10);
        tip->text = label("?", tip);
        return tip;
    }
};

TEST_F(Popups, APressedItemIsSelectedAndTheListFadesAway) {
    UIPopupList* const list = popup({0, 100});
    EXPECT_THAT(news(), ElementsAre("English"));
    tap({0, 100});
    list->object().send_message("OnClick");  // in the frame in which it opened
    frames(12);
    ASSERT_TRUE(dropped());
    EXPECT_THAT(news(), IsEmpty());

    tap({50, 45});  // beside the text
    EXPECT_THAT(news(), ElementsAre("Deutsch"));
    EXPECT_EQ(list->object().component_in_children<UILabel>()->text(), "Deutsch");
    tap({0, 20});
    EXPECT_TRUE(UIPopupList::isOpen());
    frames(12);
    EXPECT_THAT(news(), IsEmpty());
    EXPECT_FALSE(UIPopupList::isOpen() || UIPopupList::current || dropped());
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Popups, APressedItemPlaysTheListsClickSound) {
    UIPopupList* const list = popup({0, 100});
    list->object().add_component<UIPlaySound>()->audioClip =
        engine::make<engine::AudioClip>(engine::SoundFormat{1, 8'000, 80'000});
    tap({0, 100});
    frames(12);
    EXPECT_EQ(engine::Mixer::busy_voices(), 1);
    tap({50, 45});
    EXPECT_EQ(engine::Mixer::busy_voices(), 2);
}

TEST_F(Popups, CloseWithoutAChoice) {
    UIPopupList* const list = popup({0, -100});
    const std::function<void()> ways[] = {
        [&] {
            tap({400, 0});
        },
        [&] { strike(Key::kEscape); },
        [&] { list->Show(); },
        [&] { list->object().set_active(false), list->object().set_active(true); },
        [&] { engine::destroy(&list->object()); },
    };
    news();
    for (const auto& way : ways) {
        click({0, -100}), frames(30);
        ASSERT_TRUE(dropped());
        EXPECT_EQ(dropped()->local_position().y, -85);  // above, in the lower half
        way(), frames(12);
        EXPECT_FALSE(UIPopupList::isOpen() || dropped());
    }
    EXPECT_THAT(news(), IsEmpty());
}

TEST_F(Popups, OpenOnlyAsTheyAreSet) {
    using enum UIPopupList::OpenOn;
    UIPopupList* const list = popup({0, 100});
    list->isAnimated = false;
    point({0, 100});
    for (const auto wanted : {RightClick, DoubleClick, Manual}) {
        list->openOn = wanted;
        frame(1), click({0, 100});
        EXPECT_FALSE(dropped());
        click({0, 100});
        EXPECT_EQ(dropped() != nullptr, wanted == DoubleClick);
        UIPopupList::Close(), frame(1);
        mouse(true, 1), mouse(false, 1);
        EXPECT_EQ(dropped() != nullptr, wanted == RightClick);
        UIPopupList::Close();
    }
}

TEST_F(Popups, TheControllerWalksTheRowsAndPicksOne) {
    UICamera::eventHandler()->useController = true;
    popup({0, 100});
    click({0, 100}), news();
    UICamera::GetAxis = [](std::string_view name) { return name == "Vertical" ? -1.0f : 0.0f; };
    frames(4, 0.3);
    UICamera::GetAxis = nullptr;
    strike(Key::kGamepad0);
    EXPECT_THAT(news(), ElementsAre("中文"));
}

TEST_F(Popups, OneChoosesTheLanguageAndAnotherSpeaksIt) {
    Localization::loadFunction = [](std::string_view) {
        const std::string table = "KEY,Deutsch,English\nsword,Schwert,Sword\n";
        return std::optional(std::vector<std::uint8_t>(table.begin(), table.end()));
    };
    SceneObject* const choice =
        layout(R"({"components": [{"class": "UIPopupList"}, {"class": "LanguageSelection"}]})");
    UIPopupList* const weapons = popup({0, 100});
    UIPopupList* const languages = choice->component<UIPopupList>();
    EXPECT_THAT(languages->items, ElementsAre("Deutsch", "English"));
    EXPECT_EQ(languages->value(), "Deutsch");

    languages->set_value("English");
    weapons->isLocalized = true;
    weapons->set_value("sword");
    EXPECT_EQ(weapons->object().component_in_children<UILabel>()->text(), "Sword");
    news();
    languages->set_value("Deutsch");
    EXPECT_EQ(weapons->object().component_in_children<UILabel>()->text(), "Schwert");
    weapons->object().set_active(false);
    languages->set_value("English");
    weapons->object().set_active(true);
    EXPECT_EQ(weapons->object().component_in_children<UILabel>()->text(), "Sword");
    EXPECT_THAT(news(), IsEmpty());
}

TEST_F(Popups, ATooltipComesAndGoesWithWhatThePointerRestsOn) {
    UITooltip* const tip = tooltip();
    expose("coin", control<UIEventListener>({300, 0}));
    EXPECT_EQ(tip->text->alpha(), 0);
    lua("coin.on_tooltip = function(_, show) if show then UITooltip.Show('Gold') end end");
    point({300, 0}), frames(36);
    EXPECT_EQ(lua("UITooltip.isVisible"), "true");
    EXPECT_GT(tip->transform().local_scale().x, 1);
    frames(64);
    EXPECT_EQ(tip->text->alpha(), 1);
    EXPECT_EQ(tip->transform().local_scale().x, 1);
    point({-300, 0}), frames(64);
    EXPECT_FALSE(UITooltip::isVisible());
    EXPECT_EQ(tip->background->alpha(), 0);
}

TEST_F(Popups, LookRight) {
    draw(320, 200);
    frames(2);
    popup({-80, 70});
    tooltip();
    click({-80, 70}), frames(12);
    point({-80, 15}), frames(12);
    point({150, -90});
    UITooltip::Show("Stays in\nthe view");
    frames(8, 0.1);
    EXPECT_TRUE(shows("popup_and_tooltip", "ui_controls/pictures"));
}

}  // namespace
}  // namespace client
