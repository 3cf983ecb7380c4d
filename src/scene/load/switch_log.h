// The lines that tell how a switch of maps goes.
#pragma once

#include <string>

#include "core/log/vlog.h"
#include "engine/application/time.h"

namespace client {

inline float real_time() { return static_cast<float>(engine::Time::real()); }

template <typename... Values>
void log_switch(const char* content, const Values&... values) {
    VLog::Log(std::string("[KeyPath] [SwitchScene] ") + content, values...);
}

}  // namespace client
