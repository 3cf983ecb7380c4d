// `CollectEffectDataManager`: how long it takes to copy each effect, and the report of it.
//
//     CollectEffectDataManager::CollectEffectInitInfo("hit", 0.8);              // for each copy
//     CollectEffectDataManager::GetInstance().CollectEffectInitInfo(url);       // posts them all
//
// `FxManager::SendEffectInitMessage` does both for every effect of the game. The figures stay for
// the next report until `InitEffectInfoCount`. Main thread.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/component.h"

namespace client {

class CollectEffectDataManager : public engine::Component {
public:
    // Times are milliseconds.
    struct ItemInfo {
        std::string name;
        double count = 0, totalTime = 0, maxTime = 0, minTime = 0;
    };

    static CollectEffectDataManager& GetInstance();

    static void CollectEffectInitInfo(const std::string& name, double time);
    void InitEffectInfoCount();                                             // forgets them
    std::optional<std::vector<ItemInfo>> CalculateEffectInfoCount() const;  // none without any

    void CollectEffectInitInfo(const std::string& url);
    // One try, beside the game; its outcome is logged.
    void StartPostFile(std::string report, std::string_view type, const std::string& url);

    static void describe(engine::Describe<CollectEffectDataManager>& c);
};

// A mark on objects that such data is collected for; it does nothing itself.
class CollectDataManager : public engine::Component {
public:
    static void describe(engine::Describe<CollectDataManager>& c);
};

}  // namespace client
