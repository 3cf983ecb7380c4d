// Calls one of the steps around drawing on every active component of an object that has it, also
// while such steps add and remove components. What one throws is logged, and the others go on.
#pragma once

#include "engine/object/class_info.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/step_list.h"

namespace engine {

template <typename Call>
void call_steps(SceneObject& object, Component::Step step, const char* name, Call call) {
    const SceneObject::Components& components = object.all_components();
    for (std::size_t i = 0; i < components.size(); ++i) {
        Component* component = components[i];
        if (!(component->class_info().steps() & step) || !component->active()) continue;
        Steps::starts.run_start(component);
        if (!component->active()) continue;
        try {
            call(*component);
        } catch (const std::exception& error) {
            StepList::report(*component, name, error);
        }
        if (i < components.size() && components[i] != component) --i;  // one before it has gone
    }
}

}  // namespace engine
