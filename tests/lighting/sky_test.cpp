/*
 * Checks the two skies of the sample bundle: one that scripts drive through its manager, and an
 * environment with its own clock, camera sky and screen effects. An hour takes effect in the next
 * frame, where the clock turns sun and moon and the materials, globals and keywords follow. The
 * later tests run the environment next to the effect stack, to show that their switches stay apart
 * and that both draw the same shafts and bloom. Pictures, recorded draws and allocation counts
 * serve as evidence beside plain values.
 */
#include <sstream>

#include "engine/animation/animation.h"
#include "engine/content/bundle.h"
#include "engine/graphics/commands/recorder.h"
#include "engine/graphics/lights/light.h"
#include "engine/graphics/meshes/mesh.h"
#include "render/lighting/shader_global_ctrl.h"
#include "scene/sky/environ_ctrl.h"
#include "scene/sky/sky_ctrl.h"
#include "scene/sky/sky_mgr.h"
#include "scene/sky/time_ctrl.h"
#include "tests/lighting/lighting_fixture.h"
#include "tests/support/allocations.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Each property is read as a vector, so an expected scalar fills only x and leaves zeros behind
// it.
void expect_values(const Material& material, const std::vector<Published>& wanted) {
    for (const Published& one : wanted) {
        LightingTest::expect_near(material.get<Vector4>(one.name), one.value, one.name);
    }
}

// The sample's two skies.
class Skies : public LightingTest {
public:
    Ref<SkyMgr> sky;
    Ref<TimeCtrl> clock;
    Ref<SkyCtrl> air;
    Ref<EnvironCtrl> environment;

    SceneObject* take(std::string_view name) {
        // The bundle is opened on first use and then kept, so that several copies in one test come
        // from the same one.
        if (!bundle_) bundle_ = sample_bundle("world/sky");
        return copy(bundle_->load<SceneObject>(name));
    }

    void add_sky_for_scripts() {
        sky = take("sky")->component<SkyMgr>();
        expose("sky", sky.get());
    }

    // Its camera becomes the eye.
    void add_environment() {
        SceneObject* const root = take("environment");
        clock = root->component<TimeCtrl>();
        // The clock mustn't run by itself, or the hours that the tests set would drift with each
        // frame.
        clock->autuTime = false;
        air = root->component<SkyCtrl>();
        environment = root->component_in_children<EnvironCtrl>();
        // The fixture's eye goes first, so that the environment's camera is the one that the other
        // helpers and the pictures use.
        if (eye) destroy_now(&eye->object());
        eye = air->myCam;
    }

    void set_hour(float hour) {
        clock->Timeline = hour;
        frame();
    }

    // Over the island, with the body a little to the right.
    void look_towards(const Transform& body) {
        // The height is dropped to get a direction along the ground. The body mustn't stand
        // exactly overhead, as a vector of length zero can't be normalised. The eye then stands
        // 8.5 units from the middle on the side away from the body, and looks across the island
        // towards it.
        const Vector3 way = glm::normalize(body.position() * Vector3(1, 0, 1));
        eye->transform().set_position(way * -8.5f + kUp * 1.4f);
        eye->transform().look_at({0, 3.2f, 0});
        eye->transform().rotate(kUp, -14, Transform::Space::kWorld);
        eye->transform().translate(kRight * 3.5f);
    }

private:
    Ref<Bundle> bundle_;
};

