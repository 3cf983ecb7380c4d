// `UIFadeInOutPanel`: covers the screen with a colour that fades, and swallows touches meanwhile.
//
//     UIFadeInOutPanel.BeginFade():Init(1, Color.black, arrived, change_the_scene)
//
// It runs on real time and across scenes. When its time is up it calls the end function and ends
// with its object, unless that function has begun another fade with it. So does one that gets no
// `Init` before its first step.
#pragma once

#include "engine/lua/values.h"
#include "engine/scene/component.h"
#include "ui/framework/panels/screen_cover.h"
#include "ui/toolkit/tools/real_time.h"

namespace client {

class UIFadeInOutPanel : public engine::Component {
public:
    enum FADEMODE : int {
        FADE_IN,     // covers within a third of the duration, and stays so
        FADE_OUT,    // uncovers
        FADE_INOUT,  // covers everything at half time
    };

    FADEMODE fadeMode = FADE_INOUT;
    float stayTime = 0;  // of full cover, before the fade

    static UIFadeInOutPanel* BeginFade();

    void Init(float duration, Color color, engine::LuaFunction ended,
              engine::LuaFunction halfTime = nullptr);
    void Destroy();  // calls nobody

    void update() override;
    void end() override { let_go(); }

    static void describe(engine::Describe<UIFadeInOutPanel>& c);

protected:
    static UIFadeInOutPanel* create(const engine::ClassInfo& type);

    // Seconds since the last frame.
    virtual float passed() const { return RealTime::deltaTime(); }

    float cover_speed_ = 3;  // `FADE_IN` covers within the duration divided by this

private:
    float alpha() const;
    void let_go();

    ScreenCover cover_;
    Ref<Texture> paint_;
    float mDuration = 0, mPastTime = 0;
    engine::LuaFunction mEndCallBack, mHalfTimeCallback;
};

}  // namespace client
