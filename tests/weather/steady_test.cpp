// What a long game must not notice.
#include "engine/dice.h"
#include "scene/weather/rain/rain_look.h"
#include "scene/weather/rain/rain_splashes_look.h"
#include "tests/support/allocations.h"
#include "tests/weather/weather_yard.h"

namespace client {
namespace {

// Splashes and snow, registered and configured but not yet begun, around a hero whom the tests
// move. Rain is added just where a test needs it.
class LongWeather : public WeatherYard {
public:
    LongWeather() : hero(SceneObject::create("hero")->transform()) {
        weather().RegistRainSplashes("weather_splashing");
        weather().ConfigRainSplashesEffect({120, 30, 12, 0.2f, 0.2f, {3, 3, 3, 1}});
        prepare_snow();
    }
    void begin(Weather::Quality quality) {
        weather().BeginRainSplashing(&hero, quality);
        weather().BeginSnowing(&hero, &hero, quality);
    }

    Transform& hero;
};

TEST_F(LongWeather, NeedsNoNewMemory) {
    Graphics::set_device(nullptr);  // one that keeps nothing
    weather().RegistRain("weather_rainy");
    weather().ConfigRainEffect({});
    weather().BeginRaining(eye.get(), &hero, Weather::Quality::High);
    begin(Weather::Quality::High);
    const auto walk = [&] {
        hero.translate({0.3f, 0, 0.1f});
        frame();
    };
    // The first 400 steps let buffers grow to the size they need. The 100 counted ones then go 30
    // units along x, more than two cells of 12, so they include emitters that change their cells.
    for (int i = 0; i < 400; ++i) walk();
    // Asked after the walk, so that the walk itself runs in every build.
    if (!allocations_are_counted()) GTEST_SKIP() << "needs a sanitizer";
    EXPECT_EQ(allocations_of([&] {
                  for (int i = 0; i < 100; ++i) walk();
              }),
              0);
}

TEST_F(LongWeather, LeavesNothingBehind) {
    // Ends with a frame, so that both counts of living objects are taken in the same state.
    const auto stop = [&] {
        weather().StopRainSplashing();
        weather().StopSnowing();
        frame();
    };
    // A first run comes before the count: objects that are made once and kept for later belong to
    // the normal state and are no leak.
    begin(Weather::Quality::Low);
    frames(64);
    stop();
    const std::size_t objects = Objects::alive();
    // A fixed seed gives the same order of calls on each run, so a failure can be repeated.
    Dice dice(1);
    for (int i = 0; i < 300; ++i) {
        // Nothing keeps the calls in pairs: a kind may begin twice with another quality, or stop
        // when it isn't running.
        const auto quality = Weather::Quality(dice.between(1, 3));
        switch (dice.between(0, 3)) {
            case 0:
                weather().BeginRainSplashing(&hero, quality);
                break;
            case 1:
                weather().BeginSnowing(&hero, &hero, quality);
                break;
            case 2:
                weather().StopRainSplashing();
                break;
            case 3:
                weather().StopSnowing();
                break;
        }
        // Up to 9 along an axis is more than half a cell of 12, so some steps also shift the grid
        // of splashes.
        hero.translate({dice.between(-9.0f, 9.0f), 0, dice.between(-9.0f, 9.0f)});
        frame();
    }
    stop();
    EXPECT_EQ(Objects::alive(), objects);
}

TEST_F(LongWeather, StandsAnyNumbersOfAScript) {
    begin(Weather::Quality::Low);
    // In Lua the first three are NaN and the two infinities. Doubling 3e38 goes beyond the largest
    // float, and 2^31 is one more than a 32-bit int can hold.
    for (const char* number : {"0/0", "1/0", "-1/0", "3e38", "-3e38", "2^31", "-1", "0"}) {
        lua("local n = " + std::string(number) + R"(
            local three, four = Vector3.New(n, n, n), Vector4.New(n, n, n, n)
            local weather = WeatherSystem.WeatherController.GetInstance()
            weather:ConfigRainSplashesEffect(n, n, n, n, n, four)
            weather:ConfigSnowEffect(n, n, n, n, n, n, n, n, n, n, n, four, four, n, n, n, three, three, three,
                n, n, three, three, three, n, n, n, n, four, n, n, three, n, n, n, n, n, n)
        )");
        frames(8);
        // The frames before this draw with a resting hero, those after it with one who has moved,
        // as positions are computed from the same numbers.
        hero.set_position({5, 0, 5});
        frames(8);
    }
}

}  // namespace
}  // namespace client
