// `LuaBinder`: decides when scripts get to know which class.
//
//     LuaBinder::BindFirst(L);        // before the first screen
//     LuaBinder::Bind(L);             // queues all others, once
//     LuaBinder::FrameRegister();     // each frame: the next five
//     LuaBinder::RegisterAll();       // the rest, before the game's scripts start
//
// A class that is rarely used can be announced instead (`AddDynamicBind`): scripts see a
// placeholder, and the first read of any of its fields registers the real one. Which classes there
// are says `bound_classes.h`. Main thread only.
#pragma once

#include <functional>
#include <lua.hpp>
#include <string>
#include <string_view>

namespace client {

class LuaBinder {
public:
    // Adds a class to the table on top of the stack.
    using Routine = std::function<void(lua_State* L)>;

    static void BindFirst(lua_State* L);
    static void Bind(lua_State* L);
    static void FrameRegister();
    static void RegisterAll();
    static inline bool register_over = false;  // nothing is queued any more

    static void AddDynamicBind(const std::string& type_name, Routine routine,
                               const std::string& module, lua_State* L);
    // Registers an announced class. Throws `ScriptError` when it isn't, or not any more.
    static void RegisterOne(const std::string& name);
    static std::string GetLuaBindString(std::string_view type_name, std::string_view module);
};

}  // namespace client
