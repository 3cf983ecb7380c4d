// The game's own items of a cutscene. Each event hands its settings to a hook on its actor
// (`story_hooks.h`), and does nothing to an actor without that hook.
#pragma once

#include <string>

#include "engine/math.h"
#include "engine/sequencer/cutscene_items.h"

namespace client {

// ---- On a model ----

class BlinkEffectEvent : public engine::ActorEvent {
public:
    // `EffectPayload`, in which settings travel to a model's hook, is a vector without field
    // names. Listeners depend on the order of the settings, and a new one put in the middle would
    // shift those after it.
    float toIntensity = 6;
    float duration = 1;

    // The actor comes as a reference, so there is always an object here; what it may lack is the
    // hook.
    void happen_to(engine::SceneObject& actor) override;
    static void describe(engine::Describe<BlinkEffectEvent>& c);
};

class ModelDissolveEvent : public engine::ActorEvent {
public:
    int dissolveMap = 3;
    // An opaque yellow; the second colour is an opaque red with a trace of blue, as 0.1333 is
    // about 34 of 255.
    engine::Color dissolveColorA{1, 1, 0, 1};
    engine::Color dissolveColorB{1, 0, 0.1333f, 1};
    float dissolveTime = 1;
    float colorFactorA = 0.04f;
    float flyThreshold = 0.3f;
    float flyFactor = 3;

    void happen_to(engine::SceneObject& actor) override;
    static void describe(engine::Describe<ModelDissolveEvent>& c);
};

// The direction lies in the two alphas and not in the class: the defaults go up, from 0 to 1, and
// a falling alpha needs the larger number as its begin.
class ModelFadeOutEvent : public engine::ActorEvent {
public:
    float mBeginAlpha = 0;
    float mEndAlpha = 1;
    float mDuration = 2;

    void happen_to(engine::SceneObject& actor) override;
    static void describe(engine::Describe<ModelFadeOutEvent>& c);
};

class ModelCommonEffect : public engine::ActorEvent {
public:
    std::string effect_name;
    // The parameters stay one string here, without a format of their own; the typed fields of the
    // events above have no counterpart in this class.
    std::string paramStr;

    void happen_to(engine::SceneObject& actor) override;
    static void describe(engine::Describe<ModelCommonEffect>& c);
};

// ---- On a camera ----

class MotionScreenBlurEvent : public engine::ActorEvent {
public:
    int downSampleCount = 4;
    float SampleDist = 0.26f;
    float SampleStrength = 2.95f;
    float lastTime = 1;
    float delayTime = 0.2f;

    void happen_to(engine::SceneObject& actor) override;
    static void describe(engine::Describe<MotionScreenBlurEvent>& c);
};

class ScreenBloomEvent : public engine::ActorEvent {
public:
    bool isOpen = true;
    int resolution = 0;
    int blurType = 0;
    float threshold = 0.25f;
    float intensity = 0.75f;
    float blurSize = 1;
    int iterations = 1;

    void happen_to(engine::SceneObject& actor) override;
    static void describe(engine::Describe<ScreenBloomEvent>& c);
};

// ---- On the "GuiTrigger" object ----

class ShowPanelEvent : public engine::ActorEvent {
public:
    // `CinemaGUIBehavior` announces panels by name alone, through `onUIOpen` and `onUIClose`, so
    // the name has to be one that its listener knows.
    std::string panelName;

    void happen_to(engine::SceneObject& actor) override;
    static void describe(engine::Describe<ShowPanelEvent>& c);
};

// A panel needs this second item to go away again: `ShowPanelEvent` has no duration after which it
// could end.
class ClosePanelEvent : public engine::ActorEvent {
public:
    std::string panelName;

    void happen_to(engine::SceneObject& actor) override;
    static void describe(engine::Describe<ClosePanelEvent>& c);
};

class UIEffectEvent : public engine::ActorEvent {
public:
    float duration = 1;
    std::string effectName;

    void happen_to(engine::SceneObject& actor) override;
    static void describe(engine::Describe<UIEffectEvent>& c);
};

// Its two strings match the arguments of `onCommonEvent`: first the name, then the parameters.
class CinemaCommonEvent : public engine::ActorEvent {
public:
    std::string eventName;
    std::string paramsStr;

    void happen_to(engine::SceneObject& actor) override;
    static void describe(engine::Describe<CinemaCommonEvent>& c);
};

// ---- On the whole screen, over their duration ----

class FadeFromBlack : public engine::GlobalAction {
public:
    // Gets no actor, unlike the events above, so no object has to carry a hook for it.
    void trigger() override;
    static void describe(engine::Describe<FadeFromBlack>& c);
};

class FadeToBlack : public engine::GlobalAction {
public:
    void trigger() override;
    static void describe(engine::Describe<FadeToBlack>& c);
};

}  // namespace client
