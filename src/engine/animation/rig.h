// `Rig`: ties what clips drive to the objects of one tree, so that showing a pose looks nothing up.
//
//     Rig rig;
//     rig.show(door->transform(), *opening, seconds);     // in every frame
//
// A pose is a list of values, one for each slot of a `PoseLayout`. All who play the same clips
// share one layout, so a further character costs only finding its bones. A layout only ever grows:
// a slot keeps its number, also when a clip arrives later.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/animation/animation_clip.h"

namespace engine {

// Whether the class stores a number of that name: "alpha", "offset.y" or "color.a".
bool can_be_driven(const ClassInfo& type, std::string_view number);

class PoseLayout {
public:
    using Property = ClipTarget::Property;
    using Slot = std::uint32_t;

    // Whose value a slot holds: a bone's, or the number with that index.
    struct Place {
        Property property;
        std::uint32_t index;
    };
    // An object whose placement clips drive: the slots of its position, rotation and scale.
    struct Bone {
        std::string path;
        std::array<Slot, 3> slots{kNone, kNone, kNone};
    };
    static constexpr Slot kNone = UINT32_MAX;

    // The slot of each of the clip's targets. Those that no clip had before get new ones.
    std::span<const Slot> slots_of(const AnimationClip& clip) { return known(clip).slots; }
    // Whether no slot is left for other clips.
    bool drives_all(const AnimationClip& clip) { return known(clip).driven == places_.size(); }

    const std::vector<Place>& places() const { return places_; }  // by slot
    const std::vector<Bone>& bones() const { return bones_; }
    const std::vector<std::pair<Slot, ClipTarget>>& numbers() const { return numbers_; }

private:
    struct Hash {
        std::size_t operator()(const ClipTarget& target) const;
    };

    struct Clip {
        std::vector<Slot> slots;
        std::size_t driven;  // how many different ones
    };

    const Clip& known(const AnimationClip& clip);
    void add(const ClipTarget& target);

    std::vector<Place> places_;
    std::vector<Bone> bones_;
    std::vector<std::pair<Slot, ClipTarget>> numbers_;
    std::unordered_map<ClipTarget, Slot, Hash> slots_;
    std::unordered_map<std::string, std::uint32_t> bones_by_path_;
    std::unordered_map<std::uint32_t, Clip> clips_;  // by their `id`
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

    // Objects that weren't found, or have ended, are left out.
    void write(std::span<const Vector4> pose) const;

    // Writes what this clip drives, and nothing else. Objects that were missing are looked for
    // again.
    void show(Transform& root, const AnimationClip& clip, float seconds);

private:
    struct Number {
        AnyRef owner;
        float* value = nullptr;  // inside the owner

        void write(float number) const;
    };

    static Number find_number(Transform& root, const ClipTarget& target);
    Vector4 read(PoseLayout::Place place) const;

    std::shared_ptr<PoseLayout> layout_;
    std::vector<Ref<Transform>> bones_;  // as the layout has them
    std::vector<Number> numbers_;        // likewise
    std::vector<Vector4> rest_;          // by slot
};

}  // namespace engine
