/*
 * Drives a button with simulated touches and checks which callbacks ran and in what order. While
 * scaling is on, a release lets the button spring back and the click follows later; most tests
 * disturb that gap with another press, hiding, moving, disabling or destruction. Lua callbacks
 * made by `say` append words to a global string, which heard() returns and empties. A "refresh"
 * below means switching the object off and on within a frame.
 */
#include "ui/toolkit/input/ui_button.h"

#include "engine/graphics/cameras/camera.h"
#include "tests/support/player.h"
#include "ui/toolkit/sprites/ui_sprite.h"

using namespace client;

namespace {

class Buttons : public PlayerTest {
protected:
    Buttons() {
        install_sample();
        expose("root", &root->object());
        // The button is 200 by 60 around the centre, so touches up to 100 sideways and 30 up or
        // down hit it at full size.
        lua(R"(heard = ''
            function say(word) return function() heard = heard .. word .. ' ' end end
            button = UIButton.Create('ok', root, '', '', 'OK', 200, 60, true)
            button:BindClickEvent(say 'click')
            button:BindPressEvent(say 'press')
            button:BindReleaseEvent(say 'release')
            UIButton.onPlayDefaultSound = say 'sound')");
        button = root->object().component_in_children<UIButton>();
        frame();
    }
    // Empties the record as well, so a comparison covers what happened since the last call.
    std::string heard() { return lua("local all = heard heard = '' return all"); }
    float scale() { return button->transform().local_scale().x; }
    // Twenty frames, enough for the spring and colour fade to end and for a waiting click to run.
    void settle() { frames(20); }

