/*
 * Covers the screen with a widget whose texture is one coloured pixel, and lets a clock set its
 * alpha. `Init` stores the callbacks, builds the cover and puts the clock at zero; `update` moves
 * the clock and asks `alpha` for the new value until the time is up. `let_go` clears away one
 * fade, so the same panel can run another.
 */
#include "ui/framework/panels/ui_fade_in_out_panel.h"

#include <numbers>

#include "engine/finite.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

using engine::LuaFunction;

UIFadeInOutPanel* UIFadeInOutPanel::BeginFade() {
    return create(engine::class_of<UIFadeInOutPanel>());
}

UIFadeInOutPanel* UIFadeInOutPanel::create(const engine::ClassInfo& type) {
    SceneObject* const object = SceneObject::create("UIFadeInOutPanel");
    object->keep_across_scenes();
    return static_cast<UIFadeInOutPanel*>(object->add_component(type));
}

void UIFadeInOutPanel::Init(float duration, Color color, LuaFunction ended, LuaFunction halfTime) {
    let_go();
    mDuration = std::max(0.0f, duration);
    stayTime = std::max(0.0f, stayTime);
    mPastTime = 0;
    mEndCallBack = std::move(ended);
    mHalfTimeCallback = std::move(halfTime);

    UITexture* const widget = cover_.build("FadeInOutPanel");
    if (!widget) return;
    auto* const paint = engine::make<engine::Texture2D>(1, 1, engine::TextureFormat::kArgb32);
    paint->set_pixel(0, 0, color);
    paint->apply(false);
    paint_ = paint;
    widget->set_mainTexture(paint);
    widget->set_alpha(alpha());
    widget->autoResizeBoxCollider = true;
    WDGTTools::AddWidgetCollider(&widget->object());
}

float UIFadeInOutPanel::alpha() const {
    if (mPastTime < stayTime) return 1;
    const float share = share_of_phase(mPastTime - stayTime, mDuration);
    switch (fadeMode) {
        case FADE_IN:
            // At the default speed of 3 and without a stay, a duration of 3 gives 0.5 after half a
            // second, and 1 from one second on.
            return std::min(cover_speed_ * share, 1.0f);
        case FADE_OUT:
            return 1 - share;
        default:
            // The float nearest to pi lies a little above it, so the sine ends just below zero and
            // needs the clamp.
            return engine::clamp01(std::sin(share * std::numbers::pi_v<float>));
    }
}

void UIFadeInOutPanel::update() {
    // The step that passes the end still sets the last alpha; the next one finishes.
    if (cover_.widget() && mPastTime <= mDuration + stayTime) {
        mPastTime += passed();
        cover_.widget()->set_alpha(alpha());
        // Half time leaves out the stay: with a stay of 2 and a duration of 1, it comes after 2.5.
        // The emptied member keeps it to one call.
        if (mPastTime - stayTime > mDuration / 2) std::exchange(mHalfTimeCallback, nullptr).call();
        return;
    }
    // Moved out first, since `let_go` empties the member. The old cover goes before the call, so
    // one found afterwards comes from a new `Init`, and the object stays.
    const LuaFunction ended = std::move(mEndCallBack);
    let_go();
    ended.call();
    if (!cover_.widget()) Destroy();
}

void UIFadeInOutPanel::Destroy() {
    let_go();
    engine::destroy(&object());
}

void UIFadeInOutPanel::let_go() {
    mEndCallBack = mHalfTimeCallback = nullptr;
    cover_.remove();
    engine::destroy(paint_.get());
}

void UIFadeInOutPanel::describe(engine::Describe<UIFadeInOutPanel>& c) {
    using T = UIFadeInOutPanel;
    c.base<Component>()
        .enumeration<FADEMODE>(
            "FADEMODE", {{"FADE_IN", FADE_IN}, {"FADE_OUT", FADE_OUT}, {"FADE_INOUT", FADE_INOUT}})
        .function<&T::BeginFade>("BeginFade")
        .function<[](T& fade, float duration, Color color, LuaFunction ended) {
            // Mode and stay keep the values they had before.
            fade.Init(duration, color, ended);
        }>("Init", "duration, color, ended()")
        .function<[](T& fade, float duration, Color color, FADEMODE mode, LuaFunction ended) {
            fade.fadeMode = mode;
            fade.Init(duration, color, ended);
        }>("Init", "duration, color, mode, ended()")
        .function<[](T& fade, float stay, float duration, Color color, FADEMODE mode,
                     LuaFunction ended) {
            fade.stayTime = stay;
            fade.fadeMode = mode;
            fade.Init(duration, color, ended);
        }>("Init", "stay, duration, color, mode, ended()")
        .function<&T::Init>("Init", "duration, color, ended(), halfTime()")
        .function<&T::Destroy>("Destroy");
}

}  // namespace client
