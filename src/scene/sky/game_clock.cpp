/*
 * Turns a date and a time of day into places for sun, moon and stars. In a frame `step` advances
 * the hour, splits it into the record, joins it again as `internalHour`, and adds it to a day
 * number made from the date. The sun's orbit gives its right ascension and declination, and these
 * give its angles at the observer. The sun has to come before the stars and the moon's own orbit,
 * because it sets the `LST` they need.
 */
#include "scene/sky/game_clock.h"

#include <algorithm>
#include <cmath>

#include "engine/application/time.h"
#include "engine/finite.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/scene/transform.h"

namespace client {
namespace {

using engine::number_cast;
using engine::Vector3;

constexpr float kToRadians = 0.017453292f, kToDegrees = 57.29578f;
constexpr float kPi = 3.1415927f, kHalfPi = 1.5707964f;
constexpr float kMinute = 0.0166667f, kSecond = 0.000277778f;  // in hours

const engine::Property kStarsMatrix = "_StarsMatrix";

float sine(float degrees) { return std::sin(degrees * kToRadians); }
float cosine(float degrees) { return std::cos(degrees * kToRadians); }

// Both in radians.
struct Equatorial {
    float right_ascension, declination;
};
struct Horizontal {
    float from_zenith, azimuth;  // the azimuth from the north
};

// Turns the point about the x axis by `tilt` degrees, from the plane of the orbit to the
// equator's. Only ratios reach the angles, so the length of `p` doesn't matter. (0, 1, 0) with a
// tilt of 23.4 gets a right ascension of 90 degrees and a declination of 23.4.
Equatorial from_ecliptic(Vector3 p, float tilt) {
    const float y = p.y * cosine(tilt) - p.z * sine(tilt),
                z = p.y * sine(tilt) + p.z * cosine(tilt);
    return {std::atan2(y, p.x), std::atan2(z, std::sqrt(p.x * p.x + y * y))};
}

// At latitude 30, a body with hour angle and declination 0 has `south` 0.5 and `up` 0.866: it is
// 30 degrees from the zenith, and its azimuth is pi, due south.
Horizontal seen_from(float latitude, float sidereal_degrees, Equatorial body) {
    const float hour_angle = sidereal_degrees * kToRadians - body.right_ascension;
    const float x = std::cos(hour_angle) * std::cos(body.declination);
    const float west = std::sin(hour_angle) * std::cos(body.declination);
    const float z = std::sin(body.declination);
    const float south = x * sine(latitude) - z * cosine(latitude);
    const float up = x * cosine(latitude) + z * sine(latitude);
    return {kHalfPi - std::atan2(up, std::sqrt(south * south + west * west)),
            std::atan2(west, south) + kPi};
}

float brightness_at(float from_zenith) {
    // Comes to 1 - from_zenith / 3: 1 at the zenith, about 0.48 on the horizon, and 0 at the
    // nadir, where the clamp cuts off -0.05.
    return engine::clamp01(GameClock::Remap(from_zenith, -1.5f, 0, 1.5f, 1));
}

void place(engine::Transform& body, Horizontal at, const engine::Transform& root) {
    // If either angle isn't finite, neither is the sum, and the body keeps its last place.
    if (!std::isfinite(at.from_zenith + at.azimuth)) return;
    body.set_local_position(GameClock::OrbitalToLocal(at.from_zenith, at.azimuth));
    body.look_at(root.position());
}

}  // namespace

Vector3 GameClock::OrbitalToLocal(float theta, float phi) {
    return {std::sin(theta) * std::sin(phi), std::cos(theta), std::sin(theta) * std::cos(phi)};
}

float GameClock::Remap(float value, float from1, float to1, float from2, float to2) {
    return (value - from1) / (to1 - from1) * (to2 - from2) + from2;
}

bool GameClock::step(float& hours, bool runs, float hours_per_second) {
    if (runs) {
        // They differ when `hours` was set from outside; then the count goes on from there.
        // Otherwise the double keeps what rounding would lose: a real day moves about 0.0000046
        // hours in a 60th of a second, and floats near 17 are 0.0000019 apart.
        if (float(exact_hours_) != hours) exact_hours_ = hours;
        exact_hours_ =
            std::fmod(exact_hours_ + double(engine::Time::delta()) * hours_per_second, 24.0);
        hours = float(exact_hours_);
    }
    const auto clock = parts();
    if (!clock) return false;
    SetInternalTimeOfDay(hours);
    // Reads back what the line before has split, so `internalHour` moves in whole seconds and
    // agrees with the record.
    SetTime(clock->time.Hours, clock->time.Minutes, clock->time.Seconds);
    if (!CreateSystemDate()) return false;
    UpdateTimeSunAndMoonPosition();
    return true;
}

void GameClock::SetInternalTimeOfDay(float inHours) {
    const auto clock = parts();
    if (!clock) return;
    TimeParam& time = clock->time;
    time.Hours = number_cast<int>(inHours);
    // 6.25 leaves a rest of 0.25, which makes 15 minutes and only a rounding error for the
    // seconds.
    const float rest = inHours - float(time.Hours);
    time.Minutes = number_cast<int>(rest * 60);
    time.Seconds = number_cast<int>((rest - float(time.Minutes) * kMinute) * 3600);
}

void GameClock::SetTime(int hour, int minute, int seconds) {
    internalHour = float(hour) + float(minute) * kMinute + float(seconds) * kSecond;
    const auto clock = parts();
    if (!clock) return;
    clock->time.Hours = hour;
    clock->time.Minutes = minute;
}

std::optional<std::chrono::year_month_day> GameClock::CreateSystemDate() {
    namespace chrono = std::chrono;
    const auto clock = parts();
    if (!clock) return std::nullopt;
    const auto new_year = [](int year) -> std::int64_t {
        return chrono::sys_days(chrono::year(year) / 1 / 1).time_since_epoch().count();
    };
    const int year = clock->time.Years;
    // `Days` counts from 1 and may leave its year: 366 in 2023 is 1 January 2024, and 0 is 31
    // December 2022. The clamp only keeps `new_year` within its range; `exists` tests the year as
    // it was given.
    const std::int64_t day = new_year(std::clamp(year, 1, 9999)) + clock->time.Days - 1;
    const bool exists = year >= 1 && year <= 9999 && day >= new_year(1) && day < new_year(10000);
    if (!demands_.holds(clock->owner, exists, "Years", "and Days are outside the calendar")) {
        return std::nullopt;
    }
    return chrono::sys_days(chrono::days(day));
}

void GameClock::UpdateTimeSunAndMoonPosition() {
    const auto date = CreateSystemDate();
    if (!date) return;
    const int y = int(date->year()), m = int(unsigned(date->month()));
    // The divisions must drop their remainders. 1 January 2000 gives 734000 - 3500 + 30 + 1 -
    // 730530 = 1, so `d` is 1.25 at 6:00.
    const int whole_days =
        367 * y - 7 * (y + (m + 9) / 12) / 4 + 275 * m / 9 + int(unsigned(date->day())) - 730530;
    const float d = float(whole_days) + internalHour / 24;
    CalculateSunPosition(d, 23.4393f - 3.563e-7f * d, true);
    CalculateStarsPosition(LST);
}

void GameClock::CalculateSunPosition(float d, float ecl, bool simpleMoon) {
    const auto clock = parts();
    if (!clock) return;
    const float perihelion = 282.9404f + 4.70935e-5f * d, e = 0.016709f - 1.151e-9f * d;
    const float mean = 356.0470f + 0.9856002585f * d;
    // One step towards solving Kepler's equation, in degrees. It comes close because `e` is small.
    const float eccentric = mean + e * kToDegrees * sine(mean) * (1 + e * cosine(mean));
    const float x = cosine(eccentric) - e, y = sine(eccentric) * std::sqrt(1 - e * e);
    const float longitude = perihelion + std::atan2(y, x) * kToDegrees;
    const Vector3 ecliptic =
        Vector3(cosine(longitude), sine(longitude), 0) * std::sqrt(x * x + y * y);

    TimeParam& time = clock->time;
    // An hour is 15 degrees. With the sun's longitude and the observer's both 0, noon gives 180 +
    // 180 = 360, a full turn from the sun's right ascension of 0, so the sun is at its highest.
    // The sum isn't wrapped, as sine and cosine repeat anyway.
    LST = longitude + 180 + internalHour * 15 + time.Longitude;
    const Horizontal sun = seen_from(time.Latitude, LST, from_ecliptic(ecliptic, ecl));
    time.solarTime = brightness_at(sun.from_zenith);
    place(clock->sun, sun, clock->root);
    if (!simpleMoon) return;
    time.lunarTime = engine::clamp01(Remap(sun.from_zenith - kPi, -3, 0, 0, 1));
    // Half a turn less from the zenith, at the same azimuth, is the opposite point of the sphere.
    place(clock->moon, {sun.from_zenith - kPi, sun.azimuth}, clock->root);
}

// Reads `LST`, so `CalculateSunPosition` has to run first for the same moment. Replaces the place
// and the `lunarTime` that a simple moon was given.
void GameClock::CalculateMoonPosition(float d, float ecl) {
    const auto clock = parts();
    if (!clock) return;
    constexpr float e = 0.0549f, kAxis = 60.2666f, kCosTilt = 0.9959703f, kSinTilt = 0.08968351f;
    const float node = 125.1228f - 0.0529538083f * d, perigee = 318.0634f + 0.1643573223f * d;
    const float mean = (115.3654f + 13.0649929509f * d) * kToRadians;
    const float eccentric = mean + e * std::sin(mean) * (1 + e * std::cos(mean));
    const float x = kAxis * (std::cos(eccentric) - e), y = kAxis * 0.9984918f * std::sin(eccentric);
    const float u = std::atan2(y, x) * kToDegrees + perigee;
    const Vector3 ecliptic =
        Vector3(cosine(node) * cosine(u) - sine(node) * sine(u) * kCosTilt,
                sine(node) * cosine(u) + cosine(node) * sine(u) * kCosTilt, sine(u) * kSinTilt) *
        std::sqrt(x * x + y * y);

    const Horizontal moon = seen_from(clock->time.Latitude, LST, from_ecliptic(ecliptic, ecl));
    clock->time.lunarTime = brightness_at(moon.from_zenith);
    place(clock->moon, moon, clock->root);
}

void GameClock::CalculateStarsPosition(float siderealTime) {
    const auto clock = parts();
    if (!clock || !std::isfinite(siderealTime)) return;
    // The units are mixed, and stay so: star fields are painted to fit.
    const float turn = siderealTime + (siderealTime > 24 ? -24.0f : siderealTime < 0 ? 24.0f : 0);
    clock->stars.set_local_rotation(
        engine::from_euler({90 - clock->time.Latitude, clock->time.Longitude * kToRadians, 0}) *
        engine::from_euler({0, turn, 0}));
    // Has to follow the new rotation, or shaders would get the turn of the call before.
    engine::shader_globals().set(kStarsMatrix, clock->stars.world_to_local());
}

}  // namespace client
