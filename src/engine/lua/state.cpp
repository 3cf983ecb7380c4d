/*
 * Sets up and closes the Lua state, and does the rarer parts of calling into it: errors, refusals
 * and lookups by name. The message handler made by the constructor is both at the bottom of the
 * main stack and in the registry, and adds a traceback to what `Call::fail` passes on. References
 * let go of on other threads wait in an inbox until `collect` frees them on the state's own
 * thread.
 */
#include "engine/lua/state.h"

#include <cassert>
#include <cstring>
#include <new>
#include <stdexcept>

#include "engine/reset.h"
#include "engine/threads/inbox.h"

namespace engine::lua {
namespace {

// References that other threads let go of.
struct Left {
    int reference;
    std::uint32_t state;
};
Inbox<Left> left_references;

// The message handler: adds the traceback while the failing calls are still on the stack. The
// scripts' own `traceback` does it once there is one. A message that came through C++ has its own.
int add_traceback(lua_State* L) {
    if (!lua_isstring(L, 1)) {
        if (!luaL_callmeta(L, 1, "__tostring") || !lua_isstring(L, -1)) {
            lua_pushfstring(L, "(an error that is a %s)", luaL_typename(L, 1));
        }
        // From here on the message is a string at index 1 and alone on the stack, whatever the
        // error was.
        lua_replace(L, 1);
        lua_settop(L, 1);
    }
    if (std::strstr(lua_tostring(L, 1), "\nstack traceback:")) return 1;
    lua_pushliteral(L, "traceback");
    // A raw read, so that a metatable on the globals can't raise an error inside the handler.
    lua_rawget(L, LUA_GLOBALSINDEX);
    static bool asking = false;  // an error in there needs a traceback too
    if (lua_isfunction(L, -1) && !asking) {
        lua_pushvalue(L, 1);
        asking = true;
        const int status = lua_pcall(L, 1, 1, 0);
        asking = false;
        if (status == 0 && lua_isstring(L, -1)) return 1;
    }
    // Also serves when the scripts' function fails or gives no string. Level 1 leaves out this
    // handler itself.
    luaL_traceback(L, L, lua_tostring(L, 1), 1);
    return 1;
}

// Called by `get_field` under protection, since an `__index` function may raise an error.
int index_value(lua_State* L) {
    lua_gettable(L, 1);
    return 1;
}

// Optimised, a compiled loop may take the fields of a table from one that it has replaced, or
// crash. Scripts may tune all else, though each level means that, too.
constexpr const char* kSoundLoops = R"lua(
    if not jit.opt then return end
    local start, pcall, error = jit.opt.start, pcall, error
    function jit.opt.start(...)
        local fine, why = pcall(start, ...)
        start("-loop")
        if not fine then error(why, 2) end
    end
    jit.opt.start()
)lua";

const Reset reset{State::report, ObjectTable::entered, ObjectTable::left};

}  // namespace

State::State() : main_(luaL_newstate()) {
    assert(!live_ && "there is one Lua state at a time");
    if (!main_) throw std::bad_alloc();
    live_ = this;
    running_ = nullptr;
    thread_ = std::this_thread::get_id();
    // References carry this number, so those of an earlier state no longer match.
    ++number_;
    luaL_openlibs(main_);
    if (luaL_dostring(main_, kSoundLoops)) throw std::logic_error(lua_tostring(main_, -1));
    // Has to be the first value that stays on the stack: `Call::run` takes index 1 as the handler
    // when no script is running.
    lua_pushcfunction(main_, &add_traceback);
    lua_pushvalue(main_, -1);  // stays at the bottom of the stack
    handler_ = luaL_ref(main_, LUA_REGISTRYINDEX);
    objects_.open(main_);
    classes_.open(main_);
}

State::~State() {
    // Comes before `live_` is cleared, because closing runs finalizers and `release_box` goes
    // through `State::live()`.
    lua_close(main_);
    live_ = nullptr;
    running_ = nullptr;
}

std::string State::traceback() {
    if (std::this_thread::get_id() != thread_) return {};
    // No `Call`: it has to work where those are refused.
    lua_State* const L = running();
    lua_Debug innermost;
    if (!lua_getstack(L, 0, &innermost)) return {};
    // Called like any function, so the text has the same form as the traceback of an error.
    lua_rawgeti(L, LUA_REGISTRYINDEX, handler_);
    lua_pushliteral(L, "");
    const std::string text = lua_pcall(L, 1, 1, 0) == 0 ? lua_tostring(L, -1) : "";
    lua_pop(L, 1);
    return text;
}

