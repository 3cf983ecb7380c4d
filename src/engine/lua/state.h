// `State`: the one Lua state, and how C++ calls into it.
//
//     const Call call(*state, 1);                    // room for so many arguments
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

#include <cstdint>
#include <lua.hpp>
#include <string>
#include <string_view>
#include <thread>
#include <utility>
#include <vector>

#include "engine/lua/class_tables.h"
#include "engine/lua/object_table.h"

namespace engine::lua {

class State {
public:
    State();
    ~State();
    State(const State&) = delete;
    State& operator=(const State&) = delete;

    static State* live() { return live_; }  // null when there is none

    lua_State* main() const { return main_; }
    // The Lua thread that called C++ last, so that callbacks and tracebacks belong to it.
    lua_State* running() const { return running_ ? running_ : main_; }

    ObjectTable& objects() { return objects_; }
    ClassTables& classes() { return classes_; }

    // Gets the errors of calls that nobody else handles.
    static inline void (*report)(std::string_view message) = nullptr;

    // Pushes the metatable that the scripts' constructor `type.New` gives its values, or nil. Kept
    // until `forget_value_types`: scripts may define their types anew.
    void push_value_metatable(lua_State* L, const char* type);
    void forget_value_types();

    // Where the running scripts stand.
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
    static inline int depth_ = 0;  // of protected calls
    static inline std::uint32_t number_ = 0;
    static inline std::thread::id thread_;

    lua_State* main_;
    int references_ = 0;
    int handler_;  // registry reference of the message handler
    std::vector<std::pair<const char*, int>> value_types_;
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
class Call {
public:
    explicit Call(State& state, int arguments = 0);
    ~Call() { lua_settop(L, handler_ - 1); }
    Call(const Call&) = delete;
    Call& operator=(const Call&) = delete;

    // Calls the function below `arguments` values. False: it failed, and `error` got the message,
    // or `State::report` when there is no `error`.
    bool run(int arguments, int results = 0, std::string* error = nullptr) const;
    int results() const { return lua_gettop(L) - handler_; }
    int first_result() const { return handler_ + 1; }

    lua_State* const L;

private:
    const int handler_;
};

// Pushes table[key] the way a script would get it, but an error gives nil.
void get_field(lua_State* L, int table, std::string_view key);

// Pushes what a name such as "GameUI.Panels.open" means to a script; nil when there is no such.
void push_path(lua_State* L, std::string_view path);

// Pushes the table of that name, made with those on the way when missing. Null when something else
// stands in the way; the stack is then as before. Class tables count as tables.
bool make_path(lua_State* L, std::string_view path);

}  // namespace engine::lua
