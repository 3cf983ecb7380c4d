/*
 * Moves two values of a screen shader one after the other, first the radius of the circle and then
 * the blur of its edge. `Init` divides the duration between them, `update` runs the clock, and
 * `paint` works out both values from that clock whenever the cover is rendered. After the clock
 * come the delay, if there is one, and the end function.
 */
#include "ui/framework/panels/ui_focus_to_circle_panel.h"

#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "resources/shaders/shader_manager.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/tools/real_time.h"

namespace client {

constexpr float kStartBlurRadius = 100;

UIFocusToCirclePanel* UIFocusToCirclePanel::BeginFocus() {
    return SceneObject::create("UIFocusToCirclePanel")->add_component<UIFocusToCirclePanel>();
}

void UIFocusToCirclePanel::Init(float duration, float startRadius, float endRadius, Vector2 center,
                                float alpha, Color color, float delayCloseTime,
                                engine::LuaFunction ended) {
    mDuration = std::max(0.0f, duration);
    mStartRadius = startRadius;
    mEndRadius = endRadius;
    mCenter = center;
    mAlpha = alpha;
    mColor = color;
    mDelayCloseTime = delayCloseTime;
    mEndCallBack = std::move(ended);
    mPastTime = mPastDelayTime = 0;
    shown_ = false;

    // Radius and blur change equally fast, one after the other.
    mEndBlurRadius = std::max(0.1f, std::min(endRadius, 5.0f));
    // With a duration of 1.5 and radii from 1000 to 120, the way is 880 and the blur's is 95, so
    // the radius takes 1.5 * 880 / 975, about 1.35 seconds. The blur ends at 5 or less, so the
    // divisor is at least 95, even for equal radii.
    const float way = std::abs(endRadius - startRadius);
    mDuration1 = mDuration * way / (way + kStartBlurRadius - mEndBlurRadius);

    UITexture* const widget = cover_.build("FocusToCirclePanel");
    if (!widget) return;
    widget->updateAnchors = UIRect::AnchorUpdate::OnStart;
    widget->set_mainTexture(engine::plain_texture(engine::PlainTexture::kBlack));
    widget->set_shader(ShaderManager::Instance().FindShader("V/ScreenEffect/ScreenCircleEffect"));
    // The callback holds a bare `this`, so the cover has to go before the panel does; `let_go`
    // sees to it.
    widget->set_onRender([this](Material* material) {
        if (material) paint(*material);
    });
}

void UIFocusToCirclePanel::paint(Material& material) const {
    static const engine::Property kCenter = "_Center", kAlpha = "_Alpha", kRadius = "_Radius",
                                  kBlurRadius = "_BlurRadius";
    const float closed = share_of_phase(mPastTime, mDuration1);
    // The time is negative while the radius still moves, so `share_of_phase` has to give 0 then.
    const float blurred = share_of_phase(mPastTime - mDuration1, mDuration - mDuration1);
    material.set(ShaderManager::ColorId, mColor);
    material.set(kCenter, Vector4(mCenter, 0, 0));
    material.set(kAlpha, mAlpha);
    material.set(kRadius, glm::mix(mStartRadius, mEndRadius, closed));
    material.set(kBlurRadius, glm::mix(kStartBlurRadius, mEndBlurRadius, blurred));
}

void UIFocusToCirclePanel::update() {
    const UITexture* const widget = cover_.widget();
    if (!widget) return Destroy();
    if (!shown_) {
        shown_ = widget->drawCall() != nullptr;
    } else if (mPastTime <= mDuration) {
        mPastTime += RealTime::deltaTime();
    } else if (!(mDelayCloseTime > 0)) {
        // Later steps come here too, and the emptied member keeps it to one call.
        std::exchange(mEndCallBack, nullptr).call();
    } else if ((mPastDelayTime += RealTime::deltaTime()) >= mDelayCloseTime) {
        // Removed before the call, so a cover found after it is from a new `Init`, and keeps the
        // object alive.
        cover_.remove();
        std::exchange(mEndCallBack, nullptr).call();
        if (!cover_.widget()) Destroy();
    }
}

void UIFocusToCirclePanel::Destroy() {
    let_go();
    engine::destroy(&object());
}

void UIFocusToCirclePanel::let_go() {
    mEndCallBack = nullptr;
    cover_.remove();
}

void UIFocusToCirclePanel::describe(engine::Describe<UIFocusToCirclePanel>& c) {
    using T = UIFocusToCirclePanel;
    c.base<Component>()
        .function<&T::BeginFocus>("BeginFocus")
        .function<&T::Init>(
            "Init",
            "duration, startRadius, endRadius, center, alpha, color, delayCloseTime, ended()")
        .function<&T::Destroy>("Close")
        .function<&T::Destroy>("Destroy");
}

}  // namespace client
