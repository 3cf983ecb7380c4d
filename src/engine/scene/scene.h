// `Scene`: everything that is loaded, from the root objects down.
//
//     SceneObject* camera = Scene::find_with_tag("MainCamera");
//     for (Light* light : Scene::components<Light>()) ...
//
// Searches go through the objects in the order of their tree. They walk it: keep what you find.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/scene_object.h"

namespace engine {

class Scene {
public:
    static inline std::string name;  // of the one that was loaded last

    static const std::vector<Transform*>& roots() { return roots_; }

    // Active objects only. A path, "room/lamp", asks for an object below another one; it begins at
    // the root when it starts with a slash.
    static SceneObject* find(std::string_view name);
    static SceneObject* find_with_tag(std::string_view tag);

    // Every component of that type or a subtype. Without `inactive`, only those on active objects.
    static std::vector<Component*> components(const ClassInfo& type, bool inactive = false);
    template <std::derived_from<Component> T>
    static std::vector<T*> components(bool inactive = false) {
        return SceneObject::typed<T>(components(class_of<T>(), inactive));
    }

    // To every active object. See `SceneObject::send_message`.
    static void send_message(std::string_view name, const Value& argument);

    // Destroys all objects that aren't kept across scenes, to make room for another scene.
    static void clear();

    static void describe(Describe<Scene>& c);

private:
    friend class Transform;

    static std::vector<Transform*>& roots_;  // never ended: objects may outlive the program's end
};

}  // namespace engine
