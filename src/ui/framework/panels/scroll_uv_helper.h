// `ScrollUVHelper`: lets the picture of a texture widget stream by, and keeps it as full as a
// sprite is: the shine in a bar. It rests while either is missing.
#pragma once

#include <optional>

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UISprite;
class UITexture;

class ScrollUVHelper : public engine::Component {
public:
    Ref<UITexture> uiTexture;  // without one at its start: the first at or below its object
    Ref<UISprite> uiSprite;    // likewise: that of its object
    float speedX = 0.1f, speedY = 0.1f;  // whole textures in a second

    void start() override;
    void update() override;

    static void describe(engine::Describe<ScrollUVHelper>& c);

private:
    std::optional<Rect> shown_;  // at the size that the widget had at first
};

}  // namespace client
