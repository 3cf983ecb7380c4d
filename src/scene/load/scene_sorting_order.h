// `SceneSortingOrder`: as it wakes, gives its `order` to every renderer on its own object and on
// the active ones below.
#pragma once

#include "engine/scene/component.h"

namespace client {

class SceneSortingOrder : public engine::Component {
public:
    int order = 0;

    void awake() override;

    static void describe(engine::Describe<SceneSortingOrder>& c);
};

}  // namespace client
