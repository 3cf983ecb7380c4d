/*
 * Runs the life of a scene object: its components, its switch, its messages and its end. Whether
 * it is active is worked out in `settle`, which goes down the tree from parent to child and has to
 * run after any change to what it reads: the switch, the parent, entering the scene or leaving.
 * Walks that call into components or settle children go over snapshots, because such calls may
 * change the lists. Destruction first takes leave of the whole tree, then destroys the children,
 * and the object's own components last.
 */
#include "engine/scene/scene_object.h"

#include "engine/application/log.h"
#include "engine/object/describe.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene.h"
#include "engine/scene/snapshot.h"

namespace engine {
namespace {

// Components that a handler adds during the walk don't hear this message, since the snapshot was
// taken before. An argument that doesn't fit is logged and the walk goes on.
void deliver(const SceneObject::Components& components, std::string_view name,
             const Value& argument) {
    for (Component* component : Snapshot(components)) {
        const Handler* handler = component->class_info().handler(name);
        if (!handler || !AnyRef(component)) continue;  // one before it may have ended it
        if (!handler->call(component, argument)) {
            log_error(component->class_info().name() + "." + std::string(name) +
                      ": called with an argument that doesn't fit");
        }
    }
}

Component* first_of(const SceneObject::Components& components, const ClassInfo& type) {
    for (Component* component : components) {
        if (component->class_info().is(type)) return component;
    }
    return nullptr;
}

void collect(const SceneObject::Components& components, const ClassInfo& type,
             std::vector<Component*>& found) {
    for (Component* component : components) {
        if (component->class_info().is(type)) found.push_back(component);
    }
}

}  // namespace

SceneObject* SceneObject::create(std::string_view name) {
    SceneObject* object = make<SceneObject>();
    object->set_name(name);
    object->enter_scene();
    return object;
}

SceneObject::SceneObject() : transform_(make<Transform>()) {
    components_.reserve(2);  // few have none beside the transform
    // Attached directly, because `can_add` refuses transforms. This makes it the first entry of
    // the list.
    attach(transform_);
}

void SceneObject::set_layer(int layer) {
    if (layer >= 0 && layer < Layers::kCount) {
        layer_ = layer;
    } else {
        log_error("\"" + name() + "\" can't stand on layer " + std::to_string(layer));
    }
}

void SceneObject::enter_scene() {
    // An object with a parent is in the scene only through that parent, so the flag is for roots
    // alone. It has to be set before `settle`, which reads it when there is no parent.
    if (in_scene_ || transform_->parent()) return;
    in_scene_ = true;
    transform_->attach(nullptr);
    settle();
}

// The mark goes on the root because `Scene::clear` looks at roots only and takes or spares a tree
// as a whole.
void SceneObject::keep_across_scenes() { transform_->root().object().kept_ = true; }

void SceneObject::set_active(bool active) {
    active_self_ = active;
    settle();
}

void SceneObject::settle() {
    const Transform* parent = transform_->parent();
    // The parent's `active_` already sums up everything above it, so one level is enough. When a
    // room is switched on, a lamp in it whose own switch is off still gets false here. Once
    // `left_` is set, no switch can make the object active again.
    const bool active = active_self_ && !left_ && (parent ? parent->object().active_ : in_scene_);
    // What lies below depends on this object only through `active_`, so without a change there is
    // nothing to pass on.
    if (active == active_) return;
    // Stored before the walks, because each child reads it from its parent.
    active_ = active;
    for (Component* component : Snapshot(components_)) {
        component->settle();
        if (!active_) component->stop_routines();
    }
    for (Transform* child : Snapshot(transform_->children())) child->object().settle();
}

void SceneObject::attach(Component* component) {
    component->object_ = this;
    components_.push_back(component);
}

void SceneObject::forget(Component* component) { std::erase(components_, component); }

bool SceneObject::can_add(const ClassInfo& type) {
    // A transform can't be added, since each object gets its only one in the constructor. A class
    // without `make_object` can't be made at all.
    return type.is(class_of<Component>()) && type.make_object && !type.is(class_of<Transform>());
}

Component* SceneObject::add_component(const ClassInfo& type) {
    if (!can_add(type)) {
        log_error("\"" + type.name() + "\" can't be added to \"" + name() + "\"");
        return nullptr;
    }
    // The needs come first, so they are in place when the new component settles. It must be
    // attached before that as well, because `attach` tells it which object it belongs to.
    add_needs(type);
    auto* component = static_cast<Component*>(type.make_object());
    attach(component);
    component->settle();
    return component;
}

// Goes up through the base classes too, so a subclass brings along what its bases need. A
// component of a subtype counts as present. Since `add_component` calls back here, the needs of
// needs are added as well.
void SceneObject::add_needs(const ClassInfo& type) {
    for (const ClassInfo* info = &type; info; info = info->base()) {
        for (const auto needed : info->needs()) {
            if (!component(needed())) add_component(needed());
        }
    }
}

Component* SceneObject::component(const ClassInfo& type) const {
    return first_of(components_, type);
}

Component* SceneObject::component_in_children(const ClassInfo& type, bool inactive) const {
    if (Component* found = first_of(components_, type)) return found;
    for (const Transform* child : transform_->children()) {
        // Tests the child's own switch, not `active_`, so that the search also works below an
        // object that is inactive or outside the scene. A switched-off child is left out with
        // everything below it.
        if (!inactive && !child->object().active_self_) continue;
        if (Component* found = child->object().component_in_children(type, inactive)) return found;
    }
    return nullptr;
}

Component* SceneObject::component_in_parents(const ClassInfo& type, bool inactive) const {
    for (const Transform* at = transform_; at; at = at->parent()) {
        // An inactive parent is skipped, but the climb goes on: with a lamp in a switched-off room
        // of an active house, the house is still searched. Outside the scene no parent is active,
        // so there only this object is searched unless `inactive` is set.
        if (at != transform_ && !inactive && !at->object().active_) continue;
        if (Component* found = first_of(at->object().components_, type)) return found;
    }
    return nullptr;
}

std::vector<Component*> SceneObject::components(const ClassInfo& type) const {
    std::vector<Component*> found;
    collect(components_, type, found);
    return found;
}

// Adds to `found` without emptying it, so that `Scene::components` can gather several roots in one
// list. This object is included whatever its switch says; callers that care test it first.
void SceneObject::collect_below(const ClassInfo& type, bool inactive,
                                std::vector<Component*>& found) const {
    collect(components_, type, found);
    for (const Transform* child : transform_->children()) {
        if (inactive || child->object().active_self_) {
            child->object().collect_below(type, inactive, found);
        }
    }
}

std::vector<Component*> SceneObject::components_in_children(const ClassInfo& type,
                                                            bool inactive) const {
    std::vector<Component*> found;
    collect_below(type, inactive, found);
    return found;
}

std::vector<Component*> SceneObject::components_in_parents(const ClassInfo& type,
                                                           bool inactive) const {
    std::vector<Component*> found;
    for (const Transform* at = transform_; at; at = at->parent()) {
        if (at != transform_ && !inactive && !at->object().active_) continue;
        collect(at->object().components_, type, found);
    }
    return found;
}

void SceneObject::send_message(std::string_view name) { send_message(name, {}); }
void SceneObject::broadcast_message(std::string_view name) { broadcast_message(name, {}); }

void SceneObject::send_message(std::string_view name, const Value& argument) {
    if (active_) deliver(components_, name, argument);
}

void SceneObject::broadcast_message(std::string_view name, const Value& argument) {
    // Tested again at each level, so a child that a handler has switched off meanwhile is passed
    // over with its branch.
    if (!active_) return;
    deliver(components_, name, argument);
    for (Transform* child : Snapshot(transform_->children())) {
        child->object().broadcast_message(name, argument);
    }
}

// Runs once for each object. `Scene::clear` calls it ahead of destruction, and the later call from
// `dismantle` then returns at once.
void SceneObject::take_leave() {
    if (left_) return;
    left_ = true;
    // With `left_` set this turns off the object and everything below it, so the whole tree is
    // disabled before the first component is told of its end.
    settle();
    for (Component* component : Snapshot(components_)) component->take_leave();
    for (Transform* child : Snapshot(transform_->children())) {
        if (child->parent() == transform_) child->object().take_leave();  // not moved out meanwhile
    }
}

void SceneObject::dismantle() {
    take_leave();
    auto& children = transform_->children_;
    while (!children.empty()) {
        Transform* last = children.back();
        // Destroying a child runs its own `dismantle`, which detaches it and so shortens
        // `children`. The loop relies on the list getting shorter each time round; that is why a
        // child that is still last gets detached by hand.
        destroy_now(&last->object());
        // One that is being destroyed already, further up in this call, is still there.
        if (!children.empty() && children.back() == last) last->detach();
    }
    transform_->detach();
    // The transform is destroyed here with the other components, so it has to be done with
    // children and parent by now.
    for (Component* component : Snapshot(components_)) destroy_now(component);
}

// Arguments that are left out get their defaults here: `inactive` becomes false, the name of a new
// object empty, the parent of a copy null, and the argument of a message an empty `Value`.
void SceneObject::describe(Describe<SceneObject>& c) {
    c.property<[](SceneObject& self) { return self.name(); },
               [](SceneObject& self, std::string name) { self.set_name(name); }>("name")
        .property<[](SceneObject& self) { return self.id(); }>("id")
        .property<&SceneObject::tag, &SceneObject::set_tag>("tag")
        .property<&SceneObject::layer, &SceneObject::set_layer>("layer")
        .property<&SceneObject::active_self>("activeSelf")
        .property<&SceneObject::active>("active")
        .property<[](SceneObject& self) { return &self.transform(); }>("transform")
        .function<&SceneObject::set_active>("SetActive", "active")
        .function<&SceneObject::keep_across_scenes>("KeepAcrossScenes")
        .function<[](SceneObject& self, const ClassInfo& type) {
            return self.add_component(type);
        }>("AddComponent", "type")
        .function<[](SceneObject& self, const ClassInfo& type) { return self.component(type); }>(
            "GetComponent", "type")
        .function<[](SceneObject& self, const ClassInfo& type, std::optional<bool> inactive) {
            return self.component_in_children(type, inactive.value_or(false));
        }>("GetComponentInChildren", "type, inactive")
        .function<[](SceneObject& self, const ClassInfo& type, std::optional<bool> inactive) {
            return self.component_in_parents(type, inactive.value_or(false));
        }>("GetComponentInParents", "type, inactive")
        .function<[](SceneObject& self, std::string_view name, std::optional<Value> argument) {
            self.send_message(name, argument.value_or(Value()));
        }>("SendMessage", "name, argument")
        .function<[](std::optional<std::string> name) {
            return SceneObject::create(name.value_or(""));
        }>("New", "name")
        .function<[](SceneObject* original, std::optional<Transform*> parent) {
            return copy(original, parent.value_or(nullptr));
        }>("Copy", "original, parent")
        .function<&Scene::find>("Find", "name")
        .function<&Scene::find_with_tag>("FindWithTag", "tag")
        .function<[](Object* object) { destroy(object); }>("Destroy", "object")
        .function<[](Object* object) { destroy_now(object); }>("DestroyNow", "object");
}

}  // namespace engine
