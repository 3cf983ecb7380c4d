// `Debugger`: where the script host's messages go. Each of its hooks is empty until the log is
// opened; messages before that are dropped. Errors get the scripts' traceback.
#pragma once

#include <span>
#include <string_view>

#include "core/text/format.h"

namespace client {

class Debugger {
public:
    using Args = std::span<const FormatArg>;

    static inline void (*log)(std::string_view text, Args args) = nullptr;
    static inline void (*logWarning)(std::string_view text, Args args) = nullptr;
    static inline void (*logError)(std::string_view text, Args args) = nullptr;
    static inline void (*luaLog)(int level, std::string_view text) = nullptr;

    template <typename... Values>
    static void Log(std::string_view text, const Values&... values) {
        const std::initializer_list<FormatArg> args{FormatArg(values)...};
        if (log) log(text, {args.begin(), args.size()});
    }
    template <typename... Values>
    static void LogWarning(std::string_view text, const Values&... values) {
        const std::initializer_list<FormatArg> args{FormatArg(values)...};
        if (logWarning) logWarning(text, {args.begin(), args.size()});
    }
    template <typename... Values>
    static void LogError(std::string_view text, const Values&... values) {
        if (!logError) return;
        if constexpr (sizeof...(values) == 0) {
            logError(with_traceback(text), {});
        } else {
            logError(with_traceback(format(text, values...)), {});
        }
    }
    // A message from the side of the scripts. Levels are those of `VLog`.
    static void LuaLog(int level, std::string_view text);

private:
    static std::string with_traceback(std::string_view text);
};

}  // namespace client
