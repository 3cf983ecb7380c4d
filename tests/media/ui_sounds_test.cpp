/*
 * Counts the mixer's busy voices around an action to learn whether it began a sound, first for
 * calls from scripts and then for the events of a button. The last test follows one source through
 * volume tweens instead, and checks what is left of its state after the silence. The clip they
 * share has 80000 samples at 8000 a second, so its ten seconds don't run out during a count.
 */
#include "engine/audio/audio_source.h"
#include "tests/media/ear.h"
#include "tests/support/player.h"
#include "ui/toolkit/controls/feedback/ui_play_sound.h"
#include "ui/toolkit/input/ui_button.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

using engine::Mixer;

class UiSounds : public PlayerTest {
protected:
    UiSounds() { lua("clip = Engine.AudioClip.New('tick', 80000, 1, 8000)"); }

    // How many sounds begin.
    int sounds_of(const std::function<void()>& action) {
        // The same sound isn't begun twice at once, so some time must pass between two actions or
        // the second would count as 0.
        frame(0.125);
        const int before = Mixer::busy_voices();
        action();
        return Mixer::busy_voices() - before;
    }
};

TEST_F(UiSounds, AreNeitherRepeatedAtOnceNorPlayedTooFaintly) {
    EXPECT_EQ(sounds_of([&] { lua("WDGTTools.PlaySound(clip) WDGTTools.PlaySound(clip)"); }), 1);
    EXPECT_EQ(sounds_of([&] { EXPECT_EQ(lua("WDGTTools.PlaySound(clip, 1, 2).pitch"), "2"); }), 1);
    lua("WDGTTools.soundVolume = 0.1");
    // The two volumes together make 0.1 * 0.05 = 0.005, which is too faint to be begun.
    EXPECT_EQ(sounds_of([&] { lua("WDGTTools.PlaySound(clip, 0.05)"); }), 0);
}

TEST_F(UiSounds, PlayOnTheirTriggerWhileTheButtonIsEnabled) {
    SceneObject& object = add_target<UIWidget>()->object();
    auto* const button = object.add_component<UIButton>();
    auto* const sound = object.add_component<UIPlaySound>();
    expose("sound", sound);
    const std::pair<std::string, std::function<void()>> steps[]{{"OnMouseOver", [&] { point({0, 0}); }},
                                                                {"OnPress", [&] { mouse(true); }},
                                                                {"OnRelease OnClick", [&] { mouse(false); }},
                                                                {"OnMouseOut", [&] { point({300, 0}); }},
                                                                {"OnDisable", [&] { object.set_active(false); }},
                                                                {"OnEnable", [&] { object.set_active(true); }}};
    // The pointer starts beside the widget so that the first step enters it. The steps leave it
    // there again, active and released, so each trigger begins from the same state.
    point({300, 0});
    for (const std::string trigger : {"OnClick", "OnMouseOver", "OnMouseOut", "OnPress",
                                      "OnRelease", "Custom", "OnEnable", "OnDisable"}) {
        lua("sound.audioClip, sound.trigger = clip, UIPlaySound.Trigger." + trigger);
        for (const auto& [triggers, step] : steps) {
            // Releasing the mouse over the button is also a click, so that step answers to two
            // triggers. "Custom" is in no step and must stay silent throughout.
            EXPECT_EQ(sounds_of(step), triggers.find(trigger) != triggers.npos)
                << trigger << " at " << triggers;
        }
    }
    EXPECT_EQ(sounds_of([&] { lua("sound:Play()"); }), 1);
    EXPECT_EQ(sounds_of([&] { EventDelegate(sound, "Play").Execute(); }), 1);
    // A disabled button silences even a direct call, which otherwise plays whatever the trigger
    // is.
    button->set_isEnabled(false);
    EXPECT_EQ(sounds_of([&] { lua("sound:Play()"); }), 0);
}

TEST_F(UiSounds, AFadedSourceIsOffWhileItIsSilentAndThenGoesOn) {
    lua(R"(source = Engine.SceneObject.New('fading'):AddComponent(Engine.AudioSource)
           source.clip = clip
           source:Play()
           TweenVolume.Begin(source.object, 1, 0))");
    frames(33);
    EXPECT_NEAR(std::stod(lua("source.volume")), 0.5, 0.02);
    frames(33);
    EXPECT_EQ(lua("source.enabled, source.playing"), "false, false");
    lua("TweenVolume.Begin(source.object, 1, 1)");
    frames(66);
    // The fade-in takes one second, so a source that had begun anew would stand at about 1. More
    // than 1.5 shows that it went on from where it was switched off.
    EXPECT_EQ(lua("source.enabled, source.playing, source.time > 1.5"), "true, true, true");

    // The given script runs while the source is switched off by the silence, and its effect must
    // outlast the fade-in.
    const auto fade_out_and_in = [&](const char* while_silent) {
        lua("TweenVolume.Begin(source.object, 0.1, 0)");
        frames(10);
        lua(while_silent);
        lua("TweenVolume.Begin(source.object, 0.1, 1)");
        frames(10);
    };
    lua("source:Pause()");
    // The fade-in switches the source on again but may not end a pause that was there before.
    fade_out_and_in("");
    EXPECT_EQ(lua("source.playing, source.paused"), "false, true");
    lua("source:Unpause()");
    EXPECT_EQ(lua("source.playing, source.time > 1.5"), "true, true");
    fade_out_and_in("source:Stop()");
    EXPECT_EQ(lua("source.playing"), "false");
    // The position kept from the old clip mustn't carry over: the new one starts at its beginning.
    fade_out_and_in("source.clip = Engine.AudioClip.New('next', 80000, 1, 8000) source:Play()");
    EXPECT_EQ(lua("source.playing, source.time < 1"), "true, true");
    fade_out_and_in("source:Play()");
    EXPECT_EQ(lua("source.playing, source.time > 0.1"), "true, true") << "it began anew";
}

}  // namespace
}  // namespace client
