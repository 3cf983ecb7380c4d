/*
 * Turns the events of a cutscene into calls on the hooks of the actor they happen to. An event
 * packs its stored fields into a payload and raises it under a name, or passes them straight to a
 * GUI signal; `CinemaEffectsControl` listens at the other end. An actor without the fitting hook
 * lets the event pass without effect. The two fades need no actor and create their cover
 * themselves.
 */
#include "effects/story/effect_events.h"

#include "effects/story/cinema_screen_covers.h"
#include "effects/story/story_hooks.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

using engine::Describe;

constexpr Color kBlack{0, 0, 0, 1};

// The hook must be on the actor itself. `CinemaEffectsControl::InitModelDataDelegate` puts it on a
// model's instance object, so that object has to be the one bound to the event.
void raise_on_model(SceneObject& actor, const std::string& name, const EffectPayload& payload) {
    if (auto* const hook = actor.component<ModelEffectDelegate>()) {
        hook->ModelEffectTrigger(name, actor, payload);
    }
}

void raise_on_camera(SceneObject& actor, const std::string& name, const EffectPayload& payload) {
    auto* const hook = actor.component<ImageEffectDelegate>();
    // The hook alone isn't enough: the receiver puts its effect on this object, which therefore
    // must have a camera.
    if (hook && actor.component<engine::Camera>()) hook->trigger(name, actor, payload);
}

}  // namespace

void BlinkEffectEvent::happen_to(SceneObject& actor) {
    // Duration first, then intensity: scripts get the values in this order, behind the name and
    // the actor's path.
    raise_on_model(actor, "Blink", {duration, toIntensity});
}

void BlinkEffectEvent::describe(Describe<BlinkEffectEvent>& c) {
    c.base<ActorEvent>()
        .stored<&BlinkEffectEvent::toIntensity>("toIntensity")
        .stored<&BlinkEffectEvent::duration>("duration");
}

void ModelDissolveEvent::happen_to(SceneObject& actor) {
    // `CinemaEffectsControl` passes on a "Dissolve" with exactly 1 or 7 values. An eighth here
    // would silence the event until that check is changed too.
    raise_on_model(actor, "Dissolve",
                   {dissolveTime, dissolveMap, dissolveColorA, dissolveColorB, colorFactorA,
                    flyThreshold, flyFactor});
}

void ModelDissolveEvent::describe(Describe<ModelDissolveEvent>& c) {
    using T = ModelDissolveEvent;
    c.base<ActorEvent>()
        .stored<&T::dissolveMap>("dissolveMap")
        .stored<&T::dissolveColorA>("dissolveColorA")
        .stored<&T::dissolveColorB>("dissolveColorB")
        .stored<&T::dissolveTime>("dissolveTime")
        .stored<&T::colorFactorA>("colorFactorA")
        .stored<&T::flyThreshold>("flyThreshold")
        .stored<&T::flyFactor>("flyFactor");
}

void ModelFadeOutEvent::happen_to(SceneObject& actor) {
    // All three values are needed, since the control drops a "FadeOut" with fewer.
    raise_on_model(actor, "FadeOut", {mBeginAlpha, mEndAlpha, mDuration});
}

void ModelFadeOutEvent::describe(Describe<ModelFadeOutEvent>& c) {
    using T = ModelFadeOutEvent;
    c.base<ActorEvent>()
        .stored<&T::mBeginAlpha>("mBeginAlpha")
        .stored<&T::mEndAlpha>("mEndAlpha")
        .stored<&T::mDuration>("mDuration");
}

void ModelCommonEffect::happen_to(SceneObject& actor) {
    raise_on_model(actor, "Common", {effect_name, paramStr});
}

void ModelCommonEffect::describe(Describe<ModelCommonEffect>& c) {
    // The key in content is "name", unlike the field, so the field can be renamed freely but the
    // key can't.
    c.base<ActorEvent>()
        .stored<&ModelCommonEffect::effect_name>("name")
        .stored<&ModelCommonEffect::paramStr>("paramStr");
}

