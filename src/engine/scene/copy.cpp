#include <bit>
#include <vector>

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
        if (parent && parent->can_hold(*object.transform_)) {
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
    struct Value {
        const FieldType* type;
        void* value;
    };

    SceneObject* copy_object(const SceneObject& original) {
        SceneObject* object = engine::make<SceneObject>();
        object->Object::set_name(original.name());
        object->tag_ = original.tag_;
        object->layer_ = original.layer_;
        object->active_self_ = original.active_self_;
        object->components_.reserve(original.components_.size());
        object->transform_->children_.reserve(original.transform_->children_.size());
        twins_.push_back({original.id(), object});

        for (Component* component : original.components_) {
            const ClassInfo& type = component->class_info();
            Component* twin = object->transform_;
            if (component != original.transform_) {
                if (!type.make_object) continue;
                twin = static_cast<Component*>(type.make_object());
                object->attach(twin);
            }
            type.each_field([&](const Field& field) {
                void* value = field.at(twin);
                field.type->copy(value, field.at(component));
                if (field.type->holds_refs) references_.push_back({field.type, value});
            });
            twins_.push_back({component->id(), twin});
        }
        for (const Transform* child : original.transform_->children()) {
            copy_object(child->object())->transform_->attach(object->transform_);
        }
        return object;
    }

    void aim() {
        if (references_.empty()) return;
        // Places in `twins_`, from 1, by the originals' numbers. Those of one tree lie close
        // together, so nearly each finds its own place in the table.
        const std::size_t mask = std::bit_ceil(twins_.size() * 2) - 1;
        std::vector<std::uint32_t> table(mask + 1);
        const auto place = [&](std::uint32_t id) -> std::uint32_t& {
            std::size_t at = id & mask;
            while (table[at] != 0 && twins_[table[at] - 1].id != id) at = (at + 1) & mask;
            return table[at];
        };
        for (std::uint32_t i = 0; i < twins_.size(); ++i) place(twins_[i].id) = i + 1;

        const RefVisitor turn = [&](AnyRef& ref, const ClassInfo&) {
            if (const std::uint32_t twin = place(ref.id())) ref = twins_[twin - 1].copy;
        };
        for (const Value& reference : references_) reference.type->each_ref(reference.value, turn);
    }

    std::vector<Twin> twins_;
    std::vector<Value> references_;  // in the copies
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
