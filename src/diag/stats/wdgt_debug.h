// `WDGTDebug`: shows where a tap goes, for whoever wonders.
//
//     Util.SetUICameraDebug(true)
//
// While a `UICamera` has its `debug` on, the object that lies under the pointer has an outline, and
// its path stands at the lower edge of the screen, or at the upper one while the pointer is down
// there. Once a finger is lifted, it is what that touched last. `StatHelper` has one beside it.
#pragma once

#include "engine/graphics/overlay/overlay.h"
#include "engine/scene/component.h"

namespace client {

class WDGTDebug : public engine::Component, public engine::OverlayStep {
public:
    WDGTDebug() : OverlayStep(this) {}

    void draw_overlay() override;
    static void describe(engine::Describe<WDGTDebug>& c);

private:
    engine::Ref<engine::SceneObject> hit_;
    engine::Vector2 pointer_{0};
};

}  // namespace client
