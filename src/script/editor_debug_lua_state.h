// `EditorDebugLuaState`: lets editor tools read the scripts' tables, with the scripts taken from
// the project's folder instead of packages. Where there is no Lua state yet, one is started.
//
// The readers take a key and the table that it's in. A missing table or key is logged and gives a
// value made from nothing (black for a colour). Main thread only.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/lua/values.h"

namespace client {

class LuaScriptMgr;

class EditorDebugLuaState {
public:
    using Table = engine::LuaTable;

    static LuaScriptMgr& GetLuaScriptMgr();

    static Table GetGlobalTable(std::string_view name);  // made when missing
    static bool TableContainsKey(std::string_view key, const Table& table);
    static Table GetluaTableFromTable(std::string_view key, const Table& table);
    static std::optional<std::string> GetStringFromTalbe(std::string_view key, const Table& table);
    static float GetFloatFromTable(std::string_view key, const Table& table);
    static int GetIntFromTable(std::string_view key, const Table& table);
    static engine::Color GetColorFromTalbe(std::string_view key, const Table& table);
    static engine::Vector3 GetVector3FromTalbe(std::string_view key, const Table& table);

    static std::string LuaRootPath();
    // The file of a script, by its name or its place; empty, with an error, when there is none.
    static std::string LuaPath(std::string_view name);
};

}  // namespace client
