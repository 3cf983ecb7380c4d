// A Lua state that knows this folder's classes, within a `ClientTest`.
#pragma once

#include <string>
#include <vector>

#include "core/log/vlog.h"
#include "engine/lua/class_tables.h"
#include "engine/object/class_info.h"
#include "script/lua_script_mgr.h"
#include "tests/support/client_fixture.h"

namespace client {

class ScriptState {
public:
    explicit ScriptState(std::initializer_list<const engine::ClassInfo*> classes) {
        LuaScriptMgr& scripts = Singleton<LuaScriptMgr>::Instance();
        lua_State* const L = scripts.GetL();
        lua_pushvalue(L, LUA_GLOBALSINDEX);
        for (const engine::ClassInfo* info : classes) {
            scripts.state().classes().bind(L, *info, info->name());
        }
        lua_pop(L, 1);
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
    static bool logged(std::string_view text) { return ClientTest::logged(text) > 0; }
};

}  // namespace client
