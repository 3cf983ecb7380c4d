// `PoolManager`: the one tick for the pools of models and effects, and the scripts' way to empty
// those of the effects.
#pragma once

#include "core/singleton.h"

namespace client {

class PoolManager : public Singleton<PoolManager> {
public:
    void OnUpdate();
    void ClearAllCache(bool clearHighWeightResource);  // models keep theirs
    void Destroy() { ClearAllCache(true); }

    static void describe(engine::Describe<PoolManager>& c);
};

}  // namespace client
