#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "script/lua_script_mgr.h"
#include "script/table_value.h"

namespace client {
namespace {

struct Key {
    std::string table;
    std::string_view field;

    explicit Key(std::string_view key) : table("ConfigTable"), field(key) {
        const std::size_t dot = key.rfind('.');
        if (dot == std::string_view::npos) return;
        table.append(".").append(key.substr(0, dot));
        field = key.substr(dot + 1);
    }
};

template <typename Use>
void read(std::string_view name, Use use) {
    const Key key(name);
    try {
        const LuaTable table = Singleton<LuaScriptMgr>::Instance().GetLuaTable(key.table);
        if (!table) throw ScriptError("there is no table " + key.table);
        use(TableValue(table, key.field));
    } catch (const std::exception& error) {
        VLog::LogWarningOrError("Read Config Error, error = {0}, table = {1}", error.what(),
                                key.field);
    }
}

}  // namespace

void ClientInfo::ReadConfigNumber(std::string_view key, int& value) {
    if (const int found = ReadConfigNumber(key)) value = found;
}

int ClientInfo::ReadConfigNumber(std::string_view key) {
    int value = 0;
    read(key, [&](const TableValue& found) { value = found.integer(); });
    return value;
}

void ClientInfo::ReadConfigBool(std::string_view key, bool& value) {
    read(key, [&](const TableValue& found) {
        if (found) value = found.integer() == 1;
    });
}

bool ClientInfo::ReadConfigBool(std::string_view key) {
    bool value = false;
    ReadConfigBool(key, value);
    return value;
}

void ClientInfo::ReadConfigFloat(std::string_view key, float& value) {
    read(key, [&](const TableValue& found) { value = static_cast<float>(found.number()); });
}

void ClientInfo::ReadConfigDouble(std::string_view key, double& value) {
    read(key, [&](const TableValue& found) { value = found.number(); });
}

void ClientInfo::ReadConfigString(std::string_view key, std::string& value) {
    read(key, [&](const TableValue& found) {
        if (!found) throw ScriptError("there is no such key");
        value = found.text();
    });
}

void ClientInfo::ReadConfigVector4(std::string_view key, float (&value)[4]) {
    const std::string name = "ConfigTable." + std::string(key);
    const LuaTable table = Singleton<LuaScriptMgr>::Instance().GetLuaTable(name);
    if (!table) return;
    for (int i = 0; i < 4; ++i) value[i] = static_cast<float>(TableValue(table, i + 1).number());
}

}  // namespace client
