// A Lua state that knows this folder's classes, and what was logged meanwhile.
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/log/vlog.h"
#include "engine/lua/class_tables.h"
#include "engine/object/class_info.h"
#include "script/lua_script_mgr.h"

namespace client {

class ScriptState {
public:
    explicit ScriptState(std::initializer_list<const engine::ClassInfo*> classes) {
        lines().clear();
        VLog::remote_echo = [](std::string_view line) { lines().emplace_back(line); };
        LuaScriptMgr& scripts = Singleton<LuaScriptMgr>::Instance();
        lua_State* const L = scripts.GetL();
        lua_pushvalue(L, LUA_GLOBALSINDEX);
        for (const engine::ClassInfo* info : classes) {
            scripts.state().classes().bind(L, *info, info->name());
        }
        lua_pop(L, 1);
    }
    ~ScriptState() {
        LuaScriptMgr::Destroy();
        VLog::remote_echo = nullptr;
    }

    // The script's results, with a blank after each; its message when it fails.
    std::string run(const std::string& script) {
        lua_State* const L = LuaScriptMgr::Instance()->GetL();
        const int top = lua_gettop(L);
        std::string results;
        if (luaL_loadstring(L, script.c_str()) != 0 || lua_pcall(L, 0, LUA_MULTRET, 0) != 0) {
            results = lua_tostring(L, -1);
        } else {
            for (int i = top + 1; i <= lua_gettop(L); ++i) {
                lua_getglobal(L, "tostring");
                lua_pushvalue(L, i);
                lua_call(L, 1, 1);
                std::size_t length;
                const char* text = lua_tolstring(L, -1, &length);
                results.append(text, length) += ' ';
                lua_pop(L, 1);
            }
        }
        lua_settop(L, top);
        return results;
    }

    // Whether a line with this text was logged.
    static bool logged(std::string_view text) {
        return std::ranges::any_of(lines(), [text](const std::string& line) {
            return line.find(text) != std::string::npos;
        });
    }

private:
    static std::vector<std::string>& lines() {
        static std::vector<std::string> lines;
        return lines;
    }
};

}  // namespace client
