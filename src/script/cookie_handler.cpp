#include "script/cookie_handler.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>
#include <vector>

#include "core/files/files.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "engine/lua/thunk.h"
#include "script/cookie_format.h"
#include "script/cookie_reader.h"
#include "script/cookie_text.h"

namespace client::CookieManagerSpace {
namespace fs = std::filesystem;

namespace {

using engine::lua::Call;
using engine::lua::State;

constexpr std::string_view kCommon = "common";
constexpr int kMostTables = 50;  // in one assigned value

bool is_key(int type) { return type == LUA_TNUMBER || type == LUA_TSTRING; }
bool is_value(int type) { return is_key(type) || type == LUA_TBOOLEAN || type == LUA_TTABLE; }

// Lets the table there check its new keys as "Cookies" does.
const char* add_checks(lua_State* L, int table) {
    lua_pushstring(L, COOKIE_VAR);
    lua_rawget(L, LUA_GLOBALSINDEX);
    const bool found = lua_istable(L, -1) && lua_getmetatable(L, -1);
    if (found) lua_setmetatable(L, table);
    lua_pop(L, 1);
    return found ? nullptr : "Need Table to SetMetatable!";
}

// What is wrong with the table, or null. Leaves the stack as it is only when nothing is.
const char* check_table(lua_State* L, int table, int& tables) {
    lua_pushnil(L);
    while (lua_next(L, table)) {
        if (!is_key(lua_type(L, -2))) return "Need Number or String Here!";
        if (!is_value(lua_type(L, -1))) {
            return "Table Contains Unsupported Value! Expected [Number, String, Table].";
        }
        if (lua_istable(L, -1)) {
            if (++tables > kMostTables) return "Table Has Cycle!";
            if (const char* wrong = check_table(L, lua_gettop(L), tables)) return wrong;
            if (const char* wrong = add_checks(L, table)) return wrong;
        }
        lua_pop(L, 1);
    }
    return nullptr;
}

// The table's `__newindex`: (table, key, value).
int assign(lua_State* L) {
    constexpr const char* kRefused = "This Type Cannot Add to Cookies!Need[Table, Number, String]!";
    lua_settop(L, 3);
    luaL_checkstack(L, 4 * kMostTables, nullptr);
    const char *wrong = nullptr, *why = nullptr;
    if (!lua_istable(L, 1)) {
        wrong = "Need Table Here!";
    } else if (!is_key(lua_type(L, 2))) {
        wrong = "Need Number or String Here!";
    } else if (!is_value(lua_type(L, 3))) {
        wrong = kRefused;
    } else if (lua_istable(L, 3)) {
        int tables = 0;
        why = check_table(L, 3, tables);
        if (!why) why = add_checks(L, 3);
        if (why) wrong = kRefused;
    }
    if (!wrong) {
        lua_settop(L, 3);
        lua_rawset(L, 1);
        return 0;
    }
    return engine::lua::guarded(L, [=] {
        if (why) VLog::Log(why);
        VLog::Log(wrong);
        return 0;
    });
}

std::vector<std::string_view> split(std::string_view path) {
    std::vector<std::string_view> names;
    while (!path.empty()) {
        names.push_back(path.substr(0, path.find('.')));
        path.remove_prefix(std::min(path.size(), names.back().size() + 1));
    }
    return names;
}

// The table's key of that name, and its value. A number's text names its entry too.
void push_entry(lua_State* L, int table, std::string_view name) {
    lua_pushlstring(L, name.data(), name.size());
    lua_pushvalue(L, -1);
    lua_rawget(L, table);
    if (!lua_isnil(L, -1) || !lua_isnumber(L, -2)) return;
    lua_pushnumber(L, lua_tonumber(L, -2));
    lua_replace(L, -3);
    lua_pop(L, 1);
    lua_pushvalue(L, -1);
    lua_rawget(L, table);
}

// The table below "Cookies" that these names lead to, one inside the other, with the beginning of
// its text. False when there is none.
bool push_table(lua_State* L, const std::vector<std::string_view>& names, CookieText& text) {
    text = CookieText();
    engine::lua::get_field(L, LUA_GLOBALSINDEX, COOKIE_VAR);
    const int table = lua_gettop(L);
    for (const std::string_view name : names) {
        if (!lua_istable(L, table)) return false;
        push_entry(L, table, name);
        text.enter(L, -2);
        lua_replace(L, table);
        lua_settop(L, table);
    }
    return lua_istable(L, table);
}

}  // namespace

CookieHandler::CookieHandler() : m_cookie_path(Util::GetWritablePath("cookies/")) {
    const Call call(*State::live());
    lua_newtable(call.L);
    lua_newtable(call.L);
    lua_pushcfunction(call.L, &assign);
    lua_setfield(call.L, -2, "__newindex");
    lua_setmetatable(call.L, -2);
    lua_pushstring(call.L, COOKIE_VAR);
    lua_insert(call.L, -2);
    lua_rawset(call.L, LUA_GLOBALSINDEX);
}

std::string CookieHandler::place(std::string_view folder, const std::string& name) const {
    std::string path(folder.empty() ? m_cookie_path : folder);
    std::replace(path.begin(), path.end(), '\\', '/');
    path = with_single_slashes(path);
    if (!path.ends_with('/')) path += '/';
    return path + name;
}

bool CookieHandler::ReadCookie(std::string_view table_name, std::string_view folder) {
    files_.finish();
    const std::string name = in_lower_case(table_name), file = place(folder, name + ".cfg");
    std::optional<Bytes> newer = files_.failed(file);
    if (!newer && !file_exists(file)) return false;
    const auto fail = [](std::string_view error) {
        VLog::LogError("Read cookie failed , error : {0}", error);
        return false;
    };
    Bytes bytes;
    try {
        bytes = newer ? std::move(*newer) : read_file(file);
    } catch (const std::exception&) {
        return fail("open cookie file failed");
    }
    std::string error;
    try {
        const std::string text = open_cookie(std::move(bytes));
        error = "push cookie table to lua failed " + name + ": ";
        read_cookie_text(Call(*State::live()).L, text);
        return true;
    } catch (const std::runtime_error& wrong) {
        error += wrong.what();
    }
    std::error_code none;
    fs::remove(file, none);
    return fail(error);
}

void CookieHandler::AddEmpty(std::string_view name) {
    const Call call(*State::live());
    engine::lua::get_field(call.L, LUA_GLOBALSINDEX, COOKIE_VAR);
    if (!lua_istable(call.L, -1)) return;
    const std::string key = in_lower_case(name);
    lua_pushlstring(call.L, key.data(), key.size());
    lua_newtable(call.L);
    add_checks(call.L, lua_gettop(call.L));
    lua_rawset(call.L, -3);
}

bool CookieHandler::WriteCookie(std::string_view file_name, std::string_view table_path,
                                std::string_view folder) {
    const Call call(*State::live());
    const std::string_view path = table_path.empty() ? kCommon : table_path;
    CookieText text;
    // Names may hold dots themselves.
    const bool found = push_table(call.L, split(path), text) || push_table(call.L, {path}, text);
    if (!found || !text.add_table(call.L)) return false;
    save(text, file_name, folder);
    return true;
}

void CookieHandler::save(const CookieText& text, std::string_view file_name,
                         std::string_view folder) {
    files_.save(place(folder, in_lower_case(file_name) + ".cfg"), text.text());
}

void CookieHandler::WriteAllCookie(std::string_view folder) {
    const Call call(*State::live());
    lua_State* const L = call.L;
    engine::lua::get_field(L, LUA_GLOBALSINDEX, COOKIE_VAR);
    if (!lua_istable(L, -1)) return;
    const int cookies = lua_gettop(L), key = cookies + 1, name = cookies + 2;
    lua_pushnil(L);
    while (lua_next(L, cookies)) {
        if (lua_istable(L, -1) && is_key(lua_type(L, key))) {
            lua_pushvalue(L, key);  // whose text doesn't change the key itself
            lua_insert(L, name);
            CookieText text;
            text.enter(L, key);
            if (text.add_table(L)) save(text, lua_tostring(L, name), folder);
        }
        lua_settop(L, key);
    }
}

}  // namespace client::CookieManagerSpace
