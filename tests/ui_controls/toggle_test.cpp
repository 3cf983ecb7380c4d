#include "engine/physics/collider.h"
#include "tests/ui_controls/controls_fixture.h"
#include "ui/toolkit/controls/layout/ui_anchor.h"
#include "ui/toolkit/controls/selection/ui_toggle.h"

namespace client {
namespace {

class Toggles : public ControlsTest {
public:
    UIToggle* toggle(const std::string& name, float x, int group = 0, bool on = false) {
        UIToggle* const made = control<UIToggle>({x, 0});
        made->group = group;
        made->set_value(on);
        made->activeSprite = add<UIWidget>(made);
        EventDelegate::Add(made->onChange, [this, name] {
            heard.push_back(name + (UIToggle::current->value() ? " on" : " off"));
        });
        return made;
    }

    // Of one group, and off. Each is in so many cells of its own.
    std::vector<UIToggle*> row(SceneObject* parent, int count, int cells = 0) {
        std::vector<UIToggle*> made;
        while (count-- > 0) {
            SceneObject* holder = parent;
            for (int i = 0; i < cells; ++i) holder = WDGTTools::AddChild(holder);
            made.push_back(WDGTTools::AddChild(holder)->add_component<UIToggle>());
            made.back()->group = 1;
        }
        frame();
        return made;
    }
    static std::string lit(const std::vector<UIToggle*>& tabs) {
        std::string numbers;
        for (std::size_t i = 0; i < tabs.size(); ++i) {
            if (tabs[i]->value()) numbers += std::to_string(i);
        }
        return numbers;
    }
};

TEST_F(Toggles, OfAGroupOneIsOnAndTheOthersGoOffFirst) {
    UIToggle* const a = toggle("a", -200, 1, true);
    UIToggle* const b = toggle("b", 200, 1);
    frame();
    EXPECT_THAT(news(), ElementsAre("a on", "b off"));
    EXPECT_EQ(b->activeSprite->alpha(), 0);

    tap({200, 0});
    EXPECT_THAT(news(), ElementsAre("a off", "b on"));
    EXPECT_EQ(UIToggle::GetActiveToggle(1), b);
    EXPECT_GT(a->activeSprite->alpha(), 0.5f);
    frames(10);
    EXPECT_EQ(a->activeSprite->alpha(), 0);
    EXPECT_EQ(b->activeSprite->alpha(), 1);

    tap({200, 0});
    EXPECT_THAT(news(), IsEmpty());
    b->optionCanBeNone = true;
    tap({200, 0});
    EXPECT_THAT(news(), ElementsAre("b off"));
    EXPECT_EQ(UIToggle::GetActiveToggle(1), nullptr);
}

TEST_F(Toggles, OfARowTheLastOneThatWasChosenIsOn) {
    for (const int cells : {0, 1, 2}) {
        SceneObject* const window = WDGTTools::AddChild(&root->object());
        const auto tabs = row(window, 3, cells);
        tabs[0]->Set(true);
        window->set_active(false);
        tabs[1]->Set(true);
        EXPECT_EQ(lit(tabs), "1") << cells;
        window->set_active(true), frames(2);
        EXPECT_EQ(lit(tabs), "1") << cells;

        tabs[1]->object().set_active(false);
        tabs[2]->Set(true);
        tabs[1]->object().set_active(true), frames(2);
        EXPECT_EQ(lit(tabs), "2") << cells;
        engine::destroy_now(window);
    }
}

TEST_F(Toggles, OneThatIsUnlockedLeavesTheSelectionToALitOneThatWasChosenAgain) {
    UIToggle *const a = toggle("a", -200, 1, true), *const b = toggle("b", 200, 1);
    const auto lock = [](UIToggle* tab) { tab->object().set_active(false); };
    const auto unlock = [this](UIToggle* tab) { tab->object().set_active(true), frames(2); };
    frame();
    const std::function<void()> choices_of_a[]{
        [&] { a->set_value(true); },
        [&] { a->Set(true); },
        [&] { tap(Vector2(-200, 0)); },
    };
    for (const auto& choose_again : choices_of_a) {
        lock(a), b->Set(true), lock(b), unlock(a), news();
        choose_again();
        EXPECT_THAT(news(), IsEmpty());
        unlock(b);
        EXPECT_TRUE(a->value() && !b->value());
    }
}

TEST_F(Toggles, OneThatWasLitBeforeItsStartLeavesTheSelectionToALaterChoice) {
    SceneObject* const bar = WDGTTools::AddChild(&root->object());
    auto tabs = row(bar, 2);
    for (const bool is_earlier : {true, false}) {
        SceneObject* const locked = WDGTTools::AddChild(bar);
        locked->set_active(false);
        tabs.push_back(locked->add_component<UIToggle>());
        tabs.back()->group = 1;
        for (UIToggle* const tab : {tabs[is_earlier ? 2 : 0], tabs[is_earlier ? 0 : 3]}) {
            tab->Set(true);
        }
        locked->set_active(true), frames(2);
        EXPECT_EQ(lit(tabs), is_earlier ? "0" : "3");
    }
}

TEST_F(Toggles, OneThatWasLitWhileItWasLockedReplacesTheFirstPage) {
    std::vector<UIToggle*> tabs;
    for (int i = 0; i < 2; ++i) {
        tabs.push_back(WDGTTools::AddChild(&root->object())->add_component<UIToggle>());
        tabs.back()->group = 1;
    }
    tabs[0]->startsActive = true;
    tabs[1]->object().set_active(false);
    tabs[1]->set_value(true), frames(2);
    tabs[1]->object().set_active(true), frames(2);
    EXPECT_EQ(lit(tabs), "1");
}

// Also when they have but one, and while the next one shows before the last has gone.
TEST_F(Toggles, PagesKeepTheirTabsBesideThoseOfTheWindow) {
    for (const int count : {1, 2}) {
        SceneObject* const window = WDGTTools::AddChild(&root->object());
        auto tabs = row(window, 2);
        SceneObject* const pages[] = {WDGTTools::AddChild(window), WDGTTools::AddChild(window)};
        const auto turn_to = [&](int page) {  // in both orders
            for (const int i : {0, 1}) pages[i]->set_active(i == page);
            frames(2);
        };
        for (const int page : {0, 1}) {
            turn_to(page);
            tabs.push_back(row(pages[page], count).front());
            tabs.back()->Set(true);
        }
        window->set_active(false);
        tabs[0]->Set(true);
        window->set_active(true);
        for (const int page : {0, 1, 0}) {
            turn_to(page);
            EXPECT_EQ(lit(tabs), "023") << count;
        }
        engine::destroy_now(window);
    }
}

TEST_F(Toggles, OfAGroupTheLastOneThatWasSetBeforeTheStartIsOn) {
    for (const int last : {0, 1, 2}) {
        SceneObject* const tabs = layout(R"({"children": [
            {"components": [{"class": "UIToggle", "group": 1, "startsActive": true}]},
            {"components": [{"class": "UIToggle", "group": 1}]},
            {"components": [{"class": "UIToggle", "group": 1}]}]})");
        const auto toggles = tabs->components_in_children<UIToggle>();
        toggles[(last + 1) % 3]->set_value(true), toggles[last]->Set(true);
        frame();
        for (UIToggle* const one : toggles) EXPECT_EQ(one->value(), one == toggles[last]);
        engine::destroy_now(tabs);
    }
}