    UIButton* button;
};

TEST_F(Buttons, ShrinkSpringBackAndThenClick) {
    int lists = 0;
    EventDelegate::Add(button->onClick, [&] { ++lists; });
    // Near the edge on purpose: at scale 0.9 the half width shrinks from 100 to 90, and the lift
    // there must still count.
    press({90, 0}), settle();
    EXPECT_FLOAT_EQ(scale(), 0.9f);
    lift({90, 0}), frames(5);
    // The spring overshoots its resting size, and the click is still waiting at this point.
    EXPECT_GT(scale(), 1.05f);
    EXPECT_EQ(heard(), "sound press release ");
    settle();
    EXPECT_FLOAT_EQ(scale(), 1);
    EXPECT_EQ(heard(), "click ");
    EXPECT_EQ(lua("Util.GetChildUIButton(root, 'ok').label.text, Util.GetLastTouchPosition()"),
              "OK, 730, 360");
    tap({0, 0});
    EXPECT_GE(lists, 1);
}

TEST_F(Buttons, ClickOnceForEachTapHoweverFast) {
    // The second press first delivers the click that the first tap still owes, so none is lost.
    tap({0, 0}), tap({0, 0}), settle();
    EXPECT_EQ(heard(), "sound press release click sound press release click ");
    lua(R"(button:DisableScale()
        button.isReaponseClose, UIButton.GlobalOpenReaponseClose = true, true
        OverallOnClickCall = say 'overall')");
    // Without scaling there is no spring to wait for and no default sound: the click comes within
    // the release, before the release callback, with the overall callback ahead of it.
    tap({0, 0});
    EXPECT_EQ(heard(), "press overall click release ");
}

TEST_F(Buttons, ShareTheirTweenWithAButtonScale) {
    // Tries both orders of the two components on one object. The second script relies on the
    // first: the UIButtonScale is already there when the new UIButton is added.
    for (const char* const order : {"button.object:AddComponent(UIButtonScale)",
                                    R"(local object = button.object
                                       Engine.SceneObject.DestroyNow(button)
                                       object:AddComponent(UIButton):BindClickEvent(say 'click'))"}) {
        // Taken from the object, whose transform outlives the button that the second script
        // destroys.
        const Transform& pose = root->object().component_in_children<UIButton>()->transform();
        lua(order), frame();
        press({0, 0}), settle(), lift({0, 0}), settle();
        EXPECT_THAT(heard(), testing::EndsWith("click ")) << order;
        EXPECT_FLOAT_EQ(pose.local_scale().x, 1) << order;
        click({0, 0}), settle();
        EXPECT_THAT(heard(), testing::EndsWith("click ")) << order;
        point({300, 0}), settle();
    }
}

TEST_F(Buttons, DoNotClickWhenTheSystemTakesTheFinger) {
    EventDelegate::Add(button->onClick, [] { ADD_FAILURE(); });
    // A cancelled touch still releases the button and restores its size, but owes no click.
    press({0, 0}), finger(Phase::kCanceled, {0, 0}), settle();
    EXPECT_EQ(heard(), "sound press release ");
    EXPECT_FLOAT_EQ(scale(), 1);
}

TEST_F(Buttons, DoNotClickAfterAFastDrag) {
    // Ends 60 to the right, still within the half width of 100, so it is the dragging and not the
    // place that rules out the click.
    drag({0, 0}, {60, 0}, 1), settle();
    EXPECT_EQ(heard(), "sound press release ");
}

TEST_F(Buttons, OweNoClickFromAPressThatCameToNothing) {
    press({0, 0}), settle();
    button->object().set_active(false);
    // Hidden while held, so this lift brings neither release nor click. Of the two later taps, the
    // first has no click bound and must not hand one on to the second, which accounts for "press
    // release press click release".
    lift({0, 0});
    button->object().set_active(true);
    frame();
    EXPECT_FLOAT_EQ(scale(), 1);
    lua("button:DisableScale() button:UnBindClickEvent()");
    tap({0, 0});
    lua("button:BindClickEvent(say 'click')");
    tap({0, 0});
    EXPECT_EQ(heard(), "sound press press release press click release ");
}

TEST_F(Buttons, DoNotClickOnceTheyAreHidden) {
    tap({0, 0}), frame();
    // Stays hidden for twenty frames, unlike a refresh, so the waiting click is dropped and does
    // not turn up when the button is shown again.
    button->object().set_active(false), settle();
    button->object().set_active(true), settle();
    EXPECT_EQ(heard(), "sound press release ");
    EXPECT_FLOAT_EQ(scale(), 1);
}

TEST_F(Buttons, ClickThoughAScriptRefreshesThemByHidingThemWithinAFrame) {
    const auto refresh = [this] {
        button->object().set_active(false), button->object().set_active(true);
    };
    // Once with the finger down and once with the click waiting; in both cases the refresh keeps
    // the click.
    press({0, 0}), refresh(), lift({0, 0}), settle();
    EXPECT_EQ(heard(), "sound press release click ");
    tap({0, 0}), refresh(), settle();
    EXPECT_EQ(heard(), "sound press release click ");
    EXPECT_FLOAT_EQ(scale(), 1);
}

// Rows of a shop that a script has refreshed while one of them was tapped.
TEST_F(Buttons, ClickAfterARefreshOnlyWhereTheyWereTapped) {
    // The row hangs below a page, and refreshing the page resets both before applying a change. A
    // glide starts 800 to the right and tweens to its target, so start and end can be judged
    // apart.
    lua(R"(page, row = WDGTTools.AddChild(root), button.transform
        row.parent = page.transform
        function refresh(what)
            page:SetActive(false)
            page:SetActive(true)
            page.transform.localScale, row.localPosition = Vector3.one, Vector3.zero
            what()
        end
        function glide(to)
            row.localPosition = Vector3(800, 0, 0)
            TweenPosition.Begin(row.object, 0.3, to)
        end)");
    // The tap is at the centre and the half height is 30, so a shift of 20 still covers it and 40
    // does not. For a glide the target counts, not the place 800 away. In the last case the page
    // scale shrinks the shift to 2 and the half height to 3, which still covers the tap.
    const std::pair<const char*, const char*> cases[]{
        {"row.localPosition = Vector3(0, 20, 0)", "click "},
        {"row.localPosition = Vector3(0, 40, 0)", ""},
        {"glide(Vector3.zero)", "click "},
        {"glide(Vector3(0, 100, 0))", ""},
        {"row.localPosition = Vector3(0, 20, 0) page.transform.localScale = Vector3(0.1, 0.1, 1)",
         "click "},
    };
    for (const auto& [change, click] : cases) {
        const std::string refresh = "refresh(function() " + std::string(change) + " end)";
        // Puts the row back and throws away what was heard, so cases do not affect each other.
        lua("refresh(function() end)"), settle(), heard();
        press({0, 0}), lua(refresh), frame(), lift({0, 0}), settle();
        EXPECT_EQ(heard(), "sound press release " + std::string(click)) << "held: " << change;
        lua("refresh(function() end)"), settle();
        tap({0, 0}), lua(refresh), settle();
        EXPECT_EQ(heard(), "sound press release " + std::string(click)) << change;
    }
    lua("refresh(function() end)"), settle();
    tap({0, 0}), lua("refresh(function() end)"), frame();
    // One frame has passed since the refresh, so the row's place is settled and a later move does
    // not cost the click.
    lua("row.localPosition = Vector3(0, 100, 0)"), settle();
    EXPECT_EQ(heard(), "sound press release click ") << "moved later";
    // Replaces the release callback, hence no "release" below. It sends the row to 400, but the
    // script has it back at 100, where it was tapped, before the button settles.
    lua(R"(button:BindReleaseEvent(function()
            refresh(function() row.localPosition = Vector3(0, 400, 0) end)
        end))");
    tap({0, 100}), lua("row.localPosition = Vector3(0, 100, 0)"), settle();
    EXPECT_EQ(heard(), "sound press click ") << "in its place a frame later";
}

