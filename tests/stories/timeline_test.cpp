// Timelines, as scripts bind and play them.

#include "engine/animation/animator.h"
#include "engine/content/bundle.h"
#include "engine/content/unused_assets.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/timeline/playable_director.h"
#include "render/effects/blurs/motion_blur_screen_effect.h"
#include "render/stack/hdr_helper.h"
#include "story_fixture.h"

namespace client {
namespace {

using namespace engine;
using testing::HasSubstr;
using testing::IsEmpty;

// Loads one story with a four second timeline, binds it from Lua as game scripts would, and checks
// what it does to cameras, objects and effects. The object below and the timeline after it are
// installed by the Timelines fixture, which leaves the Lua globals director and outputs for the
// tests. Events arrive through TLEventProxy and are collected as news. The last test needs no
// story: it opens damaged timeline files and checks how loading fails.
constexpr const char* kRoot = R"({
    "components": [{"class": "TLEventProxy"},
        {"class": "PlayableDirector", "playableAsset": {"asset": "flight"},
         "references": [{"name": "lamp", "value": {"object": "lamp"}},
                        {"name": "door", "value": {"object": "door"}}]}],
    "children": [
        {"name": "EarlierShot", "components": [{"class": "Camera", "enabled": false}]},
        {"name": "Eye", "components": [{"class": "Camera"}, {"class": "CameraBrain"},
                                       {"class": "HDRHelper"}]},
        {"name": "Far", "position": [0, 0, -10],
         "components": [{"class": "VirtualCamera", "fieldOfView": 60}]},
        {"name": "Near", "position": [4, 0, 0], "rotation": [0, 0.70710678, 0, 0.70710678],
         "components": [{"class": "VirtualCamera", "fieldOfView": 30}]},
        {"name": "Lamp", "id": "lamp"},
        {"name": "Door", "id": "door", "components": [{"class": "Animator"}]}]})";

// Clips are written out of time order on purpose: close before wide, and b at 0.52 before a at
// 0.51. The camera track ends last, at 1 + 3 = 4, where the event end sits too.
constexpr const char* kFlight = R"({"fps": 30, "tracks": [
    {"class": "CameraTrack", "name": "cameras", "clips": [
        {"name": "close", "start": 1, "duration": 3}, {"name": "wide", "duration": 2}]},
    {"class": "PlayableTrack", "name": "events", "clips": [
        {"class": "TLLuaEventAsset", "start": 0.52, "duration": 0.001, "eventName": "b"},
        {"class": "TLLuaEventAsset", "start": 0.51, "duration": 2, "eventName": "a", "eventParams": "1"},
        {"class": "TLLuaEventAsset", "start": 4, "eventName": "end"},
        {"class": "TLColorFadingEventAsset", "duration": 2, "color": [1, 0, 0, 1], "curve": {"keys": [
            {"time": 0, "value": 0, "outTangent": 1}, {"time": 1, "value": 1, "inTangent": 1}]}},
        {"class": "TLDOFEventAsset", "start": 2, "duration": 0.5, "aperture": 2},
        {"class": "TLDOFEventAsset", "start": 2.5, "duration": 1, "curve": {"keys": [{"value": 3}]}},
        {"class": "TLScreenEffectEventAsset", "start": 3, "_duration": 0.5}]},
    {"class": "ActivationTrack", "name": "lamp", "clips": [{"start": 1, "duration": 1}]},
    {"class": "AnimationTrack", "name": "door", "clips": [{"start": 1, "clip": {"asset": "slide"}}]}]})";

class Timelines : public StoryTest {
public:
    Timelines() {
        install("story/flight",
                {{"flight.object.json", kRoot},
                 {"flight.timeline.json", kFlight},
                 {"slide.clip.json", R"({"tracks": [{"property": "position", "times": [0, 2],
                                                     "values": [0, 0, 0, 8, 0, 0]}]})"}});
        load("flight");
        // Needs the story loaded, as it starts from root. outputs follows the order of the tracks
        // in the file, so 1 is the cameras and 2 the events. The entry 7 and the unknown clip name
        // must be passed over without harm.
        lua(R"(director = root:GetComponent(Playables.PlayableDirector)
               outputs = TimelineHelper.GetAssetOutputs(director.playableAsset)
               root:GetComponent(TLEventProxy).luacb = function(name, with) hear(name .. with) end
               function bind(configs)
                   TimelineHelper.InitVirtualCameraTrack(configs, root, outputs[1], outputs[2])
               end
               bind({{clipName = "wide", transformPath = "Far"}, 7,
                     {clipName = "close", transformPath = "Near"},
                     {clipName = "unknown", transformPath = "Near"}}))");
    }
};

