/*
 * Lets lines of script call bound classes in a child process while the parent watches that none
 * hangs or eats up the machine. Watched::run() forks, shuts the child into a temporary folder
 * where the system allows it, and polls it; the two share one mapped Progress. Caller starts the
 * game, gives the scripts functions that supply classes, objects, words and frames, and notes a
 * line in Progress before running it, so the last lines can still be read when the child has
 * crashed.
 */
#include "tests/bound_classes/caller.h"

#include <fcntl.h>
#include <linux/landlock.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <regex>
#include <thread>

#include "engine/application/application.h"
#include "engine/application/input.h"
#include "engine/lua/convert.h"
#include "engine/lua/thunk.h"
#include "engine/object/all_objects.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "script/lua_script_mgr.h"
#include "tests/bound_classes/script_text.h"
#include "tests/support/source_path.h"

namespace walk {
namespace {

using engine::ClassInfo;
using engine::lua::Box;
using engine::lua::Convert;

// What a single line may take.
constexpr long kMostMegabytes = 1500, kMostThreads = 500;
// Seconds of processor time for one line; kLongestWait limits the time by the clock, which also
// catches a line that sleeps.
const long kMostWorkingSeconds = std::getenv("EMULATOR") ? 100 : 10;
constexpr std::chrono::seconds kLongestWait{60};

// ---- The process that calls ----

const ClassInfo& named(lua_State* L) {
    const auto name = Convert<std::string>::read(L, 1);
    // The binary search needs all_classes() sorted by name, and the name must be one from that
    // list, as the result is dereferenced at once.
    return **std::ranges::lower_bound(all_classes(), name, {}, &ClassInfo::name);
}

void push_class(lua_State* L) { Convert<ClassInfo>::push(L, named(L)); }
void push_ways(lua_State* L) { Convert<Lines>::push(L, ways_to_get(named(L))); }

void push_made(lua_State* L) {
    const ClassInfo& info = named(L);
    if (info.make_record) return engine::lua::push_record(L, info.make_record(), info);
    engine::lua::push_object(L, info.make_object ? info.make_object() : nullptr);
}

// Those in the scene, and assets. What stands outside, such as a scene that is still being made, no
// script can reach.
std::vector<engine::Object*> objects_of(const ClassInfo& info) {
    using namespace engine;
    // Scene objects are no components, so they are found through their transforms. Kinds that are
    // neither come from the list of all objects, which includes assets.
    const bool wants_objects = &info == &class_of<SceneObject>();
    if (!wants_objects && !info.is(class_of<Component>())) {
        std::vector<Object*> objects = all_objects();
        std::erase_if(objects, [&](Object* object) { return !object->is(info); });
        return objects;
    }
    std::vector<Object*> objects;
    for (Component* component :
         Scene::components(wants_objects ? class_of<Transform>() : info, true)) {
        objects.push_back(wants_objects ? static_cast<Object*>(&component->object()) : component);
    }
    std::ranges::sort(objects, {}, &Object::id);
    return objects;
}

// The newest one is number 0. Behind the oldest comes the newest again.
void push_living(lua_State* L) {
    const ClassInfo& info = named(L);
    const auto number = Convert<std::size_t>::read(L, 2);

    const std::vector<engine::Object*> objects = objects_of(info);
    if (!objects.empty()) {
        // The list is sorted by id, the newest last. With three objects, the numbers 0, 1, 2 and 3
        // give the indices 2, 1, 0 and 2 again.
        return engine::lua::push_object(L, objects[objects.size() - 1 - number % objects.size()]);
    }

    // When no object of the class lives, the records that Lua holds are looked through instead.
    // The slots are read from the last to the first, so number 0 is the match in the highest slot.
    const engine::lua::ObjectTable& table = engine::lua::State::live()->objects();
    std::vector<const Box*> records;
    for (std::size_t i = table.slots(); i-- > 0;) {
        const Box* const box = table.in_slot(i);
        if (box && box->record && box->info->is(info)) records.push_back(box);
    }
    if (records.empty()) return lua_pushnil(L);
    const Box& record = *records[number % records.size()];
    engine::lua::push_record(L, record.record, *record.info);
}

// Texts that mean something to the game: those in its scripts, and its bundles' names.
Lines find_words() {
    namespace fs = std::filesystem;
    const std::regex quoted("\"([^\"\\n]+)\"");
    Lines words;
    for (const auto& entry : fs::recursive_directory_iterator(source_path("sample/scripts"))) {
        if (!entry.is_regular_file()) continue;
        const std::string text = client::ClientTest::content(entry.path());
        for (std::sregex_iterator at(text.begin(), text.end(), quoted), end; at != end; ++at) {
            words.push_back((*at)[1]);
        }
    }
    const fs::path bundles = engine::Application::folders.packaged + "/assetbundle/android";
    for (const auto& entry : fs::recursive_directory_iterator(bundles)) {
        const fs::path name = fs::relative(entry.path(), bundles);
        // A bundle a/b.kessab gives a/b.kessab, a/b and b, for members that want a file, a path
        // without its ending or a bare name.
        words.insert(words.end(), {name, name.parent_path() / name.stem(), name.stem()});
    }
    return words;
}

void push_word(lua_State* L) {
    static const Lines words = find_words();
    Convert<std::string>::push(L, words[Convert<std::size_t>::read(L, 1) % words.size()]);
}

// Lines may ask for frames, but callbacks get none: they run inside a frame or a bound member.
bool in_frame = false;
bool run_one_frame(const std::function<void()>& run) {
    if (std::exchange(in_frame, true)) return false;
    run();
    in_frame = false;
    return true;
}

// Turns a function that pushes a value into one that Lua can call. It reports one result, so Push
// has to leave exactly one value on the stack; that is why touch pushes nil.
template <auto Push>
int giving(lua_State* L) {
    return engine::lua::guarded(L, [L] { return Push(L), 1; });
}

const luaL_Reg kFunctions[]{
    {"class", giving<push_class>},
    {"ways_to_get", giving<push_ways>},
    {"make", giving<push_made>},
    {"living", giving<push_living>},
    {"word", giving<push_word>},
    {"touch", giving<[](lua_State* L) {
         const engine::Vector2 place(Convert<engine::Vector3>::read(L, 1));
         engine::Input::touch(1, engine::TouchPhase::kBegan, place);
         engine::Input::touch(1, engine::TouchPhase::kEnded, place);
         lua_pushnil(L);
     }>},
    {"run_frame", giving<[](lua_State* L) {
         // Within a call of a bound member this name isn't empty, and the script then gets false
         // instead of a frame run inside that call.
         const bool inside = !engine::lua::bound_name(L).empty();
         lua_pushboolean(L, !inside && run_one_frame(engine::Frame::run));
     }>},
};

// Some members write and delete where they are told to. Where the system lets us, nothing outside
// the folder can be changed from here on.
void keep_inside(const std::string& folder) {
    std::filesystem::current_path(folder);
    setenv("TEST_TMPDIR", (folder + "/").c_str(), 1);
    constexpr std::uint64_t kChanges =
        LANDLOCK_ACCESS_FS_WRITE_FILE | LANDLOCK_ACCESS_FS_REMOVE_DIR |
        LANDLOCK_ACCESS_FS_REMOVE_FILE | LANDLOCK_ACCESS_FS_MAKE_DIR | LANDLOCK_ACCESS_FS_MAKE_REG |
        LANDLOCK_ACCESS_FS_REFER;
    const landlock_ruleset_attr handled{kChanges};
    // Reading isn't among kChanges and stays possible elsewhere. A kernel without Landlock, or
    // without one of these rights, refuses the ruleset, and the process goes on without the fence.
    const long rules = syscall(SYS_landlock_create_ruleset, &handled, sizeof handled, 0);
    if (rules < 0) return;
    const landlock_path_beneath_attr inside{kChanges, open(".", O_PATH)};
    syscall(SYS_landlock_add_rule, rules, LANDLOCK_RULE_PATH_BENEATH, &inside, 0);
    // The kernel demands this of a process without privileges before it may restrict itself.
    prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);
    syscall(SYS_landlock_restrict_self, rules, 0);
}

// ---- The process that watches ----

struct Usage {
    long seconds, threads, megabytes;
};

Usage usage_of(pid_t process) {
    std::ifstream file("/proc/" + std::to_string(process) + "/stat");
    std::string word;
    // The second field is the program's name in parentheses and may hold spaces, so counting by
    // words starts behind it, at field 3.
    std::getline(file, word, ')');
    long fields[25] = {};  // numbered as in proc(5)
    for (int i = 3; i < 25 && file >> word; ++i) fields[i] = std::atol(word.c_str());
    // Processor time is in clock ticks and memory in pages: 384000 pages of 4096 bytes, shifted by
    // 20 bits, are 1500 megabytes.
    return {(fields[14] + fields[15]) / sysconf(_SC_CLK_TCK), fields[20],
            fields[24] * sysconf(_SC_PAGESIZE) >> 20};
}

std::string watch(pid_t caller, const Progress& progress) {
    using Clock = std::chrono::steady_clock;
    Clock::time_point since;
    long line = -1, worked = 0;
    int status = 0;
    while (waitpid(caller, &status, WNOHANG) == 0) {
        const Usage usage = usage_of(caller);
        if (std::exchange(line, progress.lines) != line) {
            since = Clock::now();
            worked = usage.seconds;
        }
        const bool hangs =
            usage.seconds - worked > kMostWorkingSeconds || Clock::now() - since > kLongestWait;
        const char* const fault = hangs                              ? "hangs"
                                  : usage.megabytes > kMostMegabytes ? "takes gigabytes"
                                  : usage.threads > kMostThreads     ? "starts a crowd of threads"
                                                                     : nullptr;
        if (fault) {
            kill(caller, SIGKILL);
            // Waits until the killed child is really gone and reaps it, so that it doesn't stay
            // behind as a zombie.
            waitpid(caller, nullptr, 0);
            return fault;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    return status == 0 ? "" : "fails";
}

Progress& shared_progress() {
    // Shared, so that what the child writes after the fork reaches the parent; ordinary memory
    // would become a copy.
    void* const place =
        mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    return *new (place) Progress{};
}

std::string temporary_folder() {
    std::string folder = testing::TempDir() + "walkXXXXXX";
    return mkdtemp(folder.data());
}

}  // namespace

Watched::Watched() : progress(shared_progress()), folder_(temporary_folder()) {}

Watched::~Watched() {
    munmap(&progress, sizeof progress);
    std::filesystem::remove_all(folder_);
}

std::string Watched::run(const std::function<void()>& work) {
    // Text still in the buffers would be copied by the fork and could be printed twice.
    std::fflush(nullptr);
    progress.last_lines[0] = 0;
    const pid_t process = fork();
    if (process == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        // Must come before keep_inside(), after which files outside the folder may no longer be
        // opened for writing.
        dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);
        keep_inside(folder_);
        setenv("http_proxy", "http://127.0.0.1:1", 1);  // requests fail at once, and go nowhere
        work();
        // Leaves without the exit handlers and static destructors, which belong to the test
        // program in the parent.
        _exit(0);
    }
    return watch(process, progress);
}

Caller::Caller(Progress& progress) : progress_(progress) {
    start_game();
    for (const luaL_Reg& function : kFunctions) {
        lua_register(scripts().GetL(), function.name, function.func);
    }
    lua(content(source_path("tests/bound_classes/walk.lua")));
}

void Caller::note(const std::string& line) {
    story_ += "    " + line + "\n";
    // Keeps the end of the story that fits, less one byte for the closing zero: with 100 bytes and
    // 250 characters, the copy starts at 151. The count goes up last, when the text is there to be
    // read.
    const std::size_t length = std::min(story_.size(), sizeof progress_.last_lines - 1);
    std::strcpy(progress_.last_lines, story_.c_str() + story_.size() - length);
    ++progress_.lines;
}

bool Caller::run(const std::string& line) {
    note(line);
    return lua_failure(line).empty();
}

void Caller::end() {
    note("-- the client ends");
    run_one_frame(end_client);  // whose callbacks get no frames either
}

void Caller::run_frame(double seconds) {
    note("-- a frame");
    run_one_frame([&] { frame(seconds); });
    forget_log();
}

}  // namespace walk
