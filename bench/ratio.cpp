/*
 * Runs groups of measurements, each in processes of its own, and checks every ratio against its
 * limit. `Group` objects register their work before `main` starts; `main` picks groups by number
 * or by part of a name, and `report` has `measure_apart` start the program again for each. In that
 * child the group calls `ratio`, which times both works and sends a line to the parent through
 * `result`. The parent keeps the worst ratio of each name, prints it, and exits with 0 only if no
 * process failed and no limit was passed.
 */
#include "bench/ratio.h"

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <limits>
#include <string_view>
#include <vector>

namespace bench {

namespace {

constexpr int kTurns = 201, kFewestTurns = 3;
constexpr double kShortestTurn = 0.001;  // seconds: short enough to fall between other programs'
constexpr double kLongestSide = 3;       // all turns together, if that leaves enough of them

struct Listed {
    Work measure;
    int processes;
};
// The list is made at first use. Static `Group` objects in other files register in an order that
// C++ leaves open, so a plain global might not exist yet.
std::vector<Listed>& groups() {
    static std::vector<Listed> groups;
    return groups;
}

// The program starts itself for each group: `--measure GROUP WANTED`. Results come back in lines
// of "ratio limit name", through a descriptor of their own, since what is measured may print.
constexpr const char* kMeasure = "--measure";
// The number has to be fixed: the child is a fresh start of the program and knows the pipe only by
// it.
constexpr int kResults = 9;

// The part of a name to look for. It points into argv, which lasts as long as the process.
const char* wanted = "";

struct Result {
    std::string name;
    double ratio, limit;
};

double seconds(const Work& work, int calls) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < calls; ++i) work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

double seconds(const Work& work, int calls, const Work& tidy) {
    // Without a tidy step all calls share one span, so reading the clock hardly counts. With one,
    // each call is timed alone to keep the tidying out of the sum.
    if (!tidy) return seconds(work, calls);
    double sum = 0;
    for (int i = 0; i < calls; ++i) {
        sum += seconds(work, 1);
        tidy();
    }
    return sum;
}

// Doubles the calls until a turn is long enough to time: work of 0.3 ms goes 0.3, 0.6, 1.2 and
// settles on 4 calls.
int calls_in_a_turn(const Work& work, const Work& tidy) {
    int calls = 1;
    while (seconds(work, calls, tidy) < kShortestTurn) calls *= 2;
    return calls;
}

// Keeps the worse result of each name. False when the process didn't end well.
bool measure_apart(const char* program, std::size_t group, std::vector<Result>& worst) {
    int ends[2];
    if (pipe(ends) != 0) return false;
    const pid_t child = fork();
    if (child == 0) {
        dup2(ends[1], kResults);
        execl(program, program, kMeasure, std::to_string(group).c_str(), wanted, nullptr);
        // Reached only if execl fails. `_exit` skips the parent's exit handlers and buffers that
        // fork copied, and 127 marks the process as failed.
        _exit(127);
    }
    close(ends[1]);
    // Starts as a failure: if fork failed there is no child to wait for, waitpid leaves this
    // alone, and the function returns false.
    int status = 1;
    waitpid(child, &status, 0);
    // Not until its end: a server that the group started may still hold the pipe.
    fcntl(ends[0], F_SETFL, O_NONBLOCK);
    std::FILE* const lines = fdopen(ends[0], "r");
    char name[256];
    // Names may hold spaces, so the last field runs to the line's end; 255 characters and the
    // closing zero fill the array. The loop stops at the first line that doesn't give all three
    // parts.
    for (double ratio, limit; std::fscanf(lines, "%lf %lf %255[^\n]", &ratio, &limit, name) == 3;) {
        const auto known = std::ranges::find(worst, name, &Result::name);
        if (known == worst.end()) {
            worst.push_back({name, ratio, limit});
        } else {
            known->ratio = std::max(known->ratio, ratio);
        }
    }
    std::fclose(lines);
    // Zero means an exit with code 0. An abort, another signal or any other code gives a different
    // status.
    return status == 0;
}

bool report(const char* program, std::size_t group) {
    std::vector<Result> worst;
    bool good = true;
    // Stops at the first process that fails; results gathered until then are still printed.
    for (int i = 0; good && i < groups()[group].processes; ++i) {
        good = measure_apart(program, group, worst);
    }
    if (!good) std::printf("group %zu of %s   FAILED\n", group + 1, program);
    for (const auto& [name, ratio, limit] : worst) {
        good &= ratio <= limit;
        std::printf("%-72s %6.2f   at most %.2f%s\n", name.c_str(), ratio, limit,
                    ratio <= limit ? "" : "   OVER");
    }
    // Shows a group's lines as soon as it is done, even when the output goes to a file or a pipe.
    std::fflush(stdout);
    return good;
}

}  // namespace

