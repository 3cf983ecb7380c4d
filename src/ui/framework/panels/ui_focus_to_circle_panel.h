// `UIFocusToCirclePanel`: darkens the screen but for a circle, which closes in on a point or opens
// from it, and then softens its edge. Touches pass through.
//
//     local focus = UIFocusToCirclePanel.BeginFocus()
//     focus:Init(1.5, 1000, 120, Vector2(200, 40), 0.8, Color.black, 0, explain)
//     focus:Close()
//
// Radii and centre are for the shader "V/ScreenEffect/ScreenCircleEffect" to read; the sample's
// takes the root's units, from the middle of the screen. With a delay, it holds its last picture so
// long, calls the end function and ends. Without, it calls at once and stays until it is closed, or
// the scene changes.
#pragma once

#include "engine/lua/values.h"
#include "engine/scene/component.h"
#include "ui/framework/panels/screen_cover.h"

namespace client {

class UIFocusToCirclePanel : public engine::Component {
public:
    static UIFocusToCirclePanel* BeginFocus();

    void Init(float duration, float startRadius, float endRadius, Vector2 center, float alpha,
              Color color, float delayCloseTime, engine::LuaFunction ended);
    void Destroy();  // calls nobody

    void update() override;
    void end() override { let_go(); }

    static void describe(engine::Describe<UIFocusToCirclePanel>& c);

private:
    void paint(Material& material) const;
    void let_go();

    ScreenCover cover_;
    float mDuration = 0, mDuration1 = 0;  // of both phases, and of the radius's
    float mPastTime = 0, mDelayCloseTime = 0, mPastDelayTime = 0;
    float mStartRadius = 0, mEndRadius = 0, mEndBlurRadius = 0;
    Vector2 mCenter{0};
    float mAlpha = 1;
    Color mColor;
    bool shown_ = false;  // its clock waits for that
    engine::LuaFunction mEndCallBack;
};

}  // namespace client