// Such as names above walking figures, which a script refreshes in every frame.
TEST_F(Buttons, ClickWhereverTheyGoWhileTheyAreRefreshed) {
    // Refreshes the button in each frame while shifting it, as opposed to a single refresh that
    // puts it elsewhere.
    const auto walk = [this](int frames, const char* by) {
        while (frames-- > 0) {
            lua("button.object:SetActive(false)"
                " button.transform.localPosition = button.transform.localPosition + Vector3(" +
                std::string(by) + ", 0, 0) button.object:SetActive(true)");
            frame();
        }
    };
    // The kinds build on one another: the third wraps the current button in a new one that has the
    // collider, and the fourth hides the `picture` that the third has named.
    for (const std::string kind :
         {"", "button:DisableScale() button.transform.localScale = Vector3(-1, 1, 1)",
          R"(picture = button.object
             picture:GetComponent(Engine.BoxCollider).enabled = false
             button = WDGTTools.AddChild(root):AddComponent(UIButton)
             button:BindClickEvent(say 'click')
             picture.transform.parent = button.transform
             WDGTTools.AddWidgetCollider(button.object))",
          "picture:SetActive(false)"}) {
        lua(kind), frame(), heard();
        // Four steps of 40 carry the button 160 away, past its half width of 100, before the
        // finger lifts at the old place.
        press({0, 0}), walk(4, "40"), lift({0, 0}), walk(4, "-40"), settle();
        EXPECT_THAT(heard(), testing::HasSubstr("click ")) << kind;
    }
}

// Such as links in a chat that sinks with the keyboard.
TEST_F(Buttons, ClickThoughTheyGlideAwayUnlessARefreshSendsThemOff) {
    const auto refresh = [this](const std::string& change = "") {
        lua("button.object:SetActive(false) " + change + " button.object:SetActive(true)");
        frame();
    };
    const std::string glide = "TweenPosition.Begin(button.object, 0.2, Vector3(0, -600, 0))";
    // The glide began before any refresh, so the refreshes on the way do not take the click,
    // though the button is heading 600 down.
    press({0, 0}), lua(glide), refresh(), refresh(), lift({0, 0}), settle();
    EXPECT_EQ(heard(), "sound press release click ");
    refresh("button.transform.localPosition = Vector3.zero");
    // Here the refresh itself starts the glide, so its far target counts and the click is dropped.
    press({0, 0}), refresh(glide), refresh(), lift({0, 0}), settle();
    EXPECT_EQ(heard(), "sound press release ");
}

