#include <vector>

#include "engine/object/class_info.h"
#include "engine/object/field_copy.h"
#include "engine/scene/copy_asleep.h"
#include "engine/scene/scene_object.h"

namespace engine {

// Makes the copy of one tree, asleep, and then turns its references inward. Meanwhile the originals
// know their copies, so a reference finds its own without a search.
class TreeCopy {
public:
    ~TreeCopy() {
        for (const Twin& twin : twins_) twin.original->twin = 0;
    }

    SceneObject* make(const SceneObject& original) {
        SceneObject* object = copy_object(original);
        references_.each([this](AnyRef& reference) {
            const std::uint32_t twin = reference.cell_->twin;
            if (twin) reference = twins_[twin - 1].copy;
        });
        return object;
    }

    static void place(SceneObject& object, Transform* parent) {
        if (parent && parent->can_hold(*object.transform_)) {
            object.transform_->attach(parent);
            object.settle();
        } else {
            object.enter_scene();
        }
    }

private:
    struct Twin {
        ObjectCell* original;
        Object* copy;
    };

    SceneObject* copy_object(const SceneObject& original) {
        SceneObject* object = engine::make<SceneObject>();
        object->Object::set_name(original.name());
        object->tag_ = original.tag_;
        object->layer_ = original.layer_;
        object->active_self_ = original.active_self_;
        object->components_.reserve(original.components_.size());
        object->transform_->children_.reserve(original.transform_->children_.size());
        join(original, object);

        for (Component* component : original.components_) {
            const ClassInfo& type = component->class_info();
            Component* twin = object->transform_;
            if (component != original.transform_) {
                if (!type.make_object) continue;
                twin = static_cast<Component*>(type.make_object());
                object->attach(twin);
            }
            FieldCopy::of(component).run(twin, component, references_);
            join(*component, twin);
        }
        for (const Transform* child : original.transform_->children()) {
            copy_object(child->object())->transform_->attach(object->transform_);
        }
        return object;
    }

    void join(const Object& original, Object* copy) {
        twins_.push_back({original.cell_, copy});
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
    transform.set_local_position(parent ? parent->point_to_local(position) : position);
    transform.set_local_rotation(parent ? glm::conjugate(parent->rotation()) * rotation : rotation);
    TreeCopy::place(*object, parent);
    return object;
}

}  // namespace engine
