#include "bench/ratio.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <limits>
#include <string_view>
#include <vector>

namespace bench {

namespace {

constexpr int kTurns = 201, kFewestTurns = 3;
constexpr double kShortestTurn = 0.001;  // seconds: short enough to fall between other programs'
constexpr double kLongestSide = 3;       // all turns together, if that leaves enough of them

std::vector<Work>& groups() {
    static std::vector<Work> groups;
    return groups;
}

std::string_view wanted;
bool all_within_limits = true;

double seconds(const Work& work, int calls) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < calls; ++i) work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

double seconds(const Work& work, int calls, const Work& tidy) {
    if (!tidy) return seconds(work, calls);
    double sum = 0;
    for (int i = 0; i < calls; ++i) {
        sum += seconds(work, 1);
        tidy();
    }
    return sum;
}

int calls_in_a_turn(const Work& work, const Work& tidy) {
    int calls = 1;
    while (seconds(work, calls, tidy) < kShortestTurn) calls *= 2;
    return calls;
}

}  // namespace

Group::Group(Work measure) { groups().push_back(std::move(measure)); }

void ratio(const std::string& name, double limit, const Work& subject, const Work& yardstick,
           const Work& tidy) {
    if (name.find(wanted) == std::string::npos) return;
    const int subject_calls = calls_in_a_turn(subject, tidy);
    const int yardstick_calls = calls_in_a_turn(yardstick, tidy);
    const double turn_time = seconds(yardstick, yardstick_calls, tidy);
    const int turns = std::clamp(static_cast<int>(kLongestSide / turn_time), kFewestTurns, kTurns);
    constexpr double kNever = std::numeric_limits<double>::infinity();
    double subject_time = kNever, yardstick_time = kNever;
    for (int turn = 0; turn < turns; ++turn) {
        subject_time = std::min(subject_time, seconds(subject, subject_calls, tidy));
        yardstick_time = std::min(yardstick_time, seconds(yardstick, yardstick_calls, tidy));
    }
    const double result = subject_time / subject_calls / (yardstick_time / yardstick_calls);
    const bool within = result <= limit;
    all_within_limits &= within;
    std::printf("%-56s %6.2f   at most %.2f%s\n", name.c_str(), result, limit,
                within ? "" : "   OVER");
    std::fflush(stdout);
}

}  // namespace bench

int main(int argc, char** argv) {
    if (argc > 1) bench::wanted = argv[1];
    for (const bench::Work& measure : bench::groups()) measure();
    return bench::all_within_limits ? 0 : 1;
}
