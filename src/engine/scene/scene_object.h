// `SceneObject`: a thing in the scene. It has a name, a tag, a layer, a place (`Transform`) among
// parents and children, and components.
//
//     SceneObject* lamp = SceneObject::create("lamp");
//     lamp->transform().set_parent(&room->transform());
//     lamp->add_component<Light>()->set_range(10);
//     SceneObject* another = copy(lamp);                      // "lamp(Clone)", deep
//
// New objects are active and stand at the root. An object is active in the hierarchy when its own
// switch and those of all its parents are on. Destroying an object destroys its children and
// components.
#pragma once

#include <concepts>
#include <span>
#include <string>
#include <vector>

#include "engine/object/class_info.h"
#include "engine/scene/component.h"
#include "engine/scene/transform.h"

namespace engine {

class SceneObject : public Object {
public:
    static SceneObject* create(std::string_view name = "");

    Transform& transform() { return *transform_; }
    const Transform& transform() const { return *transform_; }

    const std::string& tag() const { return tag_; }
    void set_tag(std::string_view tag) { tag_ = tag; }
    int layer() const { return layer_; }  // 0 to 31
    void set_layer(int layer) { layer_ = layer; }

    bool active_self() const { return active_self_; }
    bool active() const { return active_; }  // in the hierarchy
    void set_active(bool active);

    // Kept when another scene replaces this one.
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

    // Calls the handler of that name on every component that has one: of this object, of it and
    // everything below, or of it and everything above. Disabled components hear messages too,
    // inactive objects don't. A missing handler is no error.
    void send_message(std::string_view name, const Value& argument = {});
    void broadcast_message(std::string_view name, const Value& argument = {});
    void send_message_upwards(std::string_view name, const Value& argument = {});

    static void describe(Describe<SceneObject>& c);

protected:
    void dismantle() override;

private:
    friend class Component;
    friend class Scene;
    friend class Transform;

    std::string tag_ = "Untagged";
    int layer_ = 0;
    bool active_self_ = true;
    bool active_ = true;
    Transform* transform_ = nullptr;
    std::vector<Component*> components_;
};

// A deep copy at the root, or under a parent with its local pose kept. References inside the
// copied tree point into the copy; all others, such as meshes and materials, are shared.
SceneObject* copy(const SceneObject* original, Transform* parent = nullptr);

}  // namespace engine
