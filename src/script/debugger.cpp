/*
 * Adds the scripts' traceback to errors and connects the empty hooks of `Debugger` to the log when
 * `AttachScriptHost` runs.
 */
#include "script/debugger.h"

#include "core/log/vlog.h"
#include "engine/reset.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

const engine::Reset reset{Debugger::log, Debugger::logWarning, Debugger::logError,
                          Debugger::luaLog};

}  // namespace

std::string Debugger::with_traceback(std::string_view text) {
    return std::string(text) + "\n " + LuaScriptMgr::Traceback();
}

void Debugger::LuaLog(int level, std::string_view text) {
    // Tested first, so no traceback is built when nobody listens.
    if (!luaLog) return;
    if (level == kError) {
        luaLog(level, with_traceback(text));
    } else {
        luaLog(level, text);
    }
}

void VLog::AttachScriptHost() {
    // Without captures, the lambdas convert to plain function pointers; the names inside are
    // `VLog`'s own functions, not the hooks.
    Debugger::log = [](std::string_view text, Args args) { Log(text, args); };
    Debugger::logWarning = [](std::string_view text, Args args) { LogWarning(text, args); };
    Debugger::logError = [](std::string_view text, Args args) { LogError(text, args); };
    Debugger::luaLog = [](int level, std::string_view text) { LuaLog(level, text); };
}

}  // namespace client