// Only registers. The work runs later, in a child process.
Group::Group(Work measure, int processes) { groups().push_back({std::move(measure), processes}); }

void ratio(const std::string& name, double limit, const Work& subject, const Work& yardstick,
           const Work& tidy) {
    if (name.find(wanted) == std::string::npos) return;
    const int subject_calls = calls_in_a_turn(subject, tidy);
    const int yardstick_calls = calls_in_a_turn(yardstick, tidy);
    const double turn_time = seconds(yardstick, yardstick_calls, tidy);
    // One turn of the yardstick sets how many fit: 0.1 s gives 30 turns, 1 ms would give 3000 and
    // is cut to 201, and 2 s would give 1 and is raised to 3.
    const int turns = std::clamp(static_cast<int>(kLongestSide / turn_time), kFewestTurns, kTurns);
    constexpr double kNever = std::numeric_limits<double>::infinity();
    double subject_time = kNever, yardstick_time = kNever;
    // The two sides take turns, so a slow spell of the machine falls on both. The shortest time of
    // each is kept, as disturbance can only add to it.
    for (int turn = 0; turn < turns; ++turn) {
        subject_time = std::min(subject_time, seconds(subject, subject_calls, tidy));
        yardstick_time = std::min(yardstick_time, seconds(yardstick, yardstick_calls, tidy));
    }
    // Each side has its own number of calls, so times are brought to one call first: 1.2 ms for 4
    // calls against 1.2 ms for 2 is 0.3 to 0.6, a ratio of 0.5.
    result(name, limit, subject_time / subject_calls / (yardstick_time / yardstick_calls));
}

void result(const std::string& name, double limit, double ratio) {
    // Checked here as well as in `ratio`, since a group can also call this directly with a ratio
    // of its own.
    if (name.find(wanted) == std::string::npos) return;
    // Writes straight to the descriptor with no buffer, so a line already sent survives if the
    // process later aborts. A name must not contain a line break, which ends the record.
    dprintf(kResults, "%f %f %s\n", ratio, limit, name.c_str());
}

}  // namespace bench

int main(int argc, char** argv) {
    using namespace bench;
    if (argc == 4 && std::string_view(argv[1]) == kMeasure) {
        wanted = argv[3];
        groups().at(std::strtoul(argv[2], nullptr, 10)).measure();
        return 0;
    }
    std::size_t only = 0;
    if (argc > 1) {
        char* rest = nullptr;
        only = std::strtoul(argv[1], &rest, 10);
        // An argument that isn't wholly a number, or is higher than the last group, is taken as
        // part of a name: "3000 props" stops at the space and becomes a name. A plain 0 runs all
        // groups.
        if (*rest || only > groups().size()) {
            only = 0;
            wanted = argv[1];
        }
    }
    bool good = true;
    for (std::size_t group = 0; group < groups().size(); ++group) {
        // Groups are numbered from 1 for the user and from 0 in the list. `&=` doesn't cut short,
        // so later groups still run after one has failed.
        if (only == 0 || only == group + 1) good &= report(argv[0], group);
    }
    return good ? 0 : 1;
}
