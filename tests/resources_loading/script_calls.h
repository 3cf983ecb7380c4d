// Lets a test of loading call the loaders as scripts do.
#pragma once

#include "engine/object/describe.h"
#include "script/lua_script_mgr.h"

namespace client {

// A Lua state that knows these classes, for as long as this lives.
class ScriptCalls {
public:
    template <typename... Class>
    static ScriptCalls knowing() {
        return ScriptCalls({&engine::class_of<Class>()...});
    }
    ~ScriptCalls() { LuaScriptMgr::Destroy(); }
    ScriptCalls(const ScriptCalls&) = delete;

    void run(std::string_view script) { EXPECT_TRUE(scripts_.DoString(script)) << script; }

    // The text of what a script works out.
    std::string value(const std::string& expression) {
        const auto results = scripts_.DoString("return tostring(" + expression + ")");
        return results && !results->empty() ? results->front().as<std::string>().value_or("") : "";
    }

private:
    explicit ScriptCalls(std::initializer_list<const engine::ClassInfo*> classes) {
        lua_State* const L = scripts_.GetL();
        lua_pushvalue(L, LUA_GLOBALSINDEX);
        for (const engine::ClassInfo* info : classes) {
            scripts_.state().classes().bind(L, *info, info->name());
        }
        lua_pop(L, 1);
    }

    LuaScriptMgr& scripts_ = Singleton<LuaScriptMgr>::Instance();
};

}  // namespace client
