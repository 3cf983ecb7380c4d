/*
 * Copies a tree of objects in two passes. The first makes the objects and components, copies their
 * fields and collects the references among them; the second turns each reference to something
 * inside the tree to its copy. In between, every copied original carries the number of its copy in
 * its cell. Nothing is settled during the passes: placing the copy or settling its content comes
 * last, when the references are right.
 */
#include <vector>

#include "engine/object/class_info.h"
#include "engine/object/field_copy.h"
#include "engine/scene/copy_asleep.h"
#include "engine/scene/copy_onto.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/snapshot.h"

namespace engine {

// Makes the copy of one tree, asleep, and then turns its references inward. Meanwhile the originals
// know their copies, so a reference finds its own without a search.
class TreeCopy {
public:
    ~TreeCopy() {
        // The numbers stand in the originals' own cells, so they have to go back to 0, or a later
        // copy would take them for its own. The class is used as a temporary, so this happens
        // before any copy is settled.
        for (const Twin& twin : twins_) twin.original->twin = 0;
    }

    SceneObject* make(const SceneObject& original) {
        SceneObject* object = copy_object(original);
        turn_references();
        return object;
    }

    void make_onto(SceneObject& object, const SceneObject& original) {
        // Only paired, without copying fields: the object keeps its pose, yet references to the
        // original's transform still turn to it.
        join(*original.transform_, object.transform_);
        copy_content(original, object);
        turn_references();
    }

    static void place(SceneObject& object, Transform* parent) {
        if (parent && parent->can_hold(*object.transform_)) {
            object.transform_->attach(parent);
            object.settle();
        } else {
            object.enter_scene();
        }
    }

    static void settle_content(SceneObject& object) {
        // Settling runs steps that may add or remove components and children, hence the snapshots.
        for (Component* component : Snapshot(object.components_)) component->settle();
        for (Transform* child : Snapshot(object.transform_->children())) child->object().settle();
    }

private:
    struct Twin {
        ObjectCell* original;
        Object* copy;
    };

    SceneObject* copy_object(const SceneObject& original) {
        SceneObject* object = engine::make<SceneObject>();
        // Calls the base version directly, past any override.
        object->Object::set_name(original.name());
        object->layer_ = original.layer_;
        object->active_self_ = original.active_self_;
        object->components_.reserve(original.components_.size());
        object->transform_->children_.reserve(original.transform_->children_.size());
        copy_component(*original.transform_, *object->transform_);
        copy_content(original, *object);
        return object;
    }

    void copy_content(const SceneObject& original, SceneObject& object) {
        object.tag_ = original.tag_;
        join(original, &object);
        for (const Component* component : original.components_) {
            const ClassInfo& type = component->class_info();
            // The new object already has its transform, which was paired before this loop. A type
            // that can't make objects is left out, and references to such a component keep
            // pointing at the original.
            if (component == original.transform_ || !type.make_object) continue;
            auto* const twin = static_cast<Component*>(type.make_object());
            object.attach(twin);
            copy_component(*component, *twin);
        }
        for (const Transform* child : original.transform_->children()) {
            copy_object(child->object())->transform_->attach(object.transform_);
        }
    }

    void copy_component(const Component& original, Component& copy) {
        FieldCopy::of(&original).run(&copy, &original, references_);
        join(original, &copy);
    }

    void turn_references() {
        references_.each([this](AnyRef& reference) {
            // 0 means that the target is outside the tree, and the reference stays as it is.
            const std::uint32_t twin = reference.cell_->twin;
            if (twin) reference = twins_[twin - 1].copy;
        });
    }

    void join(const Object& original, Object* copy) {
        twins_.push_back({original.cell_, copy});
        // Counted from 1, since 0 stands for no copy: the third pair gets 3 and is read back as
        // `twins_[2]`.
        original.cell_->twin = static_cast<std::uint32_t>(twins_.size());
    }

    std::vector<Twin> twins_;
    CopiedReferences references_;
};

SceneObject* copy_asleep(const SceneObject* original) {
    if (!original) return nullptr;
    SceneObject* object = TreeCopy().make(*original);
    object->set_name(original->name() + "(Clone)");
    return object;
}

SceneObject* copy(const SceneObject* original, Transform* parent) {
    SceneObject* object = copy_asleep(original);
    if (object) TreeCopy::place(*object, parent);
    return object;
}

SceneObject* copy(const SceneObject* original, Vector3 position, Quaternion rotation,
                  Transform* parent) {
    SceneObject* object = copy_asleep(original);
    if (!object) return nullptr;
    Transform& transform = object->transform();
    // The pose is set before placing, so the first steps already see it. Position and rotation are
    // given in world space; the conjugate of a unit quaternion is its inverse, so under a parent
    // turned by 90 degrees a wanted 90 about the same axis becomes a local rotation of none.
    transform.set_local_position(parent ? parent->point_to_local(position) : position);
    transform.set_local_rotation(parent ? glm::conjugate(parent->rotation()) * rotation : rotation);
    TreeCopy::place(*object, parent);
    return object;
}

void copy_onto(SceneObject& object, const SceneObject& original) {
    TreeCopy().make_onto(object, original);
    TreeCopy::settle_content(object);
}

}  // namespace engine