TEST_F(Skies, TheClockPlacesSunAndMoon) {
    add_environment();
    TimeParam& time = *clock->GameTime;
    // Clears the sample's date and place, on which the expected angles depend.
    time = {};
    // The two angles add up to half a turn, 0.413 + 2.729 = 3.142, and the solar and lunar terms
    // trade places. Noon comes a second time to show that the day returns after a night.
    const struct {
        float hour, from_zenith, solar, lunar, emission;
    } cases[] = {{12, 0.413f, 0.862f, 0.090f, 0},
                 {0, 2.729f, 0.090f, 0.862f, 1},
                 {12, 0.413f, 0.862f, 0.090f, 0}};
    for (const auto& c : cases) {
        set_hour(c.hour);
        const Transform& sun = clock->Sun->transform();
        // The position has length 1, so its y is the cosine of the angle from straight up.
        EXPECT_NEAR(std::acos(sun.local_position().y), c.from_zenith, 0.002);
        EXPECT_NEAR(time.solarTime, c.solar, 0.001);
        EXPECT_NEAR(time.lunarTime, c.lunar, 0.001);
        EXPECT_EQ(shader_globals().get<float>("_GlobalSceneEmission"), c.emission);
        expect_near({-sun.forward(), 0}, {sun.local_position(), 0}, "facing ");
        expect_near({-clock->Moon->transform().local_position(), 0}, {sun.local_position(), 0},
                    "moon ");
        // Towards the light means towards the sun by day and towards the moon, on the opposite
        // side, by night; "_SunDir" stays with the sun.
        expect_globals({{"_TowardTheLight", {sun.local_position() * (c.emission ? -1.0f : 1), 0}},
                        {"_SunDir", {sun.local_position(), 0}}});
    }
    set_hour(7);
    EXPECT_GT(clock->Sun->transform().position().x, 0) << "it rises in the east";

    set_hour(13.5f);
    EXPECT_EQ(std::tuple(time.Hours, time.Minutes, time.Seconds), std::tuple(13, 30, 0));
    // At its usual speed a quarter of a second adds 0.0125 hours: 23.995 becomes 24.0075, which
    // wraps to 0.0075.
    clock->autuTime = true;
    clock->Timeline = 23.995f;
    frame(0.25);
    EXPECT_NEAR(clock->Timeline, 0.0075, 0.0001);

    // A day as long as ours.
    clock->TimeSpeed = 1 / 3600.0f;
    clock->Timeline = 17;
    // The 64 frames make one second, so each adds about 0.0000043 hours. Floats near 17 are about
    // 0.0000019 apart; a sum rounded to a float in each frame would miss by more than the one
    // percent allowed here.
    frames(64);
    EXPECT_NEAR((clock->Timeline - 17) * 3600, 1, 0.01);
    clock->autuTime = false;

    // The full moon of 21 January 2000, at five in the morning, stood opposite the sun.
    time.Years = 2000;
    time.Days = 21;
    set_hour(5);
    clock->CalculateMoonPosition(21.2f, 23.4393f);
    // Opposite unit vectors add up to zero. A remainder of 0.03 allows about 1.7 degrees.
    EXPECT_LT(glm::length(clock->Moon->transform().local_position() +
                          clock->Sun->transform().local_position()),
              0.03f);
}

