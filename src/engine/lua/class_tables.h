// `ClassTables`: what a described class is to scripts.
//
//     UILabel.New()  UILabel()          constructor      label:AssumeNaturalSize()   functions
//     UILabel.Overflow.ResizeFreely     enumerations     label.text = "..."          properties
//     UIRect.AnchorPoint                nested classes
//
// A class's table is made from its description when a script first meets the class or one of its
// objects; `bind` only gives it its name. It holds what its bases have too. A class that is bound
// again stays the same table.
#pragma once

#include <deque>
#include <lua.hpp>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/lua/member.h"

namespace engine::lua {

class ClassTables {
public:
    // Makes the class known as `name` in the table on top of the stack.
    void bind(lua_State* L, const ClassInfo& info, std::string_view name);

    void push_class(lua_State* L, const ClassInfo& info);
    void push_metatable(lua_State* L, const ClassInfo& info);  // that of its objects

    // The class whose table stands there; null when it's anything else.
    static const ClassInfo* class_at(lua_State* L, int index);

private:
    friend class State;

    void open(lua_State* L);
    void make(lua_State* L, const ClassInfo& info);
    void wrap_spread(lua_State* L, const Member& member) const;
    void add_functions(lua_State* L, const ClassInfo& info, int table);

    int complete_ = 0;  // registry reference of the function that joins a class's tables
    int wrap_ = 0;      // and of the one that wraps a spread property, see `Member::spread`
    std::unordered_map<const ClassInfo*, int> metatables_;
    std::deque<std::vector<const Member*>> overloads_;
};

// "Class.Member" of the bound function that runs in the frame `skip` bound functions up, counted
// from the innermost; empty when there is none.
std::string bound_name(lua_State* L, int skip = 0);

// Pushes "file:line:" of the script that called the running C function.
void push_script_place(lua_State* L);

// The member that the running C function stands for; null when it's not a bound one.
const Member* running_member(lua_State* L);

}  // namespace engine::lua
