/*
 * Starts a Lua state on demand that loads scripts from the project's folder, and reads typed
 * values out of tables. The typed readers go through one template, `read`, which checks for the
 * key, logs a missing one and falls back. `LuaPath` turns a script's name into a file under
 * `LuaRootPath` and is handed to the script manager as its way to find scripts.
 */
#include "script/editor_debug_lua_state.h"

#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

template <typename T>
T read(std::string_view key, const LuaTable& table, T missing = T()) {
    if (!EditorDebugLuaState::TableContainsKey(key, table)) {
        VLog::LogError("没找到配置 key = {0}", key);
        return missing;
    }
    // A field that is there but doesn't come out as a `T` also gives `missing`, yet without a line
    // in the log.
    return table.get<T>(key).value_or(missing);
}

}  // namespace

LuaScriptMgr& EditorDebugLuaState::GetLuaScriptMgr() {
    // A manager that is already there keeps its own way of finding scripts. The hooks are set only
    // for one made here, and before `Start`.
    if (LuaScriptMgr* existing = LuaScriptMgr::Instance()) return *existing;
    LuaScriptMgr::LuaPath = &EditorDebugLuaState::LuaPath;
    LuaScriptMgr::LuaGetBuf = [](const std::string& path) {
        ScriptText script;
        script.bytes = read_file(path);
        return script;
    };
    auto& made = Singleton<LuaScriptMgr>::Instance();
    made.Start();
    return made;
}

LuaTable EditorDebugLuaState::GetGlobalTable(std::string_view name) {
    const engine::lua::Call call(GetLuaScriptMgr().state());
    return LuaStack::CreateTable(call.L, name) ? LuaTable(call.L, -1) : nullptr;
}

bool EditorDebugLuaState::TableContainsKey(std::string_view key, const LuaTable& table) {
    return table.get<LuaValue>(key).has_value();
}

LuaTable EditorDebugLuaState::GetluaTableFromTable(std::string_view key, const LuaTable& table) {
    return read<LuaTable>(key, table);
}

std::optional<std::string> EditorDebugLuaState::GetStringFromTalbe(std::string_view key,
                                                                   const LuaTable& table) {
    // With an optional as `T`, a missing text is `nullopt` and differs from an empty one.
    return read<std::optional<std::string>>(key, table);
}

float EditorDebugLuaState::GetFloatFromTable(std::string_view key, const LuaTable& table) {
    return read<float>(key, table);
}

int EditorDebugLuaState::GetIntFromTable(std::string_view key, const LuaTable& table) {
    return read<int>(key, table);
}

engine::Color EditorDebugLuaState::GetColorFromTalbe(std::string_view key, const LuaTable& table) {
    return read<engine::Color>(key, table);
}

engine::Vector3 EditorDebugLuaState::GetVector3FromTalbe(std::string_view key,
                                                         const LuaTable& table) {
    return read<engine::Vector3>(key, table, engine::Vector3(0));
}

std::string EditorDebugLuaState::LuaRootPath() {
    std::string path = Util::m_data_path();
    const std::size_t assets = path.find("/Assets");
    // A data path `/work/game/Assets` gives `/work/game/3dscripts/lua_source/`; one without
    // `/Assets` is kept whole.
    if (assets != std::string::npos) path.erase(assets, std::string_view("/Assets").size());
    return path + "/3dscripts/lua_source/";
}

std::string EditorDebugLuaState::LuaPath(std::string_view name) {
    const std::string root = LuaRootPath();
    // Takes a full path too: the root is cut off and put back, so `ui/main`, `ui/main.lua` and the
    // full path lead to one file.
    if (name.starts_with(root)) name.remove_prefix(root.size());
    std::string path = root + std::string(name);
    if (!name.ends_with(".lua")) path += ".lua";
    if (file_exists(path)) return path;
    VLog::LogError("lua文件不存在，name = {0}, 路径 = {1}", name, path);
    return "";
}

}  // namespace client
