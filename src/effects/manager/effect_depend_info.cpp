/*
 * Reads the table of dependencies and lists what a bundle needs through all levels. The walk keeps
 * its own stack instead of recursing, so a long chain can't exhaust the call stack.
 */
#include "effects/manager/effect_depend_info.h"

#include <unordered_set>

#include "core/data/json_helper.h"
#include "core/log/vlog.h"

namespace client {

EffectDependInfo EffectDependInfo::parse(std::string_view json) {
    const Json file = JsonHelper::ToObject(json);
    EffectDependInfo info;
    for (const auto& [bundle, needs] :
         file.at("m_ResourcesInfo").get_ref<const Json::object_t&>()) {
        if (!needs.is_null()) info.m_ResourcesInfo[bundle] = needs.get<Names>();
    }
    return info;
}

EffectDependInfo::Names EffectDependInfo::GetAllDepenList(const std::string& bundle) const {
    struct Visit {
        const Names* needs;
        std::size_t next = 0;
    };
    std::vector<Visit> way;
    std::unordered_set<const Names*> on_the_way;
    std::size_t promised = 0;
    const char* fault = nullptr;

    const auto enter = [&](const std::string& name) {
        const auto found = m_ResourcesInfo.find(name);
        if (found == m_ResourcesInfo.end()) return;
        const Names& needs = found->second;
        // Only the lists on the current path count: a bundle met again on another branch is no
        // circle, and is walked again.
        if (on_the_way.contains(&needs)) {
            fault = "go round in a circle";
        } else if (promised + needs.size() > kMostNames) {
            fault = "are too many";
        } else {
            promised += needs.size();
            on_the_way.insert(&needs);
            way.push_back({&needs});
        }
    };

    Names all;
    for (enter(bundle); !way.empty();) {
        const Names& needs = *way.back().needs;
        if (way.back().next < needs.size()) {
            enter(needs[way.back().next++]);
            continue;
        }
        // A list is added after everything it names has been walked. For hit_prefab, which needs
        // spark_mat, which needs spark_png, this gives spark_png, then spark_mat.
        all.insert(all.end(), needs.begin(), needs.end());
        on_the_way.erase(&needs);
        way.pop_back();
    }
    if (fault) VLog::LogError("effect.json: the dependencies of {0} {1}", bundle, fault);
    return all;
}

}  // namespace client