TEST_F(Skies, ScriptsSetTheHourAndReadTheTerms) {
    add_sky_for_scripts();
    // A curve with a single key is constant, which keeps the hour out of the scattering values
    // expected below.
    sky->skyParamCollection->skyParam.RayleighScatteringCurve = Curve({{0, 1}});
    frame();
    expect_globals(
        {{"_betaR", {0.0058065f, 0.0135674f, 0.0331236f, 0}}, {"_SkyMultiplier", {1, 4, 0, 0}}});
    expect_values(*sky->skyMat, {{"_miePhase_g", {0.163873f, 1.5776f, 1.52f, 0}},
                                 {"_mieConst", {0.0036f, 0.0015407f, 0.0006311f, 0}},
                                 {"_GroundColor", {0.78679f, 1.94375f, 4.85683f, 0}},
                                 {"_CloudsParameter", {3000, 7000, 4000, 1130810}},
                                 {"_Gparam", {0.75f, 1.25f, 1, 0}},
                                 {"_MoonInnerCorona", {0, 0, 0, 800}},
                                 {"_MoonOuterCorona", {0, 0, 0, 16}},
                                 {"_colorCorrection", {1, 1, 0, 0}}});
    sky->skyParamCollection->skyParam.SkyboxHDR = true;
    // An hour past the end of the day reads back as 0, not 1, and counts as full night, while the
    // Hours field keeps the 25.
    lua("sky.timeline = 25");
    frame();
    EXPECT_EQ(lua("sky.timeline, sky.DayTime, sky.NightTime, sky:CreateSystemDate().Month"),
              "0, 0, 1, 4");
    EXPECT_EQ(sky->skyParamCollection->timeParam.Hours, 25);
    EXPECT_TRUE(keyword("DELVA_HDR_MODE"));
    expect_values(*sky->skyMat, {{"_miePhase_g", {0.327746f, 1.5776f, 1.52f, 0}},
                                 {"_MoonInnerCorona", {1, 1, 1, 800}},
                                 {"_colorCorrection", {0.38317f, 1.413f, 0, 0}}});
    // The terms come from the sun's present rotation, so no frame is needed before reading them.
    sky->sun->set_rotation(kNoRotation);
    EXPECT_FLOAT_EQ(sky->terms().DayTime, 0.739f);

    // The sky owns its material. This reference doesn't keep it alive, and turns false once the
    // sky is destroyed.
    const Ref<Material> own = sky->skyMat;
    destroy_now(&sky->object());
    EXPECT_FALSE(own);
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Skies, ClipsDriveTheHour) {
    add_sky_for_scripts();
    add_environment();
    // Builds a clip for whichever component it is given. The class name comes from the component
    // itself and the field name from the caller, since the two clocks spell theirs differently.
    const auto play = [](Component& clock, const std::string& field) {
        const Ref<Bundle> sunset = Bundle::open(tools::pack_bundle(
            {{"sunset.clip.json",
              R"({"curves": [{"class": ")" + clock.class_info().name() + R"(", "field": ")" +
                  field +
                  R"(", "curve": {"keys": [{"value": 17}, {"time": 2, "value": 19}]}}]})"}}));
        auto* animation = clock.object().add_component<Animation>();
        animation->set_clip(sunset->load<AnimationClip>("sunset"));
        animation->play();
    };
    play(*sky, "timeline");
    play(*clock, "Timeline");
    // Eight eighths make one second, the middle of the clip, so both clocks stand half-way between
    // 17 and 19.
    frames(8, 0.125);
    EXPECT_EQ(sky->timeline, 18);
    EXPECT_EQ(clock->Timeline, 18);
}

TEST_F(Skies, ZerosGiveNoNotANumber) {
    add_sky_for_scripts();
    SkyParam& zeros = sky->skyParamCollection->skyParam;
    // Empty curves and zero sizes, wavelengths and colours are the inputs most likely to end in a
    // division of zero by zero.
    zeros.RayleighScatteringCurve = zeros.ExposureCurve = {};
    zeros.SunSize = 0;
    zeros.Wavelengths = Vector3(0);
    zeros.GroundColor = zeros.MoonInnerCorona = {0, 0, 0, 0};
    frame();
    for (const auto& [property, value] : sky->skyMat->values().entries()) {
        // Not-a-number is the one value that differs from itself. Infinity would pass this
        // comparison.
        for (const Vector4 row : value.rows()) EXPECT_EQ(row, row) << Property(property).name();
    }
}

