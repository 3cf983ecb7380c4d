/*
 * Drives lightning through its script calls and looks at what shows: where a bolt stands, how it
 * fades, how many there are and how many objects remain. Bolts are built ahead over frames into a
 * reserve, and a strike takes one from it, so tests run frames before they strike. Settings,
 * reserve and running strikes belong to the one controller, and StopLightning(true) also empties
 * the reserve, while StopLightning(false) only ends what shows.
 */
#include "engine/dice.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/meshes/mesh.h"
#include "tests/support/picture.h"
#include "tests/weather/weather_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;

class Storm : public WeatherTest {
public:
    Storm() {
        sample_bundle("shader/shaderEX");
        eye->transform().set_position({0, 2, 0});
        lua("weather:RegistLightning('') "
            "assert(weather:QueryWeatherInitStatus(Kind.LightningStrike) == 1)");
        configure(3, 2);
    }

    // So many bolts ready, so many that strike at a time, and the frames that building one takes:
    // with 1 it takes none.
    void configure(int reserve, int most, int building = 1) {
        // The 10 and 20 after the 45 are the least and greatest distance between a bolt and the
        // point that a strike names.
        lua("weather:ConfigLightningEffect(" + format("{0}, {1}, {2}", reserve, most, building) +
            ", 45, 10, 20, 0.7, 2, 100, 80, 10, 0, 6, 6, 0, 0, Color.New(1, 1, 1), "
            "Color.New(0.8, 0.5, 0.9), 0.35, 45, 0.7, 2)");
    }
    // The first three values are the intensity at the start, the intensity at the end and the
    // seconds between them. The point is given as x and z.
    void strike(const std::string& values = "10, 2, 1, 0") {
        lua("weather:BeginLightning(Vector2.New(100, 50), " + values + ", 1)");
    }

    // A renderer without a mesh is left out, as it draws nothing.
    static std::vector<MeshRenderer*> bolts() {  // that show
        auto all = Scene::components<MeshRenderer>();
        std::erase_if(all, [](const MeshRenderer* bolt) { return !bolt->mesh(); });
        return all;
    }
    static float intensity(const MeshRenderer& bolt) {
        return bolt.shared_material()->get<float>("_Intensity");
    }
};

TEST_F(Storm, StrikesWhereTheCameraLooksAndFades) {
    // Turned by 90 degrees, the camera looks along x, so the bolt stands 10 to 20 beyond x = 100
    // while z stays 50. The tilt of 20 degrees and the height of the eye must not move it off y =
    // 0.
    eye->transform().set_local_euler_angles({20, 90, 0});
    frames(12);
    strike();
    frame(0.5);
    ASSERT_EQ(bolts().size(), 1u);
    const MeshRenderer& bolt = *bolts()[0];
    const Vector3 place = bolt.transform().position();
    EXPECT_TRUE(place.x >= 110 && place.x <= 120) << place.x;
    EXPECT_NEAR(place.z, 50, 1e-3);
    EXPECT_EQ(place.y, 0);
    EXPECT_EQ(Layers::name(bolt.object().layer()), "VeryFar");
    // A frame shows the time spent by the frames before it, so the first shows the start whatever
    // its length. Then 0.5 s gives 10 + (2 - 10) * 0.5 = 6, and 1 s gives 2.
    EXPECT_EQ(intensity(bolt), 10);
    frame(0.5);
    EXPECT_EQ(intensity(bolt), 6);
    frame(0.5);
    EXPECT_EQ(intensity(bolt), 2);
    frame();
    EXPECT_THAT(bolts(), IsEmpty());
}

TEST_F(Storm, LooksLikeLightning) {
    draw_off_screen(480, 360);
    eye->set_background({0.1f, 0.12f, 0.2f, 1});
    eye->set_field_of_view(50);
    eye->transform().set_local_euler_angles({-22, 0, 0});
    lua("weather:ConfigLightningEffect(3, 3, 20, 45, 50, 60, 0.7, 2, 100, 80, 10, 0, 10, 10, 3, 3,"
        "Color.New(1, 1, 1), Color.New(0.8156863, 0.5490196, 0.9137256), 0.35, 45, 0.7, 2)");
    // Three bolts at 20 frames each need 60 frames, so the reserve is full by now.
    frames(70);
    lua("for x = -20, 20, 40 do weather:BeginLightning(Vector2.New(x, 0), 10, 3, 0.5, 7, 1) end");
    frame(0.25);
    // The picture is of this second frame, 0.25 s into strikes of 0.5 s, when the intensity is
    // halfway between 10 and 3.
    frame();
    EXPECT_TRUE(looks_like(Graphics::capture(), "lightning", "weather/pictures"));
}

TEST_F(Storm, GoesOnWhenItsSceneEndsAndThenStrikesAnywhere) {
    frames(2);
    strike();
    frame(0.5);
    Scene::clear();
    frame(0.25);
    ASSERT_EQ(bolts().size(), 1u);
    EXPECT_EQ(intensity(*bolts()[0]), 6);
    lua("weather:StopLightning(false)");

    strike();
    frame();
    ASSERT_EQ(bolts().size(), 1u);
    const Vector3 place = bolts()[0]->transform().position();
    // The camera went with the scene, so no direction is left to check, only the distance from the
    // point. The reserve has survived, or this strike would have nothing to show.
    const float distance = glm::distance(place, {100, 0, 50});
    EXPECT_TRUE(distance >= 10 && distance <= 20) << distance;
}

