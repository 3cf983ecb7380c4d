// What a story lays over the screen for a while. Each stands on an object of its own, which ends
// when its time is up.
#pragma once

#include <string>

#include "effects/timed_value.h"
#include "ui/framework/panels/ui_fade_in_out_panel.h"

namespace client {

// The UI's fade, but it goes by the story's time, and `FADE_IN` takes its whole duration to cover.
class CinemaFadeInOut : public UIFadeInOutPanel {
public:
    CinemaFadeInOut() { cover_speed_ = 1; }

    static CinemaFadeInOut* BeginFade();
    void Init(float duration, Color color, FADEMODE mode);

    static void describe(engine::Describe<CinemaFadeInOut>& c);

protected:
    float passed() const override { return engine::Time::delta(); }
};

// Marks the time of an effect that scripts show: it draws nothing.
class CinemaUIEffect : public TimedValue {
public:
    CinemaUIEffect() : TimedValue(Clock::kGame) {}

    std::string effectName;

    static CinemaUIEffect* Create();
    void Init(float duration, std::string name);

    static void describe(engine::Describe<CinemaUIEffect>& c);

private:
    bool show(Moment time) override { return time.now <= mDuration; }
    void conclude() override;

    float mDuration = 0;
};

}  // namespace client
