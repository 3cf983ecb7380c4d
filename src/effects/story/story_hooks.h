// Where a story's effect events arrive (`effect_events.h`): components on its cameras, on its
// models and on its "GuiTrigger" object. They only pass events on; whoever listens gives them
// their meaning.
#pragma once

#include <string>
#include <vector>

#include "engine/application/event.h"
#include "engine/object/value.h"
#include "engine/scene/component.h"

namespace client {

// An event's settings, in the order that its name promises.
using EffectPayload = std::vector<engine::Value>;

// The effect's name, the object that it is meant for, and its settings.
using EffectTrigger = engine::Event<const std::string&, engine::SceneObject&, const EffectPayload&>;

class ImageEffectDelegate : public engine::Component {
public:
    EffectTrigger trigger;

    void SetDelegate(EffectTrigger::Listener handler) { trigger.add(std::move(handler)); }

    static void describe(engine::Describe<ImageEffectDelegate>& c);
};

class ModelEffectDelegate : public engine::Component {
public:
    EffectTrigger ModelEffectTrigger;

    void SetDelegate(EffectTrigger::Listener handler) {
        ModelEffectTrigger.add(std::move(handler));
    }

    static void describe(engine::Describe<ModelEffectDelegate>& c);
};

class CinemaGUIBehavior : public engine::Component {
public:
    engine::Event<const std::string&> onUIOpen, onUIClose;  // the panel's name
    engine::Event<const std::string&, const EffectPayload&> onUIEffect;
    engine::Event<const std::string&, const std::string&> onCommonEvent;  // name and parameters

    void OnDestory();  // forgets all listeners; no step of its life

    static void describe(engine::Describe<CinemaGUIBehavior>& c);
};

}  // namespace client
