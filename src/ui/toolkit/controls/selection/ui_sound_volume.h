// `UISoundVolume`: makes the slider on its object that of `WDGTTools::soundVolume`.
#pragma once

#include "engine/scene/component.h"

namespace client {

class UISoundVolume : public engine::Component {
public:
    void awake() override;

    static void describe(engine::Describe<UISoundVolume>& c);

private:
    void OnChange();
};

}  // namespace client
