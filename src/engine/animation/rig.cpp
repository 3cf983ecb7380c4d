#include "engine/animation/rig.h"

#include "engine/animation/pose_math.h"
#include "engine/object/class_info.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

using Property = ClipTarget::Property;

struct Number {
    const Field* field = nullptr;
    std::size_t part = 0;
};

// "alpha", "offset.y" or "color.a".
Number find_number(const ClassInfo& type, std::string_view name) {
    const std::size_t dot = name.find('.');
    const std::string_view part = dot == name.npos ? "" : name.substr(dot + 1);
    Number found;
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

}  // namespace

bool can_be_driven(const ClassInfo& type, std::string_view number) {
    return find_number(type, number).field != nullptr;
}

std::size_t PoseLayout::Hash::operator()(const ClipTarget& target) const {
    const std::hash<std::string> hash;
    return (hash(target.path) * 31 + hash(target.component)) * 31 + hash(target.field) +
           std::size_t(target.property);
}

std::span<const std::uint32_t> PoseLayout::slots_of(const AnimationClip& clip) {
    const auto [known, is_new] = clips_.try_emplace(clip.id());
    if (is_new) {
        for (const ClipTarget& target : clip.targets()) {
            const auto [slot, added] = slots_.try_emplace(target, std::uint32_t(targets_.size()));
            if (added) targets_.push_back(target);
            known->second.push_back(slot->second);
        }
    }
    return known->second;
}

Vector4 Rig::Tie::read() const {
    if (!owner) return {0, 0, 0, 1};
    if (number) return {*number, 0, 0, 0};
    const auto& transform = static_cast<const Transform&>(*owner.object());
    if (property == Property::kRotation)
        return unit_rotation(pose_value(transform.local_rotation()));
    return {property == Property::kScale ? transform.local_scale() : transform.local_position(), 0};
}

inline void Rig::Tie::write(const Vector4& value) const {
    Object* const object = owner.object();
    if (!object) return;
    switch (property) {
        case Property::kPosition:
            return static_cast<Transform*>(object)->set_local_position(Vector3(value));
        case Property::kRotation:
            return static_cast<Transform*>(object)->set_local_rotation(pose_rotation(value));
        case Property::kScale:
            return static_cast<Transform*>(object)->set_local_scale(Vector3(value));
        case Property::kNumber:
            if (std::isfinite(value.x)) *number = value.x;
    }
}

Rig::Tie Rig::tie(Transform& root, const ClipTarget& target) {
    Transform* const found = target.path.empty() ? &root : root.find(target.path);
    if (target.property != Property::kNumber) return {found, nullptr, target.property};

    const ClassInfo* const type = Classes::find(target.component);
    Component* const component = found && type ? found->object().component(*type) : nullptr;
    if (!component || component == found) return {nullptr, nullptr, target.property};
    const auto [field, part] = find_number(component->class_info(), target.field);
    if (!field) return {nullptr, nullptr, target.property};
    return {component, static_cast<float*>(field->at(component)) + part, target.property};
}

void Rig::bind(Transform& root) {
    const std::vector<ClipTarget>& targets = layout_->targets();
    if (ties_.size() == targets.size()) return;
    ties_.reserve(targets.size());
    rest_.reserve(targets.size());
    while (ties_.size() < targets.size()) {
        ties_.push_back(tie(root, targets[ties_.size()]));
        rest_.push_back(ties_.back().read());
    }
}

void Rig::rebind(Transform& root) {
    for (std::size_t slot = 0; slot < ties_.size(); ++slot) {
        Tie found = tie(root, layout_->targets()[slot]);
        if (found.owner == ties_[slot].owner) continue;  // it is posed by now: its rest stays
        rest_[slot] = found.read();
        ties_[slot] = std::move(found);
    }
    bind(root);
}

void Rig::write(std::span<const Vector4> pose) const {
    assert(pose.size() == ties_.size());
    // A crowd's bones don't stay in the processor's cache, and the first write would walk down the
    // tree, waiting for one after the other. Asked for here, they come side by side.
    for (const Tie& tie : ties_) {
        if (tie.property != Property::kRotation || !tie.owner) continue;
        const auto& bone = static_cast<const Transform&>(*tie.owner.object());
        __builtin_prefetch(bone.children().data());
        __builtin_prefetch(reinterpret_cast<const char*>(&bone + 1) - 1, 1);
    }
    for (std::size_t slot = 0; slot < pose.size(); ++slot) ties_[slot].write(pose[slot]);
}

void Rig::show(Transform& root, const AnimationClip& clip, float seconds) {
    static std::vector<Vector4> pose;
    const std::span<const std::uint32_t> slots = layout_->slots_of(clip);
    bind(root);
    pose.resize(ties_.size());
    clip.evaluate(seconds, slots, pose);
    for (const std::uint32_t slot : slots) ties_[slot].write(pose[slot]);
}

}  // namespace engine