void State::collect_garbage() { lua_gc(main_, LUA_GCCOLLECT, 0); }

int State::memory() const { return lua_gc(main_, LUA_GCCOUNT, 0); }

void State::collect() {
    for (const Left& one : left_references.take()) release(one.reference, one.state);
    objects_.collect();
}

int State::refer(lua_State* L) {
    ++references_;
    return luaL_ref(L, LUA_REGISTRYINDEX);
}

// May come after its state has ended. A reference of state 1 is ignored while state 2 lives, where
// the same index can belong to something else.
void State::release(int reference, std::uint32_t state) {
    if (std::this_thread::get_id() != thread_) {
        left_references.put({reference, state});
    } else if (live_ && state == number_) {
        --live_->references_;
        luaL_unref(live_->main_, LUA_REGISTRYINDEX, reference);
    }
}

void Call::make_room(int arguments) const {
    if (!lua_checkstack(L, arguments + 10)) {
        throw std::length_error("too many arguments for a script");
    }
}

bool Call::refuse(lua_State* L, int arguments, std::string* error) {
    // Removes the function and its arguments, as `lua_pcall` would have done.
    lua_pop(L, arguments + 1);
    if (State::deepest_ == 0 && !error) return false;  // has been said often enough
    // The limit goes 150, 75, 37, 18, 9, 4, 2, 1, 0. After these eight refusals the rest are
    // silent unless the caller wants the error, until the outermost call ends and `Call::run`
    // restores the limit.
    State::deepest_ /= 2;
    luaL_traceback(L, L, "scripts and C++ call each other without end", 0);
    return fail(L, error);
}

bool Call::fail(lua_State* L, std::string* error) {
    const char* text = lua_tostring(L, -1);
    // Copied before the pop, after which Lua may free the string.
    const std::string message = text ? text : "unknown error";
    lua_pop(L, 1);
    if (error) {
        *error = message;
    } else if (State::report) {
        State::report(message);
    }
    return false;
}

void get_field(lua_State* L, int table, std::string_view key) {
    // Makes a relative index absolute, since the pushes below would shift it: -1 with three values
    // on the stack becomes 3. Pseudo-indices stay as they are.
    if (table < 0 && table > LUA_REGISTRYINDEX) table += lua_gettop(L) + 1;
    if (lua_istable(L, table)) {
        lua_pushlstring(L, key.data(), key.size());
        // A key that the table itself has needs no protected call.
        lua_rawget(L, table);
        if (!lua_isnil(L, -1)) return;
        lua_pop(L, 1);
    }
    if (!luaL_getmetafield(L, table, "__index")) return lua_pushnil(L);
    // The metafield only showed that a lookup makes sense. Its place takes the result, and `call`
    // then cuts the stack back to just there.
    const int place = lua_gettop(L);
    Call call(*State::live(), 2);
    lua_pushcfunction(L, &index_value);
    lua_pushvalue(L, table);
    lua_pushlstring(L, key.data(), key.size());
    if (!call.run(2, 1)) lua_pushnil(L);
    lua_replace(L, place);
}

void push_path(lua_State* L, std::string_view path) {
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    // Each round replaces the table on top by its field. With "A.B.c" and no A, the first round
    // leaves nil, which ends the loop and is the answer.
    while (!lua_isnil(L, -1)) {
        const std::size_t dot = path.find('.');
        get_field(L, -1, path.substr(0, dot));
        lua_remove(L, -2);
        if (dot == std::string_view::npos) return;
        path.remove_prefix(dot + 1);
    }
}

bool make_path(lua_State* L, std::string_view path) {
    const int top = lua_gettop(L);
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    while (!path.empty()) {
        const std::size_t dot = path.find('.');
        const std::string_view name = path.substr(0, dot);
        path.remove_prefix(dot == std::string_view::npos ? path.size() : dot + 1);
        lua_pushlstring(L, name.data(), name.size());
        // Raw reads and writes, so that no metamethod runs outside a protected call.
        lua_rawget(L, -2);
        if (lua_isnil(L, -1)) {
            lua_pop(L, 1);
            lua_newtable(L);
            lua_pushlstring(L, name.data(), name.size());
            lua_pushvalue(L, -2);
            // The stack holds the parent, the new table, the name and the table again, so -4 is
            // the parent.
            lua_rawset(L, -4);
        } else if (!lua_istable(L, -1)) {
            lua_settop(L, top);
            return false;
        }
        // Drops the parent, so that in the end only the innermost table is left.
        lua_remove(L, -2);
    }
    return true;
}

}  // namespace engine::lua
