// `lasting<T>()`: the one component of a service that wants frame steps of its own. It is made on
// first use, on an object named after its class that stays across scenes; and anew after its end.
#pragma once

#include "engine/scene/scene_object.h"

namespace engine {

template <std::derived_from<Component> T>
T& lasting() {
    static Ref<T> the_one;
    if (!the_one) {
        SceneObject* const home = SceneObject::create(class_of<T>().name());
        home->keep_across_scenes();
        the_one = home->add_component<T>();
    }
    return *the_one;
}

}  // namespace engine
