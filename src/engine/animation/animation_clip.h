// `AnimationClip`: a movement, as keys over time for the objects on and below whichever object
// plays it. `Animator` and `Animation` play clips; `sample` shows one moment of it.
//
// Tracks drive the position, rotation or scale of a transform. Curves drive one number of a
// component: a stored float, or a part of a stored vector or colour ("color.a"), written straight
// into the field. Both find their object by its path; what isn't there is left out. Before the
// first key and after the last, their values hold. A clip never changes once it is made.
//
// In a bundle it is an artist's `.clip.glb` (see `clip_files.h`) or a `.clip.json`:
//
//     {"loop": true,
//      "tracks": [{"path": "Hip/Tail", "property": "rotation", "interpolation": "linear",
//                  "times": [0, 1], "values": [0, 0, 0, 1,  0, 1, 0, 0]}],
//      "curves": [{"path": "", "class": "AnimatedAlpha", "field": "alpha",
//                  "curve": {"keys": [{"time": 0, "value": 1}, {"time": 1, "value": 0}]}}]}
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/animation/curve.h"
#include "engine/content/asset.h"

namespace engine {

class Transform;

// One thing that a clip drives.
struct ClipTarget {
    enum class Property : std::uint8_t { kPosition, kRotation, kScale, kNumber };

    std::string path;  // "child/grandchild"; empty for the playing object itself
    Property property = Property::kPosition;
    std::string component = {}, field = {};  // of a number

    bool operator==(const ClipTarget&) const = default;
};

// A clip as plain data, for any thread.
struct ClipData {
    enum class Interpolation { kStep, kLinear, kCubic };

    struct Track {
        std::string path;
        ClipTarget::Property property = ClipTarget::Property::kPosition;  // no number
        Interpolation interpolation = Interpolation::kLinear;
        std::vector<float> times;  // seconds, never falling
        // x, y, z and for a rotation w, for each key. A cubic key has three of those: the slope
        // before it, its value, the slope after it.
        std::vector<float> values;
    };
    struct Number {
        std::string path, component, field;
        Curve curve;
    };

    std::vector<Track> tracks = {};
    std::vector<Number> numbers = {};
    float length = 0;   // seconds; it lasts at least up to its last key
    bool loop = false;  // for `Animation`: an animator's states say it themselves

    // Throws `ContentError` unless a clip can be made of it.
    void check() const;
};

class AnimationClip : public Asset {
public:
    explicit AnimationClip(const ClipData& data = {});  // checked ones only

    float length() const { return length_; }
    bool loop() const { return loop_; }

    // Puts the objects on and below `root` as they are at that time. It looks them all up: whoever
    // does it every frame keeps a `Rig`.
    void sample(Transform& root, float seconds) const;

    // The value of target i goes into `pose[slots[i]]`: a vector, a rotation as x, y, z, w, or a
    // number in x. With evenly spaced keys it takes the same time however long the clip is.
    const std::vector<ClipTarget>& targets() const { return targets_; }
    void evaluate(float seconds, std::span<const std::uint32_t> slots,
                  std::span<Vector4> pose) const;

    static void describe(Describe<AnimationClip>& c);

private:
    // Tracks of one kind with the same times, which so are searched once and read in one run.
    struct Group {
        ClipData::Interpolation interpolation;
        bool rotations;
        std::size_t tracks;
        std::vector<float> times;
        std::vector<Vector4> values;  // key by key, in each track by track

        void evaluate(float seconds, const std::uint32_t* slots, Vector4* pose) const;
    };

    void add_group(std::span<const ClipData::Track* const> tracks);

    std::vector<ClipTarget> targets_;  // those of the groups, then those of the curves
    std::vector<Group> groups_;
    std::vector<Curve> curves_;
    float length_;
    bool loop_;
};

}  // namespace engine
