// `ProfilerHelper`: marks for a profiler that would be built into the client. This one has none:
// the marks may stand in the hottest places, and cost nothing there.
#pragma once

#include <string_view>

namespace client {

class ProfilerHelper {
public:
    static void PrintVNPROFILERStatus();  // says in the log that there is none

    // Tells the scripts, which may then take samples of their own.
    static void SetLuaProfilerInternal();
    static void SetLuaProfiler() {}

    static void BeginSample(std::string_view /*name*/) {}
    static void BeginSampleInternal(std::string_view /*name*/) {}
    static void EndSample() {}
    static void EndSampleInternal() {}
    static void UIBeginSample(std::string_view /*content*/, std::string_view /*name*/) {}
    static void UIBeginSampleInternal(std::string_view /*content*/, std::string_view /*name*/) {}
    static void UIEndSample() {}
    static void UIEndSampleInternal() {}
};

}  // namespace client
