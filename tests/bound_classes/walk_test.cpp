// Scripts may pass anything. For each class, in the running sample game, this calls every bound
// member with wrong and extreme values, and then its members in a random order. After a call that
// was taken, all properties are read and a frame runs. Errors are welcome; a crash, a hang,
// gigabytes and crowds of threads are not. A failure shows the lines of Lua that led to it.
//
//     bound_classes_tests --gtest_filter='*/UILabel:*/Tween*'
//
// A new class is covered by being listed. `walk.lua` has the few things that are said by hand.
#include <fcntl.h>
#include <linux/landlock.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/lua/convert.h"
#include "engine/lua/thunk.h"
#include "engine/scene/frame.h"
#include "script/lua_script_mgr.h"
#include "tests/bound_classes/script_text.h"
#include "tests/support/client_fixture.h"
#include "tests/support/source_path.h"

namespace walk {
namespace {

using engine::ClassInfo;
using engine::lua::Convert;
using engine::lua::Member;

constexpr int kRandomRounds = 20, kCallsInARound = 12;

// What a single line may take.
constexpr long kMostMegabytes = 1500, kMostThreads = 500;
constexpr long kMostWorkingSeconds = 10;
constexpr std::chrono::seconds kLongestWait{60};

// Where the walk is. Shared with the process that watches it, which goes on behind a failure.
struct Progress {
    std::size_t step;  // a member's number; after them, a round's
    std::atomic<long> lines;
    char last_lines[2000];
};

// ---- The process that walks ----

const ClassInfo& named(lua_State* L) {
    const auto name = Convert<std::string>::read(L, 1);
    return **std::ranges::lower_bound(all_classes(), name, {}, &ClassInfo::name);
}

void push_class(lua_State* L) { Convert<ClassInfo>::push(L, named(L)); }
void push_ways(lua_State* L) { Convert<Lines>::push(L, ways_to_get(named(L))); }

void push_made(lua_State* L) {
    const ClassInfo& info = named(L);
    if (info.make_record) return engine::lua::push_record(L, info.make_record(), info);
    engine::lua::push_object(L, info.make_object ? info.make_object() : nullptr);
}

template <auto Push>
int giving(lua_State* L) {
    return engine::lua::guarded(L, [L] { return Push(L), 1; });
}

const luaL_Reg kFunctions[]{
    {"class", giving<push_class>},
    {"ways_to_get", giving<push_ways>},
    {"make", giving<push_made>},
    {"run_frame",
     [](lua_State* L) { return engine::lua::guarded(L, [] { return engine::Frame::run(), 0; }); }}};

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
    const long rules = syscall(SYS_landlock_create_ruleset, &handled, sizeof handled, 0);
    if (rules < 0) return;
    const landlock_path_beneath_attr inside{kChanges, open(".", O_PATH)};
    syscall(SYS_landlock_add_rule, rules, LANDLOCK_RULE_PATH_BENEATH, &inside, 0);
    prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);
    syscall(SYS_landlock_restrict_self, rules, 0);
}

class Walker : client::ClientTest {
public:
    Walker(const ClassInfo& info, Progress& progress) : info_(info), progress_(progress) {
        start_game();
        for (const luaL_Reg& function : kFunctions) {
            lua_register(scripts().GetL(), function.name, function.func);
        }
        lua(content(source_path("tests/bound_classes/walk.lua")));
        lua("function read_all() " + every_read(info) + " end");
    }

    void take_step(std::size_t step) {
        const auto members = info_.members();
        if (step < members.size()) return try_member(members[step]);
        std::mt19937 random(step - members.size());
        play_round(random);
    }

private:
    void TestBody() override {}

    bool left_out(const Member& member) {
        const std::string name = member.owner->name() + "." + std::string(member.name);
        return lua("left_out['" + name + "']") != "nil";
    }

    void note(const std::string& line) {
        story_ += "    " + line + "\n";
        const std::size_t length = std::min(story_.size(), sizeof progress_.last_lines - 1);
        std::strcpy(progress_.last_lines, story_.c_str() + story_.size() - length);
        ++progress_.lines;
    }

    bool run(const std::string& line) {
        note(line);
        return lua_failure(line).empty();
    }

    void begin(bool with_object) {
        story_.clear();
        if (!with_object) return;
        run("self = new('" + info_.name() + "')");
        if (lua("self") != "nil") return;
        note("-- There is no way to such an object: add a recipe to walk.lua.");
        _exit(1);
    }

    void look() {
        run("read_all()");
        note("-- a frame");
        frame();
        forget_log();
    }

    void end() { run("destroy_what_was_made()"); }

