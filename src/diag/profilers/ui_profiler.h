// `UIProfiler`: names pieces of the UI's work for a profiler, and keeps what each took.
//
//     const auto sample = UIProfiler::ProfilerInfo::Get("layout");
//     sample->Start();
//     ...
//     sample->Stop();
//     UIProfiler::profilerInfo().at("layout").cpuUsed()        // milliseconds
//
// Samples nest; stop the inner one first. Main thread.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/application/stopwatch.h"
#include "engine/reset.h"

namespace engine {
template <typename T>
class Describe;
}

namespace client {

class UIProfiler {
public:
    class ProfilerInfo;
    using Samples = std::vector<ProfilerInfo>;

    // The marks of scripts and of the other profilers. This client records none of them.
    static void Start() {}
    static void BeginSample(std::string_view /*msg*/) {}
    static void EndSample() {}
    static void Begin(std::string_view /*s*/) {}
    static void End() {}
    static void Collect(Samples& /*l*/) {}

    // What was finished, by title.
    static const std::map<std::string, ProfilerInfo>& profilerInfo() { return finished_; }
    static std::shared_ptr<ProfilerInfo> current();  // the innermost that is open; may be none

    static void describe(engine::Describe<UIProfiler>& c);

private:
    static std::map<std::string, ProfilerInfo> finished_;
    static std::vector<std::shared_ptr<ProfilerInfo>> open_;
    static const engine::Reset reset_;
};

class UIProfiler::ProfilerInfo {
public:
    // A new sample, which is open from now on.
    static std::shared_ptr<ProfilerInfo> Get(std::string_view n);

    void Start();
    void Stop();

    double cpuUsed() const { return timeUse; }  // milliseconds
    void set_cpuUsed(double milliseconds) { timeUse = milliseconds; }
    int UseCount() const { return countUse; }
    const std::string& Title() const { return mTitle; }

    static int Comparison(const ProfilerInfo& x, const ProfilerInfo& y);  // the longest first

    static void describe(engine::Describe<ProfilerInfo>& c);

private:
    void add(double milliseconds);

    engine::Stopwatch sw;
    std::string mTitle;
    double timeUse = 0;
    int countUse = 0;
};

}  // namespace client
