// `UIPlaySound`: on its trigger, plays a clip at the UI's volume (`WDGTTools::PlaySound`). It is
// silent while it is disabled, or a button on its object is.
#pragma once

#include "ui/toolkit/controls/triggered_control.h"

namespace engine {
class AudioClip;
}

namespace client {

class UIPlaySound : public TriggeredControl {
public:
    enum class Trigger {
        OnClick,
        OnMouseOver,
        OnMouseOut,
        OnPress,
        OnRelease,
        Custom,  // only `Play`
        OnEnable,
        OnDisable,
    };

    UIPlaySound() : TriggeredControl(Highlight::kHovers) {}

    Ref<engine::AudioClip> audioClip;
    Trigger trigger = Trigger::OnClick;
    float volume = 1, pitch = 1;

    void Play();

    void enable() override;
    void disable() override;

    static void describe(engine::Describe<UIPlaySound>& c);

private:
    void react(Event event, bool state) override;
    void sound();

    bool hovered_ = false, pressed_ = false;
};

}  // namespace client
