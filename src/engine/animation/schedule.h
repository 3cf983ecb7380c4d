// `Schedule`: says what begins and ends between two times, for cutscenes and timelines.
//
//     while (const auto edge = schedule.next(now)) edge->begins ? begin(edge->span) :
//     end(edge->span);
//
// Edges come in order of time, each once, however far the time has jumped; so the order doesn't
// depend on the frame rate. At one moment, what has been running ends first. Then the others begin
// in the order they were given, and one without a length ends right behind its beginning.
#pragma once

#include <cstddef>
#include <optional>
#include <vector>

namespace engine {

// From `start` up to, but without, `end`.
struct TimeSpan {
    double start = 0, end = 0;

    // A start or a length below 0, or one that is no number, counts as 0.
    static TimeSpan of(double start, double length);

    bool covers(double time) const { return start <= time && time < end; }
    double length() const { return end - start; }
};

class Schedule {
public:
    struct Edge {
        double time;
        std::size_t span;
        bool begins;
    };

    explicit Schedule(std::vector<TimeSpan> spans = {});

    // The next edge up to and with that time.
    std::optional<Edge> next(double time);

    // The spans that have begun and not ended, in the order they began.
    const std::vector<std::size_t>& running() const { return running_; }

    // Goes on from that time, earlier or later: what ended before it is left out, and what covers
    // it begins next unless it runs. Gives the spans that were running and don't cover it.
    std::vector<std::size_t> seek(double time);

private:
    std::vector<TimeSpan> spans_;
    std::vector<Edge> edges_;
    std::vector<std::size_t> running_;
    std::vector<bool> runs_;  // by span
    std::size_t next_ = 0;
    double from_ = 0;
};

}  // namespace engine
