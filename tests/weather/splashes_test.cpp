/*
 * Checks the nine emitters that splash around a target, in a grid of three by three cells. When
 * the target leaves the middle cell, emitters that still border the new middle stay where they are
 * and take the name of another cell, while the rest move to the far side. The tests therefore find
 * emitters by their current names and compare them before and after a step. Further tests cover
 * the height of the ground, the numbers of the look, the fallback to low quality, and roofs, whose
 * effect is counted in the pixels of a drawn picture.
 */
#include <cmath>

#include "engine/physics/collider.h"
#include "scene/weather/rain/rain_look.h"
#include "scene/weather/rain/rain_occluder.h"
#include "scene/weather/rain/rain_splashes.h"
#include "scene/weather/rain/rain_splashes_look.h"
#include "tests/weather/weather_yard.h"

namespace client {
namespace {

using Quality = Weather::Quality;

// Registers before it configures, which works at once because the yard brings assets within the
// call. The look has 120 splashes for the middle emitter, 30 for each other one, and cells 12
// wide.
class Splashes : public WeatherYard {
public:
    Splashes() : target(SceneObject::create("target")->transform()) {
        weather().RegistRainSplashes("weather_splashing");
        weather().ConfigRainSplashesEffect({120, 30, 12, 0.2f, 0.2f, {3, 3, 3, 1}});
    }

    Transform& target;

    void begin(Quality quality) const { weather().BeginRainSplashing(&target, quality); }

