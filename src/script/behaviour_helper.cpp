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
        .function<&BehaviourHelper::RigisterStartCall>("RigisterStartCall")
        .function<&BehaviourHelper::RigisterUpdateCall>("RigisterUpdateCall")
        .function<&BehaviourHelper::RigisterOnDestroy>("RigisterOnDestroy")
        .function<&BehaviourHelper::RigisterTriggerEnter>("RigisterTriggerEnter")
        .function<&BehaviourHelper::RigisterTriggerStay>("RigisterTriggerStay")
        .function<&BehaviourHelper::RigisterTriggerExit>("RigisterTriggerExit")
        .function<&BehaviourHelper::RigisterBecameVisibleCall>("RigisterBecameVisibleCall")
        .function<&BehaviourHelper::RigisterBecameInVisibleCall>("RigisterBecameInVisibleCall")
        .property<&BehaviourHelper::OnBecameVisibleDelete>("OnBecameVisibleDelete")
        .property<&BehaviourHelper::OnBecameInvisibleDelete>("OnBecameInvisibleDelete")
        .function<[](engine::LuaFunction function) { return function; }>("sceneObjectDelegate")
        .handler<&BehaviourHelper::OnTriggerEnter>("OnTriggerEnter")
        .handler<&BehaviourHelper::OnTriggerStay>("OnTriggerStay")
        .handler<&BehaviourHelper::OnTriggerExit>("OnTriggerExit");
}

}  // namespace client
