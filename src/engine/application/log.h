// The engine's log: lines go to the console and to everyone who listens.
//
//     log_error("no component of class " + name);
//     log_messages().add([](LogKind kind, const std::string& text) { ... });
//
// Any thread may log. Listeners are called on the main thread: at once for what it logs itself, at
// the next `deliver_log_messages`, which every frame begins with, for what others do. What a
// listener logs reaches the console only.
#pragma once

#include <string>
#include <string_view>

#include "engine/application/event.h"

namespace engine {

enum class LogKind { kInfo, kWarning, kError };

void log(LogKind kind, std::string_view text);
inline void log_info(std::string_view text) { log(LogKind::kInfo, text); }
inline void log_warning(std::string_view text) { log(LogKind::kWarning, text); }
inline void log_error(std::string_view text) { log(LogKind::kError, text); }

Event<LogKind, const std::string&>& log_messages();
void deliver_log_messages();

}  // namespace engine
