#include <algorithm>

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace engine {

// Makes the copy of one tree, asleep, and then turns its references inward.
class TreeCopy {
public:
    SceneObject* make(const SceneObject& original) {
        SceneObject* object = copy_object(original);
        aim();
        return object;
    }

    static void place(SceneObject& object, Transform* parent) {
        if (parent) {
            object.transform_->attach(parent);
            object.settle();
        } else {
            object.enter_scene();
        }
    }

private:
    struct Twin {
        std::uint32_t id;  // the original's
        Object* copy;
    };

    SceneObject* copy_object(const SceneObject& original) {
        SceneObject* object = engine::make<SceneObject>();
        object->Object::set_name(original.name());
        object->tag_ = original.tag_;
        object->layer_ = original.layer_;
        object->active_self_ = original.active_self_;
        twins_.push_back({original.id(), object});

        for (Component* component : original.components_) {
            const ClassInfo& type = component->class_info();
            Component* twin = object->transform_;
            if (component != original.transform_) {
                if (!type.make_object) continue;
                twin = static_cast<Component*>(type.make_object());
                object->attach(twin);
            }
            type.each_field(
                [&](const Field& field) { field.type->copy(field.at(twin), field.at(component)); });
            twins_.push_back({component->id(), twin});
        }
        for (const Transform* child : original.transform_->children()) {
            copy_object(child->object())->transform_->attach(object->transform_);
        }
        return object;
    }

    void aim() {
        const auto by_id = [](const Twin& a, const Twin& b) { return a.id < b.id; };
        std::vector<Twin> sorted = twins_;
        if (!std::is_sorted(sorted.begin(), sorted.end(), by_id)) {
            std::sort(sorted.begin(), sorted.end(), by_id);
        }
        const RefVisitor turn = [&](AnyRef& ref, const ClassInfo&) {
            const auto found =
                std::lower_bound(sorted.begin(), sorted.end(), Twin{ref.id(), nullptr}, by_id);
            if (found != sorted.end() && found->id == ref.id()) ref = found->copy;
        };
        for (const Twin& twin : twins_) {
            twin.copy->class_info().each_field(
                [&](const Field& field) { field.type->each_ref(field.at(twin.copy), turn); });
        }
    }

    std::vector<Twin> twins_;
};

namespace {

SceneObject* asleep(const SceneObject* original) {
    if (!original) return nullptr;
    SceneObject* object = TreeCopy().make(*original);
    object->set_name(original->name() + "(Clone)");
    return object;
}

}  // namespace

SceneObject* copy(const SceneObject* original, Transform* parent) {
    SceneObject* object = asleep(original);
    if (object) TreeCopy::place(*object, parent);
    return object;
}

SceneObject* copy(const SceneObject* original, Vector3 position, Quaternion rotation,
                  Transform* parent) {
    SceneObject* object = asleep(original);
    if (!object) return nullptr;
    Transform& transform = object->transform();
    transform.set_local_position(parent ? parent->point_to_local(position) : position);
    transform.set_local_rotation(parent ? glm::conjugate(parent->rotation()) * rotation : rotation);
    TreeCopy::place(*object, parent);
    return object;
}

}  // namespace engine