TEST_F(Toggles, IgnoreTheRightButtonAndClicksWithoutACollider) {
    UIToggle* const box = toggle("box", 0);
    point({0, 0});
    mouse(true, 1), mouse(false, 1);
    box->object().component<engine::Collider>()->set_enabled(false);
    box->object().send_message("OnClick");
    EXPECT_FALSE(box->value());
}

TEST_F(Toggles, AValidatorThatRefusesTheStartLeavesTheStateAsItWas) {
    UIToggle* const box = toggle("box", 0);
    box->validator = [](bool) { return false; };
    frame();
    EXPECT_FALSE(box->value());
    EXPECT_EQ(box->activeSprite->alpha(), 0);
    EXPECT_THAT(news(), IsEmpty());
}

TEST_F(Toggles, AFadeDoesNotOutliveAChangeWhileHidden) {
    UIToggle* const box = toggle("box", 0);
    tap({0, 0});
    box->object().set_active(false);
    box->Set(false);
    box->object().set_active(true);
    frames(20);
    EXPECT_EQ(box->activeSprite->alpha(), 0);
}

TEST_F(Toggles, ScriptsHearRefuseAndDestroyThem) {
    expose("box", toggle("box", 0));
    expose("other", toggle("other", 200));
    frame(), news(), forget_log();
    lua("box.onValueChange = function(on) seen = on; mine = UIToggle.current == box; "
        "other.value = on end box.validator = function(on) return on end");
    tap({0, 0}), tap({0, 0});
    EXPECT_EQ(lua("seen, mine, box.value, other.value, #UIToggle.list, UIToggle.current"),
              "true, true, true, true, 2, nil");
    EXPECT_THAT(news(), ElementsAre("box on"));

    lua("other.onValueChange = function() WDGTTools.DestroyImmediate(other) end");
    tap({200, 0});
    EXPECT_EQ(lua("#UIToggle.list"), "1");
    EXPECT_THAT(news(), IsEmpty());
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Toggles, AnOlderLayoutSwitchesItsPages) {
    SceneObject* const tab = layout(R"({"components": [
        {"class": "UIToggle", "startsChecked": true},
        {"class": "UIToggledObjects", "target": {"object": "off"}, "inverse": true},
        {"class": "UIToggledComponents", "activate": [{"object": "on", "component": 1}]}],
        "children": [{"name": "off", "id": "off"},
                     {"name": "on", "id": "on", "components": [{"class": "UIWidget"}]}]})");
    for (const bool on : {true, false}) {
        frame();
        EXPECT_EQ(child(tab, "off").active(), !on);
        EXPECT_EQ(child(tab, "on").component<UIWidget>()->enabled(), on);
        tab->component<UIToggle>()->set_value(false);
    }
}

using Anchors = ControlsTest;

TEST_F(Anchors, GoToASideOfTheViewOrOfTheirContainer) {
    using enum UIAnchor::Side;
    UIWidget* const box = add<UIWidget>(nullptr, {200, 100});
    const struct {
        UIAnchor::Side side;
        bool boxed;
        Vector2 relative, pixels, expected;
    } cases[] = {
        {TopLeft, false, {0, 0}, {10, -10}, {-630, 350}},
        {Bottom, false, {0.25f, 0}, {0, 0}, {320, -360}},
        {Right, true, {0, 0}, {0, 0}, {250, 100}},
        {Center, true, {0, 0.1f}, {1, 0}, {201, 110}},
    };
    for (const auto& one : cases) {
        UIAnchor* const anchor = add<UIAnchor>();
        anchor->side = one.side;
        anchor->container = one.boxed ? &box->object() : nullptr;
        anchor->relativeOffset = one.relative;
        anchor->pixelOffset = one.pixels;
        frame();
        EXPECT_EQ(anchor->transform().local_position(), Vector3(one.expected, 0));
        EXPECT_FALSE(anchor->enabled());

        anchor->pixelOffset.x += 5;
        anchor->object().send_message("ScreenSizeChanged");
        EXPECT_EQ(anchor->transform().local_position().x, one.expected.x + 5);
    }
}

}  // namespace
}  // namespace client
