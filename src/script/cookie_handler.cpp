#include "script/cookie_handler.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <optional>
#include <stdexcept>
#include <vector>

#include "core/data_deflate.h"
#include "core/data_encrypt.h"
#include "core/files.h"
#include "core/text.h"
#include "core/util.h"
#include "engine/lua/values.h"
#include "script/lua_script_mgr.h"

namespace client::CookieManagerSpace {
namespace fs = std::filesystem;

namespace {

using engine::lua::Call;
using engine::lua::State;

constexpr const char* kTable = "Cookies";
constexpr std::string_view kCommon = "common";
constexpr int kMostTables = 50;  // in one assigned value

// ---- What may go into the table ----

bool is_key(int type) { return type == LUA_TNUMBER || type == LUA_TSTRING; }
bool is_value(int type) { return is_key(type) || type == LUA_TBOOLEAN || type == LUA_TTABLE; }

// Lets the table there check its new keys as "Cookies" does.
const char* add_checks(lua_State* L, int table) {
    lua_pushstring(L, kTable);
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

// ---- Lua text ----

std::string in_quotes(std::string_view text) {
    std::string out = "\"";
    for (const char c : text) {
        switch (c) {
            case '\\':
                out += "\\\\";
                break;
            case '"':
                out += "\\\"";
                break;
            case '\r':
                out += "\\r";
                break;
            case '\n':
                out += "\\n";
                break;
            default:
                out += c;
        }
    }
    return out += '"';
}

std::string text_of(double number) {
    if (std::isnan(number)) return "(0/0)";
    if (std::isinf(number)) return number > 0 ? "1e999" : "-1e999";
    char text[40];
    for (const int digits : {15, 17}) {
        const auto end =
            std::to_chars(text, std::end(text), number, std::chars_format::general, digits).ptr;
        double again = 0;
        std::from_chars(text, end, again);
        if (again != number && digits == 15) continue;
        std::replace(text, end, 'e', 'E');
        return std::string(text, end);
    }
    return {};
}

// The basic value there as Lua writes it; none for any other.
std::optional<std::string> literal(lua_State* L, int index) {
    switch (lua_type(L, index)) {
        case LUA_TNUMBER:
            return text_of(lua_tonumber(L, index));
        case LUA_TBOOLEAN:
            return lua_toboolean(L, index) ? "true" : "false";
        case LUA_TSTRING: {
            std::size_t length;
            const char* text = lua_tolstring(L, index, &length);
            return in_quotes({text, length});
        }
        default:
            return std::nullopt;
    }
}

void add_path(std::string& text, const std::string& path) {
    text += path + " = " + path + " or {}\n";
}

// Writes the lines that rebuild tables.
class Writer {
public:
    Writer(lua_State* L, std::string& text) : L_(L), text_(text) {}

    // The table on top of the stack. False when it can't be written.
    bool write(const std::string& path) {
        const void* table = lua_topointer(L_, -1);
        if (std::find(open_.begin(), open_.end(), table) != open_.end()) {
            VLog::LogError("Table {0} contains itself and cannot be saved", path);
            return false;
        }
        if (!lua_checkstack(L_, 8)) {
            VLog::LogError("Table {0} is nested too deeply to be saved", path);
            return false;
        }
        open_.push_back(table);
        const int index = lua_gettop(L_);
        lua_pushnil(L_);
        while (lua_next(L_, index)) {
            if (!write_entry(path)) return false;
            lua_pop(L_, 1);
        }
        open_.pop_back();
        return true;
    }

private:
    bool write_entry(const std::string& path) {
        const std::optional<std::string> key = literal(L_, -2);
        if (!key) {
            VLog::LuaLog(kError, " push cookie filed;  Need Basic Type Here!");
            return false;
        }
        const std::string place = path + "[" + *key + "]";
        if (const auto value = literal(L_, -1)) {
            text_ += place + " = " + *value + "\n";
        } else if (lua_istable(L_, -1)) {
            add_path(text_, place);
            return write(place);
        } else {
            VLog::Log("This Type Cannot Write to Cookies!Need[Table, Number, String]!");
        }
        return true;
    }

    lua_State* L_;
    std::string& text_;
    std::vector<const void*> open_;  // from the outermost table to this one
};

// Whether the text holds nothing but what `Writer` writes: files lie where others can change them,
// and a table's text has no business to loop or to call anything.
bool is_plain_data(std::string_view text) {
    const auto is_word = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) != 0; };
    for (std::size_t i = 0; i < text.size();) {
        const char c = text[i];
        if (c == '"') {
            for (++i; i < text.size() && text[i] != '"'; ++i) {
                if (text[i] == '\\') ++i;
            }
            ++i;
        } else if (is_word(c)) {
            const std::size_t start = i;
            while (i < text.size() &&
                   (is_word(text[i]) || text[i] == '.' ||
                    ((text[i] == '+' || text[i] == '-') && text[i - 1] == 'E'))) {
                ++i;
            }
            const std::string_view word = text.substr(start, i - start);
            if (!std::isdigit(static_cast<unsigned char>(c)) && word != kTable && word != "or" &&
                word != "true" && word != "false") {
                return false;
            }
        } else if (text.substr(i).starts_with("(0/0)")) {
            i += 5;
        } else {
            // Two of these together would begin a comment or a long text.
            const char next = i + 1 < text.size() ? text[i + 1] : ' ';
            if (std::string_view(" \n[]={}-").find(c) == std::string_view::npos || c == '\0' ||
                (c == '-' && next == '-') || (c == '[' && (next == '[' || next == '='))) {
                return false;
            }
            ++i;
        }
    }
    return true;
}

void save(const std::string& place, std::span<const std::uint8_t> bytes) {
    NewFile file(place);
    file.write(bytes);
    file.put_in_place();
}

}  // namespace