    // By the names of their cells, in the order of those.
    static std::vector<ParticleSystem*> emitters() {
        std::vector<ParticleSystem*> found;
        for (const char* name : {"TopLeft", "Top", "TopRight", "Left", "Center", "Right",
                                 "BottomLeft", "Bottom", "BottomRight"}) {
            found.push_back(
                kind<RainSplashes>().transform().find(name)->object().component<ParticleSystem>());
        }
        return found;
    }
    // The emitter that bears the name "Center" now. After a step into another cell this is a
    // different object, so a reference kept from before no longer means the middle.
    static ParticleSystem& center() { return *emitters()[4]; }
    // The height is that of the upper side: the box is 1 thick, so its centre lies half a unit
    // lower.
    static void add_floor(float height, const char* layer) {
        MeshRenderer* const floor = box({0, height - 0.5f, 0}, {90, 1, 90}, {});
        floor->object().set_layer(Layers::find(layer));
        floor->object().add_component<BoxCollider>();
    }
};

// For the cell that the target enters, the new cells of the emitters 1 to 9.
constexpr const char* kNewCells[]{"564897321", "456789123", "945678321", "231564897", "123456789",
                                  "312645978", "987234561", "789123456", "987612345"};

TEST_F(Splashes, FollowTheTargetIntoEveryCell) {
    begin(Quality::Low);
    for (int entered = 0; entered < 9; ++entered) {
        // Each round starts 100 further on. That is far beyond the grid, so it settles around the
        // new start, whatever the round before has left.
        const Vector3 start(100 * entered, 0, 0);
        target.set_position(start);
        frames(2);
        const std::vector<ParticleSystem*> before = emitters();
        std::vector<Vector3> places;
        for (const ParticleSystem* emitter : before)
            places.push_back(emitter->transform().position());

        // Cells count from the top left, with +z as the top: 0 gives (-1, 0, 1), 4 gives no way at
        // all and 8 gives (1, 0, -1).
        const Vector3 way(entered % 3 - 1, 0, 1 - entered / 3);
        // A step of 7.2 passes the border at 6 and stays below 18, where the grid would settle
        // anew instead of shifting.
        target.set_position(start + way * 12.0f * 0.6f);
        frame();
        const std::vector<ParticleSystem*> now = emitters();
        EXPECT_EQ(now[4], before[std::size_t(entered)]);
        // The middle moves by a whole cell of 12, though the target has gone just 7.2.
        const Vector3 middle = start + way * 12.0f + Vector3(0, 0.1f, 0);
        for (std::size_t i = 0; i < 9; ++i) {
            // For the step to the top left the row is "564897321": the emitter of cell 1 becomes
            // the middle one, 5, and that of cell 5 becomes 9. Both keep their places; the emitter
            // of cell 9 becomes 1 and has to move.
            const auto cell = std::size_t(kNewCells[entered][i] - '1');
            EXPECT_EQ(now[cell], before[i]) << entered << ", " << i;
            const Vector3 wanted =
                middle + Vector3(int(cell % 3) - 1, 0, 1 - int(cell / 3)) * 12.0f;
            EXPECT_NEAR(glm::distance(before[i]->transform().position(), wanted), 0, 1e-4);
            const Vector3 off = places[i] - middle;
            // One cell is 12 wide, so 13 takes in the new middle and its neighbours, with some
            // room for rounding. Emitters that stood there must not have moved, or visible
            // splashes would jump.
            if (std::max(std::abs(off.x), std::abs(off.z)) > 13) continue;
            EXPECT_NEAR(glm::distance(before[i]->transform().position(), places[i]), 0, 1e-4)
                << "borders the new middle";
        }
    }
}

TEST_F(Splashes, ChangeCellsOnlyBeyondTheMiddleOne) {
    begin(Quality::Low);
    // Exactly 6 still belongs to the middle cell, but -6 already to the next one. The next cell
    // reaches to 18 on both sides. Beyond that the grid centres on the target itself, as 18.1
    // shows, and not on a multiple of 12.
    const struct {
        Vector3 way;
        Vector3 middle;  // of the grid then
    } cases[]{
        {{6, 0, 0}, {0, 0.1f, 0}},         {{6.1f, 0, 0}, {12, 0.1f, 0}},
        {{-6, 0, 0}, {-12, 0.1f, 0}},      {{0, 0, 18}, {0, 0.1f, 12}},
        {{-18, 0, -18}, {-12, 0.1f, -12}}, {{18.1f, 3, 0}, {18.1f, 3.1f, 0}},
        {{24, 0, 0}, {24, 0.1f, 0}},
    };
    for (const auto& [way, middle] : cases) {
        // A jump far away and back centres the grid on the origin again, so that no case depends
        // on the one before.
        target.set_position({0, 0, 500});
        frame();
        target.set_position(Vector3(0));
        frame();
        target.set_position(way);
        frame();
        EXPECT_NEAR(glm::distance(center().transform().position(), middle), 0, 1e-4) << way.x;
    }
}

TEST_F(Splashes, LieOnTheGroundBelowTheTarget) {
    add_floor(-3, "Terrain");
    add_floor(-1, "Default");
    target.set_position({0, 0, 0});
    begin(Quality::Medium);
    frame();
    // The terrain at -3 counts, plus 0.1, although the other floor is nearer to the target. With
    // high quality below, the splashes stay 0.1 above the target itself.
    EXPECT_NEAR(center().transform().position().y, -2.9f, 1e-4);
    begin(Quality::High);
    frame();
    EXPECT_NEAR(center().transform().position().y, 0.1f, 1e-4);
    begin(Quality::Low);
    // The floors end at x = 45, so nothing lies below 80 and the target's own height of 5 is used.
    target.set_position({80, 5, 0});
    frames(2);
    EXPECT_NEAR(center().transform().position().y, 5.1f, 1e-4) << "there is no ground";
}

TEST_F(Splashes, AreAsManyAndAsLargeAsTheLookSays) {
    begin(Quality::Low);
    // Together the radii make 18, half the width of three cells of 12.
    EXPECT_EQ(center().shape.ring_radius, 9.25f);
    EXPECT_EQ(center().shape.tube_radius, 8.75f);
    frames(96);
    for (const ParticleSystem* emitter : emitters()) {
        EXPECT_EQ(emitter->particles().size(), emitter == &center() ? 120u : 30u);
        EXPECT_EQ(emitter->particles()[0].size, Vector2(0.2f));
    }
    const float delay = center().start_delay.from;
    weather().ConfigRainSplashesEffect({5, 2, 12, 0.2f, 0, {}});
    // A new look applies to a running emitter too: its rate follows the new count of 5, a hundred
    // times that.
    EXPECT_EQ(center().rate, 500);
    EXPECT_NE(center().start_delay.from, delay);
}

TEST_F(Splashes, CountAsLowWhereTheirShaderIsNotSupported) {
    Shader::find("Weather/RainSplash")->set_broken();
    begin(Quality::High);
    EXPECT_EQ(kind<RainSplashes>().quality(), Quality::Low);
}

TEST_F(Splashes, LookLikeRainOnTheGround) {
    eye->set_background({0.36f, 0.4f, 0.45f, 1});
    look({0, 2.2f, -4}, {0, 0.4f, 2});
    village();
    weather().BeginRainRipples();
    begin(Quality::Low);
    frames(80, 0.03);
    EXPECT_TRUE(shows("splashes"));
}

// How many pixels are bright where one sees the middle of a level, and what is beside it.
std::pair<int, int> splashes_seen(const Camera& eye, float level) {
    const Image picture = *decode_image(Graphics::capture());
    std::pair<int, int> seen;
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            // On the black background, with dark boxes and a dark sky, half of full green is
            // reached by splashes and not by the ground.
            if (picture.pixels[std::size_t(y * picture.width + x)].g < 128) continue;
            const Ray ray = eye.screen_ray({x, y, 0});
            // Where the ray meets the level: from a height of 2 with a slope of -0.1, that is 20
            // along the ray to level 0. A ray that rises gets a negative way and so a place behind
            // the eye at z = -12, which the limit on z drops.
            const float way = (level - ray.origin.y) / ray.direction.y;
            const Vector3 place = ray.origin + ray.direction * way;
            if (std::abs(place.z) > 4) continue;
            // The roof ends at 5 on each side. Half a unit on both sides of its edge is left out,
            // since a splash has some width.
            seen.first += std::abs(place.x) < 4.5f;
            seen.second += std::abs(place.x) > 5.5f;
        }
    }
    return seen;
}

