/*
 * Hands this folder's classes to `Classes::add` in one list; `Screen` comes with the header of
 * `Device`, the others have headers of their own.
 */
#include "engine/application/classes.h"

#include "engine/application/application.h"
#include "engine/application/device.h"
#include "engine/application/input.h"
#include "engine/application/preferences.h"
#include "engine/application/profiler.h"
#include "engine/application/quality.h"
#include "engine/application/stopwatch.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"

namespace engine {

void add_application_classes() {
    Classes::add<Application, Device, Input, Preferences, Profiler, Quality, Screen, Stopwatch,
                 Time>();
}

}  // namespace engine
