/*
 * Turns the spans into one sorted list of edges and walks it with a cursor. `next` moves the
 * cursor up to the given time and hands out one edge a call. `seek` puts it back to the front;
 * `from_` and `runs_` then tell `next` which edges to pass over.
 */
#include "engine/animation/schedule.h"

#include <algorithm>
#include <utility>

namespace engine {

TimeSpan TimeSpan::of(double start, double length) {
    // The 0 stands first because `std::max` gives its first argument when a comparison with NaN
    // fails.
    start = std::max(0.0, start);
    return {start, start + std::max(0.0, length)};
}

Schedule::Schedule(std::vector<TimeSpan> spans) : spans_(std::move(spans)), runs_(spans_.size()) {
    for (std::size_t i = 0; i < spans_.size(); ++i) {
        edges_.push_back({spans_[i].start, i, true});
        edges_.push_back({spans_[i].end, i, false});
    }
    // Spans 0 to 2, 2 to 2 and 2 to 5 give at time 2: the first ends, the second begins and ends,
    // the third begins.
    std::ranges::stable_sort(edges_, {}, [this](const Edge& edge) {
        return std::pair(edge.time, edge.time == spans_[edge.span].start);
    });
}

std::optional<Schedule::Edge> Schedule::next(double time) {
    while (next_ < edges_.size() && edges_[next_].time <= time) {
        const Edge edge = edges_[next_++];
        const TimeSpan span = spans_[edge.span];
        // One without a length that lies right at `from_` is still to come.
        const bool left_out = span.start < from_ && span.end <= from_;
        if (left_out || runs_[edge.span] == edge.begins) continue;
        runs_[edge.span] = edge.begins;
        if (edge.begins) {
            running_.push_back(edge.span);
        } else {
            std::erase(running_, edge.span);
        }
        return edge;
    }
    return std::nullopt;
}

std::vector<std::size_t> Schedule::seek(double time) {
    next_ = 0;
    from_ = time;
    std::vector<std::size_t> ended;
    for (const std::size_t span : std::exchange(running_, {})) {
        runs_[span] = spans_[span].covers(time);
        (runs_[span] ? running_ : ended).push_back(span);
    }
    return ended;
}

}  // namespace engine