TEST_F(Buttons, OweNoClickToTheNextPress) {
    const auto refresh_at = [this](const char* place) {
        lua("button.object:SetActive(false) button.transform.localPosition = " +
            std::string(place) + " button.object:SetActive(true)");
    };
    // The first tap's click is lost because the button moved 100 up, beyond its half height of 30.
    // The next press must not deliver it, so one click is heard for two taps.
    tap({0, 0}), refresh_at("Vector3(0, 100, 0)"), tap({0, 100}), settle();
    EXPECT_EQ(heard(), "sound press release sound press release click ");
    tap({0, 100}), refresh_at("Vector3(0, 100, 0)");
    // The waiting click must arrive even when no camera is there to compare places with.
    camera->object().set_active(false), settle();
    EXPECT_EQ(heard(), "sound press release click ") << "without the camera";
}

TEST_F(Buttons, DoNotClickOnceTheyAreDisabled) {
    lua("button:BindClickEvent(function() say 'click' () button.isEnabled = false end)");
    // The second press brings the first tap's click, which disables the button; the second tap
    // still gets its release but no click.
    tap({0, 0}), tap({0, 0}), settle();
    EXPECT_EQ(heard(), "sound press release click sound press release ");
    button->set_isEnabled(true);
    press({0, 0}), button->set_isEnabled(false), lift({0, 0}), settle();
    EXPECT_EQ(heard(), "sound press release ");
    // The button is still disabled here, yet a press that begins in that state does click: what
    // cancels is being disabled between press and click.
    button->object().send_message("OnPress", true);  // passed on by another object
    button->object().send_message("OnPress", false), settle();
    EXPECT_EQ(heard(), "sound press release click ");
}

TEST_F(Buttons, ClickThoughTheyAreDisabledInAnswerToTheirPress) {
    for (const std::string guard :
         {"button.isEnabled", "button.object:GetComponent(Engine.BoxCollider).enabled"}) {
        // Disabling from within the press callback is the exception to that, whether through the
        // button or its collider. The new callback says nothing, so "press" is missing below.
        lua("button:BindPressEvent(function() " + guard + " = false end)");
        tap({0, 0}), settle();
        EXPECT_EQ(heard(), "sound release click ") << guard;
        button->set_isEnabled(true);
    }
}

TEST_F(Buttons, MayBeDestroyedByTheClickThatAPressBrings) {
    lua("button:BindClickEvent(function(object) WDGTTools.DestroyImmediate(object) end)");
    forget_log();
    // The owed click destroys the button in the middle of handling the second press, which then
    // must stop without a sound or an error.
    tap({0, 0}), tap({0, 0}), settle();
    EXPECT_EQ(heard(), "sound press release ");
    EXPECT_THAT(errors(), testing::IsEmpty());
}

TEST_F(Buttons, MayBeDestroyedByTheClickThatARefreshHasPutOff) {
    lua("button:BindClickEvent(function(object) WDGTTools.DestroyImmediate(object) end)");
    // The refresh postpones the click, so the destruction happens while that postponed click is
    // being delivered.
    tap({0, 0}), lua("button.object:SetActive(false) button.object:SetActive(true)"), settle();
    EXPECT_EQ(root->object().component_in_children<UIButton>(), nullptr);
}

