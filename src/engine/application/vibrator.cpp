/*
 * Asks the back end's function, if one is set, for half a second of shaking, and warns once when
 * nothing shakes.
 */
#include "engine/application/vibrator.h"

#include <utility>

#include "engine/application/log.h"
#include "engine/reset.h"

namespace engine {
namespace {

constexpr int kMilliseconds = 500;

bool warned = false;
const Reset reset{warned};

}  // namespace

void Vibrator::vibrate() {
    if (shake && shake(kMilliseconds)) return;
    if (!std::exchange(warned, true)) log_warning("there is nothing that can vibrate");
}

}  // namespace engine
