// What the rain does as its camera, its quality and its scripts change. `rain_pictures_test.cpp`
// looks at it.

#include <random>

#include "engine/application/device.h"
#include "engine/application/time.h"
#include "engine/rotations.h"
#include "engine/scene/frame.h"
#include "scene/weather/rain/rain_look.h"
#include "tests/support/allocations.h"
#include "tests/weather/rain_scene.h"

namespace client {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::UnorderedElementsAre;

// Runs the rain without comparing pictures. The helpers read its state from the scene and the
// material at each call and keep nothing, so they still hold after a scene is cleared. They need
// the rain to be registered.
class RainTest : public RainScene {
public:
    RainTest() { build(); }

    static SceneObject& rain() {
        return WeatherController::GetInstance().object()->transform().find("Rain")->object();
    }
    static SceneObject& cone() { return rain().transform().find("RainCone")->object(); }
    static Material& material() { return *cone().component<MeshRenderer>()->shared_material(); }
    static float speed() { return material().get<float>("_RainSpeed"); }
    // How far the nearest layer falls in a frame, of one repeat of its texture.
    template <typename Frame>
    static float falls_by(Frame frame) {
        const float before = material().get<Vector4>("_Fallen").x;
        frame();
        // The texture repeats, so only the shortest way round counts: from 0.9 to 0.1 is a fall of
        // 0.2, not -0.8. A fall of more than half a repeat in one frame would be misread.
        return std::remainder(material().get<Vector4>("_Fallen").x - before, 1.0f);
    }
    static float alpha() { return material().get<Color>("_Color").a; }
    static Vector3 falls() { return cone().transform().rotation() * Vector3(0, -1, 0); }

    // Moves the camera evenly, until the rain has noticed.
    void fly(Vector3 velocity) {
        // Each frame moves the camera by velocity times the frame's length, so the rain can
        // measure just that velocity.
        for (int i = 0; i < 3; ++i) {
            eye->transform().translate(velocity * float(kFrameTime), Transform::Space::kWorld);
            frame();
        }
    }

    // The size of each picture that a camera other than the main one draws, by its name.
    static std::map<std::string, std::pair<int, int>> targets() {
        std::map<std::string, std::pair<int, int>> sizes;
        for (const Camera* const camera : Camera::all()) {
            // Cameras that draw to the screen have no target and are left out, so an empty map
            // means that the rain has no extra pictures.
            if (const Texture* const to = camera->target()) {
                sizes[to->name()] = {to->width(), to->height()};
            }
        }
        return sizes;
    }