std::string open_cookie(Bytes file) {
    CookieHeader header;
    if (file.size() < sizeof header) {
        throw std::runtime_error("cookie file size is less than CookieHeader's length  ");
    }
    std::memcpy(&header, file.data(), sizeof header);
    if (header.fourcc != CookieHeader::WINCLIENT_COOKIE_FILE) {
        throw std::runtime_error("CookieFile Format Error!");
    }
    if (header.version != CookieHeader::COOKIE_FILE_VERSION) {
        throw std::runtime_error("CookieFile Need Update!");
    }
    const std::span body = std::span(file).subspan(sizeof header);
    DataEncrypt::DecryptHashTableData(body, CookieHandler::CFGFILE_SEED);
    // The text is as long as what follows the header, so a damaged length asks for no memory.
    std::string text;
    const bool fits = header.raw_file_size >= 0 && std::size_t(header.raw_file_size) <= body.size();
    if (fits) text.resize(header.raw_file_size);
    if (!fits ||
        !DataDeflate::Inflate(body, {reinterpret_cast<std::uint8_t*>(text.data()), text.size()})) {
        throw std::runtime_error("cookie DataDeflate.Inflate failed");
    }
    return text;
}

std::string run_cookie(std::string_view text, const std::string& name) {
    if (!is_plain_data(text)) return name + ": not a saved table";
    const Call call(*State::live());
    std::string error;
    if (luaL_loadbuffer(call.L, text.data(), text.size(), name.c_str())) {
        error = lua_tostring(call.L, -1);
    } else {
        call.run(0, 0, &error);
    }
    return error;
}

Bytes seal_cookie(std::string_view text) {
    std::optional<Bytes> body = DataDeflate::Deflate(as_bytes(text));
    if (!body || body->size() > text.size()) return {};
    body->resize(text.size());
    DataEncrypt::EncryptHashTableData(*body, CookieHandler::CFGFILE_SEED);
    CookieHeader header;
    header.raw_file_size = static_cast<std::int32_t>(text.size());
    Bytes file(sizeof header);
    std::memcpy(file.data(), &header, sizeof header);
    file.insert(file.end(), body->begin(), body->end());
    return file;
}