TEST_F(Splashes, StandOnARoofAndNotUnderIt) {
    draw_off_screen(640, 360);
    eye->set_background({0, 0, 0, 1});
    look({0, 2, -12}, {0, 0.5f, 0});
    RenderSettings::ambient_sky_color = RenderSettings::kDarkSky;  // as in a new map
    box({0, -0.5f, 0}, {90, 1, 90}, {0.1f, 0.1f, 0.1f, 1});
    Transform &roof = box({0, 3, 0}, {10, 0.3f, 10}, {0.1f, 0.1f, 0.1f, 1})->transform(),
              &mark = SceneObject::create("mark")->transform();
    mark.object().add_component<RainOccluder>();
    roof.set_parent(&SceneObject::create("house")->transform());
    mark.set_parent(roof.parent());
    weather().RegistRain("weather_rainy");
    weather().ConfigRainSplashesEffect({500, 100, 12, 0.3f, 0.2f, {3, 3, 3, 1}});

    // Medium comes after high, so it would also show if the roof went on holding off splashes from
    // the round before.
    for (const Quality quality : {Quality::Low, Quality::High, Quality::Medium}) {
        weather().BeginRaining(eye.get(), nullptr, quality);
        weather().ConfigRainEffect({});  // which isn't seen
        begin(quality);
        frames(24, 0.06);
        const auto [under, beside] = splashes_seen(*eye, 0);
        EXPECT_GT(beside, 20);
        if (quality == Quality::High) {
            EXPECT_EQ(under, 0);
            look({0, 8, -12}, {0, 1.5f, 0});
            frame();
            // The upper side of the roof is at 3 + 0.3 / 2 = 3.15. From a height of 2 the eye
            // can't see it, so it rises to 8 first and goes back for the next round.
            EXPECT_GT(splashes_seen(*eye, 3.15f).first, 20);
            look({0, 2, -12}, {0, 0.5f, 0});
        } else {
            EXPECT_GT(under, 20);
        }
        weather().StopRaining();
    }
}

}  // namespace
}  // namespace client
