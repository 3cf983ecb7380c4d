// A clock's record: date, time and place on the globe. `TimeParam` is a part of a sky's parameters,
// `MyTime` the same as a component.
#pragma once

#include "engine/scene/component.h"

namespace client {

enum class TimeProgressMode : int { None, Simulated, OneDay, SystemTime };

struct TimeParam {
    int Years = 1, Days = 1;  // both from 1; more days than a year has go on into the next
    float Latitude = 0, Longitude = 0;
    float dayNightSwitch = 0.45f;  // a `solarTime` below this is night

    // The clock writes these. The last two go from 0 to 1 with the height of sun and moon: 1 is
    // straight above, and about 0.476 on the horizon.
    int Hours = 12, Minutes = 0, Seconds = 0;
    float solarTime = 0, lunarTime = 0;

    // Only stored.
    TimeProgressMode ProgressTime = TimeProgressMode::Simulated;
    int DaysInYear = 365, utcOffset = 0;
    float DayLengthInMinutes = 5, NightLengthInMinutes = 5;

    static void describe(engine::Describe<TimeParam>& c);
};

class MyTime : public engine::Component, public TimeParam {
public:
    static void describe(engine::Describe<MyTime>& c);
};

}  // namespace client
