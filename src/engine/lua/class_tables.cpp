/*
 * Makes, for each engine class that is asked for, a metatable for its objects and a table for the
 * class itself, and keeps them in the registry. `make` fills five tables with members, starting
 * from copies of the base's, and Lua code then builds the lookup functions over them. Bound C
 * functions carry their `Member` in upvalues, by which overloads, inheritance and error messages
 * find it again. `open` must run first, since `make` needs the two Lua functions that it stores.
 */
#include "engine/lua/class_tables.h"

#include <algorithm>
#include <stdexcept>

#include "engine/lua/convert.h"
#include "engine/lua/object_table.h"
#include "engine/object/class_info.h"

namespace engine::lua {
namespace {

// A class's metatable, the one of its objects, keeps the tables that it is made of.
enum Part { kClass = 1, kGetters, kSetters, kStaticGetters, kStaticSetters, kLastPart = 5 };

// Upvalues of every bound function: the mark, its `Member`, and for overloads the list of them.
const char kBound = 0;
// In the metatable of a class's table: its `ClassInfo`.
const char kClassInfo = 0;

// The leading = makes Lua show the rest as it stands. Code made for single properties bears the
// same name, so `push_script_place` recognises both.
constexpr const char* kClassCode = "=class";  // the name of the Lua code in this file

// Looks members up in Lua rather than in C++: that is what its compiler can see through.
constexpr std::string_view kComplete = R"(
local error, rawget, setmetatable, tostring = error, rawget, setmetatable, tostring

return function(name, class, getters, setters, static_getters, static_setters)
    local unknown = {
        __index = function(_, key)
            error(name .. " has no property '" .. tostring(key) .. "' that can be set", 3)
        end,
    }
    setmetatable(setters, unknown)
    setmetatable(static_setters, unknown)
    local function index(object, key)
        local get = getters[key]
        if get then return get(object) end
        return class[key]
    end
    local function newindex(object, key, value) return setters[key](object, value) end
    local meta = {
        __index = function(_, key)
            local get = static_getters[key]
            if get then return get() end
        end,
        __newindex = function(_, key, value) return static_setters[key](value) end,
        __tostring = function() return name end,
    }
    local new = rawget(class, "New")
    if new then
        meta.__call = function(_, ...) return new(...) end
    end
    setmetatable(class, meta)
    return index, newindex, meta
end
)";

// Leaves the compiled chunk on the stack without running it. The texts are fixed here, so a
// failure to compile is an error in the program and not in a script.
void load(lua_State* L, std::string_view text) {
    if (luaL_loadbuffer(L, text.data(), text.size(), kClassCode)) {
        throw std::logic_error(lua_tostring(L, -1));
    }
}

// Makes functions that make and read the table of a property's getter and setter: see
// `Member::spread`. Each property gets code of its own, which the compiler then fits to it.
//
// A quick setter is called through the foreign function interface, which the compiler follows: it
// then also drops a table that only the assignment needs. Interpreted, that would take longer.
constexpr std::string_view kWrap = R"lua(
local ffi, assert, ipairs, loadstring = require "ffi", assert, ipairs, loadstring
local concat, gsub, setmetatable, type = table.concat, string.gsub, setmetatable, type
local compiles = jit.status()

return function(get, set, quick_set, ...)
    local fields = { ... }
    local function list(text, separator)
        local parts = {}
        for i, field in ipairs(fields) do parts[i] = gsub(text, "%$", field) end
        return concat(parts, separator)
    end
    local quick = ""
    if compiles and quick_set then
        quick_set = ffi.cast("bool (*)(const void *, " .. list("double", ", ") .. ")", quick_set)
        quick = "if " .. list("type($) == 'number'", " and ") ..
            " and quick_set(object, " .. list("$", ", ") .. ") then return end"
    end
    local code = [[
        local get, set, quick_set, type, setmetatable = ...
        return function(object)
            local FIELDS, meta = get(object)
            return setmetatable({ MADE }, meta)
        end, set and function(object, value)
            if type(value) ~= "table" then return set(object, value) end
            local FIELDS = READ
            QUICK
            return set(object, FIELDS)
        end]]
    code = gsub(code, "%u%u+", {
        FIELDS = list("$", ", "), MADE = list("$ = $", ", "), READ = list("value.$", ", "),
        QUICK = quick,
    })
    return assert(loadstring(code, "=class"))(get, set, quick_set, type, setmetatable)
end
)lua";

