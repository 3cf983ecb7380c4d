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

// The component on `home`. While that object is missing, it is made first, with that name and such
// a component, and kept across scenes. Null when only the component has ended.
template <std::derived_from<Component> T>
T* lasting_on(Ref<SceneObject>& home, std::string_view name) {
    if (home) return home->component<T>();
    home = SceneObject::create(name);
    home->keep_across_scenes();
    return home->add_component<T>();
}

}  // namespace engine
