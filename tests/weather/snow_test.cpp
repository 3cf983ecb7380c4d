/*
 * Checks where the parts of the snow stand and turn, how many flakes they hold, and how the whole
 * looks. The fixture registers and configures the snow first, then begin() starts it with one
 * transform for the ground and one for the moving reference. The placement test sets a look and
 * moves the reference, and one frame later compares the parts with places worked out by hand. The
 * other tests let many frames pass, until the particles have filled up.
 */
#include "scene/weather/snow.h"

#include <numbers>

#include "scene/weather/snow_look.h"
#include "tests/weather/weather_yard.h"

namespace client {
namespace {

class SnowWeather : public WeatherYard {
public:
    SnowWeather()
        : ref(SceneObject::create("ref")->transform()),
          ground(SceneObject::create("ground")->transform()) {
        prepare_snow();
    }
    static Transform& part(const char* name) { return *kind<Snow>().transform().find(name); }
    void begin() const { weather().BeginSnowing(&ground, &ref, Weather::Quality::Low); }

    Transform &ref, &ground;
};

TEST_F(SnowWeather, KeepsItsPlacesAroundTheMovingReference) {
    SnowLook look;
    look.coldDomeRadius = 10;
    look.fixStretchEmitterScale = {20, 10, 5};
    look.fixStretchHeight = 3;
    look.tanStretchRadius = 4;
    look.tanStretchDistance = 2;
    look.pieceRadius = 5;
    look.pieceDistance = 7;
    const float quarter = std::numbers::pi_v<float> / 2;
    const Vector3 at(100, 20, 300);
    // Places are offsets from the reference. SnowStretch_FIX stands 5, the z of its emitter scale,
    // ahead and 3 up; facing straight up leaves no way ahead, so just the 3 remain. The angles of
    // SnowStretch_TAN belong to the world: with both a quarter turn its radius of 4 points to +z,
    // though the reference faces +x. Those of SnowPieces turn with the facing: there the 5 adds to
    // the distance of 7 and gives 12. Of {3, 4, 0} the level part counts, at full length: 7 ahead,
    // not less.
    const struct {
        const char* part;
        Vector3 facing;
        float theta, phi;
        Vector3 place, turns, into;  // a direction, and what the rotation makes of it
    } cases[]{
        {"SnowStretch_FIX", kRight, 0, 0, {5, 3, 0}, kForward, kRight},
        {"SnowStretch_FIX", -kForward, 0, 0, {0, 3, -5}, kUp, kUp},
        {"SnowStretch_FIX", kUp, 0, 0, {0, 3, 0}, kForward, kForward},
        {"SnowStretch_TAN", kRight, 0, 0, {2, 4, 0}, kForward, kForward},
        {"SnowStretch_TAN", kForward, quarter, 0, {4, 0, 2}, kUp, kRight},
        {"SnowStretch_TAN", kRight, quarter, quarter, {2, 0, 4}, kUp, kForward},
        {"SnowPieces", kForward, quarter, 0, {5, 0, 7}, kUp, kRight},
        {"SnowPieces", kRight, quarter, 0, {7, 0, -5}, kUp, -kForward},
        {"SnowPieces", kRight, quarter, quarter, {12, 0, 0}, kUp, kRight},
        {"SnowPieces", {3, 4, 0}, 0, 0, {7, 5, 0}, kForward, kRight},
        {"ColdDome", kRight, 0, 0, {0, -15, 0}, kUp, kUp},
    };
    // The dome lies at the height of the ground, not of the reference: 20 - 15 = 5.
    ground.set_position({0, 5, 0});
    begin();
    for (const auto& [name, facing, theta, phi, place, turns, into] : cases) {
        look.tanStretchTheta = look.pieceDirectionTheta = theta;
        look.tanStretchPhi = look.pieceDirectionPhi = phi;
        weather().ConfigSnowEffect(look);
        ref.set_position(at);
        ref.set_forward(facing);
        // The parts are compared after a frame, when they have followed both the new look and the
        // new facing.
        frame();
        EXPECT_NEAR(glm::distance(part(name).position(), at + place), 0, 1e-4) << name;
        // Turns a direction instead of comparing quaternions, as q and -q are the same rotation.
        EXPECT_NEAR(glm::distance(part(name).rotation() * turns, into), 0, 1e-3) << name;
    }
    EXPECT_NEAR(part("ColdDome").local_scale().y, 65, 1e-4);
}

TEST_F(SnowWeather, FallsUpToItsLimitsAndNotWithoutALifetime) {
    begin();
    const auto falling = [](const char* name) {
        return part(name).object().component<ParticleSystem>()->particles().size();
    };
    frames(256);
    // The limits 8, 40 and 150 come from prepare_snow(). One flake more or less is allowed, for
    // one may just have ended.
    EXPECT_NEAR(double(falling("SnowStretch_FIX")), 8, 1);
    EXPECT_NEAR(double(falling("SnowStretch_TAN")), 40, 1);
    EXPECT_NEAR(double(falling("SnowPieces")), 150, 1);
    weather().StopSnowing();
    SnowLook none;  // of any lifetime
    // The limits are high, so that an empty sky can't come from a limit of 0.
    none.fixStretchMax = none.tanStretchMax = none.pieceMax = 100;
    weather().ConfigSnowEffect(none);
    begin();
    frames(64);
    EXPECT_EQ(falling("SnowStretch_FIX") + falling("SnowStretch_TAN") + falling("SnowPieces"), 0u);
}

TEST_F(SnowWeather, LooksLikeSnow) {
    eye->set_background({0.42f, 0.48f, 0.56f, 1});
    look({0, 3.4f, -6}, {0, 1.9f, 2});
    // Comes before the snow begins, because it also seeds the particles; the picture depends on
    // that.
    Transform& feet = village();
    weather().BeginSnowing(&feet, &feet, Weather::Quality::Low);
    frames(100, 0.05);
    EXPECT_TRUE(shows("snow"));
}

}  // namespace
}  // namespace client
