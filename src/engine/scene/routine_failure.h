// Who hears of a routine that ended with an exception, when no other routine waits for it.
#pragma once

#include <string_view>

#include "engine/application/log.h"

namespace engine {

inline void (*report_routine_failure)(std::string_view text) = log_error;

}  // namespace engine
