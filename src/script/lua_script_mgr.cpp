/*
 * Feeds script text into one Lua state and carries calls between C++ and that state. Scripts asked
 * for by name, whether through `DoFile`, `require` or `Start`, pass through `Loader`, which turns
 * a name into a path, notes it in `fileList` and reads the text; the private `run` then compiles
 * and runs it. The constructor puts `find_module` among Lua's loaders before a script can run, and
 * `Start` later swaps in the logging `print` and `error`. Work on the Lua stack mostly sits inside
 * a `Call`, whose results are taken out before it ends.
 */
#include "script/lua_script_mgr.h"

#include <algorithm>

#include "core/data/data_encrypt.h"
#include "core/log/vlog.h"
#include "engine/application/application.h"
#include "engine/application/time.h"
#include "engine/reset.h"
#include "native/script_packages.h"
#include "script/lua_stack.h"

namespace client {

using engine::lua::Call;

namespace {

constexpr std::string_view kExtension = ".lua";

// "a.b.c", "a/b/c" and "a/b/c.lua" are one script.
std::string normalised(std::string_view name) {
    // The extension has to go before the dots are replaced, or "a/b/c.lua" would turn into
    // "a/b/c/lua.lua".
    if (name.ends_with(kExtension)) name.remove_suffix(kExtension.size());
    std::string path(name);
    std::replace(path.begin(), path.end(), '.', '/');
    return path.append(kExtension);
}

// Gives 0 with the compiled function on top of the stack, otherwise an error code with the message
// there. The "@" tells Lua that the chunk's name is a file name, so messages and tracebacks show
// it as such.
int load(lua_State* L, std::string_view text, const std::string& name) {
    return luaL_loadbuffer(L, text.data(), text.size(), ("@" + name).c_str());
}

// The arguments' texts by the scripts' own `tostring`, with tabs between them.
std::string joined(lua_State* L) {
    std::string text;
    // The count is taken once, before the loop puts values of its own on the stack. `tostring` is
    // looked up anew for each argument, so one that scripts have replaced is used.
    for (int i = 1, count = lua_gettop(L); i <= count; ++i) {
        Call call(LuaScriptMgr::Instance()->state(), 1);
        engine::lua::get_field(L, LUA_GLOBALSINDEX, "tostring");
        lua_pushvalue(L, i);
        std::string error;
        if (!call.run(1, 1, &error)) throw ScriptError(error);
        if (!lua_isstring(L, -1)) throw ScriptError("must return a string to print");
        if (i > 1) text += '\t';
        text += engine::lua::Convert<std::string_view>::read(L, -1);
    }
    return text;
}

int print(lua_State* L) {
    return engine::lua::guarded(L, [L] {
        const LuaTable config = LuaScriptMgr::Instance()->GetLuaTable("ConfigTable");
        // Without a `ConfigTable` everything is printed; with one, only while its `open_lua_print`
        // is "1".
        if (!config || config.get<std::string>("open_lua_print") == "1") {
            Debugger::LuaLog(kInfo, joined(L));
        }
        return 0;
    });
}

int log_error(lua_State* L) {
    return engine::lua::guarded(L, [L] {
        Debugger::LuaLog(kError, joined(L) + LuaScriptMgr::Traceback());
        return 0;
    });
}

// `os.exit`, which saves what the player has done first.
int exit_game(lua_State* L) {
    // `os.exit(true)` gives 0, `os.exit(false)` gives 1, `os.exit(3)` gives 3, and no argument
    // means success.
    const int code = lua_isboolean(L, 1) ? !lua_toboolean(L, 1) : luaL_optint(L, 1, EXIT_SUCCESS);
    return engine::lua::guarded(L, [code]() -> int { engine::Application::exit(code); });
}

// Lua's `require` asks this with the module's name.
int find_module(lua_State* L) {
    // Follows the protocol of `package.loaders`: a function means found, and a string is added to
    // the error that `require` raises if no later loader finds the module either. With nothing
    // returned, `require` just asks the next loader.
    return engine::lua::guarded(L, [L] {
        const std::string name = normalised(engine::lua::Convert<std::string>::read(L, 1));
        const ScriptText script = LuaScriptMgr::Instance()->Loader(name);
        if (!script) return 0;
        if (load(L, script.text(), name) == 0) return 1;
        Debugger::LogError("file {0} failed", name);
        lua_pushfstring(L, "\n\t%s", lua_tostring(L, -1));  // for the error of `require`
        return 1;
    });
}

// Puts a space before every word, the first included: "add" and "5" give " add 5".
std::string sentence(LuaScriptMgr::Words words) {
    std::string text;
    for (const std::string& word : words) text += " " + word;
    return text;
}

// Written as `normalised` would give it, because `Start` hands it to `Loader` directly.
constexpr const char* kStartScript = "core/global.lua";

// Runs before the start script does so once more, and gives what to call behind it. The values that
// scripts hold have the old types' tables: so these take in all that is new, and stay. And the game
// may have a `print` of its own by now.
constexpr std::string_view kKeepTypes = R"lua(
    local print, error, types = print, error, {}
    for name, value in pairs(_G) do
        if type(value) == "table" and rawget(value, "class") == name then types[name] = value end
    end
    return function()
        _G.print, _G.error = print, error
        for name, old in pairs(types) do
            local new = _G[name]
            local function kept(value) return rawequal(value, new) and old or value end
            if type(new) == "table" and not rawequal(new, old) then
                for key, value in pairs(new) do
                    rawset(old, key, kept(value))
                    rawset(new, key, kept(value))
                end
                debug.setmetatable(old, kept(debug.getmetatable(new)))
                _G[name] = old
            end
        end
    end
)lua";

// A `FirstHook` ignores further assignments once it holds a function, so another one can be set
// only after its `reset`.
const engine::Reset reset{LuaScriptMgr::LuaPath, LuaScriptMgr::LuaGetBuf};

}  // namespace

