#include "engine/graphics/shading/shader_time.h"

#include <cmath>

#include "engine/application/time.h"

namespace engine {

double shader_time() { return std::fmod(Time::now(), 7100); }

}  // namespace engine
