// `RealMarker`: how long the handling of messages takes, by kind and key, for each of the last
// frames.
//
//     RealMarker.recording = true                                 -- a script switches it on
//
//     RealMarker::Begin(RealType::Protocal, "move");              // from the next frame on
//     ...
//     RealMarker::End();
//
//     RealMarker.Report()                     -- "RealTimeReporter.json" in the writable folder
//
// Sections don't nest. Times are milliseconds. Main thread.
#pragma once

#include <deque>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "diag/profilers/by_name.h"
#include "diag/profilers/ui_profiler.h"

namespace client {

enum class RealType : int { Protocal, MaxCount };

struct KeyData {
    double total = 0;
    int count = 0;
    UIProfiler::Samples profilerList;

    static void describe(engine::Describe<KeyData>& c);
};

struct SingleDataPair {
    std::string key;
    double total = 0;
    int count = 0;
    UIProfiler::Samples singleProfilerList;

    UIProfiler::Samples ToData() const { return singleProfilerList; }

    static void describe(engine::Describe<SingleDataPair>& c);
};

// All sections of one kind.
struct RealSingleData {
    double timeUse = 0;
    ByName<KeyData> dicDatas = {};

    std::vector<SingleDataPair> ToData() const;

    static void describe(engine::Describe<RealSingleData>& c);
};

// All sections of one frame, by the number of their kind.
struct RealMarkerData {
    int frameCount = -1;
    ByName<RealSingleData> dicSingleDatas = {};

    void Add(RealType type, std::string_view key, const std::optional<UIProfiler::Samples>& pro,
             float tm);
    std::optional<RealSingleData> GetData(int type) const;

    static void describe(engine::Describe<RealMarkerData>& c);
};

class RealMarker {
public:
    static inline bool recording = false;
    static inline bool recordingDetail = false;
    static inline int maxFrameCount = 350;
    static inline std::deque<RealMarkerData> markerDataQueue;  // finished frames, the oldest first

    static void Begin(RealType type, std::string_view key);
    static void End();
    static void Update();  // each frame, as `UIPanel::profilerUpdate`, from the first `Begin` on

    // Throws when the file can't be written; the one before then stays.
    static void Report();
    static void Clear() { markerDataQueue.clear(); }
    static std::vector<RealMarkerData> GetData();

    static void describe(engine::Describe<RealMarker>& c);

private:
    struct Section {
        RealType type;
        std::string key;
        engine::Stopwatch watch;
    };
    static inline int nowFrame = 0;
    static inline std::optional<Section> section_;  // the last one, also when it has ended
    static inline std::optional<RealMarkerData> frameMarkerData;  // is being filled
    static const engine::Reset reset_;
};

}  // namespace client