void ScriptText::Free::operator()(std::uint8_t* buffer) const { native::FreeHGlobal(buffer); }

// The view points into this object's memory and is valid only as long as that is kept. `buffer`
// goes before `bytes`; with neither, the text is empty.
std::string_view ScriptText::text() const {
    if (buffer) return {reinterpret_cast<const char*>(buffer.get()), std::size_t(length)};
    return bytes ? as_text(*bytes) : std::string_view();
}

LuaScriptMgr::LuaScriptMgr() : lua(std::make_unique<engine::lua::State>()) {
    engine::lua::State::report = [](std::string_view message) {
        Debugger::LuaLog(kError, format("Error {0}", message));
    };
    install_require();
    LuaStack::RegisterLib(lua->main(), "os", {{"exit", &exit_game}});
    lua_pushnumber(lua->main(), 0);
    lua_setglobal(lua->main(), "_LuaScriptMgr");
}

// `updateFunc` holds a function of the state, so it lets go while the state still exists.
LuaScriptMgr::~LuaScriptMgr() {
    updateFunc = nullptr;
    lua->collect_garbage();
    lua.reset();
    Debugger::Log("Lua module destroy");
}

void LuaScriptMgr::Destroy() { Singleton<LuaScriptMgr>::DestroyInstance(); }

// Must run before any script is required: whatever is in `package.loaded` now counts as Lua's own,
// and `ClearLuaStack` will never unload it.
void LuaScriptMgr::install_require() {
    lua_State* L = lua->main();
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "loaded");
    // Popping only the value leaves the key on the stack, from which `lua_next` goes on.
    for (lua_pushnil(L); lua_next(L, -2); lua_pop(L, 1)) {
        own_libraries_.insert(engine::lua::Convert<std::string>::read(L, -2));
    }
    lua_pop(L, 1);
    lua_getfield(L, -1, "loaders");
    // Moves from the end down, so that no loader is overwritten before it has moved: with four, 4
    // goes to 5, 3 to 4 and 2 to 3. Slot 2 is then free for `find_module`, which is thus asked
    // before Lua's search for plain files.
    for (int i = static_cast<int>(lua_objlen(L, -1)); i >= 2; --i) {  // behind the preloaded ones
        lua_rawgeti(L, -1, i);
        lua_rawseti(L, -2, i + 1);
    }
    lua_pushcfunction(L, &find_module);
    lua_rawseti(L, -2, 2);
    lua_pop(L, 2);
}

void LuaScriptMgr::Start() {
    const ScriptText script = Loader(kStartScript);
    const bool again = !start_text_.empty();
    // A rerun needs a script that could be read and whose text differs. On the first start a
    // missing script goes on to `run`, which logs it.
    if (again && (!script || script.text() == start_text_)) return;
    Debugger::Log("LuaState start");
    // Has to come before the start script, which replaces the global types: this notes the old
    // tables, `print` and `error`. The function that it returns is called once the script has run,
    // and moves the new contents into the old tables.
    const Results keep_types = again ? run(kKeepTypes, "types") : std::nullopt;
    run(script, kStartScript);
    lua_State* L = GetL();
    if (keep_types) keep_types->front().as<LuaFunction>()->call();
    // Only after the first run, so during that one Lua's own `print` and `error` are still in
    // force. On a rerun `keep_types` has put back the ones that were there.
    if (!again) {
        lua_pushcfunction(L, &print);
        lua_setglobal(L, "print");
        lua_pushcfunction(L, &log_error);
        lua_setglobal(L, "error");
    }
    lua->values().forget_metatables(L);
    // Throws `ScriptError` if the start script didn't define it. `start_text_` is then not
    // updated, so the next `Start` doesn't take this text for one that has already run.
    GetLuaFunction("traceback");  // scripts can't do without
    start_text_ = script.text();
}