int text_of_value(lua_State* L) {
    const Box* box = ObjectTable::at(L, 1);
    if (!box) return luaL_error(L, "object expected");
    const std::string text = text_of(*box);
    lua_pushlstring(L, text.data(), text.size());
    return 1;
}

// The upvalues hold bare addresses, so the member must outlive every closure made from it.
void push_bound(lua_State* L, const Member& member, Member::Function function) {
    lua_pushlightuserdata(L, const_cast<char*>(&kBound));
    lua_pushlightuserdata(L, const_cast<Member*>(&member));
    lua_pushcclosure(L, function, 2);
}

// The bound function's member and its overloads, as kept in its upvalues.
struct BoundFunction {
    // Null for functions that `push_bound` or `add_functions` didn't make.
    const Member* member = nullptr;
    const std::vector<const Member*>* overloads = nullptr;
};

// Tells bound functions from others by the address in the first upvalue, and leaves the stack as
// it found it. Takes any value: nil or a Lua function gives an empty result.
BoundFunction bound_function(lua_State* L, int index) {
    BoundFunction bound;
    if (!lua_iscfunction(L, index) || !lua_getupvalue(L, index, 1)) return bound;
    const bool ours = lua_touserdata(L, -1) == &kBound;
    lua_pop(L, 1);
    if (!ours) return bound;
    lua_getupvalue(L, index, 2);
    bound.member = static_cast<const Member*>(lua_touserdata(L, -1));
    lua_pop(L, 1);
    // Pushes something only when there is a third upvalue, which functions without overloads lack.
    // So the pop belongs inside.
    if (lua_getupvalue(L, index, 3)) {
        bound.overloads = static_cast<const std::vector<const Member*>*>(lua_touserdata(L, -1));
        lua_pop(L, 1);
    }
    return bound;
}

// Calls the first overload that the arguments fit. When none does, the last one of that many
// arguments says what is wrong.
int call_overload(lua_State* L) {
    const auto& overloads =
        *static_cast<const std::vector<const Member*>*>(lua_touserdata(L, lua_upvalueindex(3)));
    const int top = lua_gettop(L);
    // Starts with the first, so that there is one to report the error even if no overload takes
    // that many arguments.
    const Member* near = overloads.front();
    for (const Member* member : overloads) {
        // Functions of objects have the object in slot 1 and their arguments from 2 on. A call
        // with an object and two arguments has a top of 3, so 3 - 2 + 1 = 2 were given.
        const int first = member->kind == Member::kFunction ? 2 : 1;
        const int given = top - first + 1;
        if (given < member->required || given > member->arguments) continue;
        // An object of the wrong class rules the overload out before its arguments are looked at.
        if (first == 2 && !fits_object(L, 1, *member->owner)) continue;
        if (member->fits(L, first, given)) return member->call(L);
        near = member;
    }
    return near->call(L);
}

void push_value(lua_State* L, const Constant& constant) {
    if (const auto* number = std::get_if<double>(&constant.value)) {
        lua_pushnumber(L, *number);
    } else if (const auto* flag = std::get_if<bool>(&constant.value)) {
        lua_pushboolean(L, *flag);
    } else {
        const auto text = std::get<std::string_view>(constant.value);
        lua_pushlstring(L, text.data(), text.size());
    }
}

