/*
 * Carries log lines from the engine and from scripts to their outputs: a remote echo, the console,
 * a day's file and the native agents. Engine and Lua lines pass through `alert`, then
 * `write_with_prefix`, then `write_log`; debug and performance lines go straight to `write_log`.
 * `OpenLog` must have set a folder before the file gets anything, and it moves the previous file
 * aside first. One `LogState`, with its mutex, is shared by all of this, the random numbers
 * included. The last part makes the same functions and switches available to Lua.
 */
#include "core/log/vlog.h"

#include <filesystem>
#include <fstream>
#include <mutex>
#include <optional>
#include <random>

#include "core/host.h"
#include "core/log/console.h"
#include "core/log/log_agent.h"
#include "core/text/local_time.h"
#include "core/text/text.h"
#include "engine/application/log.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "native/line_file.h"
#include "native/local_clock.h"

namespace client {

namespace {

namespace fs = std::filesystem;

// Counted in UTF-16 units, not bytes: 5000 ASCII characters reach an agent as pieces of 2048, 2048
// and 904.
constexpr std::size_t kAgentPieceUnits = 2048;

// Engine and Lua lines share a file; debug lines have their own.
struct Agents {
    explicit Agents(const std::string& folder, const std::string& log_name)
        : engine(folder + "/" + log_name, "Engine"),
          lua(folder + "/" + log_name, "Lua"),
          debug(folder + "/game_debug.log", "DebugGame") {}

    LogAgent engine, lua, debug;
};

struct LogState {
    // Fixed at the first use of `state`: one run keeps its file name, and the date in its
    // prefixes, even past midnight.
    const std::string log_name = "log_" + local_time("%Y_%m_%d") + ".log";
    const std::string day = local_time("%Y-%m-%d");