LuaScriptMgr::Results LuaScriptMgr::DoFile(const std::string& fileName) {
    // Compares the name as given, while `run_file` has the normalised one remembered. So
    // "bag/view.lua" runs once, but "bag/view" runs at each call, being noted as "bag/view.lua".
    if (fileList.contains(fileName)) return std::nullopt;
    return run_file(fileName);
}

LuaScriptMgr::Results LuaScriptMgr::run_file(const std::string& fileName) {
    const std::string name = normalised(fileName);
    return run(Loader(name), name);
}

LuaScriptMgr::Results LuaScriptMgr::run(const ScriptText& script, const std::string& name) {
    if (script) return run(script.text(), name);
    Debugger::LuaLog(kError, format("Load lua file failed: {0}", name));
    return std::nullopt;
}

LuaScriptMgr::Results LuaScriptMgr::DoFile(std::optional<Bytes>& text, const std::string& fileName,
                                           std::string* err) {
    if (!text || fileList.contains(fileName)) return std::nullopt;
    DataEncrypt::LoadEncryptBufferFromMemory(*text);
    return run(as_text(*text), fileName, err);
}

LuaScriptMgr::Results LuaScriptMgr::DoString(std::string_view str) {
    return run(str, "LuaState.DoString");
}

// `error` is written only on failure, whether in compiling or in running; the message is logged in
// both cases. On success all values that the script returns are given.
LuaScriptMgr::Results LuaScriptMgr::run(std::string_view text, const std::string& name,
                                        std::string* error) {
    Call call(*lua);
    std::string message;
    if (load(call.L, text, name)) {
        message = lua_tostring(call.L, -1);
    } else if (call.run(0, LUA_MULTRET, &message)) {
        return LuaValue::results(call);
    }
    if (error) *error = message;
    Debugger::LuaLog(kError, message);
    return std::nullopt;
}

ScriptText LuaScriptMgr::Loader(const std::string& name) {
    const auto& find = LuaPath.get();
    const auto& read = LuaGetBuf.get();
    const std::string path = find ? find(name) : name;
    if (path.empty() || !read) {
        Debugger::LuaLog(kError, format("lua error\n loader {0} lua file faild", name));
        return {};
    }
    // Noted before the read, so the name counts as read even when the hook gives nothing, until
    // `fileList` is cleared.
    fileList.insert(name);
    return read(path);
}

// "mods" appends ";mods/?.lua" to `package.path`. Lua's own file loader uses that, so it matters
// only for modules that `find_module` didn't find.
void LuaScriptMgr::AddSearchPath(std::string_view path) {
    const LuaTable package = GetLuaTable("package");
    package.set("path",
                package.get<std::string>("path").value_or("") + ";" + std::string(path) + "/?.lua");
}

void LuaScriptMgr::ClearLuaStack() {
    fileList.clear();
    ClearTable("package.loaded", own_libraries_);
    Debugger::Log("Reload lua files over");
}

// The name is ignored. Clearing first is what lets "reload" run again, along with the scripts that
// it requires.
void LuaScriptMgr::ReloadFile(std::string_view) {
    ClearLuaStack();
    DoFile("reload");
}

// `package.loaded` stays as it is here, so `require` runs "reload" only if it isn't loaded there.
void LuaScriptMgr::ReloadAllFile() {
    fileList.clear();
    CallLuaFunction("require", "reload");
}

// Leaves the value on the stack even when it isn't a function, so callers open a `Call` first.
bool LuaScriptMgr::push_function(lua_State* L, std::string_view name) {
    engine::lua::push_path(L, name);
    if (lua_isfunction(L, -1)) return true;
    Debugger::LogWarning("Lua function {0} not exists", name);
    return false;
}

LuaScriptMgr::Results LuaScriptMgr::LazyCallLuaFunction(std::string_view name,
                                                        std::span<const LuaValue> args) {
    const int count = static_cast<int>(args.size());
    Call call(*lua, count);
    if (!push_function(call.L, name)) return std::nullopt;
    for (const LuaValue& value : args) value.push(call.L);
    if (!call.run(count, LUA_MULTRET)) return std::nullopt;
    return LuaValue::results(call);
}

LuaFunction LuaScriptMgr::GetLuaFunction(std::string_view name) {
    const Call call(*lua);
    engine::lua::push_path(call.L, name);
    if (!lua_isfunction(call.L, -1)) {
        throw ScriptError(format("Lua function {0} not exists", name));
    }
    return LuaFunction(call.L, -1);
}

