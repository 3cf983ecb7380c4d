#include "diag/profilers/real_marker.h"

#include "diag/profilers/report.h"
#include "engine/object/describe.h"
#include "ui/toolkit/ui_panel.h"

namespace client {

const engine::Reset RealMarker::reset_{markerDataQueue, nowFrame, section_, frameMarkerData};

std::vector<SingleDataPair> RealSingleData::ToData() const {
    std::vector<SingleDataPair> pairs;
    for (const auto& [key, data] : dicDatas) {
        pairs.push_back({key, data.total, data.count, data.profilerList});
    }
    return pairs;
}

void RealMarkerData::Add(RealType type, std::string_view key,
                         const std::optional<UIProfiler::Samples>& pro, float tm) {
    RealSingleData& kind = dicSingleDatas[std::to_string(static_cast<int>(type))];
    kind.timeUse += tm;
    KeyData& data = kind.dicDatas[key];
    data.total += tm;
    ++data.count;
    if (pro) data.profilerList.insert(data.profilerList.end(), pro->begin(), pro->end());
}

std::optional<RealSingleData> RealMarkerData::GetData(int type) const {
    const RealSingleData* const found = dicSingleDatas.find(std::to_string(type));
    return found ? std::optional(*found) : std::nullopt;
}

void RealMarker::Begin(RealType type, std::string_view key) {
    if (!recording) return;
    if (!UIPanel::profilerUpdate) UIPanel::profilerUpdate = Update;
    if (!frameMarkerData) return;
    if (recordingDetail) UIProfiler::Start();
    section_ = {type, std::string(key), {}};
    section_->watch.start();
}

void RealMarker::End() {
    if (!recording || !frameMarkerData || !section_) return;
    section_->watch.stop();
    std::optional<UIProfiler::Samples> samples;
    if (recordingDetail) UIProfiler::Collect(samples.emplace());
    frameMarkerData->Add(section_->type, section_->key, samples,
                         static_cast<float>(section_->watch.milliseconds()));
}

void RealMarker::Update() {
    if (!recording) return;
    if (frameMarkerData) {
        markerDataQueue.push_back(*std::move(frameMarkerData));
        if (std::ssize(markerDataQueue) > maxFrameCount) markerDataQueue.pop_front();
    }
    frameMarkerData.emplace().frameCount = nowFrame++;
}

std::vector<RealMarkerData> RealMarker::GetData() {
    return {markerDataQueue.begin(), markerDataQueue.end()};
}

static void to_json(Json& json, const KeyData& data) {
    json = {{"total", data.total}, {"count", data.count}, {"profilerList", data.profilerList}};
}
static void to_json(Json& json, const RealSingleData& data) {
    json = {{"timeUse", data.timeUse}, {"dicDatas", data.dicDatas}};
}
static void to_json(Json& json, const RealMarkerData& data) {
    json = {{"frameCount", data.frameCount}, {"dicSingleDatas", data.dicSingleDatas}};
}

void RealMarker::Report() { write_report("RealTimeReporter.json", markerDataQueue); }

void KeyData::describe(engine::Describe<KeyData>& c) {
    c.constructor<>()
        .property<&KeyData::total>("total")
        .property<&KeyData::count>("count")
        .property<&KeyData::profilerList>("profilerList");
}

void SingleDataPair::describe(engine::Describe<SingleDataPair>& c) {
    c.constructor<>()
        .function<&SingleDataPair::ToData>("ToData")
        .property<&SingleDataPair::key>("key")
        .property<&SingleDataPair::total>("total")
        .property<&SingleDataPair::count>("count")
        .property<&SingleDataPair::singleProfilerList>("singleProfilerList");
}

void RealSingleData::describe(engine::Describe<RealSingleData>& c) {
    c.constructor<>()
        .function<&RealSingleData::ToData>("ToData")
        .property<&RealSingleData::timeUse>("timeUse")
        .property<&RealSingleData::dicDatas>("dicDatas");
}

void RealMarkerData::describe(engine::Describe<RealMarkerData>& c) {
    c.constructor<>()
        .function<&RealMarkerData::GetData>("GetData")
        .function<&RealMarkerData::Add>("Add")
        .property<&RealMarkerData::frameCount>("frameCount")
        .property<&RealMarkerData::dicSingleDatas>("dicSingleDatas");
}

void RealMarker::describe(engine::Describe<RealMarker>& c) {
    c.constructor<>()
        .function<&RealMarker::Report>("Report")
        .function<&RealMarker::Clear>("Clear")
        .function<&RealMarker::GetData>("GetData")
        .property<&RealMarker::recording>("recording")
        .property<&RealMarker::recordingDetail>("recordingDetail")
        .property<&RealMarker::GetData,
                  [](const std::vector<RealMarkerData>& frames) {
                      markerDataQueue.assign(frames.begin(), frames.end());
                  }>("markerDataQueue")
        .property<&RealMarker::maxFrameCount>("maxFrameCount");
}

}  // namespace client