CookieHandler::CookieHandler() : m_cookie_path(Util::GetWritablePath("cookies/")) {
    const Call call(*State::live());
    lua_newtable(call.L);
    lua_newtable(call.L);
    lua_pushcfunction(call.L, &assign);
    lua_setfield(call.L, -2, "__newindex");
    lua_setmetatable(call.L, -2);
    lua_pushstring(call.L, kTable);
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
    const std::string name = in_lower_case(table_name), file = place(folder, name + ".cfg");
    if (!file_exists(file)) return false;
    const auto fail = [](std::string_view error) {
        VLog::LogError("Read cookie failed , error : {0}", error);
        return false;
    };
    Bytes bytes;
    try {
        bytes = read_file(file);
    } catch (const std::exception&) {
        return fail("open cookie file failed");
    }
    std::string error;
    try {
        error = run_cookie(open_cookie(std::move(bytes)), name);
        if (error.empty()) return true;
        error = format("push cookie table to lua failed {0}", error);
    } catch (const std::runtime_error& wrong) {
        error = wrong.what();
    }
    std::error_code none;
    fs::remove(file, none);
    return fail(error);
}

void CookieHandler::AddEmpty(std::string_view name) {
    run_cookie(format("{0}[{1}] = {{}}", kTable, in_quotes(in_lower_case(name))),
               in_lower_case(name));
}

bool CookieHandler::WriteCookie(std::string_view file_name, std::string_view table_path,
                                std::string_view folder) {
    const std::string name = in_lower_case(file_name), file = place(folder, name + ".cfg"),
                      backup = place(folder, name + "_bak.cfg");
    std::string text, path = kTable;
    add_path(text, path);
    {
        const Call call(*State::live());
        engine::lua::get_field(call.L, LUA_GLOBALSINDEX, kTable);
        std::string_view rest = table_path.empty() ? kCommon : table_path;
        while (!rest.empty()) {
            if (!lua_istable(call.L, -1)) return false;
            const std::string_view key = rest.substr(0, rest.find('.'));
            rest.remove_prefix(std::min(rest.size(), key.size() + 1));
            path += "[" + in_quotes(key) + "]";
            add_path(text, path);
            lua_pushlstring(call.L, key.data(), key.size());
            lua_rawget(call.L, -2);
        }
        if (!lua_istable(call.L, -1)) return false;
        if (!Writer(call.L, text).write(path)) return false;
    }

    const Bytes bytes = seal_cookie(text);
    if (bytes.empty()) {
        VLog::LogError("Compress Table {0} Error!", name);
        return false;
    }
    std::error_code failed;
    fs::create_directories(fs::path(file).parent_path(), failed);
    if (file_exists(file) &&
        !fs::copy_file(file, backup, fs::copy_options::overwrite_existing, failed)) {
        VLog::LogWarning("CookieHandler copy file failed");
    }
    try {
        save(file, bytes);
    } catch (const std::exception& error) {
        VLog::LogError("CookieHandler write file failed , error :  {0}\n try save again.",
                       error.what());
        try {
            save(file, bytes);
        } catch (const std::exception& again) {
            // The old file is still in its place.
            VLog::LogError("CookieHandler write file failed , error :  {0}", again.what());
            return false;
        }
    }
    fs::remove(backup, failed);
    if (failed) VLog::LogWarning("Cookie handler delete file failed. ");
    return true;
}

void CookieHandler::WriteAllCookie(std::string_view folder) {
    std::vector<std::string> names;
    {
        const Call call(*State::live());
        engine::lua::get_field(call.L, LUA_GLOBALSINDEX, kTable);
        if (!lua_istable(call.L, -1)) return;
        lua_pushnil(call.L);
        while (lua_next(call.L, -2)) {
            lua_pop(call.L, 1);
            if (!is_key(lua_type(call.L, -1))) continue;
            lua_pushvalue(call.L, -1);  // its text, without changing the key itself
            names.emplace_back(lua_tostring(call.L, -1));
            lua_pop(call.L, 1);
        }
    }
    for (const std::string& name : names) WriteCookie(name, name, folder);
}

}  // namespace client::CookieManagerSpace
