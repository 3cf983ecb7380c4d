// What the profilers keep of single pieces of work. Times are seconds or milliseconds, as whoever
// marks them counts; -1 stands for one that wasn't marked.
//
// Each record that has an order says so by a `Comparison`, and `sort_records` sorts by it.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "diag/profilers/ui_profiler.h"
#include "engine/object/value.h"

namespace client {

// -1 when x comes first, else 1: never 0.
inline int greater_first(double x, double y) { return x > y ? -1 : 1; }

// Equal records stay in their order.
template <typename Record>
void sort_records(std::vector<Record>& records) {
    std::ranges::stable_sort(
        records, [](const Record& x, const Record& y) { return Record::Comparison(x, y) < 0; });
}

enum class ResStat { INIT_SIGNALE_RES_BEGIN, INIT_SIGNAL_RES_END };

struct ResInitMarker {
    double initStartTime = -1, initEndTime = -1;
    int width = 0, height = 0;
    std::string resName;
};

struct ResLoadMark {
    double startTime = -1, endTime = -1;
    std::string resName;

    static int Comparison(const ResLoadMark& x, const ResLoadMark& y) {  // the longest first
        return greater_first(x.endTime - x.startTime, y.endTime - y.startTime);
    }
};

struct PanelMarker {
    double startTime = -1, endTime = -1;
    int frame = 0;

    static int Comparison(const PanelMarker& x, const PanelMarker& y) {  // the latest first
        return greater_first(x.startTime, y.startTime);
    }
};

struct NetMarker {
    double startTime = -1, endTime = -1;
    std::string label;

    static int Comparison(const NetMarker& x, const NetMarker& y) {  // the longest first
        return greater_first(x.endTime - x.startTime, y.endTime - y.startTime);
    }
};

class ScrollViewMarker {
public:
    struct ScrollViewProfiler {
        double startTime = 0, endTime = 0;
        std::string name;
        double totalTime = 0;
        int frame = 0;
        UIProfiler::Samples profilerList = {};
    };

    // Marks that this client doesn't record.
    static void Start() {}
    static void End(std::string_view /*n*/) {}
};

struct InfoPair {
    std::string name;
    double time = 0, extra = 0;
    engine::Value extraobj;
    engine::Color color{1, 0, 0, 1};
    int count = 0;

    static int Comparison(const InfoPair& x, const InfoPair& y) {  // the longest first
        return greater_first(x.time, y.time);
    }
};

}  // namespace client
