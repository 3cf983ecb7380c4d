// `LuaScriptMgr`: the client's one Lua state, as every subsystem sees it.
//
//     Singleton<LuaScriptMgr>::Instance().DoFile("main.lua");
//     LuaScriptMgr::Instance()->CallLuaFunction("OnNetRecv", type, connection);
//     const int gold = LuaScriptMgr::Instance()->InvokeLuaFunction<int>("Bag.gold", "all");
//
// The state is made on first access and works from then on; `Start` prepares it for the game's
// scripts, once they can be read. Every script file comes through the two hooks: `LuaPath` finds
// the package's path of a name, `LuaGetBuf` reads it. While the one is missing, names are paths;
// while the other is, nothing is found.
//
// Nothing that a script does wrong reaches the caller: it is logged with its traceback, and the
// call gives a result made from nothing. Main thread only.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "core/data/bytes.h"
#include "core/singleton.h"
#include "engine/lua/values.h"
#include "script/debugger.h"
#include "script/lua_stack.h"

namespace client {

using engine::LuaFunction;
using engine::LuaTable;
using engine::LuaValue;

struct ScriptError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// One script as it was read: the package reader's own memory, or bytes from elsewhere.
struct ScriptText {
    struct Free {
        void operator()(std::uint8_t* buffer) const;
    };
    std::unique_ptr<std::uint8_t, Free> buffer;
    int length = 0;
    std::optional<Bytes> bytes;

    explicit operator bool() const { return buffer || bytes; }
    std::string_view text() const;
};

// A hook that keeps the first thing it is given.
template <typename Function>
class FirstHook {
public:
    void operator=(Function function) {
        if (!function_) function_ = std::move(function);
    }
    void reset() { function_ = nullptr; }
    const Function& get() const { return function_; }

private:
    Function function_;
};

class LuaScriptMgr : public LuaStack {
public:
    using Results = std::optional<std::vector<LuaValue>>;  // none when nothing ran, or it failed
    using Words = std::span<const std::string>;            // a console line, the command first

    static inline FirstHook<std::function<std::string(const std::string& name)>> LuaPath;
    static inline FirstHook<std::function<ScriptText(const std::string& path)>> LuaGetBuf;

    // Null before the first access by `Singleton<LuaScriptMgr>`, and after `Destroy`.
    static LuaScriptMgr* Instance() { return Singleton<LuaScriptMgr>::GetInstance(0); }

    ~LuaScriptMgr();

    // Runs "core/global", and lets `print` and `error` write to the log: from then on Lua's `error`
    // doesn't raise. Further calls only run that script again if its text has changed. Vectors and
    // other values that scripts hold then have its new functions, and still equal new ones.
    void Start();
    // Ends the state and forgets this object.
    static void Destroy();

    // ---- Running scripts ----

    // By name, unless a file was read under exactly this name before.
    Results DoFile(const std::string& fileName);
    // From memory, deciphered in place. The name isn't remembered.
    Results DoFile(std::optional<Bytes>& text, const std::string& fileName,
                   std::string* err = nullptr);
    Results DoString(std::string_view str);
    // Finds and reads a script for everyone who loads one by name.
    ScriptText Loader(const std::string& name);
    void AddSearchPath(std::string_view path);
    // Lets every script run again, for `DoFile` as for `require`. Lua's own libraries stay loaded.
    void ClearLuaStack();
    void ReloadFile(std::string_view = {});  // and runs "reload"
    void ReloadAllFile();                    // and requires "reload"

    // ---- Calling scripts, by names that may lead through tables ----

    template <typename... Args>
    void CallLuaFunction(std::string_view name, const Args&... args) {
        InvokeLuaFunction<void>(name, args...);
    }
    template <typename R, typename... Args>
    R InvokeLuaFunction(std::string_view name, const Args&... args) {
        engine::lua::Call call(*lua, sizeof...(Args));
        if (!push_function(call.L, name)) return R();
        return engine::lua::finish<R>(call, args...);
    }
    Results LazyCallLuaFunction(std::string_view name, std::span<const LuaValue> args);
    // Throws `ScriptError` when there is no such function.
    LuaFunction GetLuaFunction(std::string_view name);
    bool IsFuncExists(std::string_view name);
    // Empty, with a warning, when there is no such table.
    LuaTable GetLuaTable(std::string_view tableName);
    using Names = std::set<std::string, std::less<>>;
    void ClearTable(std::string_view tableName, const Names& kept = {});
    bool PushGlobalIndexToLua(std::string_view name, bool val);
    // A reference for the caller to release with `SafeUnRef`.
    int GetLuaReference(std::string_view str);
    int GetTypeMetaRef(const engine::ClassInfo& type);

    // ---- Each frame, and memory ----

    void SetLuaUpdateFun(std::string_view updateName);  // empty for none
    // Calls that function with the frame's time in seconds, then releases what scripts let go of.
    void Update();

    void LuaGC(Words = {});
    int LuaGCCount() const;  // kilobytes
    void LuaMem(Words = {});
    int GetCRTLuaObjCount() const;
    void ReleaseLuaObj(const engine::Object* o) { lua->objects().release(o); }
    template <engine::lua::Record T>
    void ReleaseLuaObj(const T* o) {
        lua->objects().release(o, engine::class_of<T>());
    }
    bool ObjectIsExist(const engine::Object*) const { return true; }
    static void SafeRelease(LuaFunction& func) { func = nullptr; }
    static void SafeUnRef(int& reference);

    lua_State* GetL() const { return lua->running(); }
    engine::lua::State& state() const { return *lua; }

    // ---- The console's commands ----

    void SendGMmsg(Words param);
    void PrintLua(Words param);

    // Where the scripts stand, by their own `traceback` once they have one. Empty without a state.
    static std::string Traceback();

private:
    friend class Singleton<LuaScriptMgr>;
    LuaScriptMgr();

    bool push_function(lua_State* L, std::string_view name);
    void install_require();
    Results run_file(const std::string& fileName);
    Results run(const ScriptText& script, const std::string& name);
    Results run(std::string_view text, const std::string& name, std::string* error = nullptr);

    std::unique_ptr<engine::lua::State> lua;
    std::string start_text_;  // of "core/global" as it last ran
    Names own_libraries_;     // Lua's
    Names fileList;           // the scripts that were read
    LuaFunction updateFunc;
};

}  // namespace client
