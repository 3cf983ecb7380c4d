/*
 * Puts a whole client into the test's own process, drives its frames by hand and gathers what it
 * logs. The constructor clears what the previous test left, then sets the log hooks, folders, host
 * and clock, all before a script is loaded. Scripts start either in `scripts()`, at their first
 * use, or in `start_game()` through the real first scene; `scripts_started_` tells the former that
 * it has nothing left to do. Logged lines from any thread go into two lists of the process behind
 * one mutex, while each frame first moves `seconds_`, which the engine's clock reads.
 */
#include "tests/support/client_fixture.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <lua.hpp>
#include <mutex>

#include "app/desktop/phone/desktop_activity.h"
#include "app/launch.h"
#include "app/whole_client.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "diag/stats/stat_helper.h"
#include "engine/application/application.h"
#include "engine/application/device.h"
#include "engine/application/log.h"
#include "engine/application/time.h"
#include "engine/content/bundle.h"
#include "engine/graphics/gles/gles_device.h"
#include "engine/graphics/graphics.h"
#include "engine/scene/frame.h"
#include "native/seed.h"
#include "platform/core_host.h"
#include "script/lua_binder.h"
#include "script/lua_loader.h"
#include "tests/support/process.h"
#include "tests/support/run_frames.h"
#include "tests/support/source_path.h"
#include "tools/files.h"
#include "tools/script_packer/script_packer.h"