    void try_member(const Member& member) {
        if (left_out(member)) return;
        // A setting goes back to what it was, so that a failure has one cause.
        const std::string setting = "class('" + info_.name() + "')." + std::string(member.name);
        const bool is_setting = member.kind == Member::kStaticProperty && member.set;
        for (const std::string& call : every_call(member)) {
            begin(needs_object(member));
            if (is_setting) run("before = " + setting);
            if (run(call)) look();
            if (is_setting) run(setting + " = before");
            end();
        }
    }

    void play_round(std::mt19937& random) {
        std::vector<const Member*> members;
        for (const ClassInfo* info = &info_; info; info = info->base()) {
            for (const Member& member : info->members()) {
                const bool changes = member.kind == Member::kFunction || member.set;
                if (needs_object(member) && changes) members.push_back(&member);
            }
        }
        if (members.empty()) return;
        begin(true);
        for (int call = 1; call <= kCallsInARound; ++call) {
            const Member& member = *members[random() % members.size()];
            if (!left_out(member)) run(random_call(member, random));
            if (call % 4 == 0) look();
        }
        end();
    }

    const ClassInfo& info_;
    Progress& progress_;
    std::string story_;
};

// ---- The process that watches ----

struct Usage {
    long seconds, threads, megabytes;
};

Usage usage_of(pid_t process) {
    std::ifstream file("/proc/" + std::to_string(process) + "/stat");
    std::string word;
    std::getline(file, word, ')');
    long fields[25] = {};  // numbered as in proc(5)
    for (int i = 3; i < 25 && file >> word; ++i) fields[i] = std::atol(word.c_str());
    return {(fields[14] + fields[15]) / sysconf(_SC_CLK_TCK), fields[20],
            fields[24] * sysconf(_SC_PAGESIZE) >> 20};
}

// What went wrong with it; nothing when it came to its end.
std::string watch(pid_t walker, const Progress& progress) {
    using Clock = std::chrono::steady_clock;
    Clock::time_point since;
    long line = -1, worked = 0;
    int status = 0;
    while (waitpid(walker, &status, WNOHANG) == 0) {
        const Usage usage = usage_of(walker);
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
            kill(walker, SIGKILL);
            waitpid(walker, nullptr, 0);
            return fault;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    return status == 0 ? "" : "fails";
}

class Walk : public testing::TestWithParam<std::size_t> {};

TEST_P(Walk, TakesAnyValue) {
    const ClassInfo& info = *all_classes()[GetParam()];
    const auto members = info.members();
    std::string folder = testing::TempDir() + "walkXXXXXX";
    ASSERT_TRUE(mkdtemp(folder.data()));
    Progress& progress = *new (mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE,
                                    MAP_SHARED | MAP_ANONYMOUS, -1, 0)) Progress{};

    // Rounds would only find again what has failed alone.
    const auto steps = [&] { return members.size() + (HasFailure() ? 0 : kRandomRounds); };
    for (; progress.step < steps(); ++progress.step) {
        std::fflush(nullptr);
        progress.last_lines[0] = 0;
        const pid_t process = fork();
        if (process == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);
            keep_inside(folder);
            setenv("http_proxy", "http://127.0.0.1:1", 1);  // requests fail at once, and go nowhere
            const std::size_t end = steps();
            Walker walker(info, progress);
            for (; progress.step < end; ++progress.step) walker.take_step(progress.step);
            _exit(0);
        }
        const std::string fault = watch(process, progress);
        if (fault.empty()) break;
        if (!progress.last_lines[0]) {
            ADD_FAILURE() << "the sample game " << fault << " before any call";
            break;
        }
        const bool alone = progress.step < members.size();
        ADD_FAILURE() << info.name() << (alone ? "." : "")
                      << (alone ? members[progress.step].name : "") << " " << fault
                      << " at the last of these lines:\n"
                      << progress.last_lines;
    }
    munmap(&progress, sizeof progress);
    std::filesystem::remove_all(folder);
}

std::vector<std::size_t> classes_with_members() {
    std::vector<std::size_t> numbers;
    for (std::size_t i = 0; i < all_classes().size(); ++i) {
        if (!all_classes()[i]->members().empty()) numbers.push_back(i);
    }
    return numbers;
}

INSTANTIATE_TEST_SUITE_P(, Walk, testing::ValuesIn(classes_with_members()), [](const auto& test) {
    std::string name = all_classes()[test.param]->name();
    std::ranges::replace_if(
        name, [](unsigned char letter) { return !std::isalnum(letter); }, '_');
    return name;
});

}  // namespace
}  // namespace walk
