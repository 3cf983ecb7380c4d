/*
 * Wraps the engine's clock at `kShaderPeriod`, keeping its fractions of a second.
 */
#include "engine/graphics/shading/shader_time.h"

#include <cmath>

#include "engine/application/time.h"

namespace engine {

double shader_time() { return std::fmod(Time::now(), kShaderPeriod); }

}  // namespace engine
