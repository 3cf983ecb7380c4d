/*
 * Looks through a game's sources, held in memory, for what would trouble the client.
 * what_game_lacks works down a table of needs, compiles the scripts without running them, compares
 * paths, reads two addresses out of the platform's settings and parses the package's JSON; each
 * finding becomes a Lack, and the search goes on. Settings do get run: `setting` executes them in
 * a Lua state of its own and then evaluates an expression there. script_seed finds the key file in
 * the same way, but throws instead of collecting.
 */
#include "tools/game_writer/game_check.h"

#include <algorithm>
#include <cctype>
#include <lua.hpp>
#include <memory>
#include <nlohmann/json.hpp>
#include <optional>
#include <stdexcept>

#include "engine/json_text.h"
#include "native/seed.h"
#include "tools/media_writer/sound_check.h"

namespace tools {
namespace {

using Lua = std::unique_ptr<lua_State, decltype(&lua_close)>;

// kNeeds demands the first and only warns about the second. script_seed goes through them in this
// order, and its message always names the first as the one disagreed with.
constexpr const char* kSettings[] = {"package/scriptspak/engineconfig.lua",
                                     "package/scriptspak/engineconfig_debug.lua"};
constexpr const char* kPlatform = "package/platform/platform.lua";
constexpr const char* kFirstScene = "bundles/start/start.scene.json";

// One demand on the sources. Without a word, something has to exist at the place; with one, at
// least one file there has to contain it. `stops` is handed on to the Lack, where it decides
// between an error and a warning.
struct Need {
    bool stops;
    const char* place;  // a file, or a folder with its slash
    const char* word;   // has to stand in there; null when the place only has to exist
    const char* purpose;
};

constexpr Need kNeeds[] = {
    {true, "scripts/main.lua", nullptr, "the script that the game begins with"},
    {true, "scripts/core/global.lua", nullptr, "the value types, and `traceback`"},
    {true, kFirstScene, nullptr, "the first scene"},
    {true, kPlatform, nullptr, "whom the client asks for updates"},
    {true, kSettings[0], nullptr, "the client's settings"},
    {false, kSettings[1], nullptr, "the settings of a client built for debugging"},
    {false, "package/platform/PlatformLoadingView.lua", nullptr, "the loading screen"},
    {false, "package/platform/android/PlatformBundle.kessab/", nullptr,
     "what the loading screen shows"},
    {false, "package/misc/loading.lua", nullptr, "the loading screen's texts"},
    {true, kFirstScene, "MainStart", "the component that starts the client"},
    {true, kFirstScene, "MainCamera", "the tag of the object that carries the client"},
    {false, kFirstScene, "GameMain", "the object that hears the phone's answers, such as a login"},
    {false, "scripts/", "start", "the function that is called once"},
    {false, "scripts/", "update", "the function that is called in every frame"},
    {false, "scripts/", "OnCreateUiManager", "the function that opens the first windows"},
    {false, "scripts/", "OnNetRecv", "the function that hears the game server"},
    {false, "scripts/", "UILoadPanel",
     "the loading screen stays until a script calls UILoadPanel.Instance:Destroy()"},
};

// Looks for the word standing by itself: "start" is found in "function start()", but not in
// "restart" or "start_game". At the very beginning of the text `at - 1` wraps round to the largest
// number, which is_letter takes as lying outside, so the beginning counts as a border just as the
// end does.
bool has_word(std::string_view text, std::string_view word) {
    const auto is_letter = [text](std::size_t at) {
        return at < text.size() &&
               (std::isalnum(static_cast<unsigned char>(text[at])) || text[at] == '_');
    };
    for (auto at = text.find(word); at != text.npos; at = text.find(word, at + 1)) {
        if (!is_letter(at - 1) && !is_letter(at + word.size())) return true;
    }
    return false;
}

// Leaves the script's function on the stack, or what is wrong with it.
bool compile(lua_State* L, const std::string& path, const std::string& text) {
    // The "@" tells Lua that the chunk's name is a file name, so that its messages give the file
    // and the line.
    return luaL_loadbuffer(L, text.data(), text.size(), ("@" + path).c_str()) == 0;
}

// A text that a script of settings has set; empty when there is none.
std::string setting(const std::string& path, const SourceFiles& files,
                    const std::string& question) {
    const auto file = files.find(path);
    if (file == files.end()) return {};
    const Lua lua(luaL_newstate(), lua_close);
    lua_State* const L = lua.get();
    luaL_openlibs(L);
    // The client too goes by whatever the settings have set when they fail.
    if (compile(L, path, file->second)) lua_pcall(L, 0, 0, 0);
    // A failed run leaves its message on the stack, but the answer is pushed above it, and only
    // the top is read. A question that fails, for instance because a table is nil, gives an empty
    // text. The answer is copied into the result before `lua` closes the state that owns it.
    const bool asked = luaL_dostring(L, ("return " + question).c_str()) == 0;
    return asked && lua_isstring(L, -1) ? lua_tostring(L, -1) : "";
}

// The expression turns backslashes into slashes and drops surrounding blanks and one leading
// slash, so " /keys\a.txt " becomes "keys/a.txt" and is looked up as "package/keys/a.txt". Without
// a setting, a file of that name or any content in it, the library's own seed is used.
std::uint32_t seed_by(const std::string& path, const SourceFiles& files) {
    const auto key = files.find("package/" + setting(path, files, R"(
        (ConfigTable.lua_key_path:gsub("\\", "/"):match("^%s*/?(.-)%s*$")))"));
    return key == files.end() || key->second.empty() ? native::GetEnctyptSeed()
                                                     : native::seed_from_text(key->second);
}

// Over the web, or on this machine.
bool is_asked_safely(std::string_view address) {
    // The colon belongs to the host: without it, a longer host name that merely begins with
    // "localhost" would pass too. An empty address passes, and so does a setting that couldn't be
    // read, since that arrives here as empty.
    constexpr std::string_view kSafe[] = {"https://", "http://127.0.0.1:", "http://localhost:"};
    return address.empty() || std::ranges::any_of(kSafe, [&](std::string_view start) {
               return address.starts_with(start);
           });
}

// One of two such files was most likely meant to replace the other.
void name_lookalikes(const SourceFiles& files, std::vector<Lack>& lacks) {
    std::map<std::string, std::string> in_small_letters;
    for (const auto& [path, text] : files) {
        std::string small = path;
        std::ranges::transform(small, small.begin(),
                               [](unsigned char c) { return std::tolower(c); });
        // emplace keeps the first path and gives it back for each later one. Three spellings of
        // one name therefore make two warnings, both naming the first.
        const auto [other, is_first] = in_small_letters.emplace(small, path);
        if (is_first) continue;
        lacks.push_back({false, other->second + " and " + path +
                                    " are two files, since their capitals differ"});
    }
}

}  // namespace

std::vector<Lack> what_game_lacks(const SourceFiles& files) {
    std::vector<Lack> lacks;
    for (const Need& need : kNeeds) {
        bool there = false, named = false;
        // The paths are sorted, so those that begin with the place stand in one row from
        // lower_bound on. This lets the same loop serve a file and a whole folder.
        for (auto file = files.lower_bound(need.place);
             file != files.end() && file->first.starts_with(need.place); ++file) {
            there = true;
            named = named || (need.word && has_word(file->second, need.word));
        }
        const std::string place = need.place, purpose = std::string(": ") + need.purpose;
        if (!need.word && !there) lacks.push_back({need.stops, "there is no " + place + purpose});
        // A missing place isn't reported again for its words. The first scene, say, has an entry
        // of its own without a word, and three more lines about it would only bury that.
        if (need.word && there && !named) {
            lacks.push_back({need.stops, place + " has no " + need.word + purpose});
        }
    }
    const Lua lua(luaL_newstate(), lua_close);
    for (const auto& [path, text] : files) {
        if (!path.ends_with(".lua")) continue;
        // Either way exactly one value lies on the stack, the function or the message, so a single
        // pop keeps the shared state level.
        if (!compile(lua.get(), path, text)) lacks.push_back({true, lua_tostring(lua.get(), -1)});
        lua_pop(lua.get(), 1);
    }
    name_lookalikes(files, lacks);
    for (const std::string name : {"config_url", "config_url2"}) {
        if (is_asked_safely(setting(kPlatform, files, "PlatformTable.common." + name))) continue;
        lacks.push_back({false, std::string(kPlatform) + ": " + name +
                                    " isn't https: whoever is on the way of the answer can run any "
                                    "program on the players' devices"});
    }
    for (const auto& [path, text] : files) {
        // Files in a ".kessab" folder are left out here, as they become parts of a bundle rather
        // than files of the package.
        const bool in_bundle = path.find(".kessab/") != path.npos;
        if (!path.starts_with("package/") || !path.ends_with(".json") || in_bundle) continue;
        try {
            engine::parse_json<nlohmann::json>(text);
        } catch (const std::exception& error) {
            lacks.push_back({true, path + ": " + error.what()});
        }
    }
    for (std::string& fault : faults_in_sounds(files)) lacks.push_back({false, std::move(fault)});
    return lacks;
}

std::uint32_t script_seed(const SourceFiles& files) {
    std::optional<std::uint32_t> seed;
    for (const char* path : kSettings) {
        if (!files.contains(path)) continue;
        // A file that names no key counts with the library's seed, so a key named in only one of
        // the two throws as well, unless both seeds happen to be equal. A file that is missing is
        // not compared.
        const std::uint32_t own = seed_by(path, files);
        if (seed.value_or(own) != own) {
            throw std::runtime_error(std::string(kSettings[0]) + " and " + path +
                                     " have to name the same key as lua_key_path");
        }
        seed = own;
    }
    return seed.value_or(native::GetEnctyptSeed());
}

}  // namespace tools
