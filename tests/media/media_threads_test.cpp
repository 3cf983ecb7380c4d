/*
 * Destroys and changes videos and sounds while their loading or playing is under way, and checks
 * that no asset, voice, thread or late call is left behind. The video tests work through Lua,
 * which loads the player and counts its callbacks. The sound test changes three sources directly
 * in a fixed, mixed order.
 */
#include "engine/audio/audio_source.h"
#include "engine/audio/sound_file.h"
#include "engine/graphics/textures/texture.h"
#include "tests/media/video_fixture.h"

namespace client {
namespace {

using engine::AudioClip;
using engine::AudioSource;

using VideoThreads = VideoTest;

TEST_F(VideoThreads, DestroyingAtAnyStepLeavesNothingAndCallsNobody) {
    const auto textures_and_clips = [] {
        return std::ranges::count_if(engine::Asset::all(), [](engine::Asset* asset) {
            return engine::as<engine::Texture>(asset) || engine::as<AudioClip>(asset);
        });
    };
    load();  // makes what all videos share
    // The count is taken after this video has gone, so it holds only what stays between videos.
    lua("Engine.SceneObject.Destroy(widget)");
    frames(2);
    const auto before = textures_and_clips();

    for (int steps = 0; steps < 8; ++steps) {
        // Each round starts without the file that an earlier one may have left.
        std::filesystem::remove(exported());
        SceneObject& parent = add<UIPanel>()->object();
        expose("parent", &parent);
        // Rounds 0 to 5 destroy the parent that many frames after loading begins, the last two
        // while a loaded video loops, after 0 and 10 frames.
        if (steps < 6) {
            lua("load('count')");
            frames(steps);
        } else {
            load();
            lua("player.loop = true player:Play() player.time = 2.9");
            frames(10 * (steps - 6));
        }
        destroy_now(&parent);
        // The counts are noted right after destroying, so any callback in the next six frames
        // would change them.
        const std::string calls = lua("prepared, failed");
        frames(6);
        EXPECT_EQ(lua("prepared, failed"), calls) << steps;
        EXPECT_EQ(textures_and_clips(), before) << steps;
        EXPECT_EQ(engine::Mixer::busy_voices(), 0) << steps;
        // The next round must not start while a thread of this one still runs.
        wait([] { return video_threads() == 0; });
    }
}

TEST_F(VideoThreads, AHandlerMayDestroyItsPlayer) {
    // The player is destroyed inside its own callback, and `gone` is set only if the handler still
    // runs to its end.
    lua("Util.LoadVideo('count', parent, function(w) Engine.SceneObject.DestroyNow(w.object) gone "
        "= true end)");
    wait_until("gone");
    frames(2);
    EXPECT_TRUE(errors().empty());
}

using SoundThreads = ClientTest;

TEST_F(SoundThreads, StreamsAndLoadsBearBeingChangedAtAnyMoment) {
    const std::string file = tools::ogg_file(engine::tone(200, 2, 8'000), 1, 8'000);
    const engine::Sound sound = engine::read_sound_file({file.begin(), file.end()});
    SceneObject* const object = SceneObject::create();
    AudioSource* const sources[]{object->add_component<AudioSource>(),
                                 object->add_component<AudioSource>(),
                                 object->add_component<AudioSource>()};
    const std::function<void(AudioSource&)> changes[]{
        [&](AudioSource& s) { s.set_clip(engine::make<AudioClip>(sound, true)), s.play(); },
        [](AudioSource& s) { s.set_loop(!s.loop()); },
        [](AudioSource& s) { s.pause(); },
        [](AudioSource& s) { s.set_time(s.time() + 0.7), s.unpause(); },
        [&](AudioSource& s) { s.play_once(engine::make<AudioClip>(sound, false)); },
        [](AudioSource& s) { destroy_now(s.clip()); },
        [](AudioSource& s) { s.play(); }};
    for (std::size_t i = 0; i < 400; ++i) {
        // The same order in every run: i = 0, 1 and 2 all pick the first change, which gives each
        // source a clip before the others follow. Then 3 picks the second and 4 the fourth.
        changes[i * i / 5 % std::size(changes)](*sources[i % 3]);
        // A frame only after every second change, so that changes also meet without one in
        // between.
        if (i % 2) frame(0.05);
    }
    destroy_now(object);
    EXPECT_EQ(engine::Mixer::busy_voices(), 0);
    EXPECT_TRUE(errors().empty());
}

}  // namespace
}  // namespace client
