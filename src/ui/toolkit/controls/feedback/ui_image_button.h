// `UIImageButton`: shows one of four sprites, by whether its object is disabled, pressed or
// hovered. A name that the atlas lacks leaves the sprite as it is.
#pragma once

#include <string>

#include "ui/toolkit/controls/triggered_control.h"

namespace client {

class UISprite;

class UIImageButton : public TriggeredControl {
public:
    Ref<UISprite> target;  // the first at or below its object, unless set
    std::string normalSprite, hoverSprite, pressedSprite, disabledSprite;
    bool pixelSnap = true;  // the sprite takes each picture's size

    // Of its object's collider.
    bool isEnabled() const;
    void set_isEnabled(bool on);

    void enable() override;

    static void describe(engine::Describe<UIImageButton>& c);

private:
    void react(Event event, bool state) override;
    void UpdateImage();

    bool pressed_ = false;
};

}  // namespace client
