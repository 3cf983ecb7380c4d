// `GameClock`: from a date and a time of day to where sun, moon and stars stand. A base of the two
// components that run one, `TimeCtrl` and `SkyMgr`, which only say where its parts are.
//
// Sun and moon are placed on the unit sphere around their parent, and face the sky's root. North
// is +z and east +x. The stars' turn also goes to shaders, as "_StarsMatrix". All of it is in
// single precision, so that clips can drive the hour too. In a day as long as ours a frame is too
// short for that: the clock keeps the rest. While a part is missing, or the date outside the years
// 1 to 9999, nothing moves.
#pragma once

#include <chrono>
#include <optional>

#include "engine/math.h"
#include "scene/sky/demands.h"
#include "scene/sky/time_param.h"

namespace client {

class GameClock {
public:
    float internalHour = 0;  // the record's time of day, to the second
    float LST = 0;           // the local sidereal angle at the last sun, in degrees

    void SetInternalTimeOfDay(float inHours);         // splits them into the record
    void SetTime(int hour, int minute, int seconds);  // the record doesn't get the seconds
    std::optional<std::chrono::year_month_day> CreateSystemDate();

    // The sun, the moon opposite it, and the stars, for the record's date and `internalHour`.
    void UpdateTimeSunAndMoonPosition();

    // `d`: days since the end of 1999; `ecl`: the tilt of the globe's axis, in degrees.
    void CalculateSunPosition(float d, float ecl, bool simpleMoon);
    void CalculateMoonPosition(float d, float ecl);  // by its own orbit
    void CalculateStarsPosition(float siderealTime);

    // From the zenith, and from +z towards +x, in radians.
    static engine::Vector3 OrbitalToLocal(float theta, float phi);
    static float Remap(float value, float from1, float to1, float from2, float to2);

protected:
    struct Parts {
        const engine::Component& owner;
        TimeParam& time;
        engine::Transform &root, &sun, &moon, &stars;
    };
    ~GameClock() = default;

    // One frame. Moves `hours` on if the clock runs; true when all stands as they say.
    bool step(float& hours, bool runs, float hours_per_second);

    Demands demands_;

private:
    virtual std::optional<Parts> parts() = 0;  // tells `demands_` what is missing

    double exact_hours_ = 0;  // counts as long as `hours` is what was made of it
};

// 24 and more is 0, as is what is no number; less than 0 is 24.
inline float within_day(float hours) { return hours < 0 ? 24 : hours < 24 ? hours : 0; }

}  // namespace client
