/*
 * Gives each thing that clips drive a numbered slot, and ties those slots to the objects of one
 * tree. `PoseLayout` hands out the slots as clips arrive; `Rig::bind` then finds the object behind
 * each new slot and keeps its value as the rest. Poses go back to the objects through `write`, for
 * all slots, or `show`, for one clip's. Layouts can be shared between rigs, so a rig may lag
 * behind its layout until it is bound again.
 */
#include "engine/animation/rig.h"

#include <set>

#include "engine/animation/pose_math.h"
#include "engine/object/class_info.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

using Property = ClipTarget::Property;

// Without a field, nothing was found. `part` counts floats from the field's start.
struct FieldPart {
    const Field* field = nullptr;
    std::size_t part = 0;
};

// "alpha", "offset.y" or "color.a".
FieldPart find_part(const ClassInfo& type, std::string_view name) {
    const std::size_t dot = name.find('.');
    const std::string_view part = dot == name.npos ? "" : name.substr(dot + 1);
    FieldPart found;
    type.each_field([&](const Field& field) {
        if (field.name != name.substr(0, dot)) return;
        const std::string_view parts = field.type == &field_type<Vector2>()   ? "xy"
                                       : field.type == &field_type<Vector3>() ? "xyz"
                                       : field.type == &field_type<Vector4>() ? "xyzw"
                                       : field.type == &field_type<Color>()   ? "rgba"
                                                                              : "";
        if (field.type == &field_type<float>() && part.empty()) {
            found = {&field, 0};
        } else if (part.size() == 1 && parts.find(part) != parts.npos) {
            found = {&field, parts.find(part)};
        }
    });
    return found;
}

Transform* find_bone(Transform& root, const std::string& path) {
    return path.empty() ? &root : root.find(path);
}

}  // namespace

bool can_be_driven(const ClassInfo& type, std::string_view number) {
    return find_part(type, number).field != nullptr;
}

std::size_t PoseLayout::Hash::operator()(const ClipTarget& target) const {
    const std::hash<std::string> hash;
    return (hash(target.path) * 31 + hash(target.component)) * 31 + hash(target.field) +
           std::size_t(target.property);
}

// The slot must be the number that `known` has just stored in `slots_`, so either way through here
// has to add exactly one place.
void PoseLayout::add(const ClipTarget& target) {
    const auto slot = Slot(places_.size());
    if (target.property == Property::kNumber) {
        places_.push_back({target.property, std::uint32_t(numbers_.size())});
        numbers_.emplace_back(slot, target);
        return;
    }
    // Position, rotation and scale of one path share a bone. If "arm" comes first with a position
    // and a rotation, it becomes bone 0 with slots 0, 1 and `kNone`.
    const auto [bone, is_new] =
        bones_by_path_.try_emplace(target.path, std::uint32_t(bones_.size()));
    if (is_new) bones_.push_back({target.path});
    places_.push_back({target.property, bone->second});
    bones_[bone->second].slots[std::size_t(target.property)] = slot;
}

// Targets are gone through once for each clip id, and later calls use the stored result. Adding
// more clips doesn't move it, as an `unordered_map` keeps its elements in place, so spans from
// `slots_of` stay good.
const PoseLayout::Clip& PoseLayout::known(const AnimationClip& clip) {
    const auto found = clips_.find(clip.id());
    if (found != clips_.end()) return found->second;
    std::vector<Slot> slots;
    for (const ClipTarget& target : clip.targets()) {
        const auto [slot, added] = slots_.try_emplace(target, Slot(places_.size()));
        if (added) add(target);
        slots.push_back(slot->second);
    }
    // A target that the clip names twice counts once, or `drives_all` would compare wrongly with
    // the number of places.
    const std::size_t driven = std::set(slots.begin(), slots.end()).size();
    return clips_.emplace(clip.id(), Clip{std::move(slots), driven}).first->second;
}

// The owner is asked first because `value` points into it. A number that isn't finite leaves the
// field as it was.
void Rig::Number::write(float number) const {
    if (owner && std::isfinite(number)) *value = number;
}

Rig::Number Rig::find_number(Transform& root, const ClipTarget& target) {
    Transform* const found = find_bone(root, target.path);
    const ClassInfo* const type = Classes::find(target.component);
    Component* const component = found && type ? found->object().component(*type) : nullptr;
    // A transform's own fields can't be driven as numbers; placement goes through the bones.
    if (!component || component == found) return {};
    const auto [field, part] = find_part(component->class_info(), target.field);
    if (!field) return {};
    // For "color.a" this is the fourth float of the field, at part 3.
    return {component, static_cast<float*>(field->at(component)) + part};
}