TEST_F(Skies, TheCamerasSkyHasItsOwnFactorsAndFindsTheCloudsBase) {
    add_environment();
    air->LinearSpace = true;
    set_hour(12);
    // The camera's sky corrects colours and sizes the outer corona by its own numbers: the corona
    // has 24 here and 16 in the scripts' sky.
    expect_values(*air->skyMat,
                  {{"_colorCorrection", {1, 2, 0, 0}}, {"_MoonOuterCorona", {0, 0, 0, 24}}});
    // Looking straight down, the usual up vector would be parallel to the view, so forward takes
    // its place. The material is filled directly, so that no frame can turn the light in between.
    air->DirectLight->set_rotation(look_rotation(-kUp, kForward));
    air->InitMaterial(*air->skyMat);
    EXPECT_NEAR(air->skyMat->get<Vector4>("_SunHitPos").y, 3000, 1);

    // A level ray never meets the height of the clouds' base, and the eye is above it besides. The
    // point still has to lie at 3000.
    air->DirectLight->set_rotation(kNoRotation);
    eye->transform().set_position({0, 5000, 0});
    air->InitMaterial(*air->skyMat);
    EXPECT_NEAR(air->skyMat->get<Vector4>("_SunHitPos").y, 3000, 1);
}

TEST_F(Skies, WhatIsWrongIsToldOnceAndSkippedUntilItIsRight) {
    add_environment();
    // The moon is only taken out of the field and kept here, to be put back for the second half.
    const Ref<SceneObject> moon = std::exchange(clock->Moon, nullptr);
    environment->openColorGradding = true;
    environment->LutAsset = make<TextAsset>(std::vector<std::uint8_t>(100));
    frames(3);
    EXPECT_FALSE(keyword("_COLORGRADING") || keyword("_LIGHT_SHAFT"));
    EXPECT_TRUE(keyword("_BLOOM"));
    clock->Moon = moon;
    // The year 9999 has 365 days, so day 366 would fall into the year 10000. That gives the third
    // message, but the light shafts and the colour grading work again.
    clock->GameTime->Years = 9999;
    clock->GameTime->Days = 366;
    environment->LutAsset = make<TextAsset>(std::vector<std::uint8_t>(262144));
    frames(3);
    EXPECT_TRUE(keyword("_COLORGRADING") && keyword("_LIGHT_SHAFT"));
    // Each mistake lasts for three frames and yet leaves one message, in the order in which they
    // appeared.
    EXPECT_THAT(errors(), ElementsAre(HasSubstr("Moon is missing"), HasSubstr("LutAsset"),
                                      HasSubstr("Years")));
    // The same overflow in year 1 is fine: day 366 is the first of January of year 2.
    clock->GameTime->Years = 1;
    EXPECT_EQ(clock->CreateSystemDate(), std::chrono::year(2) / 1 / 1);
}

TEST_F(Skies, TheEnvironmentHangsOnePairOfBuffersAndAllocatesNothing) {
    add_environment();
    clock->autuTime = true;
    environment->radialBlurIterations = 7;
    // Switching off takes the buffer from the camera, and switching on hangs exactly one again,
    // however many frames follow.
    environment->set_enabled(false);
    EXPECT_THAT(eye->commands(CameraEvent::kBeforeEffects), IsEmpty());
    environment->set_enabled(true);
    show_island(32, 18);
    frames(3);
    EXPECT_EQ(eye->commands(CameraEvent::kBeforeOpaque).size(), 1u);
    EXPECT_EQ(eye->commands(CameraEvent::kBeforeEffects).size(), 1u);
    // The 7 set above has been brought down to 4 by now.
    EXPECT_EQ(environment->radialBlurIterations, 4);
    add_sky_for_scripts();
    // One frame with both skies comes before the count, so that what they set up once isn't
    // counted.
    frame();
    if (allocations_are_counted()) {
        EXPECT_EQ(allocations_of([&] {
                      // The updates are called directly, to leave the allocations of the rest of a
                      // frame out of the count.
                      sky->update();
                      environment->update();
                      environment->before_cull();
                  }),
                  0);
    }

    // With nothing to draw the buffer stays on the camera but holds no commands.
    environment->useSky = environment->useClouds = false;
    frame();
    EXPECT_TRUE(eye->commands(CameraEvent::kBeforeOpaque).front()->empty());
    EXPECT_TRUE(keyword("_CLOUD_ON"));
}

