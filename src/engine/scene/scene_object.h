// `SceneObject`: a thing in the scene. It has a name, a tag, a layer, a place (`Transform`) among
// parents and children, and components.
//
//     SceneObject* lamp = SceneObject::create("lamp");
//     lamp->transform().set_parent(&room->transform());
//     lamp->add_component<Light>()->intensity = 2;
//     SceneObject* another = copy(lamp);                      // "lamp(Clone)", deep
//
// New objects are active and stand at the root. An object is active in the hierarchy when its own
// switch and those of all its parents are on. Destroying an object destroys its children and
// components: first all of them are disabled, then each is told of its end, then they are absent.
//
// An object that was made with `make<SceneObject>()` stands outside the scene, with everything
// below it: nothing there wakes, and no search finds it. That is how content keeps the objects
// that copies are made of. `enter_scene` brings one in.
#pragma once

#include <concepts>
#include <string>
#include <vector>

#include "engine/object/object.h"
#include "engine/scene/component.h"
#include "engine/scene/transform.h"

namespace engine {

class Value;

class SceneObject : public Object {
public:
    static SceneObject* create(std::string_view name = "");
    SceneObject();

    Transform& transform() { return *transform_; }
    const Transform& transform() const { return *transform_; }

    const std::string& tag() const { return tag_; }
    void set_tag(std::string_view tag) { tag_ = tag; }
    int layer() const { return layer_; }  // 0 to 31, see `layers.h`
    void set_layer(int layer);            // others are refused with a logged error

    bool active_self() const { return active_self_; }
    bool active() const { return active_; }  // in the hierarchy
    void set_active(bool active);

    void enter_scene();

    // Kept, with all that its root holds, when another scene replaces this one.
    void keep_across_scenes();

    // Adds the component with those that it needs. Null, with a logged error, when the class makes
    // no components.
    Component* add_component(const ClassInfo& type);
    template <std::derived_from<Component> T>
    T* add_component() {
        return static_cast<T*>(add_component(class_of<T>()));
    }

    // The first component of that type or a subtype; null when there is none. Searches below start
    // with this object and go depth first; unless `inactive` is set they leave out switched-off
    // objects, though this one counts as on.
    Component* component(const ClassInfo& type) const;
    Component* component_in_children(const ClassInfo& type, bool inactive = false) const;
    Component* component_in_parents(const ClassInfo& type, bool inactive = false) const;
    std::vector<Component*> components(const ClassInfo& type) const;
    std::vector<Component*> components_in_children(const ClassInfo& type,
                                                   bool inactive = false) const;
    std::vector<Component*> components_in_parents(const ClassInfo& type,
                                                  bool inactive = false) const;
    template <typename T>
    T* component() const {
        return static_cast<T*>(component(class_of<T>()));
    }
    template <typename T>
    T* component_in_children(bool inactive = false) const {
        return static_cast<T*>(component_in_children(class_of<T>(), inactive));
    }
    template <typename T>
    T* component_in_parents(bool inactive = false) const {
        return static_cast<T*>(component_in_parents(class_of<T>(), inactive));
    }
    template <typename T>
    std::vector<T*> components() const {
        return typed<T>(components(class_of<T>()));
    }
    template <typename T>
    std::vector<T*> components_in_children(bool inactive = false) const {
        return typed<T>(components_in_children(class_of<T>(), inactive));
    }
    template <typename T>
    std::vector<T*> components_in_parents(bool inactive = false) const {
        return typed<T>(components_in_parents(class_of<T>(), inactive));
    }

    // Every component, in the order they were added; the transform is the first.
    using Components = std::vector<Component*, RecycledAllocator<Component*>>;
    const Components& all_components() const { return components_; }

    // Calls the handler of that name on every component that has one: of this object, or of it and
    // everything below. Disabled components hear messages too, inactive objects don't. A missing
    // handler is no error; an argument that doesn't fit is logged as one.
    void send_message(std::string_view name);
    void send_message(std::string_view name, const Value& argument);  // include `value.h`
    void broadcast_message(std::string_view name);
    void broadcast_message(std::string_view name, const Value& argument);

    static void describe(Describe<SceneObject>& c);

protected:
    void dismantle() override;

private:
    friend class Component;
    friend class ObjectTree;  // makes trees from content
    friend class Scene;
    friend class Transform;
    friend class TreeCopy;

    template <typename T>
    static std::vector<T*> typed(const std::vector<Component*>& components) {
        std::vector<T*> result;
        result.reserve(components.size());
        for (Component* component : components) result.push_back(static_cast<T*>(component));
        return result;
    }

    static bool can_add(const ClassInfo& type);
    void attach(Component* component);
    void add_needs(const ClassInfo& type);
    void forget(Component* component);
    void settle();  // brings it and everything below in line with the switches
    void take_leave();
    void collect_below(const ClassInfo& type, bool inactive, std::vector<Component*>& found) const;

    std::string tag_ = "Untagged";
    int layer_ = 0;
    bool active_self_ = true;
    bool active_ = false;
    bool in_scene_ = false;  // told of root objects only
    bool kept_ = false;
    bool left_ = false;
    Transform* transform_ = nullptr;
    Components components_;
};

// A deep copy at the root, or under a parent with its local pose kept. References inside the
// copied tree point into the copy; all others, such as meshes and materials, are shared. A copy
// keeps its original's own switch, and wakes before the call returns when it is active.
SceneObject* copy(const SceneObject* original, Transform* parent = nullptr);

// The same, placed in the world before it wakes.
SceneObject* copy(const SceneObject* original, Vector3 position, Quaternion rotation,
                  Transform* parent = nullptr);

}  // namespace engine
