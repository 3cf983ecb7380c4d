// Starts a game on this machine: the sample game, unless another package is named.
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>

#include "app/desktop/desktop.h"
#include "app/desktop/frame_clock.h"
#include "app/desktop/hand.h"
#include "app/desktop/home_lock.h"
#include "app/desktop/options.h"
#include "app/desktop/phone/desktop_activity.h"
#include "app/launch.h"
#include "app/whole_client.h"
#include "core/data/json_helper.h"
#include "core/log/console.h"
#include "engine/application/application.h"
#include "platform/core_host.h"
#include "script/reference.h"

namespace client {
namespace {

namespace fs = std::filesystem;

constexpr const char* kHelp = R"(Plays a game: the sample, unless another package is named.

    --package=FOLDER      the game as it is installed
    --home=FOLDER         what it writes; else each game has a place in the user's data folder
    --host=FILE           answers of the phone, such as the login; else the package's desktop.json
    --update=0            asks no service for updates, as while a store looks at the game
    --headless=1          draws off screen, and ends with a failure when the game can't start, or
                          its first map lacks content
    --draw=0              draws nothing, and else does the same
    --width=, --height=   of the window or the picture
    --frames=300          ends after that many
    --screenshot=out.png  writes the last of them
    --frame-time=0.1      lets the game believe that each frame took so many seconds

    --tour=1              the sample plays all of itself, so many times
    --fidget=10           taps, drags and types at random for so many minutes; 10.01 does other things
    --last-second=2       stands still at that second, with nothing in front of the game, and ends
    --pictures=FOLDER     writes a picture of each of the tour's stops

    --reference=FILE      only writes what scripts can use, for Lua editors
    --help                only says this
)";

// Where the user's programs keep their data.
fs::path data_folder() {
    // A variable that is set but empty counts as unset.
    const char* const folder = std::getenv("XDG_DATA_HOME");
    if (folder && *folder) return folder;
    const char* const home = std::getenv("HOME");
    return home ? fs::path(home) / ".local/share" : fs::temp_directory_path();
}

// What updates have brought of one game would lie in front of another's.
fs::path usual_home(const std::string& package) {
    if (package.empty()) return data_folder() / "client-sample";
    // `relative_path` drops the leading slash, since joining an absolute path would replace the
    // folder in front of it. The package "/games/town" gets "client-games/games/town" within the
    // data folder, so two packages of the same name in different places don't share a home.
    return data_folder() / "client-games" / fs::canonical(package).relative_path();
}

// Logs and logins lie there, which are nobody else's business. A folder that the player has made
// and named stays as open as it is.
fs::path make_home(const std::string& named, const std::string& package) {
    const fs::path home = named.empty() ? usual_home(package) : fs::path(named);
    // This has to be asked before the next line, which creates the folder and would make every
    // home look like an existing one.
    const bool is_ours = named.empty() || !fs::exists(home);
    fs::create_directories(home / "temporary");
    std::error_code not_on_this_disk;
    // Sets the whole mode, so that the group and others lose their access. The error is dropped,
    // and a disk without such rights can still hold a home.
    if (is_ours) fs::permissions(home, fs::perms::owner_all, not_on_this_disk);
    return fs::canonical(home);
}

void set_folders(const Options& options) {
    // The sample is looked for beside the program, not in the current folder: a program in
    // "/opt/client/bin" finds it in "/opt/client/sample".
    const fs::path program = fs::read_symlink("/proc/self/exe").parent_path();
    // What the usual package lacks would come from the studio.
    const char* const sample = Launch::without_update ? "../sample/whole" : "../sample/package";
    const fs::path package = options.text("package", (program / sample).string());
    if (!fs::is_directory(package)) throw std::runtime_error("no package in " + package.string());
    if (fs::exists(package / "scripts/main.lua")) {
        throw std::runtime_error(package.string() +
                                 " holds a game's sources; game_writer makes a package of them");
    }
    // Passes the option as it was typed, not `package`: when it is empty, `usual_home` picks the
    // sample's own folder.
    const fs::path home = make_home(options.text("home"), options.text("package"));
    engine::Application::folders = {.persistent = home,
                                    .packaged = fs::canonical(package),
                                    .temporary = fs::canonical(home / "temporary")};
}

DesktopActivity::Settings host_settings(const Options& options) {
    const std::string own = engine::Application::folders.packaged + "/desktop.json";
    // Only the package's own file may be absent, which gives the default settings. A named one
    // goes to the reader unchecked, and an error from there gets the file's name in front.
    const std::string file = options.text("host", fs::exists(own) ? own : "");
    try {
        using Settings = DesktopActivity::Settings;
        return file.empty() ? Settings() : JsonHelper::ToObjectByPath<Settings>(file);
    } catch (const std::exception& error) {
        throw std::runtime_error(file + ": " + error.what());
    }
}

// Plays in the player's place, if one of the sample's scripts is to.
std::unique_ptr<Hand> hand_for(const Options& options) {
    const auto play = [&options](const char* script, double number, double frame_time) {
        return std::make_unique<Hand>(Hand::Settings{.script = script,
                                                     .number = number,
                                                     .pictures = options.text("pictures"),
                                                     .frame_time = frame_time});
    };
    // One script at most is played. `last-second` goes before `fidget`, and `fidget` before
    // `tour`; without a positive number for one of them there is no hand.
    if (const double second = options.number("last-second", 0.0); second > 0) {
        return play("tour/last_second", second, 0);
    }
    const bool is_seen = options.number("headless", 0) == 0 && options.number("draw", 1) != 0;
    // Without a given frame time, a run that shows a window counts 1/60 s a frame, and one that is
    // off screen or draws nothing counts 0.1 s.
    const double frame_time = options.number("frame-time", is_seen ? 1.0 / 60 : 0.1);
    if (const double minutes = options.number("fidget", 0.0); minutes > 0) {
        return play("tour/fidget", minutes, frame_time);
    }
    const int rounds = options.number("tour", 0);
    return rounds > 0 ? play("tour/tour", rounds, frame_time) : nullptr;
}

int run(const Options& options) {
    // The desktop is declared before `ending` and so is destroyed after it: objects and services
    // end while the desktop is still there.
    Desktop desktop({.title = "Client",
                     .width = options.number("width", 1280),
                     .height = options.number("height", 720),
                     .headless = options.number("headless", 0) != 0,
                     .draws = options.number("draw", 1) != 0,
                     .frames = options.number("frames", 0),
                     .screenshot = options.text("screenshot")});
    // However the run ends: a worker must not outlive the libraries that it uses.
    struct Ending {
        ~Ending() { end_objects_and_services(); }
    } ending;
    // Without a first scene no frame is run, and the exit code is 1.
    return open_first_scene() ? desktop.run() : 1;
}

}  // namespace
}  // namespace client