TEST_F(Skies, TheEnvironmentTakesItsNightAndItsSwitchesAlong) {
    add_environment();
    environment->useClouds = false;
    environment->set_OpenPerlinCloud(true);
    // Taken before the first frame switches any keyword. The list after the environment is gone
    // must equal it, so whatever the environment switches on, it has to switch off.
    const std::vector<std::string> before = shader_globals().keywords.names();
    set_hour(0);
    EXPECT_TRUE(keyword("_CLOUD_OFF") && keyword("_FOATCLOUD"));
    destroy_now(&air->object());
    EXPECT_EQ(shader_globals().keywords.names(), before);
    EXPECT_EQ(shader_globals().get<float>("_GlobalSceneEmission"), 0);

    // A night left over from elsewhere must be cleared by a clock that stands at noon.
    shader_globals().set("_GlobalSceneEmission", 1.0f);
    add_environment();
    clock->Timeline = 12;
    clock->set_enabled(true);
    frame();
    EXPECT_EQ(shader_globals().get<float>("_GlobalSceneEmission"), 0);

    set_hour(0);
    // A second environment at noon takes over the shared value while the first is at midnight.
    // When it goes, the first one's night has to return at once, as no frame runs before the
    // check.
    const Ref<SceneObject> story = take("environment");
    story->component<TimeCtrl>()->Timeline = 12;
    frame();
    EXPECT_EQ(shader_globals().get<float>("_GlobalSceneEmission"), 0);
    destroy_now(story.get());
    EXPECT_EQ(shader_globals().get<float>("_GlobalSceneEmission"), 1) << "it is still night";
}

TEST_F(Skies, TheStackAndTheEnvironmentHaveSwitchesOfTheirOwn) {
    add_environment();
    add_sky_for_scripts();
    expose("eye", eye.get());
    add_stack();
    lua("stack.skyMgr = sky");
    for (const bool stack_has_shafts : {true, false}) {
        stack->set_OpenLightShaft(stack_has_shafts);
        environment->openLightShaft = !stack_has_shafts;
        // The recorder is installed after both switches are set, so that it sees no draw with the
        // old ones.
        Recorder& recorder = Recorder::install();
        frames(2);
        for (const Recorder::Record& draw : recorder.draws()) {
            const bool of_stack = draw.shader == "V/ScreenEffect/Uber";
            if (!of_stack && draw.shader != "V/Environ/Uber") continue;
            // The keyword has the same name in both shaders, but just one of them may carry it at
            // a time: once if the shafts are its own, otherwise not at all.
            EXPECT_EQ(std::ranges::count(draw.keywords, "_LIGHT_SHAFT"),
                      of_stack == stack_has_shafts)
                << draw.shader;
        }
    }
}