TEST_F(Storm, WithoutABoltOrWithTooManyNothingStrikes) {
    strike();
    frame();
    EXPECT_THAT(bolts(), IsEmpty());
    frames(12);
    // Three bolts are ready, so it is the limit of two at a time that drops the third strike, not
    // the reserve.
    for (int i = 0; i < 3; ++i) strike();
    frame();
    EXPECT_EQ(bolts().size(), 2u);
}

TEST_F(Storm, FillsTheReserveOnlyOnceItIsUsedUp) {
    configure(3, 2);
    frame();
    const std::size_t with_one = Objects::alive();
    // Counts bolts by living objects, with one bolt as the base: two objects more mean three
    // bolts. Four frames are enough to fill the reserve at one bolt a frame.
    const auto ready = [&] {
        frames(4);
        return int(Objects::alive() - with_one) + 1;
    };
    EXPECT_EQ(ready(), 3);
    // A strike of no time is gone within the four frames, so its bolt is no longer counted. Two
    // remain and are not topped up; only after the next two strikes does the reserve fill to three
    // again.
    strike("1, 1, 0, 0");
    EXPECT_EQ(ready(), 2);
    strike("1, 1, 0, 0");
    strike("1, 1, 0, 0");
    EXPECT_EQ(ready(), 3);
    configure(1, 2);
    EXPECT_EQ(ready(), 1);
    lua("weather:StopLightning(true)");
    EXPECT_EQ(ready(), 0);
}

TEST_F(Storm, BuildsAgainAfterAStopInTheMiddleOfABolt) {
    configure(1, 1, 20);
    // Three of the twenty frames are done when the stop comes. The strike after it finds no bolt
    // and must not be kept for later, and the next 20 frames must still complete one.
    frames(3);
    lua("weather:StopLightning(false)");
    strike();  // there is none yet
    frames(20);
    strike();
    frame();
    EXPECT_EQ(bolts().size(), 1u);
    lua("weather:StopLightning(false)");
    EXPECT_THAT(bolts(), IsEmpty());
}

TEST_F(Storm, AStrikeOfNoTimeShowsItsEndForOneFrame) {
    frames(2);
    strike("10, 2, 0, 0");
    frame();
    ASSERT_EQ(bolts().size(), 1u);
    EXPECT_EQ(intensity(*bolts()[0]), 2);
    frame();
    EXPECT_THAT(bolts(), IsEmpty());
}

TEST_F(Storm, LeavesNothingBehind) {
    const auto rest = [this] {
        configure(3, 2);
        strike();
        frame();
        lua("weather:StopLightning(true)");
        frame();
        return Objects::alive();
    };
    // The first result is dropped: this round lets whatever is made once and then stays come into
    // being, so that the next count is a fair base.
    rest();
    const std::size_t alive = rest();
    // A fixed seed gives the same thousand actions in each run, so a failure can be repeated.
    Dice dice(1);
    for (int i = 0; i < 1000; ++i) {
        switch (dice.between(0, 9)) {
            case 0:
                lua("weather:StopLightning(true)");
                break;
            case 1:
                lua("weather:StopLightning(false)");
                break;
            case 2:
                configure(dice.between(0, 4), dice.between(0, 4), dice.between(0, 30));
                break;
            default:
                strike("10, 2, 0.05, 0");
        }
        frame();
    }
    EXPECT_EQ(rest(), alive);
}

TEST_F(Storm, BearsWhateverScriptsDo) {
    // Gives numbers that are not numbers, 1e30 of both signs, a negative count and counts near the
    // top of a 32-bit integer. None may cause an error, and the ordinary settings afterwards must
    // work again.
    lua("local huge, none = 1e30, 0 / 0 "
        "weather:ConfigLightningEffect(2e9, 2e9, -1, none, huge, -huge, none, huge, huge, none, 0, "
        "0,"
        " 1, 1, 2e9, 2e9, Color.New(huge, none, 0), Color.New(), huge, none, huge, none)");
    frames(3);
    strike("1 / 0, 0 / 0, 0 / 0, 99");
    frame();
    configure(1, 1);
    frames(2);
    strike();
    frame();
    // A script destroys the bolts behind the controller's back, from the last to the first so that
    // the indices still ahead stay valid. The strike and the stop that follow must cope with the
    // objects being gone.
    lua("local home = weather.object.transform:Child(0) "
        "for i = home.childCount - 1, 0, -1 do Engine.SceneObject.Destroy(home:Child(i).object) "
        "end");
    frame();
    strike();
    frame();
    lua("weather:StopLightning(true)");
    EXPECT_THAT(errors(), IsEmpty());
}

using Game = WeatherTest;

// Uses the plain fixture, since the constructor of Storm loads the shaders and insists that the
// registration succeeds.
TEST_F(Game, WithoutTheShaderGetsOneErrorAndNoLightning) {
    Layers::set_name(3, "Sky");
    lua("weather:RegistLightning('')");
    EXPECT_THAT(errors(), ElementsAre(EndsWith("There is no shader \"Weather/Lightning\""),
                                      EndsWith("There is no layer \"VeryFar\"")));
    frame();
    // Counted after the registration, so equality shows that configuring and striking create
    // nothing. errors() still holds the first two messages, and a count of two means that no later
    // call added one.
    const std::size_t alive = Objects::alive();
    lua("weather:ConfigLightningEffect(3, 3, 1, 45, 10, 20, 1, 2, 100, 80, 10, 0, 6, 6, 0, 0, "
        "Color.New(), Color.New(), 0.3, 45, 0.7, 2) "
        "weather:BeginLightning(Vector2.New(0, 0), 1, 1, 1, 0, 1)");
    frames(3);
    EXPECT_EQ(Objects::alive(), alive);
    EXPECT_EQ(errors().size(), 2u);
}

}  // namespace
}  // namespace client