TEST_F(Buttons, GetTheirColourBackAfterFastTaps) {
    UIButton::SetPressColor({0, 0, 0, 1});
    // The tap starts while the colour is still fading back from black. Taking that halfway colour
    // as the resting one would leave the button dark.
    press({0, 0}), settle(), lift({0, 0}), tap({0, 0}), settle();
    EXPECT_EQ(button->sprite()->color(), (Color{1, 1, 1, 1}));
    lua("button:BindClickEvent(function(object) object:SetActive(false) end)");
    tap({0, 0}), tap({0, 0});
    EXPECT_FALSE(button->object().active());
    // No frames have run since the click hid the object, so the colour must be restored at once
    // and not by a fade.
    EXPECT_EQ(button->sprite()->color(), (Color{1, 1, 1, 1}));
    lua("button.object:SetActive(true) button:BindClickEvent(function(object) "
        "object:SetActive(false) object:SetActive(true) end)");
    tap({0, 0}), tap({0, 0}), settle();
    EXPECT_EQ(button->sprite()->color(), (Color{1, 1, 1, 1}));
}

TEST_F(Buttons, KeepTheColourThatTheirClickHasGivenThem) {
    UIButton::SetPressColor({0, 0, 0, 1});
    const Color gray{0.5f, 0.5f, 0.5f, 1};
    for (const char* const kind : {"EnableScale", "DisableScale"}) {
        // With two taps the first click may set grey while the second press is already under way;
        // grey must still win over the remembered white.
        for (const int taps : {1, 2}) {
            button->sprite()->set_color({1, 1, 1, 1});
            lua("button:" + std::string(kind) +
                "() button:BindClickEvent(function() button.sprite.color = "
                "Color.New(0.5, 0.5, 0.5, 1) end)");
            for (int i = 0; i < taps; ++i) tap({0, 0});
            settle();
            EXPECT_EQ(button->sprite()->color(), gray) << kind << taps;
        }
    }
    // The click no longer sets a colour, so grey at the end shows that it has become the resting
    // colour to which the fade returns.
    lua("button:BindClickEvent(function() end)");
    press({0, 0}), settle(), lift({0, 0});
    EXPECT_NE(button->sprite()->color(), gray) << "it still fades back";
    settle();
    EXPECT_EQ(button->sprite()->color(), gray);
}

TEST_F(Buttons, LookAsBeforeAfterSeveralFingersAndAnEndedDrag) {
    UIButton::SetPressColor({0, 0, 0, 1});
    // Two frames put the second finger down while the first press is still fading in, twenty after
    // that fade has ended.
    for (const int between : {2, 20}) {
        press({0, 0}), frames(between), press({20, 0}, 1), settle();
        lift({0, 0}), settle(), lift({20, 0}, 1), settle();
        EXPECT_EQ(button->sprite()->color(), (Color{1, 1, 1, 1})) << between;
    }
    press({0, 0}), settle(), move({60, 0});
    // A refresh in the middle of a drag must reset colour and scale within one frame, without
    // waiting for the finger to lift.
    button->object().set_active(false), button->object().set_active(true);
    frame();
    EXPECT_EQ(button->sprite()->color(), (Color{1, 1, 1, 1}));
    EXPECT_FLOAT_EQ(scale(), 1);
}

TEST_F(Buttons, EachGetTheirOwnColourBack) {
    UIButton* const other = UIButton::Create(&root->object());
    other->sprite()->set_color({0, 1, 0, 1});
    UIButton::SetPressColor({0, 0, 0, 1});
    // The press colour is shared by the buttons, but the resting colour belongs to one button.
    // Both are pressed before either fades, so a shared memory would return white and green mixed
    // up.
    for (UIButton* const one : {button, other}) one->UpdateColor(true);
    settle();
    for (UIButton* const one : {button, other}) one->UpdateColor(false);
    settle();
    EXPECT_EQ(button->sprite()->color(), (Color{1, 1, 1, 1}));
    EXPECT_EQ(other->sprite()->color(), (Color{0, 1, 0, 1}));
}

}  // namespace
