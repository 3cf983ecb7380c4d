/*
 * Lists the fields of a clock's record by name, once for both types that carry it, the plain
 * TimeParam and the component MyTime.
 */
#include "scene/sky/time_param.h"

#include "engine/object/describe.h"

namespace client {
namespace {

// A template, since each type has a Describe of its own; a field added to the list here is stored
// for both.
template <typename T>
void describe_time(engine::Describe<T>& c) {
    c.template stored<&T::ProgressTime>("ProgressTime")
        .template stored<&T::Seconds>("Seconds")
        .template stored<&T::Minutes>("Minutes")
        .template stored<&T::Hours>("Hours")
        .template stored<&T::Days>("Days")
        .template stored<&T::Years>("Years")
        .template stored<&T::DaysInYear>("DaysInYear")
        .template stored<&T::DayLengthInMinutes>("DayLengthInMinutes")
        .template stored<&T::NightLengthInMinutes>("NightLengthInMinutes")
        .template stored<&T::utcOffset>("utcOffset")
        .template stored<&T::Latitude>("Latitude")
        .template stored<&T::Longitude>("Longitude")
        .template stored<&T::solarTime>("solarTime")
        .template stored<&T::lunarTime>("lunarTime")
        .template stored<&T::dayNightSwitch>("dayNightSwitch");
}

}  // namespace

void TimeParam::describe(engine::Describe<TimeParam>& c) { describe_time(c); }

// The component's base is described first; TimeParam has no base to describe.
void MyTime::describe(engine::Describe<MyTime>& c) { describe_time(c.base<Component>()); }

}  // namespace client