// `table` must be counted from the bottom of the stack, as the pushes here shift places counted
// from the top. A nil value removes the entry. The raw write passes by metatables, so it can't end
// up in a class's `__newindex`.
void set_raw(lua_State* L, int table, std::string_view key) {  // pops the value
    lua_pushlstring(L, key.data(), key.size());
    // The key has to lie below the value for `lua_rawset`.
    lua_insert(L, -2);
    lua_rawset(L, table);
}

void copy_entries(lua_State* L, int from, int to) {
    lua_pushnil(L);
    while (lua_next(L, from)) {
        // `lua_next` needs the key again for the next step, and `lua_rawset` pops the one it uses.
        // So a copy goes into the write.
        lua_pushvalue(L, -2);
        lua_insert(L, -2);
        lua_rawset(L, to);
    }
}

}  // namespace

// Each chunk is run once and returns a function, which is then kept in the registry: one completes
// a class, the other wraps properties.
void ClassTables::open(lua_State* L) {
    load(L, kComplete);
    lua_call(L, 0, 1);
    complete_ = luaL_ref(L, LUA_REGISTRYINDEX);
    load(L, kWrap);
    lua_call(L, 0, 1);
    wrap_ = luaL_ref(L, LUA_REGISTRYINDEX);
}

// Leaves just the metatable on the stack, and makes it on first use. Classes are known by the
// address of their `ClassInfo`.
void ClassTables::push_metatable(lua_State* L, const ClassInfo& info) {
    const auto found = metatables_.find(&info);
    if (found != metatables_.end()) return lua_rawgeti(L, LUA_REGISTRYINDEX, found->second);
    make(L, info);
}

void ClassTables::push_class(lua_State* L, const ClassInfo& info) {
    push_metatable(L, info);
    lua_rawgeti(L, -1, kClass);
    lua_remove(L, -2);
}

// Expects the table to add the class to on top of the stack, and leaves it there.
void ClassTables::bind(lua_State* L, const ClassInfo& info, std::string_view name) {
    const int module = lua_gettop(L);
    push_class(L, info);
    set_raw(L, module, name);
}

// Null for anything but a class's table. Other tables lack the key, and the nil that comes back
// reads as a null pointer. The key is an address, so no name in a metatable can clash with it.
const ClassInfo* ClassTables::class_at(lua_State* L, int index) {
    if (!lua_istable(L, index) || !lua_getmetatable(L, index)) return nullptr;
    lua_pushlightuserdata(L, const_cast<char*>(&kClassInfo));
    lua_rawget(L, -2);
    const auto* info = static_cast<const ClassInfo*>(lua_touserdata(L, -1));
    lua_pop(L, 2);
    return info;
}