    // Not recursive: code that holds it must not log or call `GetRandomByGuid`, since both take it
    // again.
    std::mutex mutex;  // guards what follows
    std::string folder;
    native::LineFile stream;
    std::optional<Agents> agents;
    std::mt19937 random{std::random_device{}()};
};

LogState& state() {
    // Never destroyed: threads and destructors may log until the very end of the process.
    static auto* const state = new LogState;
    return *state;
}

std::string_view level_name(int level) {
    constexpr std::string_view kNames[] = {"Critical", "Error", "Maintance", "Warn",
                                           "Info",     "Debug", "Count"};
    // A lower number is more severe. Numbers outside the table, negative ones too, read as "Info".
    return level >= 0 && level < static_cast<int>(std::size(kNames)) ? kNames[level] : "Info";
}

// The log is sent to the studio later: nobody may have another file moved there.
bool names_log(std::string_view name) {
    return name.starts_with("log_") && name.ends_with(".log") && name.find('/') == name.npos;
}

// "log.in" names the file that the next start moves to "last_log.log". A file that couldn't be
// moved, or isn't there, keeps its place on the first line.
void rotate(const fs::path& folder, const std::string& log_name) {
    const fs::path index = folder / "log.in", last = folder / "last_log.log";
    std::string content = log_name + "\n";
    if (std::ifstream in(index); in) {
        std::string previous;
        std::getline(in, previous);
        if (previous.ends_with('\r')) previous.pop_back();
        if (!names_log(previous)) previous.clear();
        if (!previous.empty()) {
            // Takes the errors that would otherwise be thrown. Only the rename's outcome counts,
            // as it sets `failed` anew; that there was no "last_log.log" to remove does no harm.
            std::error_code failed;
            fs::remove(last, failed);
            fs::rename(folder / previous, last, failed);
            if (!failed) previous.clear();
        }
        // With "log_a.log" on the first line and "log_b.log" as the current name, a successful
        // move leaves "log_b.log" alone; a failed one leaves "log_a.log", then "log_b.log", and
        // the next start tries "log_a.log" again.
        content = previous.empty() ? log_name : previous + "\n" + log_name;
    }
    // The reader went out of scope with the `if`, so the file is closed before it is truncated
    // here.
    std::ofstream(index, std::ios::binary | std::ios::trunc) << content;
}

void print_in_pieces(LogAgent& agent, int level, std::string_view content) {
    while (!content.empty()) {
        const std::string_view piece = utf16_first(content, kAgentPieceUnits);
        agent.print(level, piece);
        content.remove_prefix(piece.size());
    }
}

// The step that all lines share; `agent` is the agent that gets the line, if any.
void write_log(LogAgent Agents::*agent, int level, std::string_view content) {
    // Comes before the filter, so the echo gets lines that the switches or the level keep from the
    // other outputs. The pointer is loaded once, as another thread may clear it between the test
    // and the call.
    if (const auto echo = VLog::remote_echo.load()) echo(content);
    // `m_out_to_file` governs the console and the agents as well as the file. With a record level
    // of 3, levels 0 to 3 pass and 4 is dropped.
    if (!VLog::m_out_to_file || level > VLog::m_record_level || content.empty()) return;
    // As plain lines: whoever listens there for errors mustn't bring them back.
    if (VLog::m_log_to_xcode_logcat) engine::log_info(content);

    LogState& log = state();
    // Taken only after the echo and the console have been called: a listener there that logs in
    // turn doesn't wait for a lock that its own thread holds.
    const std::lock_guard lock(log.mutex);
    if (VLog::m_log_by_stream_write) {
        // Leaves the whole function, so the agent gets nothing either.
        if (log.folder.empty()) return;
        // Opened by the first line that needs it. While opening fails, each further line tries
        // again.
        if (!log.stream.is_open()) log.stream = native::LineFile(log.folder + "/" + log.log_name);
        if (log.stream.is_open()) log.stream.write({}, content);
    }
    if (agent && log.agents && VLog::m_log_by_agent) {
        print_in_pieces((*log.agents).*agent, level, content);
    }
}

void write_with_prefix(LogAgent Agents::*agent, std::string_view source, int level,
                       std::string_view content) {
    // The stream switch decides on the prefix for all outputs: with it on, the agents and the
    // console get "[day time] Lua (Warn): text" too. An empty text is then no longer empty and is
    // written as a bare prefix; without the prefix `write_log` drops it.
    if (!VLog::m_log_by_stream_write) return write_log(agent, level, content);
    // One clock for each thread, so the time is read without the lock. `day` is const and needs
    // none.
    thread_local native::LocalClock clock;
    std::string line;
    line.reserve(content.size() + 64);
    line.append("[").append(state().day).append(" ").append(clock.now()).append("] ");
    line.append(source).append(" (").append(level_name(level)).append("): ").append(content);
    write_log(agent, level, line);
}

void alert(int level, std::string_view type, std::string_view content) {
    if (level != kError) return;
    // With both switches on, the console is left to `write_log`, or the error would show there
    // twice.
    const bool on_console = VLog::m_out_to_file && VLog::m_log_to_xcode_logcat;
    if (errors_to_console && !on_console) engine::log_info("(Error): " + std::string(content));
    if (const auto show = VLog::alertWindow.load()) show(type, content, true);
}

// A text without arguments is never formatted: it may hold braces of its own.
class Formatted {
public:
    // `view_` refers to the caller's text or to `text_` in this same object. So the content must
    // outlive it, and it mustn't be copied: the copy's view would still refer to the first
    // object's text.
    Formatted(std::string_view content, VLog::Args args) : view_(content) {
        if (args.empty()) return;
        text_ = format_args(content, args);
        view_ = text_;
    }
    operator std::string_view() const { return view_; }

private:
    std::string text_;
    std::string_view view_;
};

const engine::Reset reset{VLog::m_out_to_file,
                          VLog::m_log_to_xcode_logcat,
                          VLog::m_log_by_stream_write,
                          VLog::m_log_by_agent,
                          VLog::m_up_bug_log_level,
                          VLog::debugUILog,
                          VLog::m_record_level,
                          VLog::m_out_to_console,
                          VLog::m_log_isConfusion,
                          VLog::remote_echo,
                          VLog::alertWindow,
                          VLog::getOpenLogDebug,
                          [] {
                              // Lines may still come from other threads, hence the lock. The file
                              // and the agents stay closed until the next `OpenLog`; `log_name`,
                              // `day` and the random generator carry on.
                              LogState& log = state();
                              const std::lock_guard lock(log.mutex);
                              log.agents.reset();
                              log.stream = {};
                              log.folder.clear();
                          }};

}  // namespace

void VLog::OpenLog(const std::string& folder) {
    LogState& log = state();
    const std::lock_guard lock(log.mutex);
    // Agents and stream let go of their files before `rotate` may rename them. That can be the
    // very file in use: a second call in the same run finds its own name in "log.in" and moves its
    // file to "last_log.log". The new agents come after the move, so that they start on the new
    // file.
    log.agents.reset();
    log.stream = {};
    log.folder = folder;
    rotate(folder, log.log_name);
    log.agents.emplace(folder, log.log_name);
    AttachScriptHost();
}

// Ends the agents only. Folder and stream stay, so later lines still reach the file while the
// stream switch is on.
void VLog::QuitGame() {
    LogState& log = state();
    const std::lock_guard lock(log.mutex);
    log.agents.reset();
}

void VLog::EngineLog(int level, std::string_view content, Args args) {
    const Formatted text(content, args);
    // Doesn't depend on the record level or on `m_out_to_file`: an error reaches the alert window
    // even when nothing is recorded.
    alert(level, kEngineErrorType, text);
    write_with_prefix(&Agents::engine, "Engine", level, text);
}

void VLog::LuaLog(int level, std::string_view content) {
    alert(level, "lua", content);
    write_with_prefix(&Agents::lua, "Lua", level, content);
}

void VLog::DebugLog(int level, std::string_view content, Args args) {
    if (content.find("LuaLog") == std::string_view::npos) {
        // The temporary `Formatted` lives until `write_log` has returned, which keeps its view
        // valid.
        return write_log(&Agents::debug, level, Formatted(content, args));
    }
    std::string text(content);
    // Such a text isn't used as a format; its arguments follow it, each after a space: "LuaLog x"
    // with "a" and "b" becomes "LuaLog x a b".
    for (const FormatArg& arg : args) text += format_args(" {0}", {&arg, 1});
    write_log(&Agents::debug, level, text);
}

void VLog::PerformanceLog(int level, std::string_view content, Args args) {
    write_log(nullptr, level, Formatted(content, args));
}

// Puts one random mark, the same throughout a call, between slices of random length. For 20
// letters the mark holds 10 characters; if the draws are 8 and then 14, the result is 8 letters,
// the mark, and the other 12 letters, because 12 is less than 14. A first draw beyond the length
// returns the text unchanged.
std::string VLog::Confusion(std::string_view text) {
    std::size_t length = utf16_length(text);  // of what is left
    const int mark_length = length < 10 ? 5 : length < 30 ? 10 : length < 50 ? 15 : 20;
    const std::string mark =
        "xxx{" + GetRandomString(mark_length, true, true, true, false, {}) + "}xxx";
    constexpr int kLongestSlice = 15;
    std::string out;
    while (true) {
        // Draws 0 to 14. A 0 adds a mark without any text before it, and an empty rest goes on
        // until a draw is above 0.
        const std::size_t units = GetRandomByGuid(kLongestSlice);
        if (length < units) return out.append(text);
        const std::string_view slice = utf16_first(text, units);
        out.append(slice).append(mark);
        text.remove_prefix(slice.size());
        // Takes off what was really cut, which keeps `length` true to the rest even if the slice
        // isn't `units` long.
        length -= utf16_length(slice);
    }
}

std::string VLog::GetRandomString(int length, bool useNum, bool useLow, bool useUpp, bool useSpe,
                                  std::string_view custom) {
    constexpr int kLongest = 1 << 16;
    // Limits a script's request to 65536 characters. Zero or a negative length gives an empty
    // string.
    length = std::min(length, kLongest);
    std::string alphabet(custom);
    if (useNum) alphabet += "0123456789";
    if (useLow) alphabet += "abcdefghijklmnopqrstuvwxyz";
    if (useUpp) alphabet += "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    if (useSpe) alphabet += "!\"#$%&'()*+,-./:;<=>?@[\\]^_`{|}~";

    // Split into whole characters, as `custom` may hold some of several bytes. A character that
    // occurs twice is drawn twice as often: `custom` "a" with `useLow` gives "a" 2 chances in 27.
    // The views refer to `alphabet`, which mustn't change from here on.
    std::vector<std::string_view> characters;
    for (std::string_view left = alphabet; !left.empty();) {
        characters.push_back(first_character(left));
        left.remove_prefix(characters.back().size());
    }
    std::string out;
    // An empty alphabet must stop here, since `GetRandomByGuid` answers 0 for it and there is no
    // element 0.
    for (int i = 0; i < length && !characters.empty(); ++i) {
        out += characters[GetRandomByGuid(static_cast<int>(characters.size()))];
    }
    return out;
}

int VLog::GetRandomByGuid(int n) {
    // The distribution needs a range that isn't reversed; `n - 1` would be below 0 here.
    if (n <= 0) return 0;
    LogState& log = state();
    const std::lock_guard lock(log.mutex);
    return std::uniform_int_distribution(0, n - 1)(log.random);
}

namespace {

// What a script passes for "{0}", "{1}", with the texts that they refer to.
class ScriptArgs {
public:
    ScriptArgs(lua_State* L, int first) {
        const int top = lua_gettop(L);
        // Room for all texts up front: growing the vector would move the strings that `args_`
        // refers to. With `first` 2 and `top` 4 that is three; a call with too few arguments gives
        // 0, not a negative size.
        texts_.reserve(std::max(0, top - first + 1));
        for (int i = first; i <= top; ++i) {
            switch (lua_type(L, i)) {
                case LUA_TNIL:
                    args_.emplace_back(nullptr);
                    break;
                case LUA_TBOOLEAN:
                    args_.emplace_back(lua_toboolean(L, i) != 0);
                    break;
                case LUA_TNUMBER:
                    args_.emplace_back(lua_tonumber(L, i));
                    break;
                default:
                    args_.emplace_back(texts_.emplace_back(text(L, i)));
            }
        }
    }
    operator VLog::Args() const { return args_; }

private:
    static std::string text(lua_State* L, int index) {
        // Nil, booleans and numbers were dealt with by the caller. What is neither a string nor an
        // engine object, such as a plain table, shows only the name of its type.
        if (lua_isstring(L, index)) return engine::lua::Convert<std::string>::read(L, index);
        if (const auto* box = engine::lua::ObjectTable::at(L, index)) {
            return engine::lua::text_of(*box);
        }
        return engine::lua::type_name(L, index);
    }