// What wasn't found rests at 0, 0, 0, 1, which as a rotation means no turn.
Vector4 Rig::read(PoseLayout::Place place) const {
    if (place.property == Property::kNumber) {
        const Number& number = numbers_[place.index];
        return number.owner ? Vector4(*number.value, 0, 0, 0) : Vector4(0, 0, 0, 1);
    }
    const Transform* const bone = bones_[place.index].get();
    if (!bone) return {0, 0, 0, 1};
    if (place.property == Property::kRotation)
        return unit_rotation(pose_value(bone->local_rotation()));
    return {place.property == Property::kScale ? bone->local_scale() : bone->local_position(), 0};
}

void Rig::bind(Transform& root) {
    const std::vector<PoseLayout::Place>& places = layout_->places();
    // Layouts only grow and `rest_` has one value for each slot, so equal sizes mean nothing is
    // new.
    if (rest_.size() == places.size()) return;
    // Goes on where the last call stopped. A bone that wasn't found keeps its empty entry and
    // isn't looked for again here.
    while (bones_.size() < layout_->bones().size()) {
        bones_.emplace_back(find_bone(root, layout_->bones()[bones_.size()].path));
    }
    while (numbers_.size() < layout_->numbers().size()) {
        numbers_.push_back(find_number(root, layout_->numbers()[numbers_.size()].second));
    }
    // Comes after both searches, since `read` looks into the bones and numbers they fill.
    rest_.reserve(places.size());
    while (rest_.size() < places.size()) rest_.push_back(read(places[rest_.size()]));
}

void Rig::rebind(Transform& root) {
    // What is found again is posed by now: its rest stays.
    Rig anew(layout_);
    // Reads the values of this moment, which the loop below replaces with the old rest wherever
    // the object is the same. Both rigs share the layout, so their slots agree.
    anew.bind(root);
    for (std::size_t slot = 0; slot < rest_.size(); ++slot) {
        const auto [property, index] = layout_->places()[slot];
        const bool same = property == Property::kNumber
                              ? numbers_[index].owner == anew.numbers_[index].owner
                              : bones_[index] == anew.bones_[index];
        if (same) anew.rest_[slot] = rest_[slot];
    }
    *this = std::move(anew);
}

void Rig::write(std::span<const Vector4> pose) const {
    // The pose needs a value for each slot the layout has by now: after a new clip, `bind` comes
    // first.
    assert(pose.size() == rest_.size());
    // A crowd's bones don't stay in the processor's cache, and the first write would walk down the
    // tree, waiting for one after the other. Asked for here, they come side by side.
    for (const Ref<Transform>& bone : bones_) {
        if (!bone) continue;
        __builtin_prefetch(bone->children().data());
        __builtin_prefetch(reinterpret_cast<const char*>(bone.get() + 1) - 1, 1);
    }
    const PoseLayout::Bone* layout = layout_->bones().data();
    for (const Ref<Transform>& bone : bones_) {
        // Steps on before the check for a missing object, or the bones after it would get their
        // neighbour's slots.
        const auto [position, rotation, scale] = (layout++)->slots;
        Transform* const object = bone.get();
        if (!object) continue;
        // Sets all three in one call; what no clip drives is handed back as it is.
        object->set_local_pose(
            position == PoseLayout::kNone ? object->local_position() : Vector3(pose[position]),
            rotation == PoseLayout::kNone ? object->local_rotation()
                                          : pose_rotation(pose[rotation]),
            scale == PoseLayout::kNone ? object->local_scale() : Vector3(pose[scale]));
    }
    for (std::size_t i = 0; i < numbers_.size(); ++i) {
        numbers_[i].write(pose[layout_->numbers()[i].first].x);
    }
}

void Rig::show(Transform& root, const AnimationClip& clip, float seconds) {
    // Shared by all rigs to save allocating in every frame, so calls mustn't overlap. It still
    // holds values of earlier calls, which is why only this clip's slots are read below.
    static std::vector<Vector4> pose;
    // Has to come before `bind`: a clip that is new to the layout gets its slots here, and `bind`
    // then finds their objects.
    const std::span<const PoseLayout::Slot> slots = layout_->slots_of(clip);
    bind(root);
    pose.resize(rest_.size());
    clip.evaluate(seconds, slots, pose);
    for (const PoseLayout::Slot slot : slots) {
        const auto [property, index] = layout_->places()[slot];
        const Vector4& value = pose[slot];
        if (property == Property::kNumber) {
            Number& number = numbers_[index];
            // Only the link is renewed; the rest stays what `bind` read.
            if (!number.owner) number = find_number(root, layout_->numbers()[index].second);
            number.write(value.x);
            continue;
        }
        // While an object is missing, each call searches the tree for it again.
        if (!bones_[index]) bones_[index] = find_bone(root, layout_->bones()[index].path);
        if (Transform* const bone = bones_[index].get()) {
            if (property == Property::kPosition) bone->set_local_position(Vector3(value));
            if (property == Property::kRotation) bone->set_local_rotation(pose_rotation(value));
            if (property == Property::kScale) bone->set_local_scale(Vector3(value));
        }
    }
}

}  // namespace engine
