#include "diag/profilers/ui_profiler.h"

#include "diag/profilers/timing_records.h"
#include "engine/object/describe.h"

namespace client {

std::map<std::string, UIProfiler::ProfilerInfo> UIProfiler::finished_;
std::vector<std::shared_ptr<UIProfiler::ProfilerInfo>> UIProfiler::open_;
const engine::Reset UIProfiler::reset_{finished_, open_};

std::shared_ptr<UIProfiler::ProfilerInfo> UIProfiler::current() {
    return open_.empty() ? nullptr : open_.back();
}

std::shared_ptr<UIProfiler::ProfilerInfo> UIProfiler::ProfilerInfo::Get(std::string_view n) {
    const auto sample = std::make_shared<ProfilerInfo>();
    sample->mTitle = n;
    open_.push_back(sample);
    return sample;
}

void UIProfiler::ProfilerInfo::Start() {
    sw.reset();
    sw.start();
}

void UIProfiler::ProfilerInfo::Stop() {
    sw.stop();
    if (!open_.empty()) open_.pop_back();
    const double taken = sw.milliseconds();
    add(taken);
    ProfilerInfo& all = finished_[mTitle];
    all.mTitle = mTitle;
    all.add(taken);
}

void UIProfiler::ProfilerInfo::add(double milliseconds) {
    timeUse += milliseconds;
    ++countUse;
}

int UIProfiler::ProfilerInfo::Comparison(const ProfilerInfo& x, const ProfilerInfo& y) {
    return greater_first(x.timeUse, y.timeUse);
}

void UIProfiler::describe(engine::Describe<UIProfiler>& c) {
    c.constructor<>()
        .function<&UIProfiler::BeginSample>("BeginSample", "name")
        .function<&UIProfiler::EndSample>("EndSample")
        .function<&UIProfiler::Begin>("Begin", "name")
        .function<&UIProfiler::End>("End")
        .nested<ProfilerInfo>();
}

void UIProfiler::ProfilerInfo::describe(engine::Describe<ProfilerInfo>& c) {
    c.constructor<>()
        .property<&ProfilerInfo::cpuUsed, &ProfilerInfo::set_cpuUsed>("cpuUsed")
        .property<&ProfilerInfo::UseCount>("UseCount")
        .property<&ProfilerInfo::Title>("Title");
}

}  // namespace client
