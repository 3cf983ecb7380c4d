/*
 * Checks a clip's raw data, packs it for fast reading and evaluates it at a time. The constructor
 * gathers tracks with the same key times into groups, so that the search for a key is done once
 * for a whole group. `targets_` lists what is driven: first the tracks group by group, then the
 * number curves. `evaluate` walks groups and curves in that same order and writes each value to
 * the pose slot that the caller gives for its target.
 */
#include "engine/animation/animation_clip.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "engine/animation/pose_math.h"
#include "engine/animation/rig.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

using Interpolation = ClipData::Interpolation;
using Property = ClipTarget::Property;

// A rotation is a quaternion of four numbers; positions and scales have three.
std::size_t width_of(const ClipData::Track& track) {
    return track.property == Property::kRotation ? 4 : 3;
}

// A cubic key holds the slope arriving at it, its value and the slope leaving it, in that order.
std::size_t values_in_key(Interpolation interpolation) {
    return interpolation == Interpolation::kCubic ? 3 : 1;
}

bool all_finite(const std::vector<float>& numbers) {
    return std::ranges::all_of(numbers, [](float number) { return std::isfinite(number); });
}

// The last key that isn't later than the time, which lies before the last key of all.
std::size_t key_before(const std::vector<float>& times, float seconds) {
    const std::size_t spans = times.size() - 1;
    // Guesses the key as if they were evenly spaced. With keys at 0, 1, 2, 3 and 4, a time of 2.5
    // gives 0.625 * 4, so key 2, without a search.
    const float share = (seconds - times.front()) / (times.back() - times.front());
    const std::size_t even = std::min(static_cast<std::size_t>(share * float(spans)), spans - 1);
    if (times[even] <= seconds && seconds < times[even + 1]) return even;
    // For uneven keys: with 0, 0.1, 0.2 and 4, a time of 1 is guessed as key 0, and the search
    // finds key 2. With equal times it takes the last of them, so the span to the next key is
    // never 0.
    return std::size_t(std::ranges::upper_bound(times, seconds) - times.begin()) - 1;
}

}  // namespace

// The constructor doesn't repeat these tests but relies on them: it takes the last time of a track
// and copies values without looking at their number.
void ClipData::check() const {
    if (!std::isfinite(length)) throw ContentError("its length is no number");
    for (const Track& track : tracks) {
        const auto demand = [&](bool met, const char* what) {
            if (!met) throw ContentError("the track of \"" + track.path + "\" " + what);
        };
        demand(track.property != Property::kNumber, "drives no transform");
        demand(!track.times.empty(), "has no keys");
        demand(all_finite(track.times) && all_finite(track.values), "holds what is no number");
        demand(track.times.front() >= 0 && std::ranges::is_sorted(track.times),
               "has times that don't rise from 0");
        // Five cubic keys of a rotation need 5 * 3 * 4 = 60 numbers, five linear ones of a
        // position 5 * 3 = 15.
        demand(track.values.size() ==
                   track.times.size() * values_in_key(track.interpolation) * width_of(track),
               "has not as many values as its times ask for");
    }
    for (const Number& number : numbers) {
        if (number.component == class_of<Transform>().name()) {
            throw ContentError("\"" + number.path + "\": tracks drive a transform, curves don't");
        }
    }
}

AnimationClip::AnimationClip(const ClipData& data)
    : length_(std::max(data.length, 0.0f)), loop_(data.loop) {
    using Kind = std::tuple<Interpolation, bool, const std::vector<float>&>;
    // The key compares the times by their contents, and refers to the vectors in `data`, which
    // outlive the map. Positions and scales may share a group; rotations are apart, as they are
    // blended differently. The map's order, not that of `data.tracks`, decides the order of the
    // targets.
    std::map<Kind, std::vector<const ClipData::Track*>> alike;
    for (const ClipData::Track& track : data.tracks) {
        const Kind kind{track.interpolation, track.property == Property::kRotation, track.times};
        alike[kind].push_back(&track);
        // A clip is never shorter than its keys: a length of 1 with a last key at 1.5 becomes 1.5.
        length_ = std::max(length_, track.times.back());
    }
    for (const auto& [kind, tracks] : alike) add_group(tracks);

    for (const ClipData::Number& number : data.numbers) {
        // Skipped before either list grows, since a target without its curve would shift the slots
        // of those after it.
        if (number.curve.keys().empty()) continue;
        targets_.push_back({number.path, Property::kNumber, number.component, number.field});
        curves_.push_back(number.curve);
        length_ = std::max(length_, number.curve.keys().back().time);
    }
}