TEST_F(Timelines, ScriptsSeeWhatWasWrittenAlsoAfterAnUnload) {
    // The timeline and its clip are in use by the loaded story, so they have to survive this.
    unload_unused_assets();
    frames(5);
    EXPECT_EQ(lua("director.duration, director.playableAsset.editorSettings.fps, #outputs, "
                  "outputs[4].streamName"),
              "4, 30, 4, door");
    // The file gives this clip no duration, so it takes the 2 seconds of slide itself.
    EXPECT_EQ(lua("local clip = TimelineHelper.GetTrackAllClips(outputs[4].sourceObject)[1] "
                  "return clip.start, clip.duration, clip.asset.clip.name"),
              "1, 2, slide");
    // Clips keep the order of the file: wide is second, though it starts first.
    EXPECT_EQ(lua("TimelineHelper.GetTrackAllClips(outputs[1].sourceObject)[2].displayName"),
              "wide");
    EXPECT_THAT(lua_failure("bind({{clipName = 'wide'}, {clipName = 'wide'}})"),
                HasSubstr("twice"));
}

TEST_F(Timelines, EventsAreTheSameAtAnyFrameTime) {
    // Small frames, frames that do not divide the clip times, and one frame longer than the whole
    // timeline. Event b lasts 0.001 seconds, less than any of them, and still has to be told once,
    // after a.
    for (const double step : {1.0 / 64, 0.3, 5.0}) {
        lua("director:Play()");
        // At 1/64 the four seconds take 256 frames, so 300 are enough, and a director that never
        // stops cannot hang the test. State 0 means stopped.
        for (int i = 0; i < 300 && lua("director.state") != "0"; ++i) frame(step);
        EXPECT_EQ(news(), "a1, b, end") << step;
        EXPECT_EQ(at<Transform>("Eye")->position(), Vector3(4, 0, 0));
        // The slide ended at 3, and the door keeps its last position.
        EXPECT_EQ(at<Transform>("Door")->position(), Vector3(8, 0, 0));
        EXPECT_FALSE(at<HDRHelper>("Eye")->OpenColorFading() || at<HDRHelper>("Eye")->OpenDOF());
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Timelines, ScriptsMayDoAnythingFromInsideAnEvent) {
    // Each script runs inside the event a1, while the director is still working through the frame.
    // Jumping to 3 passes over b at 0.52; jumping to 0 tells a1 again. The expected lists rely on
    // the handler acting on the first a1 alone, or the restarts would go round forever. Destroying
    // the root has to stay last, as the cases share one director.
    const struct {
        const char *inside, *heard;
    } cases[]{
        {"director:Stop()", "a1"},
        {"director:Pause()", "a1"},
        {"director:Pause() director:Resume()", "a1, b, end"},
        {"director:Stop() director:Play()", "a1, a1, b, end"},
        {"director.time = 3", "a1, end"},
        {"director.time = 0", "a1, a1, b, end"},
        {"Engine.SceneObject.DestroyNow(root)", "a1"},
    };
    for (const auto& one : cases) {
        lua(format("on.a1 = function() {0} end director:Stop() director:Play()", one.inside));
        // Six seconds, so that a timeline restarted from the event still reaches its end at 4.
        pass(6, 0.25);
        EXPECT_EQ(news(), one.heard) << one.inside;
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Timelines, TracksFollowTheTimeAndAPauseRepeatsNoEvent) {
    const Camera* const eye = at<Camera>("Eye");
    const HDRHelper* const stack = at<HDRHelper>("Eye");
    const SceneObject& lamp = at<Transform>("Lamp")->object();
    lua("director:Play()");
    // Checked before any frame has passed: Play() itself applies time 0, where wide shows the Far
    // camera and the lamp's clip has not begun.
    EXPECT_EQ(eye->transform().position(), Vector3(0, 0, -10));
    EXPECT_FALSE(lamp.active());

    pass(1.5);
    // At 1.5 wide and close overlap by half, so this is the middle of (0, 0, -10) and (4, 0, 0).
    // The angle lies between 0 and 90, the field of view between 60 and 30.
    EXPECT_EQ(eye->transform().position(), Vector3(2, 0, -5));
    EXPECT_NEAR(eye->transform().euler_angles().y, 45, 0.01);
    EXPECT_EQ(eye->field_of_view(), 45);
    // The slide is 0.5 seconds into its 2, a quarter of the way to 8.
    EXPECT_EQ(at<Transform>("Door")->position().x, 2);
    EXPECT_TRUE(stack->OpenColorFading());
    EXPECT_EQ(stack->cf_fadingColor, (Color{1, 0, 0, 1}));
    // 1.5 of 2 seconds along a straight curve from 0 to 1.
    EXPECT_NEAR(stack->cf_fadingprogress, 0.75, 0.001);
    EXPECT_EQ(news(), "a1, b");

    lua("director:Pause()");
    pass(1);
    // A pause takes the fading off the screen but leaves the lamp as the track set it. Resume()
    // brings the fading back.
    EXPECT_FALSE(stack->OpenColorFading());
    EXPECT_TRUE(lamp.active());
    lua("director:Resume()");
    EXPECT_TRUE(stack->OpenColorFading());

    pass(0.75);
    // Time is 2.25, and a, which lasts until 2.51, is still running. Resuming inside it must not
    // tell it again.
    EXPECT_EQ(news(), "");
    EXPECT_FALSE(stack->OpenColorFading() || lamp.active());
    // This clip has no curve, so the distance is the default of 10.
    EXPECT_EQ(std::pair(stack->focusDistance, stack->aperture), std::pair(10.0f, 2.0f));

    pass(0.875);  // the second clip of a kind begins as the first ends
    // Time is 3.125. The first clip ended at 2.5, and its end must not switch off what the second
    // one has just begun.
    EXPECT_TRUE(stack->OpenDOF());
    EXPECT_EQ(stack->focusDistance, 3);
    EXPECT_EQ(at<MotionBlurScreenEffect>("Eye")->m_duration, 0.5f);
    EXPECT_TRUE(at<Animator>("Door")->enabled());
    // Stopped before the clip ends at 3.5, so stopping has to clean up in its place.
    lua("director:Stop()");
    EXPECT_FALSE(stack->OpenDOF());
}

using TimelineFiles = ClientTest;

TEST_F(TimelineFiles, ADamagedOneGivesOneErrorThatNamesItsFile) {
    for (const char* damaged :
         {"[]", R"({"tracks": 3})", R"({"tracks": [{"class": "Camera"}]})", R"({"tracks": [{}]})",
          R"({"tracks": [{"class": "ActivationTrack", "clips": [{"start": -1}]}]})",
          R"({"tracks": [{"class": "CameraTrack", "clips": [{"duration": 1e300}]}]})",
          R"({"tracks": [{"class": "CameraTrack", "clips": [{"class": "TLDOFEventAsset"}]}]})",
          R"({"tracks": [{"class": "PlayableTrack", "clips": [{"class": "TimelineAsset"}]}]})"}) {
        // Cleared for each file, so that the count of one error below belongs to this file alone.
        forget_log();
        Bundle* const bundle = Bundle::open(tools::pack_bundle({{"bad.timeline.json", damaged}}));
        // Counted after opening the bundle and before loading, so any asset left over from a
        // half-made timeline shows up as an increase.
        const std::size_t assets = Asset::all().size();
        EXPECT_EQ(bundle->load("bad"), nullptr) << damaged;
        EXPECT_EQ(logged("bad.timeline.json"), 1) << damaged;
        // What a failed load has marked for destruction goes away here, so the count is taken
        // after it.
        Objects::end_frame();
        EXPECT_LE(Asset::all().size(), assets) << damaged;
    }
}

}  // namespace
}  // namespace client
