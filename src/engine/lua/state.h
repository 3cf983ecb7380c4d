// `State`: the one Lua state, and how C++ calls into it.
//
//     Call call(*state, 1);                          // room for so many arguments
//     function.push(call.L);
//     lua_pushnumber(call.L, 5);
//     if (call.run(1, LUA_MULTRET)) ...              // the results are on top of the stack
//
// Every call is protected: when the script fails, its message with the traceback goes to `report`
// once, and the caller goes on. (`LuaFunction::call` in `values.h` does all of this.)
//
// There is one state at a time, used on the thread that made it. What scripts no longer need, or
// what other threads let go of, is released by `collect`, once a frame.
#pragma once

#include <algorithm>
#include <cassert>
#include <cstdint>
#include <lua.hpp>
#include <string>
#include <string_view>
#include <thread>
#include <utility>
#include <vector>

#include "engine/lua/class_tables.h"
#include "engine/lua/object_table.h"
#include "engine/lua/value_tables.h"

namespace engine::lua {

class State {
public:
    State();
    ~State();
    State(const State&) = delete;
    State& operator=(const State&) = delete;

    static State* live() { return live_; }  // null when there is none

    // The main Lua thread. The value at the bottom of its stack stays there: it handles errors.
    lua_State* main() const { return main_; }
    // The Lua thread that called C++ last, so that callbacks and tracebacks belong to it.
    lua_State* running() const { return running_ ? running_ : main_; }

    ObjectTable& objects() { return objects_; }
    ClassTables& classes() { return classes_; }
    ValueTables& values() { return values_; }

    // Gets the errors of calls that nobody else handles.
    static inline void (*report)(std::string_view message) = nullptr;

    // Where the running scripts stand; empty for other threads, which never run any.
    std::string traceback();

    // Full garbage collection / memory in use, in kilobytes.
    void collect_garbage();
    int memory() const;

    // Frees the records that scripts let go of, and the references that other threads did.
    void collect();

    // Registry references, valid as long as the state with that number lives.
    static std::uint32_t number() { return number_; }
    static void release(int reference, std::uint32_t state);
    int references() const { return references_; }
    int refer(lua_State* L);  // pops the value

private:
    friend class Running;
    friend class Call;

    static inline State* live_ = nullptr;
    static inline lua_State* running_ = nullptr;
    // How many calls may stand inside each other: without any optimisation they take some 300 KB of
    // the C++ stack, beside what the client itself needs on the way.
    static constexpr int kDeepest = 150;
    static inline int depth_ = 0, deepest_ = kDeepest;
    static inline std::uint32_t number_ = 0;
    static inline std::thread::id thread_;

    lua_State* main_;
    int references_ = 0;
    int handler_;  // registry reference of what is at the bottom of the main thread's stack
    ValueTables values_;
    ObjectTable objects_;
    ClassTables classes_;
};

// Marks the Lua thread that called C++, for as long as it lives.
class Running {
public:
    explicit Running(lua_State* L) : before_(State::running_) { State::running_ = L; }
    ~Running() { State::running_ = before_; }
    Running(const Running&) = delete;
    Running& operator=(const Running&) = delete;

private:
    lua_State* before_;
};

// One protected call. Leaves the stack as it found it, whatever happened.
//
// Scripts and C++ that call each other without end are stopped with a message: the innermost call
// fails, and until the outermost one ends, fewer calls may stand inside each other each time. So
// this ends soon even where every call makes many more.
class Call {
public:
    // `bare` spares frequent calls a look at the stack: for a function without results, which is
    // all that is pushed but for its arguments.
    explicit Call(State& state, int arguments = 0, bool bare = false)
        : L(state.running()), nested_(State::running_), top_(bare ? kUnknown : lua_gettop(L)) {
        // C++ code that scripts call has room for twenty values without asking for more.
        if (arguments > 10) make_room(arguments);
        if (nested_) lua_rawgeti(L, LUA_REGISTRYINDEX, state.handler_);
    }
    ~Call() {
        if (top_ != kUnknown) {
            lua_settop(L, top_);
        } else if (nested_) {
            lua_pop(L, 1);
        }
    }
    Call(const Call&) = delete;
    Call& operator=(const Call&) = delete;

    // Calls the function that was pushed, and `arguments` values behind it: nothing else. False: it
    // failed, and `error` got the message, or `State::report` when there is no `error`.
    bool run(int arguments, int results = 0, std::string* error = nullptr) {
        assert(top_ == kUnknown ? results == 0 : lua_gettop(L) == first_result() + arguments);
        if (State::depth_ >= State::deepest_) return refuse(L, arguments, error);
        lua_State* const before = State::running_;
        ++State::depth_;
        const int status = lua_pcall(L, arguments, results, nested_ ? -arguments - 2 : 1);
        if (--State::depth_ == 0) State::deepest_ = State::kDeepest;
        State::running_ = before;
        return status == 0 || fail(L, error);
    }
    int results() const { return lua_gettop(L) - first_result() + 1; }
    int first_result() const { return top_ + nested_ + 1; }

    lua_State* const L;

private:
    static constexpr int kUnknown = -1;

    void make_room(int arguments) const;
    static bool refuse(lua_State* L, int arguments, std::string* error);
    static bool fail(lua_State* L, std::string* error);

    const bool nested_;  // in a script's call: what handles errors isn't at the stack's bottom
    const int top_;
};

// Pushes table[key] the way a script would get it; nil, with a report, when that fails.
void get_field(lua_State* L, int table, std::string_view key);

// Pushes what a name such as "GameUI.Panels.open" means to a script; nil when there is no such.
void push_path(lua_State* L, std::string_view path);

// Pushes the table of that name, made with those on the way when missing. Null when something else
// stands in the way; the stack is then as before. Class tables count as tables.
bool make_path(lua_State* L, std::string_view path);

}  // namespace engine::lua
