// `UIBehaviourHelper`: passes the steps of its life, and its trigger's events, on to callbacks.
#pragma once

#include "engine/scene/component.h"
#include "ui/toolkit/callback_field.h"

namespace client {

class UIBehaviourHelper : public engine::Component {
public:
    CallbackField<> updateCall, TriggerEnterCall, TriggerStayCall, StartCall, DestroyCall;

    void start() override { StartCall(); }
    void update() override { updateCall(); }
    void end() override { DestroyCall(); }
    void OnTriggerEnter() { TriggerEnterCall(); }
    void OnTriggerStay() { TriggerStayCall(); }

    static void describe(engine::Describe<UIBehaviourHelper>& c);
};

}  // namespace client
