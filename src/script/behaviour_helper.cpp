#include "script/behaviour_helper.h"

#include "engine/object/describe.h"

namespace client {

void BehaviourHelper::end() {
    call(end_);
    for (Chain* chain :
         {&start_, &update_, &end_, &visible_, &invisible_, &enter_, &stay_, &exit_}) {
        chain->clear();
    }
    OnBecameVisibleDelete = OnBecameInvisibleDelete = nullptr;
}

void BehaviourHelper::became_visible() {
    if (is_visible_) return;
    call(visible_);
    if (OnBecameVisibleDelete) OnBecameVisibleDelete(&object());
    is_visible_ = true;
}

void BehaviourHelper::became_invisible() {
    if (!is_visible_) return;
    call(invisible_);
    if (OnBecameInvisibleDelete) OnBecameInvisibleDelete(&object());
    is_visible_ = false;
}

void BehaviourHelper::describe(engine::Describe<BehaviourHelper>& c) {
    c.base<engine::Component>()
        .function<&BehaviourHelper::RigisterStartCall>("RigisterStartCall", "callback()")
        .function<&BehaviourHelper::RigisterUpdateCall>("RigisterUpdateCall", "callback()")
        .function<&BehaviourHelper::RigisterOnDestroy>("RigisterOnDestroy", "callback()")
        .function<&BehaviourHelper::RigisterTriggerEnter>("RigisterTriggerEnter",
                                                          "callback(other: Engine.SceneObject)")
        .function<&BehaviourHelper::RigisterTriggerStay>("RigisterTriggerStay",
                                                         "callback(other: Engine.SceneObject)")
        .function<&BehaviourHelper::RigisterTriggerExit>("RigisterTriggerExit",
                                                         "callback(other: Engine.SceneObject)")
        .function<&BehaviourHelper::RigisterBecameVisibleCall>("RigisterBecameVisibleCall",
                                                               "callback()")
        .function<&BehaviourHelper::RigisterBecameInVisibleCall>("RigisterBecameInVisibleCall",
                                                                 "callback()")
        .property<&BehaviourHelper::OnBecameVisibleDelete>("OnBecameVisibleDelete")
        .property<&BehaviourHelper::OnBecameInvisibleDelete>("OnBecameInvisibleDelete")
        .function<[](engine::LuaFunction function) { return function; }>(
            "sceneObjectDelegate", "callback(object: Engine.SceneObject)")
        .handler<&BehaviourHelper::OnTriggerEnter>("OnTriggerEnter")
        .handler<&BehaviourHelper::OnTriggerStay>("OnTriggerStay")
        .handler<&BehaviourHelper::OnTriggerExit>("OnTriggerExit");
}

}  // namespace client
