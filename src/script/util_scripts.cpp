/*
 * Connects `Util` with the script system. Nearly everything is handed straight on to the script
 * manager, the loader or `ObjectTranslator`; only `GetStackTraceModelName` does work of its own,
 * walking Lua's call stack.
 */
#include "core/util/util.h"
#include "script/lua_loader.h"
#include "script/lua_script_mgr.h"
#include "script/object_translator.h"

namespace client {

std::string Util::LuaPath(const std::string& name) {
    // "main" and "main.lua" both lead to "lua_source/main.lua". A file that doesn't exist gives an
    // empty path.
    const std::string path = "lua_source/" + name + (name.ends_with(".lua") ? "" : ".lua");
    return LuaLoader::Instance().IsFileExist(path) ? path : "";
}

void Util::AddSearchPath() {
    const std::string folder = GetWritablePath("");
    VLog::Log("AddSearchPath : {0}", folder);
    Singleton<LuaScriptMgr>::Instance().AddSearchPath(folder);
}

bool Util::IsFunctionExist(std::string_view funName) {
    return Singleton<LuaScriptMgr>::Instance().IsFuncExists(funName);
}

std::string Util::StackTrace() { return LuaScriptMgr::Traceback(); }

std::string Util::GetStackTraceModelName() {
    constexpr std::string_view kLeftOut = "ResponseWrite,ResponseWriteError,";  // and its pieces
    lua_State* L = Singleton<LuaScriptMgr>::Instance().GetL();
    std::string names;
    lua_Debug caller{};
    // Level 0 is the running function itself, so the walk starts at its caller.
    for (int level = 1; lua_getstack(L, level, &caller); ++level) {
        lua_getinfo(L, "n", &caller);
        // The name is searched for within the list, so a function called "Error" is left out as
        // well.
        if (!caller.name || kLeftOut.find(caller.name) != kLeftOut.npos) continue;
        // Callers are put in front: "b" at level 1 and "a" at level 2 give "a()->b()".
        names = std::string(caller.name) + "()" + (names.empty() ? "" : "->") + names;
    }
    return names;
}

void Util::DoLuaString(std::string_view s) { Singleton<LuaScriptMgr>::Instance().DoString(s); }

void Util::ReloadLua() { Singleton<LuaScriptMgr>::Instance().ReloadFile(); }

void Util::ClearLuaPak() { LuaLoader::Instance().ClearLuaPak(); }

int Util::GetLuaObjectCount() { return ObjectTranslator::GetObjCnt(); }

int Util::GetLuaNullObjectCount() { return ObjectTranslator::GetNullObjCnt(); }

void Util::PrintLuaObject() { ObjectTranslator::PrintLuaObject(); }

}  // namespace client