void ClassTables::make(lua_State* L, const ClassInfo& info) {
    // Bases and nested classes are made from inside this call, so each level reserves its own
    // room.
    luaL_checkstack(L, 20, "class table");
    lua_newtable(L);
    const int metatable = lua_gettop(L);
    // Puts each part both in the metatable, under its number, and on the stack that many places
    // above it: the getters are entry 2 and lie at `metatable + 2`.
    for (int part = kClass; part <= kLastPart; ++part) {
        lua_newtable(L);
        lua_pushvalue(L, -1);
        lua_rawseti(L, metatable, part);
    }
    const auto table = [metatable](Part part) { return metatable + part; };

    if (info.base()) {
        push_metatable(L, *info.base());
        for (int part = kClass; part <= kLastPart; ++part) {
            lua_rawgeti(L, -1, part);
            // Copying everything down spares lookups from walking a chain of bases. Members of the
            // class itself come later and replace copies of the same name.
            copy_entries(L, lua_gettop(L), metatable + part);
            lua_pop(L, 1);
        }
        lua_pop(L, 1);
        lua_pushnil(L);  // a base's constructor makes the base
        set_raw(L, table(kClass), "New");
    }
    // Known from here on: nested classes may lead back to this one.
    lua_pushvalue(L, metatable);
    metatables_[&info] = luaL_ref(L, LUA_REGISTRYINDEX);

    // Has to follow the copying, because it finds the base's overloads in this table.
    add_functions(L, info, table(kClass));
    for (const Member& member : info.members()) {
        const bool own = member.kind == Member::kProperty;
        if (!own && member.kind != Member::kStaticProperty) continue;
        push_bound(L, member, member.call);
        if (member.set) {
            push_bound(L, member, member.set);
        } else {
            // Holds the setter's place. Stored below, it also removes a setter copied from the
            // base, so that assigning to a property without one raises the error for unknown
            // setters.
            lua_pushnil(L);
        }
        if (member.spread) wrap_spread(L, member);
        // The setter is on top, so it is stored first. `wrap_spread` leaves the two in the same
        // order.
        set_raw(L, table(own ? kSetters : kStaticSetters), member.name);
        set_raw(L, table(own ? kGetters : kStaticGetters), member.name);
    }
    for (const Constant& constant : info.constants()) {
        push_value(L, constant);
        set_raw(L, table(kClass), constant.name);
    }
    for (const Enumeration& enumeration : info.enumerations()) {
        lua_createtable(L, 0, static_cast<int>(enumeration.values.size()));
        for (const auto& [name, value] : enumeration.values) {
            lua_pushnumber(L, static_cast<lua_Number>(value));
            set_raw(L, lua_gettop(L) - 1, name);
        }
        set_raw(L, table(kClass), enumeration.name);
    }
    for (const auto nested : info.nested()) {
        // May come back to a class that is still being made, and then finds its metatable in the
        // list. The class table is the same one that is being filled, so it is complete in the
        // end.
        push_class(L, nested());
        set_raw(L, table(kClass), nested().name());
    }

    lua_rawgeti(L, LUA_REGISTRYINDEX, complete_);
    lua_pushlstring(L, info.name().data(), info.name().size());
    for (int part = kClass; part <= kLastPart; ++part) lua_pushvalue(L, metatable + part);
    // Passes the name and the five parts, and gets the index function, the assigning function and
    // the class table's metatable, which ends on top.
    lua_call(L, 1 + kLastPart, 3);
    lua_pushlightuserdata(L, const_cast<char*>(&kClassInfo));
    lua_pushlightuserdata(L, const_cast<ClassInfo*>(&info));
    lua_rawset(L, -3);
    lua_pop(L, 1);
    // The results are taken off from the top: first the assigning function, then the index
    // function.
    set_raw(L, metatable, "__newindex");
    set_raw(L, metatable, "__index");
    lua_pushcfunction(L, &ObjectTable::release_box);
    set_raw(L, metatable, "__gc");
    lua_pushcfunction(L, &text_of_value);
    set_raw(L, metatable, "__tostring");
    lua_pushlstring(L, info.name().data(), info.name().size());
    // With this field set, Lua's `setmetatable` also refuses to replace the metatable.
    set_raw(L, metatable, "__metatable");  // what scripts get in its place
    // Drops the five parts and leaves only the metatable, as callers of `push_metatable` expect.
    lua_settop(L, metatable);
}

// Puts the getter and the setter on top of the stack into Lua functions.
void ClassTables::wrap_spread(lua_State* L, const Member& member) const {
    lua_rawgeti(L, LUA_REGISTRYINDEX, wrap_);
    // Moves the function below its first two arguments, the getter and the setter. A nil setter
    // comes back as nil.
    lua_insert(L, -3);
    if (member.quick_set) {
        lua_pushlightuserdata(L, reinterpret_cast<void*>(member.quick_set));
    } else {
        // Keeps the third argument in place, since all from the fourth on are taken as field
        // names.
        lua_pushnil(L);
    }
    // With fields x and y, the made getter returns `{ x = x, y = y }`, and the made setter passes
    // `value.x, value.y` on. Values that aren't tables go to the plain setter as they are, and so
    // do fields that the quick setter turns down.
    for (const char* field : member.spread->fields) lua_pushstring(L, field);
    lua_call(L, 3 + static_cast<int>(member.spread->fields.size()), 2);
}