namespace client {
namespace {

namespace fs = std::filesystem;

constexpr const char* kScripts = "/scriptspak/android/game.pak";
// Joined to folders and bundle names as plain text, hence the slash at both ends:
// "shader/shaderEX" ends up as "/assetbundle/android/shader/shaderEX.kessab".
constexpr const char* kBundles = "/assetbundle/android/";

// OpenAL's device that plays to nobody. Else it looks for the desktop's sound server, even to mix
// without a device, and that one's library starts a thread, which the thread sanitizer reports.
[[maybe_unused]] const int no_loudspeakers = setenv("ALSOFT_DRIVERS", "null", 1);

// Found from the test program's place, so the working directory doesn't matter.
std::string sample_package() { return Process::own_folder() / "../sample/whole"; }

std::mutex log_lock;
// The hooks below are free functions that know no fixture, so the lists belong to the process and
// every new fixture empties them.
ClientTest::Lines all_lines, error_lines;

void note(ClientTest::Lines& lines, std::string_view line) {
    const std::lock_guard guard(log_lock);
    lines.emplace_back(line);
}
void hear_line(std::string_view line) { note(all_lines, line); }
void hear_error(std::string_view type, std::string_view line, bool may_upload) {
    note(error_lines, line);
    // `note` has released the lock by now, so a line logged in here can come back through
    // `hear_line` without a deadlock.
    StatHelper::AlertWindow(type, line, may_upload);  // which hears of them in the game
}

// Where several threads run, the emulator takes code that is still being written for a fault.
void interpret_scripts_in_emulator() {
    if (!std::getenv("EMULATOR")) return;
    lua_State* const L = Singleton<LuaScriptMgr>::Instance().GetL();
    // With index 0 the mode applies to the whole engine, not to one function.
    luaJIT_setmode(L, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_OFF);
}

// Takes an absolute index, since the pushes below would shift a relative one. Going through
// `tostring` gives nil, booleans and tables a text too, and working on a copy keeps a number in
// its slot from being turned into a string.
std::string text_at(lua_State* L, int index) {
    lua_getglobal(L, "tostring");
    lua_pushvalue(L, index);
    // Leaves one value whether it succeeds or fails, the text or the error's message, so the
    // single pop below fits both.
    lua_pcall(L, 1, 1, 0);
    std::size_t length = 0;
    const char* const letters = lua_tolstring(L, -1, &length);
    // Copied before the pop, after which Lua may collect the letters.
    const std::string text(letters ? letters : "", length);
    lua_pop(L, 1);
    return text;
}

}  // namespace

ClientTest::ClientTest() {
    add_all_classes();
    reset_client();
    // The last fixture still listened while its client ended, so its lines are dropped only here.
    forget_log();
    VLog::remote_echo = hear_line;
    VLog::alertWindow = hear_error;
    listener_ = engine::log_messages().add([](engine::LogKind kind, const std::string& line) {
        // An error goes into both lists, a warning only into this one.
        if (kind != engine::LogKind::kInfo) note(all_lines, line);
        if (kind == engine::LogKind::kError) note(error_lines, line);
    });

    // `mkdtemp` writes over the six X's in place, so it needs a string that can be changed.
    std::string pattern = testing::TempDir() + "clientXXXXXX";
    folder = mkdtemp(pattern.data());
    fs::create_directory(package = folder + "/package");
    fs::create_directory(writable = folder + "/writable");
    engine::Application::folders = {
        .persistent = writable, .packaged = package, .temporary = folder + "/cache"};
    HostActivity::install(std::make_unique<DesktopActivity>());
    connect_core_to_host();
    Util::Initpath();
    // Reads this fixture's member, which outlives the destructor's body and so the client's end in
    // it.
    engine::Time::set_clock([this] { return seconds_; });
}

ClientTest::~ClientTest() {
    // First, while the folders, the clock and the log's listener are still there for whatever the
    // ending client does.
    end_client();
    engine::log_messages().remove(listener_);
    fs::remove_all(folder);
}

void ClientTest::end_client() {
    reset_client();
    EXPECT_EQ(engine::Objects::alive(), 0u) << "objects have outlived the client";
}

void ClientTest::make_file(const std::string& path, std::string_view content) {
    fs::create_directories(fs::path(path).parent_path());
    fs::remove(path);  // whoever has it open keeps the old one
    EXPECT_TRUE(std::ofstream(path, std::ios::binary) << content) << path;
}

std::string ClientTest::content(const std::string& path) { return tools::read_file(path); }

void ClientTest::frame(double seconds) {
    seconds_ += seconds;
    engine::Frame::run();
}

void ClientTest::frames(int count, double seconds) {
    while (count-- > 0) frame(seconds);
}

void ClientTest::frames_until(const std::function<bool()>& holds) {
    using Clock = std::chrono::steady_clock;
    Clock::time_point last = Clock::now();
    const auto timed_frame = [&] {
        // Takes the previous frame's beginning and stores this one's. Frames that begin at 10 ms
        // and 26 ms make the second move the clock by 0.016 s, however long either took.
        const Clock::time_point before = std::exchange(last, Clock::now());
        frame(std::chrono::duration<double>(last - before).count());
    };
    run_frames_until(timed_frame, holds);
}

void ClientTest::install_scripts(std::map<std::string, std::string> files) const {
    // Replaces a "core/global.lua" that the caller passed.
    files["core/global.lua"] = content(source_path("sample/scripts/core/global.lua"));
    tools::Scripts placed;
    for (const auto& [name, text] : files) placed["lua_source/" + name] = text;
    make_file(package + kScripts, as_text(tools::pack_scripts(placed, native::GetEnctyptSeed())));
}

void ClientTest::wait(const std::function<bool()>& holds) {
    run_frames_until([this] { frame(0); }, holds);
}

void ClientTest::wait_until(const std::string& condition) {
    // Compares the text, so a condition that gives 1 or a table is waited for in vain: it has to
    // give a real boolean.
    wait([&] { return lua(condition) == "true"; });
}

// The driver's steps, without the frames and the other services between them.
LuaScriptMgr& ClientTest::scripts() {
    if (!std::exchange(scripts_started_, true)) {
        // A package that the test or the sample has put there stays; the bare one is only for
        // tests that installed none.
        if (!fs::exists(package + kScripts)) install_scripts();
        VLog::OpenLog(writable);
        interpret_scripts_in_emulator();
        lua_State* const L = Singleton<LuaScriptMgr>::Instance().GetL();
        LuaBinder::BindFirst(L);
        LuaLoader::Instance().Init();
        LuaBinder::Bind(L);
        EXPECT_TRUE(LuaLoader::Instance().ReloadPak());
        LuaLoader::Instance().Start();
        LuaBinder::RegisterAll();
    }
    return Singleton<LuaScriptMgr>::Instance();
}

void ClientTest::expose(const std::string& name, engine::Object* object) {
    scripts().GetLuaTable("_G").set(name, object);
}

bool ClientTest::run(const std::string& script, std::string& outcome) {
    lua_State* const L = scripts().GetL();
    const int top = lua_gettop(L);
    // Only compiles. "1 + 1" loads as "return 1 + 1"; "x = 1" doesn't load with "return" before
    // it, so the error's message is dropped by `lua_settop` and the text is loaded as it stands.
    // Nothing runs twice.
    const auto loads = [L, top](const std::string& text) {
        lua_settop(L, top);
        return luaL_loadbuffer(L, text.data(), text.size(), "=test") == 0;
    };
    const bool ran =
        (loads("return " + script) || loads(script)) && lua_pcall(L, 0, LUA_MULTRET, 0) == 0;
    // The results may have filled the stack, and `text_at` pushes two values more.
    lua_checkstack(L, 2);
    // Above `top` are now either all results or the one error message. For "1, nil" the outcome
    // becomes "1, nil"; without results it stays empty.
    for (int i = top + 1; i <= lua_gettop(L); ++i) {
        outcome += (i > top + 1 ? ", " : "") + text_at(L, i);
    }
    lua_settop(L, top);
    return ran;
}

std::string ClientTest::lua(const std::string& script) {
    std::string outcome;
    if (!run(script, outcome)) ADD_FAILURE() << outcome << "\nin: " << script;
    return outcome;
}

std::string ClientTest::lua_failure(const std::string& script) {
    std::string outcome;
    return run(script, outcome) ? "" : outcome;
}

ClientTest::Lines ClientTest::log() {
    const std::lock_guard guard(log_lock);
    // A copy made under the lock, so that the caller can go through it while other threads log.
    return all_lines;
}

long ClientTest::logged(std::string_view text) {
    const std::lock_guard guard(log_lock);
    return std::ranges::count_if(
        all_lines, [text](const std::string& line) { return line.find(text) != line.npos; });
}

ClientTest::Lines ClientTest::errors() {
    // With another hook in place the list would miss errors, and an empty one would prove nothing.
    EXPECT_TRUE(VLog::alertWindow == hear_error) << "somebody else hears of errors now";
    const std::lock_guard guard(log_lock);
    return error_lines;
}

void ClientTest::forget_log() {
    const std::lock_guard guard(log_lock);
    all_lines.clear();
    error_lines.clear();
}

void ClientTest::install_sample() const {
    // Skipping is what lets a test install its own scripts first and then call `start_game()`.
    fs::copy(sample_package(), package,
             fs::copy_options::recursive | fs::copy_options::skip_existing);
}

engine::Bundle* ClientTest::sample_bundle(const std::string& name) {
    engine::Bundle* const bundle =
        engine::Bundle::open(sample_package() + kBundles + name + ".kessab");
    if (!bundle) throw std::runtime_error("the sample has no bundle " + name);
    bundle->load_all();
    return bundle;
}

void ClientTest::start_game() {
    install_sample();
    Launch::without_update = true;
    // The scene starts the scripts, so a later `lua()` must not do it again.
    scripts_started_ = true;
    interpret_scripts_in_emulator();
    ASSERT_TRUE(open_first_scene());
    // A failed start-up also ends the wait, instead of using up its whole time.
    frames_until([] { return logged("zClientProxy startLua") || logged("The start-up failed"); });
}

void ClientTest::draw_off_screen(int width, int height) {
    using namespace engine;
    auto device = std::make_unique<gles::GlesDevice>(gles::open_offscreen());
    // Has to come before the move, which leaves `device` empty.
    Device::current().graphics = device->features();
    Graphics::set_device(std::move(device));
    Screen::set_size(width, height);
}

}  // namespace client