bool LuaScriptMgr::IsFuncExists(std::string_view name) {
    const Call call(*lua);
    engine::lua::push_path(call.L, name);
    return lua_isfunction(call.L, -1);
}

LuaTable LuaScriptMgr::GetLuaTable(std::string_view tableName) {
    const Call call(*lua);
    engine::lua::push_path(call.L, tableName);
    if (lua_istable(call.L, -1)) return LuaTable(call.L, -1);
    Debugger::LogWarning("Lua table {0} not exists", tableName);
    return nullptr;
}

void LuaScriptMgr::ClearTable(std::string_view tableName, const Names& kept) {
    const Call call(*lua);
    lua_State* L = call.L;
    engine::lua::push_path(L, tableName);
    if (!lua_istable(L, -1)) return;
    lua_pushnil(L);
    while (lua_next(L, -2)) {
        lua_pop(L, 1);
        // The type is checked first because `lua_tostring` would turn a number key into a string
        // in place, and `lua_next` could no longer find it.
        if (lua_type(L, -1) == LUA_TSTRING && kept.contains(lua_tostring(L, -1))) continue;
        // `lua_rawset` uses up a key, so it gets a copy and the original stays for `lua_next`.
        // Setting a present field to nil is allowed during a traversal; adding one isn't.
        lua_pushvalue(L, -1);
        lua_pushnil(L);
        lua_rawset(L, -4);
    }
}

// Sets the global raw, past any metatable of the globals, and doesn't follow dots: "a.b" becomes
// one global of that name.
bool LuaScriptMgr::PushGlobalIndexToLua(std::string_view name, bool val) {
    if (name.empty()) return false;
    const Call call(*lua);
    lua_pushlstring(call.L, name.data(), name.size());
    lua_pushboolean(call.L, val);
    lua_rawset(call.L, LUA_GLOBALSINDEX);
    return true;
}

int LuaScriptMgr::GetLuaReference(std::string_view str) {
    GetLuaFunction(str).push(GetL());
    return lua->refer(GetL());
}

int LuaScriptMgr::GetTypeMetaRef(const engine::ClassInfo& type) {
    lua->classes().push_metatable(GetL(), type);
    return lua->refer(GetL());
}

void LuaScriptMgr::SetLuaUpdateFun(std::string_view updateName) {
    // If there is no such function, `GetLuaFunction` throws before the assignment and the previous
    // update function stays.
    updateFunc = updateName.empty() ? LuaFunction() : GetLuaFunction(updateName);
}

void LuaScriptMgr::Update() {
    if (const LuaFunction function = updateFunc) {  // it may set another one
        Call call(*lua, 1);
        engine::lua::Convert<LuaFunction>::push(call.L, function);
        lua_pushnumber(call.L, engine::Time::delta());
        std::string error;
        // It may fail in every frame: as a script's error, testers could never close its window.
        if (!call.run(1, 0, &error)) Debugger::LogError("Error {0}", error);
    }
    lua->collect();
}

void LuaScriptMgr::LuaGC(Words) {
    // The order matters: garbage collection makes Lua let go of objects, and `collect` then
    // releases them.
    lua->collect_garbage();
    lua->collect();
}

int LuaScriptMgr::LuaGCCount() const { return lua->memory(); }

void LuaScriptMgr::LuaMem(Words) { CallLuaFunction("mem_report"); }

int LuaScriptMgr::GetCRTLuaObjCount() const {
    return static_cast<int>(lua->objects().known_objects());
}

// References start at 1. Setting it to -1 makes a second call with the same variable do nothing.
void LuaScriptMgr::SafeUnRef(int& reference) {
    if (reference < 1) return;
    engine::lua::State::release(reference, engine::lua::State::number());
    reference = -1;
}

void LuaScriptMgr::SendGMmsg(Words param) {
    // Drops the command itself; the `min` keeps the offset within an empty line. So "gm add 5"
    // reaches `GMMsg` as " add 5".
    const Words words = param.subspan(std::min<std::size_t>(1, param.size()));
    Debugger::Log("SendGMmsg");
    for (const std::string& word : words) Debugger::Log(word);
    CallLuaFunction("GMMsg", sentence(words));
}

void LuaScriptMgr::PrintLua(Words param) {
    if (param.size() == 2) {
        CallLuaFunction("PrintLua", param[1]);
    } else {
        Debugger::Log("PrintLua [ModuleName]");
    }
}

std::string LuaScriptMgr::Traceback() {
    // Asks for the live state and not for `Instance()`, so it needs no `LuaScriptMgr`.
    engine::lua::State* state = engine::lua::State::live();
    return state ? state->traceback() : "";
}

}  // namespace client