void AnimationClip::add_group(std::span<const ClipData::Track* const> tracks) {
    const ClipData::Track& first = *tracks.front();
    const bool rotations = first.property == Property::kRotation;
    const std::size_t width = width_of(first), in_key = values_in_key(first.interpolation);

    Group group{first.interpolation, rotations, tracks.size(), first.times, {}};
    group.values.reserve(group.times.size() * in_key * tracks.size());
    // Stored row by row, with the values of all the group's tracks side by side, so `evaluate`
    // reads neighbours in memory. A cubic key takes three rows.
    for (std::size_t row = 0; row < group.times.size() * in_key; ++row) {
        // Of a cubic key's three rows the middle one is the value. Slopes aren't rotations and
        // must keep their length, so they aren't normalised.
        const bool slope = in_key > 1 && row % in_key != 1;
        for (const ClipData::Track* track : tracks) {
            Vector4 value{0};
            std::copy_n(&track->values[row * width], width, &value.x);
            group.values.push_back(rotations && !slope ? unit_rotation(value) : value);
        }
    }
    groups_.push_back(std::move(group));
    // In the order of the tracks within a row, on which the slots in `evaluate` depend.
    for (const ClipData::Track* track : tracks) targets_.push_back({track->path, track->property});
}

void AnimationClip::Group::evaluate(float seconds, const std::uint32_t* slots,
                                    Vector4* pose) const {
    const bool cubic = interpolation == Interpolation::kCubic;
    // Before the first key and from the last one on, the value of that key is held, and no next
    // key is read.
    const bool between = seconds >= times.front() && seconds < times.back();
    const std::size_t key = between                   ? key_before(times, seconds)
                            : seconds >= times.back() ? times.size() - 1
                                                      : 0;
    // Skips the arriving slope of a cubic key: for key 2 of 10 tracks this is row 7, so value 70.
    const Vector4* const from = &values[(cubic ? key * 3 + 1 : key) * tracks];
    if (!between || interpolation == Interpolation::kStep) {
        for (std::size_t i = 0; i < tracks; ++i) pose[slots[i]] = from[i];
        return;
    }

    const float span = times[key + 1] - times[key], t = (seconds - times[key]) / span;
    if (cubic) {
        // One row on lies this key's leaving slope, two rows on the next key's arriving slope, and
        // three rows on its value.
        const Vector4 *leaving = from + tracks, *arriving = from + 2 * tracks;
        const Vector4* to = from + 3 * tracks;
        const float of_to = t * t * (3 - 2 * t);
        // Slopes are per second, hence the factor `span`. Halfway through, at t = 0.5, the next
        // value counts 0.5 and the slopes 0.125 and -0.125 times the span.
        const float of_leaving = span * t * (1 - t) * (1 - t), of_arriving = span * t * t * (t - 1);
        for (std::size_t i = 0; i < tracks; ++i) {
            const Vector4 value = from[i] + (to[i] - from[i]) * of_to + leaving[i] * of_leaving +
                                  arriving[i] * of_arriving;
            // A weighted sum of unit quaternions is no longer of length 1, and would distort what
            // it turns.
            pose[slots[i]] = rotations ? unit_rotation(value) : value;
        }
        return;
    }
    const Vector4* const to = from + tracks;
    if (rotations) {
        for (std::size_t i = 0; i < tracks; ++i) pose[slots[i]] = mix_rotations(from[i], to[i], t);
    } else {
        for (std::size_t i = 0; i < tracks; ++i) {
            pose[slots[i]] = narrow(wide(from[i]) + (wide(to[i]) - wide(from[i])) * t);
        }
    }
}

void AnimationClip::evaluate(float seconds, std::span<const std::uint32_t> slots,
                             std::span<Vector4> pose) const {
    // One slot for each target, in the order of `targets_`; the slots in turn have to lie within
    // the pose, which isn't tested here.
    assert(slots.size() == targets_.size());
    const std::uint32_t* slot = slots.data();
    for (const Group& group : groups_) {
        group.evaluate(seconds, slot, pose.data());
        slot += group.tracks;
    }
    // The slots of the curves follow those of the groups, as the constructor added them last. A
    // number uses just the first part of its vector.
    for (const Curve& curve : curves_) pose[*slot++] = Vector4(curve.evaluate(seconds), 0, 0, 0);
}

void AnimationClip::sample(Transform& root, float seconds) const {
    // The rig lasts for this one call; `Animation` keeps its own from frame to frame.
    Rig().show(root, *this, seconds);
}

void AnimationClip::describe(Describe<AnimationClip>& c) {
    c.base<Asset>()
        .property<&AnimationClip::length>("length")
        .property<&AnimationClip::loop>("loop")
        .function<[](const AnimationClip& clip, SceneObject* object, float seconds) {
            if (object) clip.sample(object->transform(), seconds);
        }>("Sample", "object, seconds");
}

}  // namespace engine
