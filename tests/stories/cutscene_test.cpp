// Stories of cutscenes, as scripts play them from bundles.

#include "engine/sequencer/cutscene.h"

#include "effects/story/story_hooks.h"
#include "engine/audio/audio_source.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/scene/scene.h"
#include "render/effects/blurs/motion_blur_screen_effect_origin_ver.h"
#include "story_fixture.h"
#include "tools/media_writer/sound_writer.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Builds stories as JSON text from the inside out: item() makes a timed component, group() a track
// bound to an actor, cutscene() a run of such tracks, and write() installs the whole as a bundle
// that load() can fetch.
class Cutscenes : public StoryTest {
public:
    static std::string joined(const Lines& parts) {
        std::string all;
        for (const std::string& part : parts) all += (all.empty() ? "" : ",") + part;
        return all;
    }
    // The name is also the id, and actors and cameras are referred to by it, so two objects of one
    // story need different names. The doubled braces come out of format as single ones.
    static std::string node(const std::string& name, const Lines& components,
                            const Lines& children = {}) {
        return format(R"({{"name": "{0}", "id": "{0}", "components": [{1}], "children": [{2}]}})",
                      name, joined(components), joined(children));
    }
    static std::string item(const char* type, double time, const std::string& fields = "") {
        return format(R"({{"class": "{0}", "firetime": {1}{2}{3}}})", type, time,
                      fields.empty() ? "" : ",", fields);
    }
    static std::string open(const std::string& panel, double time) {
        return item("ShowPanelEvent", time, R"("panelName": ")" + panel + '"');
    }
    static std::string group(const std::string& name, const std::string& actor, Lines items) {
        items.push_back(R"({"class": "ActorTrackGroup", "actor": {"object": ")" + actor + "\"}}");
        return node(name, items);
    }
    // The events in gui go into a group of their own, named after the cutscene to keep its id
    // unique and acting on GuiTrigger, the object that write() adds to the story.
    static std::string cutscene(const std::string& name, double duration, const Lines& gui,
                                Lines more = {}) {
        more.push_back(group(name + " gui", "GuiTrigger", gui));
        return node(name, {format(R"({{"class": "Cutscene", "duration": {0}}})", duration)}, more);
    }
    static std::string camera(const std::string& name) {
        return node(name, {R"({"class": "Camera"})"});
    }
    static std::string shot(const std::string& name, double time, double duration,
                            const std::string& eye) {
        return node(
            name,
            {item("Shot", time,
                  format(R"("duration": {0}, "camera": {{"object": "{1}"}})", duration, eye))});
    }

    void write(const std::string& name, Lines children) {
        children.push_back(node("GuiTrigger", {}));
        install("story/" + name, {{name + ".object.json", node(name, {}, children)}});
    }
    // Two cutscenes of one second and a last one of zero: played through, they give a, b, c and d
    // within two seconds.
    void write_three() {
        write("three",
              {cutscene("Cutscene", 1, {open("a", 0.25), open("b", 0.5)}),
               cutscene("Cutscene2", 1, {open("c", 0)}), cutscene("Cutscene3", 0, {open("d", 0)})});
    }
};

