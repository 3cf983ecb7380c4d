// `Rig`: ties what clips drive to the objects of one tree, so that showing a pose looks nothing up.
//
//     Rig rig;
//     rig.show(door->transform(), *opening, seconds);     // in every frame
//
// A pose is a list of values, one for each slot of a `PoseLayout`. All who play the same clips
// share one layout, so a further character costs only finding its bones. A layout only ever grows:
// a slot keeps its number, also when a clip arrives later.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/animation/animation_clip.h"

namespace engine {

// Whether the class stores a number of that name: "alpha", "offset.y" or "color.a".
bool can_be_driven(const ClassInfo& type, std::string_view number);

class PoseLayout {
public:
    // The slot of each of the clip's targets. Those that no clip had before get new ones.
    std::span<const std::uint32_t> slots_of(const AnimationClip& clip);

    const std::vector<ClipTarget>& targets() const { return targets_; }  // by slot

private:
    struct Hash {
        std::size_t operator()(const ClipTarget& target) const;
    };

    std::vector<ClipTarget> targets_;
    std::unordered_map<ClipTarget, std::uint32_t, Hash> slots_;
    std::unordered_map<std::uint32_t, std::vector<std::uint32_t>> clips_;  // by their `id`
};

class Rig {
public:
    explicit Rig(std::shared_ptr<PoseLayout> layout = std::make_shared<PoseLayout>())
        : layout_(std::move(layout)) {}

    PoseLayout& layout() const { return *layout_; }

    // Finds the objects of the slots that are new since the last time. The root stays the same.
    void bind(Transform& root);

    // Finds them all anew, for objects that have come or moved.
    void rebind(Transform& root);

    // The values that the objects had when they were found.
    const std::vector<Vector4>& rest() const { return rest_; }
    bool is_rotation(std::size_t slot) const {
        return ties_[slot].property == ClipTarget::Property::kRotation;
    }

    // Objects that weren't found, or have ended, are left out.
    void write(std::span<const Vector4> pose) const;

    // Writes what this clip drives, and nothing else.
    void show(Transform& root, const AnimationClip& clip, float seconds);

private:
    struct Tie {
        AnyRef owner;
        float* number = nullptr;  // inside the owner
        ClipTarget::Property property;

        Vector4 read() const;
        void write(const Vector4& value) const;
    };

    static Tie tie(Transform& root, const ClipTarget& target);

    std::shared_ptr<PoseLayout> layout_;
    std::vector<Tie> ties_;
    std::vector<Vector4> rest_;
};

}  // namespace engine