void MotionScreenBlurEvent::happen_to(SceneObject& actor) {
    // The control reads these by place and type, the count as an int and the rest as floats. A
    // value of another type would arrive there as 0.
    raise_on_camera(actor, "MotionBlur",
                    {downSampleCount, SampleDist, SampleStrength, lastTime, delayTime});
}

void MotionScreenBlurEvent::describe(Describe<MotionScreenBlurEvent>& c) {
    using T = MotionScreenBlurEvent;
    c.base<ActorEvent>()
        .stored<&T::downSampleCount>("downSampleCount")
        .stored<&T::SampleDist>("SampleDist")
        .stored<&T::SampleStrength>("SampleStrength")
        .stored<&T::lastTime>("lastTime")
        .stored<&T::delayTime>("delayTime");
}

void ScreenBloomEvent::happen_to(SceneObject& actor) {
    raise_on_camera(actor, "ScreenBloom",
                    {isOpen, resolution, blurType, threshold, intensity, blurSize, iterations});
}

void ScreenBloomEvent::describe(Describe<ScreenBloomEvent>& c) {
    using T = ScreenBloomEvent;
    c.base<ActorEvent>()
        .stored<&T::isOpen>("isOpen")
        .stored<&T::resolution>("resolution")
        .stored<&T::blurType>("blurType")
        .stored<&T::threshold>("threshold")
        .stored<&T::intensity>("intensity")
        .stored<&T::blurSize>("blurSize")
        .stored<&T::iterations>("iterations");
}

void ShowPanelEvent::happen_to(SceneObject& actor) {
    // The control puts this component on the story's "GuiTrigger" child, so panel events work when
    // that object is their actor. The same holds for the other GUI events below.
    if (auto* const gui = actor.component<CinemaGUIBehavior>()) gui->onUIOpen(panelName);
}

void ShowPanelEvent::describe(Describe<ShowPanelEvent>& c) {
    c.base<ActorEvent>().stored<&ShowPanelEvent::panelName>("panelName");
}

void ClosePanelEvent::happen_to(SceneObject& actor) {
    if (auto* const gui = actor.component<CinemaGUIBehavior>()) gui->onUIClose(panelName);
}

void ClosePanelEvent::describe(Describe<ClosePanelEvent>& c) {
    c.base<ActorEvent>().stored<&ClosePanelEvent::panelName>("panelName");
}

void UIEffectEvent::happen_to(SceneObject& actor) {
    if (auto* const gui = actor.component<CinemaGUIBehavior>()) {
        // Name before seconds, as `OnScreenEffect` reads a string at place 0 and a float at place
        // 1.
        gui->onUIEffect("ScreenEffect", {effectName, duration});
    }
}

void UIEffectEvent::describe(Describe<UIEffectEvent>& c) {
    c.base<ActorEvent>()
        .stored<&UIEffectEvent::duration>("duration")
        .stored<&UIEffectEvent::effectName>("effectName");
}

void CinemaCommonEvent::happen_to(SceneObject& actor) {
    if (auto* const gui = actor.component<CinemaGUIBehavior>())
        gui->onCommonEvent(eventName, paramsStr);
}

void CinemaCommonEvent::describe(Describe<CinemaCommonEvent>& c) {
    c.base<ActorEvent>()
        .stored<&CinemaCommonEvent::eventName>("eventName")
        .stored<&CinemaCommonEvent::paramsStr>("paramsStr");
}

// The mode speaks of the cover, not of the picture: the black fades out, and the scene comes into
// view.
void FadeFromBlack::trigger() {
    CinemaFadeInOut::BeginFade()->Init(duration, kBlack, CinemaFadeInOut::FADE_OUT);
}

void FadeFromBlack::describe(Describe<FadeFromBlack>& c) { c.base<GlobalAction>(); }

// Here the black comes in, over the whole duration. `stayTime` isn't set, so the panel's own
// default applies, unlike in the fades that `CinemaEffectsControl` starts.
void FadeToBlack::trigger() {
    CinemaFadeInOut::BeginFade()->Init(duration, kBlack, CinemaFadeInOut::FADE_IN);
}

void FadeToBlack::describe(Describe<FadeToBlack>& c) { c.base<GlobalAction>(); }

}  // namespace client
