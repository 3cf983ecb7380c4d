// The engine's own version, which the log tells beside the client's.
#pragma once

namespace engine {

inline constexpr const char* kVersion = "1.0";

}  // namespace engine