    // Holds for this scene because its renderers belong on layer 0, "Default"; one that a capture
    // or smaller drawing left elsewhere fails it.
    static bool all_on_their_layers() {
        return std::ranges::all_of(
            Renderer::all(), [](const Renderer* shown) { return shown->object().layer() == 0; });
    }
    static bool nobody_listens() {
        return Camera::on_before_cull().empty() && Camera::on_after_render().empty();
    }
};

TEST_F(RainTest, AnswersACameraThatRisesOrFalls) {
    lua("weather:BeginRaining(eye, eye.transform, 1)");
    // A camera moving up or down by 4 leaves the speed at 9. At -4.5 the whole movement counts, 9
    // - 4.5 = 4.5, and for very fast cameras the speed stops at -11 and at 18.
    for (const auto& [rise, wanted] :
         {std::pair(0.0f, 9.0f), {-4, 9}, {4, 9}, {-4.5f, 4.5f}, {-100, -11}, {100, 18}}) {
        fly({0, rise, 0});
        EXPECT_EQ(speed(), wanted) << rise;
    }
    lua("weather:BeginRaining(eye, nil, 1)");
    // The speed stays at the 18 of the last case, where a followed camera falling like this would
    // bring it to -11.
    fly({0, -100, 0});
    EXPECT_EQ(speed(), 18) << "it has nobody to follow";
}

TEST_F(RainTest, NeverLeapsWhenItsSpeedChanges) {
    lua("weather:BeginRaining(eye, eye.transform, 1)");
    // After so long, a fall worked out as speed times total time would shift by hundreds of
    // repeats as soon as the speed changed. Adding up each frame's part does not.
    frame(1000);
    for (const float rise : {0.0f, -30.0f, -5.0f, 50.0f, 0.0f}) {
        for (int i = 0; i < 3; ++i) {
            eye->transform().translate({0, rise * float(kFrameTime), 0}, Transform::Space::kWorld);
            // The limit is one frame's fall at speed 20, a little more than the rain reaches in
            // either direction.
            EXPECT_NEAR(falls_by([this] { frame(); }), 0, 20 * 1.8 * 0.19 * kFrameTime) << rise;
        }
    }
}

TEST_F(RainTest, FallsAgainAfterASpeedThatMakesNoSense) {
    lua("weather:BeginRaining(eye, eye.transform, 1)");
    for (const float wrong : {std::nanf(""), 1e30f}) {
        // The bad speed gets two frames to do its harm before 9 comes back. Had NaN entered the
        // summed fall and stayed there, no later speed could mend it.
        for (const float speed : {wrong, 9.0f}) {
            WeatherController::GetInstance().ConfigRainEffect(
                {.rainSpeed = speed, .layer1SpeedY = 1});
            frames(2);
        }
        // With the layer's own speed at 1, the fall per second is 9 * 1.8 = 16.2 repeats.
        EXPECT_NEAR(falls_by([this] { frame(); }), 9 * 1.8 * kFrameTime, 1e-3) << wrong;
    }
}

TEST_F(RainTest, LeansAgainstAFastCamera) {
    lua("weather:BeginRaining(eye, eye.transform, 1)");
    const Vector3 down(0, -1, 0);
    // At exactly 6.5 the rain still falls straight. At 7 it leans by 7 * 0.2 = 1.4 against 9 down,
    // about 9 degrees. At 100 the camera counts as 20, which gives 4 against 9, about 24 degrees.
    for (const auto& [velocity, fall] : {std::pair(Vector3(6.5f, 0, 0), down),
                                         {{7, 0, 0}, {-7 * 0.2f, -9, 0}},
                                         {{0, 0, -100}, {0, -9, 20 * 0.2f}}}) {
        fly(velocity);
        EXPECT_LT(glm::distance(falls(), direction_of(fall)), 1e-5f) << velocity.x;
        EXPECT_EQ(cone().transform().position(), eye->transform().position());
    }

    // A paused game has frames of no time.
    eye->transform().set_position({5, 5, 5});
    // The camera has jumped, but no time has passed to divide the distance by; the rain must come
    // out upright rather than with an endless or undefined lean.
    frame(0);
    frame(0);
    EXPECT_LT(glm::distance(falls(), down), 1e-5f);
}

TEST_F(RainTest, StandsBeforeItsCameraUnlessAnotherWipesThatPicture) {
    lua("weather:BeginRaining(eye, nil, 1)");
    auto* const other = SceneObject::create("other")->add_component<Camera>();
    other->transform().set_position({0, 50, 0});
    // To take the rain over, the other camera must draw later, clear the colour and span the full
    // width; bars above and below do not matter. `eye` keeps the rain in the other cases.
    const struct {
        const char* camera;
        float depth;
        ClearMode clears;
        Rect part;
        bool has_rain;
    } cases[]{
        {"a story's", 1, ClearMode::kColor, {0, 0, 1, 1}, true},
        {"with black bars", 1, ClearMode::kColor, {0, 0.1f, 1, 0.8f}, true},
        {"a map's", 1, ClearMode::kColor, {0.7f, 0.7f, 0.3f, 0.3f}, false},
        {"a transition's", 1, ClearMode::kNothing, {0, 0, 1, 1}, false},
        {"behind it", -1, ClearMode::kColor, {0, 0, 1, 1}, false},
    };
    for (const auto& [camera, depth, clears, part, has_rain] : cases) {
        other->set_depth(depth);
        other->set_clear_mode(clears);
        other->set_viewport(part);
        frame();
        const Camera& wanted = has_rain ? *other : *eye;
        EXPECT_EQ(cone().transform().position(), wanted.transform().position()) << camera;
    }

    eye->set_enabled(false);
    // The other camera still has depth -1 from the last case, and now clears no colour. With `eye`
    // off, neither may cost it the rain.
    other->set_clear_mode(ClearMode::kDepth);  // a sky fills its picture
    frame();
    EXPECT_EQ(cone().transform().position(), other->transform().position()) << "it alone draws";
}

// As a free camera moves it, or a story's own animation.
TEST_F(RainTest, FollowsACameraThatMovesAfterTheFrameSteps) {
    lua("weather:BeginRaining(eye, nil, 3)");
    // Moves the camera late in the frame, so a cone placed during the earlier steps would lag
    // behind by one move. The listener holds the fixture and is removed below.
    const int listener = Frame::animation.add([this] { eye->transform().translate({1, 2, 3}); });
    frame();
    EXPECT_EQ(cone().transform().position(), eye->transform().position());
    Frame::animation.remove(listener);
}

TEST_F(RainTest, CapturesAtHighAndOnlyThere) {
    // Both ways of holding the display must give the same depth picture, half the long side by
    // half the short one: 1200 by 540.
    for (const auto& [width, height] : {std::pair(2400, 1080), {1080, 2400}}) {
        Screen::set_size(width, height);
        lua("weather:BeginRaining(eye, nil, 3)");
        EXPECT_THAT(targets(),
                    UnorderedElementsAre(Pair("_RainCameraCollisionDepthMap", std::pair(256, 256)),
                                         Pair("_MainCameraDepthMap", std::pair(1200, 540))));
        frame();
        EXPECT_EQ(material().get<Vector4>("_AuxCamParams"), Vector4(0.5f, 50, 1, 60));
        // Leaving quality 3 drops both targets at once, and the next frame clears the parameters
        // in the material. The second round then has to make everything anew.
        lua("weather:BeginRaining(eye, nil, 2)");
        EXPECT_THAT(targets(), IsEmpty());
        frame();
        EXPECT_EQ(material().get<Vector4>("_AuxCamParams"), Vector4(0));
    }
}

TEST_F(RainTest, OccludersLeaveTheirLayersOnlyForTheCapture) {
    // Found below two marks; and one that is gone by the time.
    SceneObject* const inner = SceneObject::create("inner");
    // Puts `roof` below both the pavilion's mark and the inner one. If its layer were noted a
    // second time after the switch, "ZWrite" would pass for its own and it would not find its way
    // back.
    inner->transform().set_parent(&Scene::find("pavilion")->transform());
    MeshRenderer* const roof = box({0, 4, 0}, {1, 1, 1}, {});
    put(*inner, *roof);
    MeshRenderer* const gone = box({0, 5, 0}, {1, 1, 1}, {});
    put(*inner, *gone);
    SceneObject* const mark = SceneObject::create("mark");
    mark->transform().set_parent(&inner->transform());
    mark->add_component<RainOccluder>();

    lua("weather:BeginRaining(eye, nil, 3)");
    // Destroyed after the start, so the rain may still hold it when the capture comes.
    destroy_now(&gone->object());
    std::map<std::string, std::string> layers;
    // Notes the roof's layer as each camera is about to draw: the two capturing ones must find it
    // on "ZWrite", and `eye`, in the same frame, on "Default".
    const int listener = Camera::on_before_cull().add(
        [&](Camera& camera) { layers[camera.name()] = Layers::name(roof->object().layer()); });
    frames(2);
    Camera::on_before_cull().remove(listener);
    EXPECT_THAT(layers,
                UnorderedElementsAre(Pair("RainCollisionCamera", "ZWrite"),
                                     Pair("MainDepthCamera", "ZWrite"), Pair("eye", "Default")));

    // Once it has left High, too.
    lua("weather:BeginRaining(eye, nil, 1)");
    frame();
    lua("weather:StopRaining()");
    EXPECT_TRUE(nobody_listens());
    EXPECT_TRUE(all_on_their_layers());
}

TEST_F(RainTest, ACopyOfItsCameraBringsNoMore) {
    lua("weather:BeginRaining_DownSample(eye, nil, 3, 0.5, 0.6)");
    const std::size_t cameras = Camera::all().size();
    // The copy takes along whatever the rain has put on the camera's object. The one camera more
    // is the copy itself; it must not bring another for the smaller picture.
    copy(&eye->object());
    frame();
    EXPECT_EQ(Camera::all().size(), cameras + 1);
}

TEST_F(RainTest, OutlivesItsSceneAndCapturesTheNext) {
    lua("weather:BeginRaining_DownSample(eye, eye.transform, 3, 0.5, 0.6)");
    frame();
    Scene::clear();
    frames(2);
    // The rain belongs to the controller, not to the cleared scene. Its cone has to be back on
    // layer 0, as the camera it was drawn smaller for is gone.
    EXPECT_TRUE(rain().active());
    EXPECT_EQ(cone().layer(), 0);

    eye = SceneObject::create("eye")->add_component<Camera>();
    // Larger than the 0.5 that the capture test sees, so the first parameter must follow it up to
    // 2.
    eye->set_near_plane(2);
    expose("eye", eye.get());
    lua("weather:BeginRaining(eye, nil, 3)");
    frame();
    EXPECT_EQ(targets().size(), 2u);
    EXPECT_EQ(material().get<Vector4>("_AuxCamParams"), Vector4(2, 50, 1, 60));
    eye->set_near_plane(0.3f);
    lua("weather:BeginRaining(eye, nil, 3)");
    frame();
    EXPECT_EQ(material().get<Vector4>("_AuxCamParams").x, 2) << "that only grows";
}

TEST_F(RainTest, FadesInAndOut) {
    lua("clear, white = Color.New(1, 1, 1, 0), Color.New(1, 1, 1, 1)"
        "weather:BeginRaining(eye, nil, clear, white, 1, 0, 1)");
    EXPECT_EQ(alpha(), 0);
    frame(0.25);
    EXPECT_EQ(alpha(), 0.25f);

    // A new fade takes the place of the one before.
    lua("weather:StopRaining(white, clear, 1, 0)");
    // The new fade starts from its own white, not from the 0.25 reached before: after 0.75 of its
    // one second, 1 - 0.75 is left.
    frames(3, 0.25);
    EXPECT_EQ(alpha(), 0.25f);
    EXPECT_TRUE(rain().active());

    // So does a start, for one that would end the rain.
    lua("weather:BeginRaining(eye, nil, 1)");
    // The second that passes here would have finished the old fade, so both the alpha and the rain
    // show that it was dropped. A plain start leaves the alpha as it found it.
    frames(4, 0.25);
    EXPECT_EQ(alpha(), 0.25f);
    EXPECT_TRUE(rain().active());

    lua("weather:StopRaining(white, clear, 0.5, 0)");
    // Two frames fill the half second, but the rain goes off only in the frame after them.
    frames(2, 0.25);
    EXPECT_TRUE(rain().active());
    frame(0.25);
    EXPECT_FALSE(rain().active());

    // One long frame, and it is over too.
    lua("weather:BeginRaining(eye, nil, clear, white, 1, 0, 1)");
    // Longer than the whole fade; the alpha has to stop at 1 and not run on to 1.5.
    frame(1.5);
    EXPECT_EQ(alpha(), 1);

    // Without time it is over at once, and for rain that is off there is nothing to fade.
    lua("weather:BeginRaining(eye, nil, clear, white, 0, 0, 1)");
    EXPECT_EQ(alpha(), 1);
    lua("weather:StopRaining(white, clear, 0, 0)");
    EXPECT_EQ(alpha(), 0);
    EXPECT_FALSE(rain().active());
    lua("weather:StopRaining(white, clear, 1, 0)");
    EXPECT_FALSE(rain().active());

    // While nobody sees it, it ends as well.
    lua("weather:BeginRaining(eye, nil, 1) weather:StopRaining(white, clear, 1, 0)");
    SceneObject* const home = WeatherController::GetInstance().object();
    // Switches the controller's object off in the middle of the fade. The rain must not be found
    // falling when the object comes back.
    home->set_active(false);
    frame();
    home->set_active(true);
    EXPECT_FALSE(rain().active());
}

TEST_F(RainTest, MayFadeOutWhenItsControllerIsGone) {
    // Taking the rain out from under the controller keeps it from going with that object. Then
    // both Lua references are dropped, so that nothing there holds the controller while the fade
    // is still running.
    lua("white = Color.New(1, 1, 1, 1)"
        "weather:BeginRaining(eye, nil, 1) weather:StopRaining(white, white, 0.25, 0)"
        "weather.object.transform:Find('Rain').parent = nil "
        "weather, WeatherSystem.WeatherController.Instance = nil, nil collectgarbage()");
    scripts().Update();
    EXPECT_FALSE(Scene::find("WeatherController"));
    frames(4, 0.25);
    EXPECT_FALSE(errors().size());
}

// ---- Drawn smaller ----

TEST_F(RainTest, IsDrawnSmallerByTheSizeOfTheDisplay) {
    const auto size = [&](const std::string& limits) {
        lua("weather:BeginRaining_DownSample(eye, nil, 1, " + limits + ")");
        // A missing target would read as 0 by 0. The stop after it makes each call begin without
        // one.
        const auto got = targets()["Rain Down Sampled"];
        lua("weather:StopRaining()");
        return got;
    };
    Screen::set_size(2400, 1080);
    EXPECT_EQ(size("0.1, 0.2").first, 768) << "the first is made before all is known";
    // On this display the second number decides: 0.6 of 2400 by 1080 is 1440 by 648, and 0.2 is
    // 480 by 216.
    EXPECT_EQ(size("0.5, 0.6"), std::pair(1440, 648));
    EXPECT_EQ(size("0.1, 0.2"), std::pair(480, 216));

    lua("weather:BeginRaining_DownSample(eye, nil, 1, 0.5, 0.6)");
    // On this smaller display the first number decides, and half of 1280 by 720 is 640 by 360. The
    // target has to follow within a frame, without a new start.
    Screen::set_size(1280, 720);
    frame();
    EXPECT_THAT(targets(), ElementsAre(Pair("Rain Down Sampled", std::pair(640, 360))));
}

TEST_F(RainTest, ReturnsToItsLayerWheneverItIsNoLongerDrawnSmaller) {
    const auto layer = [] { return Layers::name(cone().layer()); };
    const auto cameras = [] { return Camera::all().size(); };
    SceneObject* const other = SceneObject::create("other");
    other->add_component<Camera>();
    expose("other", other->component<Camera>());
    lua("function small(camera) weather:BeginRaining_DownSample(camera, nil, 1, 0.5, 0.6) end");

    // Two starts in a row: the second must not take "PostProcess" for the layer to return to.
    lua("small(eye) small(eye)");
    EXPECT_EQ(layer(), "PostProcess");
    lua("weather:StopRaining()");
    EXPECT_EQ(layer(), "Default");
    // `eye` goes on leaving that layer out after the stop.
    EXPECT_EQ(eye->layers(), ~Layers::mask({"PostProcess"}));

    // Moving to the other camera takes the drawing away from the first: three cameras are the two
    // here and one for the smaller picture, and no commands stay behind on `eye`.
    lua("small(eye) small(other)");
    EXPECT_EQ(cameras(), 3u) << "only one draws it";
    EXPECT_THAT(eye->commands(CameraEvent::kAfterTransparent), IsEmpty());
    lua("weather:BeginRaining(eye, nil, 1)");
    EXPECT_EQ(layer(), "PostProcess") << "a plain start leaves that alone";
    // The smaller drawing ends with its camera, with no stop and no frame in between.
    destroy_now(other);
    EXPECT_EQ(layer(), "Default");
    EXPECT_EQ(cameras(), 1u);
}

TEST_F(RainTest, IsDrawnSmallerOnceItsCameraIsThere) {
    eye->object().set_active(false);
    lua("weather:BeginRaining_DownSample(eye, nil, 1, 0.5, 0.6)");
    EXPECT_THAT(targets(), IsEmpty());
    // Switching the camera on is enough; the target is there before the next frame.
    eye->object().set_active(true);
    EXPECT_EQ(targets().count("Rain Down Sampled"), 1u);
    EXPECT_EQ(Layers::name(cone().layer()), "PostProcess");
    lua("weather:StopRaining()");
    EXPECT_THAT(targets(), IsEmpty());
    EXPECT_EQ(cone().layer(), 0);
}

// ---- What a game may lack ----

TEST_F(RainTest, DoesWithoutLayersAndShaders) {
    // Drops the controller that already has its layers and shaders, so that the new one below
    // looks for them after they are gone.
    lua("WeatherSystem.WeatherController.Instance = nil");
    Layers::set_name(Layers::find("ZWrite"), "");
    Layers::set_name(Layers::find("PostProcess"), "");
    for (const char* name : {"Weather/Rain", "Replacement/DepthCapture"}) {
        destroy_now(Shader::find(name));
    }
    lua(R"(
        weather = WeatherSystem.WeatherController.GetInstance()
        weather:RegistRain("model/weather/weather_rainy.kessab")
        weather:BeginRaining_DownSample(eye, eye.transform, 3, 0.5, 0.6)
    )");
    frames(2);
    // Quality 3 and smaller drawing would each bring targets; without their layers and shaders the
    // rain must run with neither.
    EXPECT_THAT(targets(), IsEmpty());
    EXPECT_EQ(errors().size(), 4u);
    forget_log();
}

// ---- For long ----

TEST_F(RainTest, LeavesNothingBehind) {
    // Builds the arguments for each form of the start: begin(eye, 3, true) calls
    // BeginRaining_DownSample with 3, 0.5 and 0.6. The method is picked by name, so the controller
    // is passed by hand as the first argument.
    lua(R"(
        function begin(camera, quality, small, fades)
            local rest = { quality }
            if fades then rest = { Color.New(1, 1, 1, 1), Color.New(0, 0, 0, 0), 0.05, 0, quality } end
            if small then rest[#rest + 1], rest[#rest + 2] = 0.5, 0.6 end
            weather[small and "BeginRaining_DownSample" or "BeginRaining"](weather, camera,
                eye.transform, unpack(rest))
        end
    )");
    Ref<SceneObject> other;
    const auto replace_other = [&] {
        destroy(other.get());
        other = SceneObject::create("other");
        expose("other", other->add_component<Camera>());
    };
    // Brings the scene to one fixed state and counts what is alive in it. The smaller start at
    // quality 3 comes first, so that whatever it makes to last is already in the first count.
    const auto rest = [&] {
        replace_other();
        lua("begin(eye, 3, true) begin(eye, 1)");
        frame();
        lua("weather:StopRaining() collectgarbage()");
        frames(20);  // for pooled textures, too
        EXPECT_TRUE(all_on_their_layers());
        EXPECT_TRUE(nobody_listens());
        return Objects::alive();
    };
    const std::size_t alive = rest();

    // The fixed seed lets a failure come back on the next run.
    std::mt19937 dice(5);
    const auto any = [&](std::initializer_list<const char*> choices) {
        return std::string(choices.begin()[dice() % choices.size()]);
    };
    for (int i = 0; i < 1000; ++i) {
        // Half of the throws start the rain, a third stop it, and about one in 48 replaces the
        // other camera, perhaps while the rain is using it.
        switch (dice() % 6) {
            case 0:
                lua("weather:StopRaining()");
                break;
            case 1:
                lua("weather:StopRaining(Color.New(1, 1, 1, 1), Color.New(0, 0, 0, 0), 0.05, 0)");
                break;
            case 2:
                if (dice() % 8 == 0) replace_other();
                break;
            default:
                lua("begin(" + any({"eye", "other", "nil"}) + ", " + any({"1", "2", "3"}) + ", " +
                    any({"true", "false"}) + ", " + any({"true", "false"}) + ")");
        }
        // Without a frame every time, starts and stops also pile up on each other before anything
        // is drawn.
        if (dice() % 2) frame();
    }
    EXPECT_EQ(rest(), alive);
}

TEST_F(RainTest, ASteadyFrameAsksForNoMemory) {
    if (!allocations_are_counted()) GTEST_SKIP();
    lua("weather:BeginRaining_DownSample(eye, eye.transform, 3, 0.5, 0.6)");
    const auto move = [this] {
        eye->transform().translate({0.2f, 0.1f, 0});
        frame();
    };
    // The first moves may still fill buffers and pools; only the one after them is counted. It
    // rises as well as moves sideways, so the work for a moving camera is included.
    for (int i = 0; i < 10; ++i) move();
    EXPECT_EQ(allocations_of(move), 0);
}

}  // namespace
}  // namespace client
