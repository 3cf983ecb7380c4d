// `VLog`: the one log of the client. Every subsystem, the scripts and the script host write
// through it, from any thread.
//
//     VLog::Log("loaded {0} of {1}", name, count);     // formatted only when there are arguments
//
// Where a line goes depends on the switches below, which the engine configuration sets: to the
// remote console's hook, the engine's console, this run's file "log_<date>.log" in the writable
// folder, and the native log agents. Before `OpenLog` only the first two are there; `QuitGame`
// ends the agents. Lines of different threads never mix, and each file line is on disk when the
// call returns. A format that doesn't fit its arguments throws to the caller.
//
// Higher folders install the hooks. They are called on the thread that logs, with no lock held, so
// a hook may log in its turn.
#pragma once

#include <atomic>
#include <span>
#include <string>
#include <string_view>

#include "core/text/format.h"

struct lua_State;

namespace engine {
template <typename T>
class Describe;
}

namespace client {

enum LogLevel { kCritical, kError, kMaintance, kWarn, kInfo, kDebug, kLogLevelCount };

class VLog {
public:
    using Args = std::span<const FormatArg>;

    // The switches.
    static inline std::atomic<bool> m_out_to_file = true;           // all but the remote console
    static inline std::atomic<bool> m_log_to_xcode_logcat = false;  // the engine's console
    static inline std::atomic<bool> m_log_by_stream_write = false;  // the file of this run
    static inline std::atomic<bool> m_log_by_agent = true;          // the native agents
    static inline std::atomic<bool> m_up_bug_log_level = false;  // `LogWarningOrError` logs errors
    static inline std::atomic<bool> debugUILog = false;          // `IfLog` logs
    static inline std::atomic<int> m_record_level = kDebug;      // higher levels aren't written
    // Kept for scripts and reports; they change nothing here.
    static inline std::atomic<bool> m_out_to_console = false;
    static inline std::atomic<bool> m_log_isConfusion = false;

    // The hooks; each is a plain function, or a lambda that captures nothing.
    template <typename Result, typename... Values>
    using Hook = std::atomic<Result (*)(Values...)>;
    // Every line, whatever the switches.
    static inline Hook<void, std::string_view> remote_echo = nullptr;
    // Every error: `kEngineErrorType` or "lua", the text, and whether it may be uploaded.
    static inline Hook<void, std::string_view, std::string_view, bool> alertWindow = nullptr;
    static constexpr std::string_view kEngineErrorType = "engine";
    // Whether `LogDebug` logs.
    static inline Hook<bool> getOpenLogDebug = nullptr;

    // Rotates the previous run's file to "last_log.log" and opens this run's in `folder`.
    static void OpenLog(const std::string& folder);
    static void QuitGame();

    // Each takes the values for the text's "{0}", "{1}", or one `Args` that holds them.
    template <typename... Values>
    static void Log(std::string_view content, const Values&... values) {
        engine_log(kInfo, content, values...);
    }
    template <typename... Values>
    static void LogWarning(std::string_view content, const Values&... values) {
        engine_log(kWarn, content, values...);
    }
    template <typename... Values>
    static void LogError(std::string_view content, const Values&... values) {
        engine_log(kError, content, values...);
    }
    template <typename... Values>
    static void LogWarningOrError(std::string_view content, const Values&... values) {
        engine_log(m_up_bug_log_level ? kError : kWarn, content, values...);
    }
    template <typename... Values>
    static void LogEditor(std::string_view content, const Values&... values) {
        Log(content, values...);
    }
    template <typename... Values>
    static void LogWarningEditor(std::string_view content, const Values&... values) {
        LogWarning(content, values...);
    }
    template <typename... Values>
    static void LogTest(std::string_view content, const Values&... values) {
        LogWarning("TestTag: " + std::string(content), values...);
    }
    template <typename... Values>
    static void IfLog(std::string_view content, const Values&... values) {
        if (debugUILog) Log(content, values...);
    }
    template <typename... Values>
    static void LogDebug(std::string_view content, const Values&... values) {
        const auto open = getOpenLogDebug.load();
        if (open && open()) with_args(DebugLog, kDebug, content, values...);
    }
    // To all but the agents.
    template <typename... Values>
    static void PerformanceLog(std::string_view content, const Values&... values) {
        with_args(PerformanceLog, kInfo, content, values...);
    }

    static void EngineLog(int level, std::string_view content, Args args = {});
    static void LuaLog(int level, std::string_view content);
    static void DebugLog(int level, std::string_view content, Args args = {});
    static void PerformanceLog(int level, std::string_view content, Args args = {});

    // Hides a text among random marks, its own characters staying in their order.
    static std::string Confusion(std::string_view text);
    // `length` random characters out of `custom` and the chosen sets.
    static std::string GetRandomString(int length, bool useNum, bool useLow, bool useUpp,
                                       bool useSpe, std::string_view custom);
    // From 0 up to n, exclusively; 0 when n isn't positive.
    static int GetRandomByGuid(int n);

    // Scripts pass the values one by one: VLog.Log("loaded {0} of {1}", name, count)
    static void describe(engine::Describe<VLog>& c);
    static int LogForScripts(lua_State* L);  // `Log`, for functions of others that end in it

private:
    // The script host's messages come here from now on (script/debugger.cpp).
    static void AttachScriptHost();

    using Writer = void(int level, std::string_view content, Args args);

    static void with_args(Writer write, int level, std::string_view content, Args args) {
        write(level, content, args);
    }
    template <typename... Values>
    static void with_args(Writer write, int level, std::string_view content,
                          const Values&... values) {
        const std::initializer_list<FormatArg> list{FormatArg(values)...};
        write(level, content, {list.begin(), list.size()});
    }
    template <typename... Values>
    static void engine_log(int level, std::string_view content, const Values&... values) {
        with_args(EngineLog, level, content, values...);
    }
};

}  // namespace client
