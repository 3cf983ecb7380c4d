#include "diag/profilers/window_marker.h"

#include <cmath>
#include <stdexcept>

#include "diag/profilers/report.h"
#include "engine/application/profiler.h"
#include "engine/object/describe.h"
#include "ui/toolkit/bridge/ui_helper.h"

namespace client {
namespace {

constexpr std::string_view kAgain = "_Again_Open";

double megabytes_in_use() { return double(engine::Profiler::memory().in_use >> 20); }

int milliseconds(double seconds) { return engine::number_cast<int>(seconds * 1000); }

}  // namespace

const engine::Reset WindowMarker::reset_{needAutoStop,      startCollectRes,      unFinishMarker,
                                         sortedMarkerList,  markerList,           againMarketList,
                                         againReadMarkList, WhiteList::sWhiteList};

void WhiteList::Add(std::string_view layoutName) {
    if (!Contain(layoutName)) sWhiteList.emplace_back(layoutName);
}

bool WhiteList::Contain(std::string_view layoutName) {
    return std::ranges::find(sWhiteList, layoutName) != sWhiteList.end();
}

std::shared_ptr<WindowMarker> WindowMarker::GetMarker(std::string_view n) {
    const bool again = std::ranges::find(againReadMarkList, n) != againReadMarkList.end();
    auto& marker = (again ? againMarketList : markerList)[n];
    if (!marker) sortedMarkerList.push_back(marker = std::make_shared<WindowMarker>());
    return marker;
}

void WindowMarker::MarkState(WindowOpenStat st, float tm) {
    if (st < OPEN_WINDOW_START || st >= MAX_STAT) throw std::out_of_range("no stage of a window");
    if (st == OPEN_WINDOW_START) begin();
    WindowState[st] = tm;
    switch (st) {
        case LAYOUT_CALLBACK_BEGIN:
        case ON_DISPLAY_BEGIN:
            return UIProfiler::Start();
        case LAYOUT_CALLBACK_END:
            return UIProfiler::Collect(layoutCallbackProfiler);
        case ON_DISPLAY_END:
            UIProfiler::Collect(onDisplayProfiler);
            endTarxUseMemory = megabytes_in_use();
            return;
        case OPEN_WINDOW_END:
            return finish();
        default:
            return;
    }
}

void WindowMarker::begin() {
    layoutCallbackProfiler.clear();
    onDisplayProfiler.clear();
    netUpdateList.clear();
    panelUpdateList.clear();
    scrollViewUpdateList.clear();
    resMarkerList.clear();
    resLoadList.clear();
    WindowState = {};
    unFinishMarker.push_back(shared_from_this());
    startCollectRes = needAutoStop = true;
    if (UIHelper::UIUseAsynDecode) decodeFunction = 1;
    preTarxUseMemory = megabytes_in_use();
}

void WindowMarker::finish() {
    std::ranges::stable_sort(sortedMarkerList,
                             [](const auto& x, const auto& y) { return Comparison(*x, *y) < 0; });
    sort_records(panelUpdateList);
    sort_records(netUpdateList);
    sort_records(resLoadList);
    const auto own = std::ranges::find(unFinishMarker, this, &std::shared_ptr<WindowMarker>::get);
    if (own != unFinishMarker.end()) unFinishMarker.erase(own);
    if (!layoutName.ends_with(kAgain)) againReadMarkList.push_back(layoutName);
    startCollectRes = needAutoStop = false;
}

// In whole hundred-millionths.
double WindowMarker::between(WindowOpenStat earlier, WindowOpenStat later) const {
    constexpr double kSteps = 1e8;
    return std::round((WindowState[later] - WindowState[earlier]) * kSteps) / kSteps;
}

void WindowMarker::MarkScrollView(const ScrollViewMarker::ScrollViewProfiler& p) {
    for (const auto& marker : unFinishMarker) marker->scrollViewUpdateList.push_back(p);
}

std::vector<WindowMarker::WindowRankInfo> WindowMarker::GetWindowRankList() {
    std::vector<WindowRankInfo> ranks;
    for (const auto& marker : sortedMarkerList) {
        if (!marker->finished()) continue;
        const double loading = marker->loadLayoutBundleUse() + marker->loadSceneObjectUse() +
                               marker->initWidgetUse() + marker->instantiateLayoutUse();
        ranks.push_back({.layoutName = marker->layoutName,
                         .openUse = milliseconds(marker->width()),
                         .scriptCount = marker->ScriptsCount,
                         .loadUse = milliseconds(loading),
                         .layoutCallbackUse = milliseconds(marker->layoutCallbackUse())});
    }
    return ranks;
}

static void to_json(Json& json, const ResInitMarker& mark) {
    json = {{"initStartTime", mark.initStartTime},
            {"initEndTime", mark.initEndTime},
            {"width", mark.width},
            {"height", mark.height},
            {"resName", mark.resName}};
}
static void to_json(Json& json, const ResLoadMark& mark) {
    json = {{"startTime", mark.startTime}, {"endTime", mark.endTime}, {"resName", mark.resName}};
}
static void to_json(Json& json, const PanelMarker& mark) {
    json = {{"startTime", mark.startTime}, {"endTime", mark.endTime}, {"frame", mark.frame}};
}
static void to_json(Json& json, const NetMarker& mark) {
    json = {{"startTime", mark.startTime}, {"endTime", mark.endTime}, {"label", mark.label}};
}
static void to_json(Json& json, const ScrollViewMarker::ScrollViewProfiler& mark) {
    json = {{"startTime", mark.startTime}, {"endTime", mark.endTime},
            {"name", mark.name},           {"totalTime", mark.totalTime},
            {"frame", mark.frame},         {"profilerList", mark.profilerList}};
}

// The studio's tools know the registries that all markers share as members of each, and as empty
// ones, but for the names of the layouts that were opened again.
static Json report_of(const WindowMarker& marker, const std::vector<std::string>& opened_again) {
    using W = WindowMarker;
    return {{"width", marker.width()},
            {"loadLayoutBundleUse", marker.loadLayoutBundleUse()},
            {"loadSceneObjectUse", marker.loadSceneObjectUse()},
            {"instantiateLayoutUse", marker.instantiateLayoutUse()},
            {"layoutCallbackUse", marker.layoutCallbackUse()},
            {"loadRelyAtlasBundleUse", marker.loadRelyAtlasBundleUse()},
            {"initRelyAtlasUse", marker.initRelyAtlasUse()},
            {"initWidgetUse", marker.initWidgetUse()},
            {"onDisplayUse", marker.onDisplayUse()},
            {"finished", marker.finished()},
            {"WindowState", marker.WindowState},
            {"ScriptsCount", marker.ScriptsCount},
            {"layoutName", marker.layoutName},
            {"recording", W::recording},
            {"needAutoStop", W::needAutoStop},
            {"recordingDetail", W::recordingDetail},
            {"startCollectRes", W::startCollectRes},
            {"decodeFunction", marker.decodeFunction},
            {"unFinishMarker", Json::array()},
            {"markerList", Json::object()},
            {"sortedMarkerList", Json::array()},
            {"againReadMarkList", opened_again},
            {"againMarketList", Json::object()},
            {"resMarkerList", marker.resMarkerList},
            {"layoutCallbackProfiler", marker.layoutCallbackProfiler},
            {"onDisplayProfiler", marker.onDisplayProfiler},
            {"panelUpdateList", marker.panelUpdateList},
            {"netUpdateList", marker.netUpdateList},
            {"scrollViewUpdateList", marker.scrollViewUpdateList},
            {"resLoadList", marker.resLoadList},
            {"drawcallCount", marker.drawcallCount},
            {"triangleCount", marker.triangleCount},
            {"vertCount", marker.vertCount},
            {"preTarxUseMemory", marker.preTarxUseMemory},
            {"endTarxUseMemory", marker.endTarxUseMemory}};
}

void WindowMarker::AnalysisData() {
    Markers ended = sortedMarkerList;
    std::erase_if(ended,
                  [](const auto& marker) { return marker->WindowState[OPEN_WINDOW_END] == 0; });
    std::vector<std::string> opened_again;
    for (const auto& [name, marker] : againMarketList) opened_again.push_back(name);

    Json report = Json::array();
    for (const auto& marker : ended) report.push_back(report_of(*marker, opened_again));
    write_report("ProfilerReporter.json", report);

    sortedMarkerList = std::move(ended);
    againReadMarkList.insert(againReadMarkList.begin(), opened_again.begin(), opened_again.end());
}

void WindowMarker::describe(engine::Describe<WindowMarker>& c) {
    c.constructor<>()
        .function<&WindowMarker::AddWhiteList>("AddWhiteList")
        .function<&WindowMarker::GetWindowRankList>("GetWindowRankList")
        .function<&WindowMarker::AnalysisData>("AnalysisData")
        .property<&recording>("recording")
        .property<&recordingDetail>("recordingDetail")
        .nested<WindowRankInfo>();
}

void WindowMarker::WindowRankInfo::describe(engine::Describe<WindowRankInfo>& c) {
    c.constructor<>()
        .property<&WindowRankInfo::layoutName>("layoutName")
        .property<&WindowRankInfo::openUse>("openUse")
        .property<&WindowRankInfo::scriptCount>("scriptCount")
        .property<&WindowRankInfo::loadUse>("loadUse")
        .property<&WindowRankInfo::layoutCallbackUse>("layoutCallbackUse");
}

}  // namespace client