TEST_F(Skies, ADayInPictures) {
    add_environment();
    show_island();
    eye->set_far_plane(30);
    const std::pair<const char*, float> hours[] = {
        {"dawn", 5.65f}, {"noon", 12}, {"sunset", 18.2f}, {"night", 20.0f}};
    for (const auto& [name, hour] : hours) {
        // The first frame moves sun and moon, which the view depends on, and the second draws from
        // the new place.
        set_hour(hour);
        look_towards((clock->isNight ? clock->Moon : clock->Sun)->transform());
        frame();
        EXPECT_TRUE(shows(name));
    }

    const auto content =
        tools::pack_bundle({{"panorama.target.json", R"({"width": 320, "height": 180})"}});
    // With a target of its own the sky is drawn into that as a panorama, which is then copied out
    // for the comparison.
    environment->sky2D = Bundle::open(content)->load<RenderTexture>("panorama");
    environment->set_OpenPerlinCloud(true);
    set_hour(17);
    Graphics::copy(environment->sky2D.get(), nullptr);
    EXPECT_TRUE(shows("panorama"));
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Skies, TheStackAndTheEnvironmentDrawTheSameShafts) {
    add_environment();
    const SceneObject* const island = show_island();
    environment->openBloom = false;
    set_hour(17.2f);
    look_towards(clock->Sun->transform());
    // A wall with gaps before the sun.
    const Vector3 middle = eye->transform().position() + clock->Sun->transform().forward() * -7.0f;
    const SceneObject& pillar = island->transform().find("Shrine/Pillar")->object();
    // Seven columns and five rows. The remainder gives the column, at steps of 0.8, and the whole
    // division the row, from -2 to 2. Stones scaled to 0.6 in width leave gaps for the light.
    for (int i = 0; i < 35; ++i) {
        Transform& stone = copy(&pillar)->transform();
        stone.set_local_scale({0.6f, 1, 0.6f});
        stone.set_position(middle + eye->transform().right() * (float(i % 7) - 3.5f) * 0.8f +
                           kUp * (float(i / 7) - 2.0f));
    }
    frame();
    EXPECT_TRUE(shows("shafts"));

    environment->set_enabled(false);  // its light stays
    add_sky_for_scripts();
    // The scripts' sky takes the environment's light, so that both ways have the same sun and can
    // be held against the same picture.
    sky->mainLightTransform = air->DirectLight;
    expose("eye", eye.get());
    add_stack();
    lua("stack.skyMgr = sky  sky.timeline = 17.2  stack.OpenLinear, stack.OpenLut = false, false "
        "stack.OpenDynamicSky, stack.OpenLightShaft, stack.OpenBloom = true, true, false");
    frame();
    EXPECT_TRUE(shows("shafts"));

    // The mean of the green channel over the whole screen, after a fresh frame, serves as
    // brightness.
    const auto brightness = [this] {
        frame();
        const Image picture = Graphics::screen_image().value();
        double sum = 0;
        for (const Color32& pixel : picture.pixels) sum += pixel.g;
        return sum / double(picture.pixels.size());
    };
    const double usual = brightness();
    lua("stack.radialBlurIterations = 4");
    EXPECT_NEAR(brightness() / usual, 1, 0.3) << "long shafts don't turn the picture white";
}

TEST_F(Skies, TheStackAndTheEnvironmentRecordTheSamePasses) {
    add_environment();
    // The diffusion here and the threshold below make both sides bloom by the same numbers,
    // without which the lists would differ.
    environment->diffusion = 7;
    set_hour(17.2f);
    look_towards(clock->Sun->transform());
    // Each pass of bloom and shafts, with all numbers that it is given.
    const auto passes = [this] {
        Recorder& recorder = Recorder::install();
        // No time passes in this frame, so the hour is the same in both recordings.
        frame(0);
        std::vector<std::string> lines;
        for (const Recorder::Record& draw : recorder.draws()) {
            const bool shafts = draw.shader.ends_with("LightShafts");
            if (!shafts && draw.shader != "V/ScreenEffect/Bloom") continue;
            std::ostringstream line;
            line << draw.shader << ' ' << draw.pass << ' ' << draw.targets.color->width() << 'x'
                 << draw.targets.color->height();
            for (const char* name :
                 {"_Threshold", "_SampleScale", "_SunPosition", "_SunThreshold", "_BlurRadius4"}) {
                const Vector4 value = draw.get<Vector4>(name);
                line << ' ' << value.x << ',' << value.y << ',' << value.z << ',' << value.w;
            }
            lines.push_back(line.str());
        }
        return lines;
    };
    const auto of_environment = passes();
    // Two empty lists would be equal too, so the first must hold a good number of passes.
    EXPECT_GT(of_environment.size(), 10u);

    environment->set_enabled(false);
    add_sky_for_scripts();
    expose("eye", eye.get());
    add_stack();
    lua("stack.skyMgr = sky  sky.timeline = 17.2  stack.threshold = 1 "
        "stack.OpenLightShaft, stack.OpenBloom = true, true");
    // Compares the passes in order, with shader, pass, target size and the five values of each as
    // text.
    EXPECT_EQ(passes(), of_environment);
}

}  // namespace
}  // namespace client
