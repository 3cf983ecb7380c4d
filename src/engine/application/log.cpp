/*
 * Writes each line to the console from the thread that logs it, then hands it to the listeners.
 * `log` calls them directly on the main thread and otherwise queues the line in `waiting`, which
 * `deliver_log_messages` empties.
 */
#include "engine/application/log.h"

#include <cstdio>

#include "engine/object/main_thread.h"
#include "engine/reset.h"
#include "engine/threads/inbox.h"

namespace engine {
namespace {

Inbox<std::pair<LogKind, std::string>> waiting;  // logged by other threads

void tell_listeners(LogKind kind, const std::string& text) {
    static bool telling = false;
    // Without this a listener that logs would call itself again without end.
    if (telling) return;
    telling = true;
    log_messages()(kind, text);
    telling = false;
}

const Reset reset{[] { waiting.take(); }};

}  // namespace

void log(LogKind kind, std::string_view text) {
    std::FILE* console = kind == LogKind::kInfo ? stdout : stderr;
    std::string line(text);
    // The line break goes out in the same write as the text, so that lines of several threads
    // don't mix; listeners get the text without it.
    line += '\n';
    std::fwrite(line.data(), 1, line.size(), console);
    line.pop_back();
    if (on_main_thread()) return tell_listeners(kind, line);
    waiting.put({kind, std::move(line)});
}

Event<LogKind, const std::string&>& log_messages() {
    static Event<LogKind, const std::string&> event;
    return event;
}

void deliver_log_messages() {
    for (const auto& [kind, text] : waiting.take()) tell_listeners(kind, text);
}

}  // namespace engine
