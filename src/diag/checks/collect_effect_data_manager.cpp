/*
 * Adds up timings by name in one map for the whole program, then turns them into a JSON report and
 * posts it as a form. Timings go in through the static `CollectEffectInitInfo`; the one that takes
 * a URL copies them out, wraps them with the device model and the time, and hands the text to
 * `StartPostFile`. Sending leaves the map as it is, so a second report contains the first one's
 * figures too.
 */
#include "diag/checks/collect_effect_data_manager.h"

#include <algorithm>
#include <map>

#include "core/data/json_helper.h"
#include "core/log/vlog.h"
#include "core/text/local_time.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/lasting.h"
#include "net/http/http_form.h"
#include "net/http/web_requests.h"
#include "platform/zdevice.h"

namespace client {
namespace {

using ItemInfo = CollectEffectDataManager::ItemInfo;

std::map<std::string, ItemInfo> effectInitInfoDic;

const engine::Reset reset{effectInitInfoDic};

Json to_json(const ItemInfo& item) {
    return {{"name", item.name},
            {"count", item.count},
            {"totalTime", item.totalTime},
            {"maxTime", item.maxTime},
            {"minTime", item.minTime}};
}

}  // namespace

CollectEffectDataManager& CollectEffectDataManager::GetInstance() {
    return engine::lasting<CollectEffectDataManager>();
}

void CollectEffectDataManager::CollectEffectInitInfo(const std::string& name, double time) {
    // A new name starts with its first time as both maximum and minimum; a minimum that started at
    // 0 would stay there. Times of 0.8 and then 0.5 give count 2, total 1.3, maximum 0.8 and
    // minimum 0.5.
    ItemInfo& item =
        effectInitInfoDic.try_emplace(name, ItemInfo{name, 0, 0, time, time}).first->second;
    item.count += 1;
    item.totalTime += time;
    item.maxTime = std::max(item.maxTime, time);
    item.minTime = std::min(item.minTime, time);
}

void CollectEffectDataManager::InitEffectInfoCount() { effectInitInfoDic.clear(); }

std::optional<std::vector<ItemInfo>> CollectEffectDataManager::CalculateEffectInfoCount() const {
    if (effectInitInfoDic.empty()) return std::nullopt;
    std::vector<ItemInfo> items;
    for (const auto& [name, item] : effectInitInfoDic) items.push_back(item);
    return items;
}

void CollectEffectDataManager::CollectEffectInitInfo(const std::string& url) {
    Json items;  // null without any
    // With nothing collected the loop doesn't run, and the report still goes out, with a null
    // `EffectInitInfo`.
    for (const ItemInfo& item : CalculateEffectInfoCount().value_or(std::vector<ItemInfo>())) {
        items.push_back(to_json(item));
    }
    const Json report{{"machineType", ZDevice::Instance().getDeviceModel()},
                      {"time", local_time("%Y-%m-%dT%H:%M:%S")},
                      {"itemDic", {{"EffectInitInfo", std::move(items)}}}};
    StartPostFile(JsonHelper::ToJson(report), "EffectInfoReport", url);
}

void CollectEffectDataManager::StartPostFile(std::string report, std::string_view type,
                                             const std::string& url) {
    HttpForm form;
    form.add_field("deviceName", ZDevice::Instance().getDeviceModel());
    form.add_field("time", local_time("%Y%m%dT%H%M%S"));
    form.add_field("type", type);
    form.add_file("data", "data.dat", "application/octet-stream", std::move(report));
    // The request gets its own copy of the URL and the finished body, because `form` and the
    // arguments end with this method.
    WebRequests::Instance().start(
        [url, body = form.encode()](engine::StopToken stop) {
            return http_fetch({.url = url, .post = body, .stop = stop});
        },
        [](const HttpResponse& answer) {
            if (answer.error.empty()) {
                VLog::Log("[keyPath] EffectInitInfo upload profier data success");
            } else {
                VLog::Log("[keyPath] EffectInitInfo upload profier data failed : {0}",
                          answer.error);
            }
        });
}

void CollectEffectDataManager::describe(engine::Describe<CollectEffectDataManager>& c) {
    c.base<engine::Component>();
}

void CollectDataManager::describe(engine::Describe<CollectDataManager>& c) {
    c.base<engine::Component>();
}

}  // namespace client
