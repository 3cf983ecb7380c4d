// `VLog`: the one log of the client. Every subsystem, the scripts and the script host write
// through it, from any thread.
//
//     VLog::Log("loaded {0} of {1}", name, count);     // formatted only when there are arguments
//
// Where a line goes depends on the switches below, which the engine configuration sets: to the
// remote console's hook, the engine's console, this run's file "log_<date>.log" in the writable
// folder, and the native log agents. Before `OpenLog` only the first two are there; `QuitGame`
// ends the agents. Lines of different threads never mix, and each file line is on disk when the
// call returns.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "core/format.h"

namespace client {

enum LogLevel { kCritical, kError, kMaintance, kWarn, kInfo, kDebug, kLogLevelCount };

class VLog {
public:
    // Rotates the previous run's file to "last_log.log" and opens this run's in `folder`.
    static void OpenLog(const std::string& folder);
    static void QuitGame();

    template <typename... Args>
    static void Log(std::string_view content, const Args&... args) {
        engine_log(kInfo, content, args...);
    }
    template <typename... Args>
    static void LogWarning(std::string_view content, const Args&... args) {
        engine_log(kWarn, content, args...);
    }
    template <typename... Args>
    static void LogError(std::string_view content, const Args&... args) {
        engine_log(kError, content, args...);
    }

    using Args = std::span<const FormatArg>;
    static void EngineLog(int level, std::string_view content, Args args = {});
    static void LuaLog(int level, std::string_view content);
    static void DebugLog(int level, std::string_view content, Args args = {});
    static void PerformanceLog(int level, std::string_view content, Args args = {});

private:
    template <typename... Values>
    static void engine_log(int level, std::string_view content, const Values&... values) {
        const std::initializer_list<FormatArg> list{FormatArg(values)...};
        EngineLog(level, content, {list.begin(), list.size()});
    }
};

}  // namespace client
