// `UISliderColors`: colours a sprite by the value of the slider on its object, as a health bar goes
// from green to red. The colours lie at even steps from 0 to 1.
#pragma once

#include <optional>
#include <vector>

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIProgressBar;
class UISprite;

class UISliderColors : public engine::Component {
public:
    Ref<UISprite> sprite;
    std::vector<Color> colors{{1, 0, 0, 1}, {1, 1, 0, 1}, {0, 1, 0, 1}};

    void late_update() override;

    static void describe(engine::Describe<UISliderColors>& c);

private:
    Ref<UIProgressBar> mBar;
    std::optional<Color> written_;  // in between, others may fade the sprite
};

}  // namespace client