    std::vector<std::string> texts_;
    std::vector<FormatArg> args_;
};

// VLog.Name(content, ...)
template <void (*Write)(std::string_view, const VLog::Args&)>
int log_line(lua_State* L) {
    const ScriptArgs args(L, 2);
    Write(engine::lua::Convert<std::string_view>::read(L, 1), args);
    return 0;
}

// VLog.Name(level, content, ...)
template <void (*Write)(int, std::string_view, VLog::Args)>
int log_at_level(lua_State* L) {
    const ScriptArgs args(L, 3);
    Write(engine::lua::Convert<int>::read(L, 1), engine::lua::Convert<std::string_view>::read(L, 2),
          args);
    return 0;
}

// The switch's address is a template argument, so each switch gets a getter and a setter of its
// own that `describe` can name.
template <std::atomic<bool>* Switch>
bool is_on() {
    return *Switch;
}
template <std::atomic<bool>* Switch>
void turn(bool on) {
    *Switch = on;
}

int performance_log(lua_State* L) {
    // The type of the first argument tells whether a level was given. A string of digits such as
    // "3" still counts as the text, as `lua_type` doesn't convert.
    return lua_type(L, 1) == LUA_TNUMBER ? log_at_level<&VLog::PerformanceLog>(L)
                                         : log_line<&VLog::PerformanceLog<VLog::Args>>(L);
}

}  // namespace

int VLog::LogForScripts(lua_State* L) { return log_line<&VLog::Log<Args>>(L); }

// `OpenLog` takes its folder from the host, so `persistent_data_path` must be installed before a
// script calls it; the level is ignored. The properties act on the live switches at once, for all
// threads.
void VLog::describe(engine::Describe<VLog>& c) {
    c.function<&VLog::LogForScripts>("Log", "text, ...")
        .function<&log_line<&VLog::LogWarning<Args>>>("LogWarning", "text, ...")
        .function<&log_line<&VLog::LogError<Args>>>("LogError", "text, ...")
        .function<&log_line<&VLog::LogWarningOrError<Args>>>("LogWarningOrError", "text, ...")
        .function<&log_line<&VLog::LogEditor<Args>>>("LogEditor", "text, ...")
        .function<&log_line<&VLog::LogWarningEditor<Args>>>("LogWarningEditor", "text, ...")
        .function<&log_line<&VLog::LogTest<Args>>>("LogTest", "text, ...")
        .function<&log_line<&VLog::IfLog<Args>>>("IfLog", "text, ...")
        .function<&log_line<&VLog::LogDebug<Args>>>("LogDebug", "text, ...")
        .function<&log_at_level<&VLog::EngineLog>>("EngineLog", "level, text, ...")
        .function<&log_at_level<&VLog::DebugLog>>("DebugLog", "level, text, ...")
        .function<&performance_log>("PerformanceLog")
        .function<&VLog::LuaLog>("LuaLog", "level, content")
        .function<[](int /*level*/) { OpenLog(host().persistent_data_path()); }>("OpenLog", "level")
        .function<&VLog::QuitGame>("QuitGame")
        .function<&VLog::Confusion>("Confusion", "text")
        .function<&VLog::GetRandomString>("GetRandomString",
                                          "length, useNum, useLow, useUpp, useSpe, custom")
        .property<&is_on<&m_out_to_console>, &turn<&m_out_to_console>>("m_out_to_console")
        .property<&is_on<&m_out_to_file>, &turn<&m_out_to_file>>("m_out_to_file")
        .property<&is_on<&m_up_bug_log_level>, &turn<&m_up_bug_log_level>>("m_up_bug_log_level")
        .property<&is_on<&m_log_by_stream_write>, &turn<&m_log_by_stream_write>>(
            "m_log_by_stream_write")
        .property<&is_on<&m_log_by_agent>, &turn<&m_log_by_agent>>("m_log_by_agent");
}

}  // namespace client
