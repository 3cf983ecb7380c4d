/*
 * Drives the sound manager through Lua scripts and judges it by the scene's audio sources, the log
 * and what the ear hears. The fixture packs generated tones into bundles, which scripts then ask
 * for by name. ask() runs a script and lets its loads finish, while lua() returns at once, so the
 * choice between them decides whether a check sees a sound that is still loading. playing() then
 * tells which object plays which clip.
 */
#include "media/sound/sound_manager.h"

#include <gmock/gmock.h>

#include <latch>

#include "engine/audio/audio_source.h"
#include "engine/content/background.h"
#include "engine/content/bundle.h"
#include "engine/scene/scene.h"
#include "resources/update/update_res.h"
#include "tests/media/media_fixture.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace client {
namespace {

using engine::AudioClip;
using engine::AudioSource;
using engine::tone;
using testing::ElementsAre;

class Sounds : public MediaTest {
protected:
    Sounds() {
        store("sound/ui/click", tone(1000, 0.25));
        store("sound/fight/hit", tone(500, 0.25));
        for (const char* name : {"a", "b", "c"}) store(std::string("sound/") + name, tone(200, 1));
        lua("sounds = soundManager.GetInstance()");
    }

    // The bundle gets the whole name, the file in it only the last part: "sound/ui/click" holds
    // click.wav, so scripts ask for "ui/click" but the clip is called "click". A name without a
    // slash would work too, as npos + 1 is 0.
    void store(const std::string& name, const std::vector<float>& samples) const {
        const std::string file = name.substr(name.rfind('/') + 1) + ".wav";
        download(name, as_text(tools::pack_bundle({{file, tools::wav_file(samples, 1, 48'000)}})));
    }

    // The object must be in the scene, because the result of find isn't checked.
    static std::vector<AudioSource*> sources(const std::string& object) {
        return engine::Scene::find(object)->components_in_children<AudioSource>();
    }
    // The index is the one that scripts give to PlaySound as its fourth argument, from 0 to 9.
    static AudioSource* effect(int index) { return sources("NormalSound")[std::size_t(index)]; }
    static AudioSource* background() { return sources("BackgroundMusic")[0]; }

    // "object:clip" of all that plays.
    static Lines playing() {
        // The lines stand in the order in which the scene lists its sources, and ElementsAre
        // compares that order too.
        Lines all;
        for (const AudioSource* source : engine::Scene::components<AudioSource>()) {
            if (source->playing()) all.push_back(source->name() + ":" + source->clip()->name());
        }
        return all;
    }

    // Runs the script, and waits until what it asked for has come and is decoded.
    void ask(const std::string& script) {
        lua(script);
        // A round covers only the work that was queued before it. What a finished load starts in
        // turn needs the next round, hence several.
        for (int round = 0; round < 10; ++round) {
            // Once both workers are here, all earlier work is done.
            std::latch both(2);
            // Neither task can pass the latch alone, so the two must sit on both workers at the
            // same time.
            int back = 0;
            for (int i = 0; i < 2; ++i) {
                engine::run_in_background([&]() -> engine::Outcome {
                    both.arrive_and_wait();
                    return [&] { ++back; };
                });
            }
            // The tasks hold the latch and the counter by reference, so the round may not end
            // before both are back.
            wait([&] { return back == 2; });
        }
    }

    // Music "b" on a temporary source, because "a" was still loading.
    void change_music_early() {
        ask("sounds:PlayBGMusic('a', true, -1)");
        // This puts the clip "a" back into the loading state while it is still the background
        // music. The next script runs before anything is waited for, and so meets it in that
        // state.
        background()->clip()->unload_data();
        background()->clip()->load_data();
        ask("sounds:PlayBGMusic('b', true, -1)");
        ASSERT_THAT(playing(), ElementsAre("TempBGMusic0:b"));
    }

    engine::Ear ear;
};

TEST_F(Sounds, AnEffectIsLoadedOnceAndThenPlaysAtOnce) {
    ask("sounds:SetSoundVolume(0.5) sounds:PlaySound('ui/click', false, -1, -1)");
    // A playing sound is known by its clip's name, not by the path that was asked for.
    EXPECT_EQ(lua("sounds:IsSoundPlaying('click'), sounds:IsSoundPlaying('ui/click')"),
              "true, false");
    pass(0.5);
    EXPECT_NEAR(ear.seconds(), 0.25, 0.002);
    EXPECT_NEAR(ear.hertz(), 1000, 5);

    // Volumes from 0 to 1, both included, are used as given. Others fall back to the 0.5 set
    // above, and so does the NaN that 0/0 yields in Lua, for which every comparison is false.
    for (const auto& [given, used] : std::map<std::string, float>{
             {"0", 0}, {"1", 1}, {"0.25", 0.25}, {"1.5", 0.5}, {"-1", 0.5}, {"0/0", 0.5}}) {
        lua("sounds:PlaySound('ui/click', true, " + given + ", 3)");
        EXPECT_TRUE(effect(3)->playing() && effect(3)->loop());
        EXPECT_EQ(effect(3)->volume(), used) << given;
    }
    // Index 10 is past the last source and lets the manager choose, as -1 does. Source 3 still
    // loops from the checks above, so nine requests fill the other sources and the tenth finds
    // none, which is logged once.
    lua("for i = 1, 10 do sounds:PlaySound('ui/click', false, -1, 10) end");
    EXPECT_EQ(playing().size(), 10u);
    EXPECT_EQ(logged("can't get a valid source, audioname = ui/click"), 1);
    EXPECT_THAT(lua_failure("sounds:PlaySound('ui/click')"), testing::HasSubstr("PlaySound"));
}

TEST_F(Sounds, APausedEffectKeepsItsSourceUntilItIsStopped) {
    ask("for i = 0, 1 do sounds:PlaySound('a', true, 1, i) end");
    lua("sounds:PauseAllSound()");
    // Sources 0 and 1 are paused, not free, so the click has to go to a third one. Had it taken
    // one of them, "a" couldn't come back on source 0 beside it.
    ask("sounds:PlaySound('ui/click', true, 1, -1)");
    lua("sounds:StopSound(1) sounds:ResumeAllSound()");
    EXPECT_THAT(playing(), ElementsAre("NormalSound:a", "NormalSound:click"));

    lua("for i = 0, 9 do sounds:PlaySound('a', true, 1, i) end sounds:PauseAllSound()");
    // With all ten sources paused, a new effect takes one of them over rather than being dropped.
    lua("sounds:PlaySound('ui/click', true, 1, -1)");
    EXPECT_THAT(playing(), ElementsAre("NormalSound:click")) << "none was left";
}

TEST_F(Sounds, RequestsThatOverlapEachSoundOnTheirOwnSource) {
    // All three requests wait for the same clip, yet each keeps its own volume, loop flag and
    // source. The sound at a place gets an object named after the whole path, hence
    // "ui/click:click".
    ask(R"(sounds:PlaySound('ui/click', false, 0.25, 1) sounds:PlaySound('ui/click', true, 0.75, 2)
           sounds:Play3DSound('ui/click', Vector3.zero, 10, 1))");
    EXPECT_THAT(playing(), ElementsAre("NormalSound:click", "NormalSound:click", "ui/click:click"));
    EXPECT_EQ(effect(1)->volume(), 0.25f);
    EXPECT_EQ(effect(2)->volume(), 0.75f);
    // Three different loads are under way with the choice of source left open, and none may end up
    // on another's: three sounds from above and three new ones make 6.
    ask("for _, name in ipairs{'a', 'b', 'c'} do sounds:PlaySound(name, true, 1, -1) end");
    EXPECT_EQ(playing().size(), 6u);
}

TEST_F(Sounds, ThatAreHereAreHeardWhileOthersLoad) {
    // Playing and stopping the click once leaves its clip in the cache, so that it needs no load
    // below.
    ask("sounds:PlaySound('ui/click', false, -1, -1) sounds:StopAllSound()");
    // Twelve requests are more than the ten sources. If a request held a source while it loads,
    // the click would find none. There is no waiting here, since the loads must still be open when
    // the check comes.
    lua(R"(for i = 1, 12 do sounds:PlaySound('missing' .. i, false, -1, -1) end
           sounds:PlaySound('ui/click', false, -1, -1))");
    EXPECT_THAT(playing(), ElementsAre("NormalSound:click"));
}

TEST_F(Sounds, WhatIsAskedForAgainWhileItLoadsComesOnce) {
    // Repeated requests for a sound that is loading merge into one, and the last volume wins: 12 /
    // 16 = 0.75.
    ask("for volume = 1, 12 do sounds:PlaySound('a', true, volume / 16, -1) end");
    EXPECT_THAT(playing(), ElementsAre("NormalSound:a"));
    EXPECT_EQ(effect(0)->volume(), 0.75f);
    // Both are asked for again each time the condition is tried, so they come only if a repeated
    // request leaves the running load alone.
    wait([this] {
        lua("sounds:PlayBGMusic('b', true, 1) sounds:PlaySound('c', true, 1, 3)");
        return playing().size() == 3;
    });
}

// Each row sends a request and a second call in one script, so the second call meets a sound that
// hasn't come yet. A row with `later` expects silence first, and the sound only after that second
// script: a paused effect, for example, comes with ResumeAllSound at volume 1.
TEST_F(Sounds, WhatIsAskedOfASoundThatLoadsHoldsWhenItComes) {
    const std::string effect = "sounds:PlaySound('a', true, 1, 0) ";
    const std::string music = "sounds:PlayBGMusic('a', true, 1) ";
    const struct {
        std::string asked, later;  // what has come by then plays, or goes on with this
        float volume;              // 0: it doesn't play
    } cases[]{{effect + "sounds:StopSound(0)", "", 0},
              {effect + "sounds:StopAllSound()", "", 0},
              {effect + "sounds:SwitchSound(false) sounds:SwitchSound(true)", "", 0},
              {effect + "sounds:PlaySound('missing', true, 1, 0)", "", 0},
              {effect + "sounds:SetSoundVolume(0.25)", "", 0.25},
              {effect + "sounds:PauseSound(0)", "sounds:ResumeAllSound()", 1},
              {music + "sounds:StopBGMusic()", "sounds:ResumeBGMusic()", 1},
              {music + "sounds:StopAllSound()", "", 0},
              {music + "sounds:SwitchMusic(false)", "sounds:SwitchMusic(true)", 1},
              {music + "sounds:SetBGMusicVolume(0.25)", "", 0.25},
              {music + "sounds:PauseAllSound()", "sounds:ResumeAllSound()", 1}};
    for (const auto& [asked, later, volume] : cases) {
        SCOPED_TRACE(asked);
        // Without this the clip would still be cached from the row before, and would play at once
        // instead of loading.
        soundManager::Instance().ClearSoundCache();
        ask("sounds:StopAllSound() sounds:SetSoundVolume(1) sounds:SetBGMusicVolume(1)");
        ask(asked);
        if (!later.empty()) EXPECT_THAT(playing(), ElementsAre());
        ask(later);
        // The comparison yields 0 or 1, so it also rules out that the sound plays twice.
        ASSERT_EQ(playing().size(), volume > 0);
        AudioSource* const source =
            asked.starts_with(music) ? background() : sources("NormalSound")[0];
        if (volume > 0) EXPECT_EQ(source->volume(), volume);
    }

    soundManager::Instance().ClearSoundCache();
    lua(effect + music);
    // Clearing the cache during both loads drops the waiting effect but keeps the waiting music.
    soundManager::Instance().ClearSoundCache();
    ask("");
    EXPECT_THAT(playing(), ElementsAre("BackgroundMusic:a")) << "which is the next scene's";
}

TEST_F(Sounds, AfterAnUpdateOfTheRunningGameTheNewOnesAreHeard) {
    const std::string play = "sounds:PlaySound('a', true, 1, 0) sounds:PlayBGMusic('b', true, 1)";
    ask(play);
    // The new tones last two seconds instead of one, so a clip's length tells which version is
    // playing.
    for (const char* name : {"sound/a", "sound/b"}) store(name, tone(200, 2));
    ContentAge::begin_next();
    BatchManager::Instance().forget_open_bundles();
    EXPECT_EQ(playing().size(), 2u) << "what plays goes on";
    ask(play);
    EXPECT_EQ(effect(0)->clip()->length(), 2);
    EXPECT_EQ(background()->clip()->length(), 2);
}

TEST_F(Sounds, WhatCantBePlayedIsToldAndAskedForAgain) {
    // This bundle can be opened but has no clip of its name in it, which is a different failure
    // from a bundle that is missing.
    download("sound/hollow", as_text(tools::pack_bundle({{"other.txt", "x"}})));
    ask("sounds:PlaySound(nil, false, 1, 0) sounds:PlaySound('hollow', false, 1, 0)");
    ask("sounds:PlaySound('hollow', false, 1, 0) sounds:PlaySound('missing', false, 1, 0)");
    EXPECT_EQ(logged("audioname shouldn't be empty or null"), 1);
    // Each of the two scripts loads "hollow" anew, so a failure isn't remembered. Only the first
    // one gets as far as the source: in the second, "missing" has taken over source 0 by then,
    // which leaves one message about the null clip.
    EXPECT_EQ(logged("load clip:hollow is null !"), 2);
    EXPECT_EQ(logged("clip is null, audioname = hollow"), 1);
    EXPECT_THAT(playing(), ElementsAre());

    ask("sounds:PlaySound('a', false, 1, 0)");
    // The sources share the cached clip, so unloading it through source 0 also affects the next
    // request on source 1. That one is logged but still plays, while a clip that is just loading
    // is logged and not played.
    effect(0)->clip()->unload_data();
    ask("sounds:PlaySound('a', false, 1, 1)");
    EXPECT_EQ(logged("the clip state = Unloaded, audioname = a"), 1);
    EXPECT_TRUE(effect(1)->playing());
    effect(1)->clip()->unload_data();
    effect(1)->clip()->load_data();
    ask("sounds:PlaySound('a', false, 1, 2)");
    EXPECT_EQ(logged("the clip state is still loading, audioname = a"), 1);
    EXPECT_FALSE(effect(2)->playing());
}

TEST_F(Sounds, TheSweepSparesTheCacheTypes) {
    const std::string all =
        "for i, name in ipairs{'ui/click', 'fight/hit', 'a'} do sounds:PlaySound(name, false, 1, "
        "i) end";
    // A cache type is the folder before the slash. "ui" spares "ui/click", but neither the empty
    // type nor "a" spares the sound "a", which has no folder.
    ask("sounds:AddCacheType('ui') sounds:AddCacheType('') sounds:AddCacheType('a') " + all);
    soundManager::Instance().ClearSoundCache();
    EXPECT_THAT(playing(), ElementsAre());
    // Without any waiting, only a clip that survived the sweep can be playing at the check.
    lua(all);
    EXPECT_THAT(playing(), ElementsAre("NormalSound:click"));
}

TEST_F(Sounds, MusicGoesOnPausesAndIsReplaced) {
    ask("sounds:PlayBGMusic('a', true, -1)");
    const Ref<AudioClip> first = background()->clip();
    pass(0.25);
    // Asking for the music that is already playing doesn't restart it, and paused time doesn't
    // count: 0.25 + 0 + 0.25 = 0.5 seconds.
    lua("sounds:PlayBGMusic('a', true, -1) sounds:PauseAllSound()");
    pass(0.25);
    lua("sounds:ResumeAllSound()");
    pass(0.25);
    EXPECT_NEAR(background()->time(), 0.5, 0.001);

    // Music asked for while the switch is off is remembered, and starts once it is on again.
    ask("sounds:SwitchMusic(false) sounds:PlayBGMusic('b', true, -1)");
    EXPECT_THAT(playing(), ElementsAre());
    ask("sounds:SwitchMusic(true)");
    EXPECT_THAT(playing(), ElementsAre("BackgroundMusic:b"));
    lua("sounds:StopBGMusic() sounds:ResumeBGMusic()");
    EXPECT_THAT(playing(), ElementsAre("BackgroundMusic:b"));

    // A pause ends with the music that it held.
    ask("sounds:PauseBGMusic() sounds:PlayBGMusic('a', true, -1)");
    lua("sounds:StopBGMusic() sounds:ResumeBGMusic()");
    EXPECT_THAT(playing(), ElementsAre("BackgroundMusic:a"));
}

TEST_F(Sounds, MusicThatIsChangedInSilenceComesWithTheFadeIn) {
    ask("sounds:PlayBGMusic('a', true, 1)");
    background()->set_heard(false);
    // A change during silence is held back until the source is heard again. Here it is paused as
    // well, so being heard isn't enough and "b" waits for ResumeBGMusic.
    ask("sounds:PlayBGMusic('b', true, 1) sounds:PauseBGMusic()");
    background()->set_heard(true);
    EXPECT_THAT(playing(), ElementsAre());
    lua("sounds:ResumeBGMusic()");
    EXPECT_THAT(playing(), ElementsAre("BackgroundMusic:b"));

    background()->set_heard(false);
    // A stop during silence must hold too: being heard again may not bring the music back.
    lua("sounds:StopBGMusic()");
    background()->set_heard(true);
    EXPECT_THAT(playing(), ElementsAre());
}

TEST_F(Sounds, MusicThatComesTooLateIsntPlayed) {
    // When "a" arrives, "missing" has already been asked for in its place, so "a" is dropped
    // although nothing follows it.
    ask("sounds:PlayBGMusic('a', true, -1) sounds:PlayBGMusic('missing', true, -1)");
    EXPECT_THAT(playing(), ElementsAre());
}

TEST_F(Sounds, ReplacedMusicEndsUnlessSomethingElsePlaysIt) {
    const auto exists = [](const std::string& name) {
        return std::ranges::count(engine::Asset::all(), name, &engine::Asset::name) > 0;
    };
    // The sound at a place shares the clip "b" with the music that comes next, so replacing that
    // music must leave the clip alive. Nothing else uses "a", which therefore goes.
    ask("sounds:PlayBGMusic('a', true, -1) sounds:Play3DSound('b', Vector3.zero, 10, 1)");
    ask("sounds:PlayBGMusic('b', true, -1)");
    EXPECT_FALSE(exists("a"));
    ask("sounds:PlayBGMusic('c', true, -1)");
    EXPECT_THAT(playing(), ElementsAre("BackgroundMusic:c", "b:b"));
}

TEST_F(Sounds, MusicOnATemporarySourceObeysToo) {
    const std::pair<const char*, const char*> ways[]{
        {"PauseBGMusic()", "ResumeBGMusic()"},
        {"PauseAllSound()", "ResumeAllSound()"},
        {"StopBGMusic()", "PlayBGMusic('b', true, -1)"},
        {"StopAllSound()", "ResumeBGMusic()"}};
    change_music_early();
    EXPECT_EQ(logged("clip name:a,loadState=Loading"), 1);
    lua("sounds:SetBGMusicVolume(0.25)");
    EXPECT_EQ(sources("TempBGMusic0")[0]->volume(), 0.25f);
    // Each pair must silence the temporary source and then bring the music back on that same
    // source, not on the main one.
    for (const auto& [off, on] : ways) {
        lua(std::string("sounds:") + off);
        EXPECT_THAT(playing(), ElementsAre()) << off;
        lua(std::string("sounds:") + on);
        EXPECT_THAT(playing(), ElementsAre("TempBGMusic0:b")) << on;
    }
    lua("sounds:SwitchMusic(false)");
    EXPECT_THAT(playing(), ElementsAre());

    lua("sounds:SwitchMusic(true)");
    // The music is moved to a temporary source once more, to show that the next piece returns to
    // the main one when the clip there is no longer loading.
    change_music_early();
    ask("sounds:PlayBGMusic('c', true, -1)");
    EXPECT_THAT(playing(), ElementsAre("BackgroundMusic:c"));
}

TEST_F(Sounds, SurplusTemporarySourcesGoWithTheNextMusic) {
    // Each source gets a clip at once, so the next request can't reuse it and a fourth is made.
    // Asking for "n3" again finds the source that holds the clip of that name, TempBGMusic2, as
    // they count from 0. The next music keeps the first two.
    lua(R"(for i = 1, 4 do
               sounds:GetTempAudioSource('n' .. i).clip = Engine.AudioClip.New('n' .. i, 9, 1, 8000)
           end)");
    EXPECT_EQ(logged("Temp Count=4"), 1);
    EXPECT_EQ(lua("sounds:GetTempAudioSource('n3').name"), "TempBGMusic2");
    ask("sounds:PlayBGMusic('a', true, -1)");
    EXPECT_TRUE(engine::Scene::find("TempBGMusic1"));
    EXPECT_FALSE(engine::Scene::find("TempBGMusic2") || engine::Scene::find("TempBGMusic3"));
}

TEST_F(Sounds, TrimmingKeepsWholeFrames) {
    const auto trim = [this](int channels, const std::string& samples) {
        return lua(format(R"(local samples = {0}
            local clip = Engine.AudioClip.New('x', #samples / {1}, {1}, 8000)
            clip:SetSamples(samples)
            local cut = soundManager.TrimSilence(clip, 0.05)
            return cut and cut.name .. table.concat(cut:GetSamples(), ' '))",
                          samples, channels));
    };
    // Samples are held against 0.05 with their sign. The first and last above it are 0.25 and 0.5,
    // so all between them stays, -0.5 included, and the rest goes.
    EXPECT_EQ(trim(1, "{0, 0.01, 0.25, -0.5, 0.5, 0.02, -1}"), "x[TRIMMED]0.25 -0.5 0.5");
    // In stereo whole pairs are kept: the frames (0, 0.5) and (0.25, 0) each have one loud side,
    // and their silent sides stay, or left and right would swap.
    EXPECT_EQ(trim(2, "{0, 0, 0, 0.5, 0.25, 0, 0, 0}"), "x[TRIMMED]0 0.5 0.25 0");
    EXPECT_EQ(trim(1, "{0, -1}"), "nil");
    EXPECT_EQ(logged("[SOUND] Failed to trim clip's silence: "), 1);

    // Half a second of silence precedes the note, so the trimmed effect lasts 0.25 seconds.
    // Trimming makes a clip of its own, and the sound at a place goes on with the whole one.
    store("sound/late", tools::play_notes({{.at = 0.5, .seconds = 0.25}}, 1, 48'000));
    ask(R"(sounds:Play3DSound('late', Vector3.zero, 10, 1, 5, true)
           sounds:PlaySound('late', false, 1, 0, true))");
    EXPECT_NEAR(effect(0)->clip()->length(), 0.25, 0.01);
    EXPECT_THAT(playing(), ElementsAre("NormalSound:late[TRIMMED]", "late:late"));
}

TEST_F(Sounds, ASoundAtAPlaceRepeatsAndHeedsOnlyTheDistance) {
    CommonProxy::sound_path = "elsewhere";
    // Neither the switch nor the volume for effects applies to sounds at a place. The click at 50
    // is beyond its reach of 10, so only the hit at -2 is heard, from the left.
    ask(R"(sounds:CleanAll3DSound() sounds:SwitchSound(false) sounds:SetSoundVolume(0)
           sounds:Play3DSound('ui/click', Vector3.New(50, 0, 0), 10, 1)
           sounds:Play3DSound('fight/hit', Vector3.New(-2, 0, 0), 10, 1, 0.5))");
    pass(1.25);
    // The hit sounds for 0.25 seconds, rests for 0.5 and sounds again until 1.0. The third would
    // start at 1.5, after the 1.25 seconds that pass here.
    EXPECT_NEAR(ear.seconds(), 0.25 + 0.5 + 0.25, 2.5 * kFrameTime);
    EXPECT_GT(ear.peak(ear.left), 2 * ear.peak(ear.right));

    lua("Engine.SceneObject.Find('Sound').transform.position = Vector3.New(50, 0, 0)");
    // The ear forgets only after two frames at the new place, so that the 500 Hz hit isn't
    // measured along with the 1000 Hz click.
    frames(2), ear.forget(), pass(1);
    EXPECT_NEAR(ear.hertz(), 1000, 3);

    // Cleaning up also cancels a request that is still loading.
    ask("sounds:Play3DSound('a', Vector3.zero, 10, 1) sounds:CleanAll3DSound()");
    EXPECT_THAT(playing(), ElementsAre());
    engine::Scene::clear();
    ask("sounds:Play3DSound('a', Vector3.zero, 10, 1)");
    EXPECT_EQ(sources("Sound3dRoot").size(), 1u);
}

TEST_F(Sounds, ScriptsGetAClipByItsNameOrNoCall) {
    download("sound/hollow", as_text(tools::pack_bundle({{"other.txt", "x"}})));
    // A call with nil is stored as 0, because assigning nil wouldn't lengthen the table and the
    // call would go unnoticed.
    ask(R"(got = {}
           for _, name in ipairs{'ui/click', 'hollow', 'missing', ''} do
               AsyncResLoader.AsyncLoadAudioClip(name, function(clip) got[#got + 1] = clip or 0 end)
           end)");
    EXPECT_EQ(lua("#got, got[1].name, got[1].length"), "1, click, 0.25");
}

TEST_F(Sounds, TheLoadingScreenPlaysFromItsOwnBundle) {
    lua("UpdateRes.PlayBGMusic('theme', true, 0.5)");
    EXPECT_EQ(logged("Bundle released !"), 1);
    make_file(package + "/platform/android/PlatformBundle.kessab",
              as_text(tools::pack_bundle({{"theme.wav", tools::wav_file(tone(200, 1))}})));
    UpdateRes::LoadRes();
    ask("UpdateRes.PlayBGMusic('theme', true, 0.5) ");
    EXPECT_THAT(playing(), ElementsAre("BackgroundMusic:theme"));
    // A name that isn't in the bundle also ends the theme that was playing.
    lua("UpdateRes.PlayBGMusic('other', true, 0.5)");
    EXPECT_EQ(logged("Can't Find Sound<other> in PlatformBundle.kessab"), 1);
    EXPECT_THAT(playing(), ElementsAre());
    UpdateRes::UnloadRes();
    pass(0.25);
}

}  // namespace
}  // namespace client
