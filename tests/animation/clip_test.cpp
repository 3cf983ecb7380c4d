/*
 * Checks clips on their own: how keys become values, which files they load from, what they can
 * drive, and how Animation plays them without a controller. Most tests write a clip as text into a
 * bundle, load it and either sample it at a given time or let frames pass. sample poses the figure
 * directly and needs no player, while Animation keeps a clock and stops at the end of its clip.
 */
#include "engine/content/gltf/document.h"
#include "tests/animation/animation_fixture.h"
#include "ui/toolkit/controls/display/animated_values.h"

using namespace engine;
using namespace testing;

namespace {

using Clips = AnimationTest;

// A cubic key holds the slope coming in, the value and the slope going out, so the nines belong to
// no stretch between keys and must not show. From 0 to 8 in two seconds with slopes 0 and 12 the
// curve is t * t * t. The track whose path leads nowhere is passed over, and the one with no path
// turns the figure itself.
TEST_F(Clips, InterpolateInThreeWays) {
    // The cubic one is t * t * t; the rotation turns 160 degrees, and ends on the far side's twin.
    auto* mixed = open({{"a.clip.json", R"({"tracks": [
        {"path": "hip", "property": "position", "interpolation": "step",
         "times": [0.5, 0.6, 2], "values": [1,0,0, 2,0,0, 3,0,0]},
        {"path": "hip/arm", "property": "position", "interpolation": "cubic",
         "times": [0, 2], "values": [9,9,9, 0,0,0, 0,0,0,  12,0,0, 8,0,0, 9,9,9]},
        {"path": "hip", "property": "scale", "times": [0, 0.25, 2], "values": [0,1,1, 1,1,1, 8,1,1]},
        {"path": "no/such", "property": "scale", "times": [0], "values": [2,2,2]},
        {"property": "rotation", "times": [0, 2], "values": [0,0,0,5, 0,-0.984808,0,-0.173648]}]})"}})
                      ->load<AnimationClip>("a");
    ASSERT_TRUE(mixed);
    EXPECT_EQ(mixed->length(), 2);
    // Outside its keys a track gives the value of the nearest one, as sample doesn't loop. In
    // between, at 0.5 s, the scale is 1 + 7 * 0.25 / 1.75 = 2, and the angle is 160 * 0.5 / 2 =
    // 40.
    const struct {
        float time, step, cubic, linear, degrees;
    } cases[]{{-1, 1, 0, 0, 0},         {0.125f, 1, 0.001953f, 0.5f, 10},
              {0.5f, 1, 0.125f, 2, 40}, {1.5f, 2, 3.375f, 6, 120},
              {2, 3, 8, 8, 160},        {1e30f, 3, 8, 8, 160}};
    for (const auto& expected : cases) {
        mixed->sample(figure->transform(), expected.time);
        EXPECT_THAT(pose(), Shows(expected.step, expected.cubic)) << expected.time;
        EXPECT_NEAR(hip.local_scale().x, expected.linear, 1e-4) << expected.time;
        EXPECT_NEAR(figure->transform().local_euler_angles().y, expected.degrees, 0.01);
    }
}

TEST_F(Clips, ComeFromAnArtistsFile) {
    gltf::Document file;
    // The number after a name is the index of the parent, and each channel below starts with the
    // index of the node it drives.
    file.nodes = {{"hip"}, {"arm", 0}};
    const Vector4 quarter_turn{0, 0, 0.707107f, 0.707107f};
    file.clips = {{"first",
                   {{1,
                     gltf::Channel::kPosition,
                     gltf::Channel::kLinear,
                     {0, 2},
                     {{0, 0, 0, 0}, {6, 0, 0, 0}}},
                    {0, gltf::Channel::kRotation, gltf::Channel::kStep, {0}, {quarter_turn}}}}};
    const std::vector<std::uint8_t> bytes = gltf::write_glb(file);
    auto* clip = open({{"a.clip.glb", {bytes.begin(), bytes.end()}}})->load<AnimationClip>("a");
    ASSERT_TRUE(clip);
    clip->sample(figure->transform(), 1);
    // Half way the arm is 3 along the x of its hip. The quarter turn about z makes that 3 upwards,
    // from a hip that rests at -1.
    EXPECT_LT(glm::distance(arm.position(), Vector3(-1, 3, 0)), 1e-4);
}

TEST_F(Clips, DriveNumbersOfComponents) {
    auto* alpha = arm.object().add_component<client::AnimatedAlpha>();
    auto* color = figure->add_component<client::AnimatedColor>();
    const auto curve = [](const std::string& target) {
        // The first key has no time and so stands at 0. After one second of two the value is 0.5.
        return "{" + target + R"(, "curve": {"keys": [{"value": 1}, {"time": 2, "value": 0}]}})";
    };
    auto* animation = figure->add_component<Animation>();
    animation->set_clip(
        open({{"fade.clip.json",
               R"({"curves": [)" +
                   curve(R"("path": "hip/arm", "class": "AnimatedAlpha", "field": "alpha")") + "," +
                   curve(R"("class": "AnimatedColor", "field": "color.g")") + "," +
                   curve(R"("class": "AnimatedColor", "field": "color.x")") + "," +
                   curve(R"("class": "AnimatedColor", "field": "enabled")") + "]}"}})
            ->load<AnimationClip>("fade"));
    // These are color.x and enabled, which name no number to drive. They are reported before
    // anything plays, and the other two curves work all the same.
    EXPECT_EQ(logged("which no component has"), 2);
    animation->play();
    frames(8, 0.125);
    EXPECT_EQ(alpha->alpha, 0.5f);
    EXPECT_EQ(color->color, (Color{1, 0.5f, 1, 1}));
    EXPECT_TRUE(color->enabled());
    // The clip still has a curve for this component, and the frames that follow must pass over it
    // without an error.
    destroy_now(alpha);
    frames(2, 0.125);
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Clips, ThatAreDamagedGiveOneErrorWithTheirName) {
    for (
        const std::string damaged :
        {R"([])", R"({"tracks": 3})", R"({"length": 1e300})",
         R"({"tracks": [{"property": "size"}]})", R"({"tracks": [{"property": "scale"}]})",
         R"({"tracks": [{"property": "rotation", "times": [0], "values": [0,0,1]}]})",
         R"({"tracks": [{"property": "scale", "times": [1, 0], "values": [0,0,0, 1,1,1]}]})",
         R"({"tracks": [{"property": "scale", "interpolation": "cubic", "times": [0], "values": [0,0,0]}]})",
         R"({"curves": [{"class": "Transform", "field": "scale.x", "curve": {}}]})"}) {
        // Exactly one error is expected for each text, so those of the text before have to go
        // first.
        forget_log();
        Bundle* bundle = open({{"bad.clip.json", damaged}});
        // The damage may cost the whole bundle or just the clip in it. Either counts as refused.
        EXPECT_FALSE(bundle && bundle->load("bad")) << damaged;
        EXPECT_THAT(errors(), ElementsAre(HasSubstr("bad.clip.json"))) << damaged;
    }
}

TEST_F(Clips, PlayWithoutAController) {
    // Activation starts the clip that is set, so the clips are added while the figure is still
    // inactive.
    figure->set_active(false);
    auto* animation = figure->add_component<Animation>();
    animation->set_clip(clip("walk"));
    animation->add_clip(clip("wave"));
    figure->set_active(true);
    frame(0.25);
    EXPECT_THAT(pose(), Shows(2, -2));
    EXPECT_TRUE(animation->play("walk"));
    EXPECT_FALSE(animation->play("jump"));
    frame(0.25);
    EXPECT_THAT(pose(), Shows(4, -2)) << "one that plays goes on";
    // Animation plays walk once, though it loops under the controller: after 1.25 s in all it has
    // stopped at its end, 8.
    frames(3, 0.25);
    EXPECT_FALSE(animation->playing());
    EXPECT_THAT(pose(), Shows(8, -2));

    hip.set_local_position({5, 0, 0});
    // Played backwards, a clip starts at its end: wave goes from 1 s to 1 - 2 * 0.125 = 0.75 s,
    // where the arm is at 3.
    animation->set_speed(-2);
    animation->play("wave");
    frame(0.125);
    EXPECT_THAT(pose(), Shows(5, 3)) << "only what the playing clip drives";
    frames(3, 0.125);
    EXPECT_FALSE(animation->playing());
    EXPECT_THAT(pose(), Shows(5, 0));

    destroy_now(&arm.object());
    animation->play("wave");
    // The speed is still -2, so wave is at 0.5 s here and at 0.25 s after the next frame. The new
    // arm is picked up on the way by its name, with no call to rebind.
    frame(0.25);
    Transform& new_arm = child(hip, "arm");
    frame(0.125);
    EXPECT_EQ(new_arm.local_position().x, 1) << "one that has come since";
}

}  // namespace
