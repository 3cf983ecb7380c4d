/*
 * Registers the two trigger handlers under the names of their events, on top of what the component
 * base describes.
 */
#include "ui/toolkit/bridge/ui_behaviour_helper.h"

#include "engine/object/describe.h"

namespace client {

void UIBehaviourHelper::describe(engine::Describe<UIBehaviourHelper>& c) {
    c.base<Component>()
        .handler<&UIBehaviourHelper::OnTriggerEnter>("OnTriggerEnter")
        .handler<&UIBehaviourHelper::OnTriggerStay>("OnTriggerStay");
}

}  // namespace client