void ClassTables::add_functions(lua_State* L, const ClassInfo& info, int table) {
    const auto is_function = [](const Member& member) {
        return member.kind == Member::kFunction || member.kind == Member::kStaticFunction;
    };
    const auto members = info.members();
    for (auto member = members.begin(); member != members.end(); ++member) {
        const auto same_name = [&](const Member& other) {
            return is_function(other) && other.name == member->name;
        };
        // Handles a name at its first function only; that pass gathers the later ones too.
        if (!is_function(*member) || std::find_if(members.begin(), member, same_name) != member) {
            continue;
        }
        std::vector<const Member*> overloads;
        // One that takes the same as an earlier one is hidden by it.
        const auto add = [&](const Member* other) {
            for (const Member* known : overloads) {
                // Functions that share one `fits` accept the same arguments. The kind counts as
                // well, because an object's function also takes the object.
                if (known->fits == other->fits && known->kind == other->kind) return;
            }
            overloads.push_back(other);
        };
        for (auto other = member; other != members.end(); ++other) {
            if (same_name(*other)) add(&*other);
        }
        lua_pushlstring(L, member->name.data(), member->name.size());
        lua_rawget(L, table);
        // Read before the entry is overwritten at the end of the pass. Without an inherited
        // function the value is nil and the result empty.
        const BoundFunction inherited = bound_function(L, lua_gettop(L));
        lua_pop(L, 1);
        // A static function hides the base's, whose `Create` makes a base.
        const bool joins = member->kind == Member::kFunction;
        if (joins && inherited.overloads) {
            // Added after the class's own, so that those win when the arguments fit both:
            // `call_overload` takes the first that fits.
            for (const Member* other : *inherited.overloads) add(other);
        } else if (joins && inherited.member) {
            add(inherited.member);
        }

        // A single function is bound directly and skips the search through overloads.
        if (overloads.size() == 1) {
            push_bound(L, *member, member->call);
        } else {
            overloads_.push_back(std::move(overloads));
            lua_pushlightuserdata(L, const_cast<char*>(&kBound));
            lua_pushlightuserdata(L, const_cast<Member*>(&*member));
            // The closure keeps the address of this list, so `overloads_` must not move its
            // entries when it grows.
            lua_pushlightuserdata(L, &overloads_.back());
            lua_pushcclosure(L, &call_overload, 3);
        }
        set_raw(L, table, member->name);
    }
}

// Works only inside a running bound function. For an overloaded one it gives the first of that
// name in the class, whichever was chosen.
const Member* running_member(lua_State* L) {
    if (lua_touserdata(L, lua_upvalueindex(1)) != &kBound) return nullptr;
    return static_cast<const Member*>(lua_touserdata(L, lua_upvalueindex(2)));
}

// Pushes the place for an error message. If the direct caller is a Lua function made here, the
// script is one level further out.
void push_script_place(lua_State* L) {
    lua_Debug frame;
    const bool ours = lua_getstack(L, 1, &frame) && lua_getinfo(L, "S", &frame) &&
                      std::string_view(frame.source) == kClassCode;
    luaL_where(L, ours ? 2 : 1);
}

// Walks outward from the running function and passes over `skip` bound functions: 0 gives the
// innermost, 1 the one around it. Other functions don't count, and the name is empty when the
// stack ends first.
std::string bound_name(lua_State* L, int skip) {
    lua_Debug frame;
    for (int level = 0; lua_getstack(L, level, &frame); ++level) {
        if (!lua_getinfo(L, "f", &frame)) break;
        const Member* member = bound_function(L, lua_gettop(L)).member;
        lua_pop(L, 1);
        if (member && skip-- == 0) return member->owner->name() + "." + std::string(member->name);
    }
    return "";
}

}  // namespace engine::lua
