// A busy frame of a real game: characters, effects, weather, scenery and windows at once.
// What fills it is made by the scripts in "busy_game". Nothing is drawn, but all is recorded.
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <new>
#include <stdexcept>
#include <thread>

#include "app/desktop/phone/desktop_activity.h"
#include "app/launch.h"
#include "app/whole_client.h"
#include "bench/ratio.h"
#include "core/log/vlog.h"
#include "engine/application/application.h"
#include "engine/application/device.h"
#include "engine/application/time.h"
#include "engine/graphics/commands/recorder.h"
#include "engine/graphics/graphics.h"
#include "engine/scene/frame.h"
#include "native/seed.h"
#include "platform/core_host.h"
#include "script/lua_script_mgr.h"
#include "tools/files.h"
#include "tools/script_packer/script_packer.h"

namespace client {
namespace {

namespace fs = std::filesystem;

struct Thing {
    const char* name;
    int count;
};
constexpr Thing kThings[]{{"characters", 100}, {"effects", 200},  {"rain", 1}, {"sky", 1},
                          {"stack", 1},        {"widgets", 3000}, {"grass", 1}};

double median(std::vector<double> times) {
    std::ranges::nth_element(times, times.begin() + std::ptrdiff_t(times.size() / 2));
    return times[times.size() / 2];
}

class BusyGame {
public:
    BusyGame() {
        fs::remove_all(folder_);
        fs::create_directories(folder_ / "home");
        fs::copy(fs::read_symlink("/proc/self/exe").parent_path() / "../sample/package",
                 folder_ / "package", fs::copy_options::recursive);
        tools::Scripts scripts = tools::scripts_in("sample/scripts");
        scripts["lua_source/main.lua"] = tools::read_file("bench/busy_game/main.lua");
        tools::write_file(folder_ / "package/scriptspak/android/game.pak",
                          tools::pack_scripts(scripts, native::GetEnctyptSeed()));

        engine::Application::folders = {.persistent = folder_ / "home",
                                        .packaged = folder_ / "package",
                                        .temporary = folder_ / "home"};
        engine::Time::set_clock([this] { return seconds_; });
        add_all_classes();
        HostActivity::install(std::make_unique<DesktopActivity>());
        connect_core_to_host();
        Launch::without_update = true;
        engine::Screen::set_size(1280, 720);
        if (!open_first_scene()) throw std::runtime_error("the game doesn't start");
        frames_until("busy.can_begin");
    }

    ~BusyGame() {
        reset_client();
        fs::remove_all(folder_);
    }

    void build(const Thing& thing) {
        run(std::string("busy.build('") + thing.name + "', " + std::to_string(thing.count) + ")");
    }
    void clear() { run("busy.clear()"); }

    void frame() {
        seconds_ += 1.0 / 30;
        engine::Frame::run();
        engine::Graphics::present();
    }

    // Of the next frames, in seconds. Each begins with cold caches, as after a frame's real
    // drawing: else what stands alone would never leave them.
    std::vector<double> times(int frames = 100) {
        std::vector<double> all;
        for (int i = 0; i < frames; ++i) {
            for (char& byte : drawn_) ++byte;
            const auto start = std::chrono::steady_clock::now();
            frame();
            all.push_back(
                std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        }
        return all;
    }

    // A frame's, once all is there and has settled.
    double steady_time() {
        frames_until("busy.is_ready");
        for (int i = 0; i < 60; ++i) frame();
        double quickest = 1;  // of a few turns: what else the machine does only adds time
        for (int turn = 0; turn < 10; ++turn) quickest = std::min(quickest, median(times()));
        return quickest;
    }

    void run(const std::string& script) { Singleton<LuaScriptMgr>::Instance().DoString(script); }

private:
    // The files come from other threads, whom the clock doesn't tell of time.
    void frames_until(const char* question) {
        for (int i = 0; i < 10'000; ++i) {
            frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            LuaScriptMgr& scripts = Singleton<LuaScriptMgr>::Instance();
            if (scripts.IsFuncExists(question) && scripts.InvokeLuaFunction<bool>(question)) return;
        }
        throw std::runtime_error(std::string("never true: ") + question);
    }

    const fs::path folder_ = fs::temp_directory_path() / "busy_frame_bench";
    double seconds_ = 0;
    std::vector<char> drawn_ = std::vector<char>(16 << 20);
};

// The 99th of 100 frames that follow.
double slow_time(BusyGame& game, const char* begin) {
    game.run(begin);
    std::vector<double> times = game.times(100);
    std::ranges::sort(times);
    return times[98];
}

// Counted where this program, which is the whole client, asks for memory.
std::atomic<long> allocations = 0;

long allocations_of(BusyGame& game) {
    game.steady_time();
    const long before = allocations;
    for (int i = 0; i < 10; ++i) game.frame();
    return allocations - before;
}

std::size_t draws_of(BusyGame& game) {
    const engine::Recorder& recorder = engine::Recorder::install();
    game.frame();
    const std::size_t count = recorder.draws().size();
    engine::Graphics::set_device(nullptr);
    return count;
}

// Megabytes that the process has in memory.
long memory() {
    long pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return resident * sysconf(_SC_PAGESIZE) >> 20;
}

const bench::Group together([] {
    const int console = dup(STDOUT_FILENO);
    if (!std::freopen("/dev/null", "w", stdout)) throw std::runtime_error("no /dev/null");
    BusyGame game;
    // Once before, since what comes out of pools lies less orderly in memory. The grass stays.
    for (const Thing& thing : kThings) game.build(thing);
    game.steady_time();
    double busy = 0;
    // A few times, since each puts the same things to other places in memory.
    const auto to_its_parts = [&] {
        game.clear();
        const double bare = game.steady_time();
        double sum = bare;
        for (const Thing& thing : kThings) {
            game.build(thing);
            sum += game.steady_time() - bare;
            game.clear();
        }
        for (const Thing& thing : kThings) game.build(thing);
        busy = game.steady_time();
        return busy / sum;
    };
    // It runs as many instructions as its parts do, within 1 %. But it no longer fits the second
    // cache, which it misses 1.1 times as often as they do, and that is most of its time.
    bench::result("a busy frame, to the sum of what fills it, each alone", 1.25,
                  median({to_its_parts(), to_its_parts(), to_its_parts()}));
    game.run("busy.counts = false");
    bench::result("allocations in 10 busy frames, while no text changes", 0,
                  double(allocations_of(game)));
    game.run("busy.counts = true");
    dprintf(console, "a busy frame: %.2f ms, %zu draws, %ld MB in the process\n", busy * 1000,
            draws_of(game), memory());
    // Each is new. What else the machine does only adds time.
    const double opening = std::min({slow_time(game, "busy.open_window('journal')"),
                                     slow_time(game, "busy.open_window('journal_tabs')"),
                                     slow_time(game, "busy.open_window('story')")});
    bench::result("the 99th of 100 frames while a window opens, to a busy frame", 3,
                  opening / busy);
    bench::result("the same while a map is preloaded, to a busy frame and 33 ms", 1.5,
                  slow_time(game, "busy.preload_a_map()") / (busy + 0.033));
    game.build(kThings[0]);
    game.build(kThings[1]);
    bench::result("a frame with twice as many characters and effects, to that frame", 2.1,
                  game.steady_time() / busy);
});

}  // namespace
}  // namespace client

void* operator new(std::size_t size) {
    ++client::allocations;
    if (void* const memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