TEST_F(Cutscenes, TellTheSameAtAnyFrameTime) {
    // Events are heard by firetime, not as listed here; the two at 0.31 share a time and come in
    // listed order. One at 1 still belongs to a cutscene of 1 second, one at 1.01 does not.
    // Cutscene4 is not played, since there is no Cutscene3 to lead to it.
    write("tale",
          {cutscene("Cutscene", 1,
                    {item("ClosePanelEvent", 1, R"("panelName": "caption")"), open("never", 1.01),
                     item("UIEffectEvent", 0.31, R"("effectName": "shake", "duration": 2)"),
                     open("caption", 0.3),
                     item("CinemaCommonEvent", 0.31, R"("eventName": "say", "paramsStr": "hi")")}),
           cutscene("Cutscene2", 0.5, {open("second", 0)}),
           cutscene("Cutscene4", 1, {open("no", 0)})});
    // The steps go from many frames for one event to a single frame of 2 seconds that passes over
    // the whole first cutscene.
    for (const double step : {1.0 / 128, 0.25, 2.0}) {
        lua("story.onComplete = tell('complete')");  // the same driver each time
        const Ref<SceneObject> story = load("tale");
        lua("story:Play()");
        EXPECT_EQ(news(), "");
        // The story removes itself at the end, which empties the Ref and ends the loop; 300 frames
        // of 1/128 make about 2.3 seconds, enough for the 1.5 it lasts.
        for (int i = 0; i < 300 && story; ++i) frame(step);
        EXPECT_EQ(news(),
                  "open caption, screen_effect shake 2, common_event say hi, close caption, "
                  "open second, complete");
        EXPECT_FALSE(story);
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Cutscenes, ScriptsMayDoAnythingFromInsideAnEvent) {
    write_three();
    const struct {
        // Runs just before story:Play(). Stopping counts as completing and is told once, even when
        // Stop is repeated, and a Play after it brings nothing back. A pause without a resume
        // tells nothing more, not even complete.
        const char *script, *heard;
    } cases[]{
        {"on['open a'] = function() story:Stop() story:Stop() story:Play() end",
         "open a, complete"},
        {"on['open c'] = function() story:Stop() end", "open a, open b, open c, complete"},
        {"on['open a'] = function() story:Pause() end", "open a"},
        {"on['open a'] = function() story:Pause() story:Resume() end",
         "open a, open b, open c, open d, complete"},
        {"on['open a'] = function() Engine.SceneObject.DestroyNow(root) story:Stop() end",
         "open a, complete"},
        {"on.complete = function() story:Play() story:Stop() end",
         "open a, open b, open c, open d, complete"},
        {"story:Stop()", "complete"},
    };
    for (const auto& one : cases) {
        lua("story = driver()");
        load("three");
        lua(std::string(one.script) + " story:Play()");
        frames(12, 0.75);
        EXPECT_EQ(news(), one.heard) << one.script;
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Cutscenes, ASecondRootPlaysBehindTheFirstAndBothEnd) {
    write_three();
    const Ref<SceneObject> first = load("three"), second = load("three");
    // The one Play covers both roots, and complete is told only after the second. Its handler then
    // gives the same driver a new handler and a third story.
    lua("on.complete = function() story.onComplete = tell('again') load('three') "
        "end "
        "story:Play()");
    pass(5);
    EXPECT_EQ(news(), "open a, open b, open c, open d, open a, open b, open c, open d, complete");
    EXPECT_FALSE(first || second);

    wait([&] { return root() != nullptr; });
    // With the script's global cleared, the playing story has to keep its driver alive; the second
    // collection frees what the first only finalised.
    lua("story:Play() story = nil collectgarbage() collectgarbage()");
    pass(3);
    EXPECT_EQ(news(), "open a, open b, open c, open d, again");
}

TEST_F(Cutscenes, AStoryThatAScriptDestroyedDoesntHoldUpTheNext) {
    write_three();
    load("three");
    lua("on['open c'] = function() Engine.SceneObject.DestroyNow(root) end story:Play()");
    pass(5);
    load("three");
    lua("story:Play()");
    pass(5);
    // The destroyed story tells no complete of its own; the one heard here ends the second story,
    // which plays in full.
    EXPECT_EQ(news(), "open a, open b, open c, open a, open b, open c, open d, complete");
}

TEST_F(Cutscenes, WhatIsBrokenIsLoggedAndWithoutAStoryNothingHappens) {
    lua("story:Play() story:Pause() story:Resume() story:Stop() story:LoadCinemaAudio('a', 'b') "
        "story:SetCinemaActor('a', 'b') story:InitCamsEffectDelegateAfterLoaded()");
    install("story/hollow", {{"other.object.json", "{}"}});
    lua("load('hollow')");
    wait([] { return !errors().empty(); });
    EXPECT_THAT(errors(), ElementsAre(HasSubstr("holds no story named hollow")));
    EXPECT_EQ(root(), nullptr);

    write("torn", {cutscene("Cutscene", 0, {open("a", 0)}), node("Cutscene2", {}),
                   cutscene("Cutscene3", 0, {open("c", 0)})});
    load("torn");
    EXPECT_EQ(logged("Cutscene do not have cutscene component, Cutscene2"), 1);
    lua("story:Play()");
    frames(3);
    // The broken Cutscene2 ends the story: c in Cutscene3 is not reached, and complete is still
    // told.
    EXPECT_EQ(news(), "open a, complete");
}

TEST_F(Cutscenes, OneShotShowsAtATimeAlsoBetweenTwoCutscenes) {
    write("shots",
          {camera("A"), camera("B"), camera("C"),
           cutscene("Cutscene", 1, {}, {shot("long", 0, 1, "A"), shot("cut", 0.25, 0.25, "A")}),
           cutscene("Cutscene2", 0.25, {}, {shot("last", 0, 1, "C")})});
    load("shots");
    at<Camera>("C")->object().set_active(false);
    lua("story:SetCinemaShot('Cutscene/cut', 'B') story:Play()");
    std::string shown;
    for (int i = 0; i < 9; ++i) {
        frame(0.125);
        for (const char* name : {"A", "B", "C"}) shown += at<Camera>(name)->active() ? name : "";
    }
    // One letter a frame, 0.125 apart: A at 0.125, B for the cut at 0.25 and 0.375, A again from
    // 0.5 to 0.875, C from 1.0, when Cutscene2 begins. Two cameras at once, or none, would change
    // the length.
    EXPECT_EQ(shown, "ABBAAAACC");
}

TEST_F(Cutscenes, APauseHoldsTimeAndSound) {
    install("audio/story/line01",
            {{"line01.wav", tools::wav_file(tools::play_notes({{}}, 1, 8000), 1, 8000)}});
    write("talk", {cutscene("Cutscene", 2, {open("late", 1)},
                            {node("Voice", {R"({"class": "AudioSource", "loop": true})",
                                            item("PlayAudioAction", 0.25)})})});
    load("talk");
    const Ref<AudioSource> voice = at<AudioSource>("Cutscene/Voice");
    lua("story:LoadCinemaAudio('Cutscene/Voice', 'audio/story/line01')");
    wait([&] { return voice->clip() && voice->clip()->loaded(); });
    // With looping on, the clip's own end cannot silence the voice; only the pause and the stop
    // can.
    voice->set_loop(true);
    lua("story:Play()");
    pass(0.5);
    EXPECT_TRUE(voice->playing());
    lua("story:Pause()");
    // Longer than the cutscene's 2 seconds: if time ran on, "late" would be heard. The half
    // seconds before and after the pause together reach its firetime of 1.
    pass(3);
    EXPECT_TRUE(voice->paused());
    EXPECT_EQ(news(), "");
    lua("story:Resume()");
    pass(0.5);
    EXPECT_TRUE(voice->playing());
    EXPECT_EQ(news(), "open late");
    lua("story:Stop()");
    EXPECT_FALSE(voice->playing());
}

TEST_F(Cutscenes, ModelEventsReachScriptsWithTheActorsPath) {
    write("cast",
          {node("Actors", {}, {node("Seat", {})}),
           cutscene(
               "Cutscene", 1, {},
               {group("Hero", "GuiTrigger",
                      {item("BlinkEffectEvent", 0), item("SetParentAction", 0.1),
                       item("ModelDissolveEvent", 0.2), item("ModelFadeOutEvent", 0.3),
                       item("ModelCommonEffect", 0.4, R"("name": "glow", "paramStr": "red")")})})});
    load("cast");
    lua(R"(local look = VisualPropertyInfo.New()
           look:setBoneAndAnim("beast_bone", "beast_anim")
           look:addPartElement("body", "beast_body", "beast_body_mat")
           beast = ModelDataManager.Instance:CreateModelData(1, ModelData.EntityType.MainRole,
               function() made = true end, look, false, nil))");
    // The model is handed over by callback, and GetInstanceObj below needs it finished.
    wait_until("made");
    // The Beast goes under the story's root because actors and seats are named by their path from
    // there. The second InitModelDataDelegate takes over from the first, so "replaced" does not
    // turn up in the news.
    lua(R"(local object = beast:GetInstanceObj()
           object.name = "Beast"
           object.transform:SetParent(root.transform, false)
           driver():InitModelDataDelegate("replaced", beast)
           story:InitModelDataDelegate("", beast)
           story:SetCinemaActor("Cutscene/Hero", "Beast")
           story:SetSetParentActor("Cutscene/Hero", "Actors/Seat")
           story:Play())");
    pass(0.5);
    // Blink at 0 still finds the actor at "Beast"; SetParentAction at 0.1 moves it to the seat, so
    // the later events carry the longer path.
    EXPECT_EQ(news(),
              "Blink Beast 1 6, Dissolve Actors/Seat/Beast 1 3 1 0 0.04 0.3 3, "
              "FadeOut Actors/Seat/Beast 0 1 2, Common Actors/Seat/Beast glow red");

    auto* const hook = at<ModelEffectDelegate>("Actors/Seat/Beast");
    // Three values are not passed on to the script, a single one is, so the news holds only the 5.
    hook->ModelEffectTrigger("Dissolve", hook->object(), {1, 2, 3});
    hook->ModelEffectTrigger("Dissolve", hook->object(), {5});
    EXPECT_EQ(news(), "Dissolve Actors/Seat/Beast 5");
}

TEST_F(Cutscenes, OnlyTheMotionBlurReachesACameraAndOnlyWhenAllowed) {
    write("blur", {camera("Eye"),
                   cutscene("Cutscene", 9, {item("MotionScreenBlurEvent", 0)},
                            {group("Lens", "Eye",
                                   {item("MotionScreenBlurEvent", 0), item("ScreenBloomEvent", 1),
                                    item("MotionScreenBlurEvent", 2)})})});
    load("blur");
    const auto& components = at<Camera>("Eye")->object().all_components();
    const std::size_t before = components.size();
    lua("story:InitCamsEffectDelegateAfterLoaded() story.DontPlayPPS = true story:Play()");
    frame();
    // Two blur events fire at 0, but the one acting on GuiTrigger reaches no camera, so the
    // refusal is logged once.
    EXPECT_EQ(logged("[CinemaModule]Dont Show ScreenStack: MotionBlur"), 1);
    lua("story.DontPlayPPS = false");
    pass(1.5);
    // The bloom at 1 has passed by now without adding a component; only the blur at 2 does.
    EXPECT_EQ(components.size(), before);
    pass(0.75);
    EXPECT_TRUE(at<MotionBlurScreenEffectOriginVer>("Eye")->active());
}

TEST_F(Cutscenes, FadesCoverTheScreenEvenlyAndRemoveThemselves) {
    write("fades", {cutscene("Cutscene", 9,
                             {item("FadeFromBlack", 0, R"("duration": 1)"),
                              item("FadeToBlack", 2, R"("duration": 1)")})});
    load("fades");
    // -1 means that there is no panel, which keeps a removed fade apart from a transparent one.
    const auto alpha = []() -> float {
        const SceneObject* const panel = Scene::find("FadeInOutPanel");
        return panel ? panel->component_in_children<UITexture>()->alpha() : -1;
    };
    lua("story:Play()");
    frame(0);
    EXPECT_EQ(alpha(), 1);
    pass(0.25);
    EXPECT_NEAR(alpha(), 0.75, 0.07);
    pass(1.25);
    // At 1.5 the first fade is over and the second, due at 2, has not begun.
    EXPECT_EQ(alpha(), -1);
    pass(0.75);
    EXPECT_NEAR(alpha(), 0.25, 0.07);
}

}  // namespace
}  // namespace client