// The `try` spans the whole body, so any standard exception ends as one line on stderr and exit
// code 1, after the locals have been destroyed.
int main(int count, char** words) try {
    using namespace client;
    const Options options(count, words);
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // the log, also where it is no console
    // Help is answered before the options are checked, so it also comes when another word is
    // wrong. A failed write makes the exit code 1.
    if (options.has("--help") || options.has("-h")) return std::fputs(kHelp, stdout) < 0;
    options.allow_only({"package", "home", "host", "update", "headless", "draw", "width", "height",
                        "frames", "screenshot", "frame-time", "tour", "fidget", "pictures",
                        "last-second", "reference"});
    errors_to_console = true;
    // Must come before `set_folders`, which chooses between the two samples by it.
    Launch::without_update = options.number("update", 1) == 0;
    add_all_classes();
    if (const std::string file = options.text("reference"); !file.empty()) {
        // The flush belongs to the condition: a full disk would otherwise show only when the
        // stream closes, where nobody asks.
        if (std::ofstream(file) << script_reference() << std::flush) return 0;
        throw std::runtime_error("can't write " + file);
    }
    set_folders(options);
    // The lock needs the folder that `set_folders` has made, and is held until `main` is left.
    const HomeLock home(engine::Application::folders.persistent);
    // Zero, which is also the default, leaves the clock as it is.
    if (const double length = options.number("frame-time", 0.0); length > 0) {
        FrameClock::set(length);
    }
    auto activity = std::make_unique<DesktopActivity>(host_settings(options));
    // The pointer is given away in the next line; this reference serves to ask about a restart
    // later.
    const DesktopActivity& desktop = *activity;
    HostActivity::install(std::move(activity));
    connect_core_to_host();

    // Lives outside `run`, so that it can still be asked whether it finished after the desktop is
    // gone.
    const std::unique_ptr<Hand> hand = hand_for(options);
    const int result = run(options);
    // A hand that hasn't finished turns even a result of 0 into exit code 1. This and the wish to
    // restart are read before `reset_client`, so that neither depends on what that leaves.
    const bool in_order = !hand || hand->has_finished();
    const bool restart = desktop.restart_wanted();
    reset_client();
    // Starts the same program with the same words in this process. It returns only on failure, and
    // then the run ends with its usual code.
    if (restart) execv("/proc/self/exe", words);
    return in_order ? result : 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
