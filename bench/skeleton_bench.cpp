// Playing 2D skeletons, against their bare arithmetic.
#include <cmath>

#include "bench/ratio.h"
#include "engine/application/time.h"
#include "engine/graphics/shading/material.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/skeleton/skeleton_animation.h"

namespace engine {
namespace {

// Both sides work through the same 100 by 30 bones, and one skeleton's pictures need 30 * 4 = 120
// corners.
constexpr std::size_t kSkeletons = 100, kBones = 30;
constexpr float kStep = 1.0f / 64;

// A tree of bones that each swing, with a picture on each.
SkeletonData swinging_tree() {
    SkeletonData data;
    SkeletonData::Animation swing{"swing", {}, 1};
    for (std::size_t i = 0; i < kBones; ++i) {
        // Bone 0 is the root, and bone i hangs on (i - 1) / 2, so bones 5 and 6 hang on 2. Parents
        // precede their children, which pose_by_hand needs to work in one pass.
        data.parents.push_back(i == 0 ? -1 : int(i - 1) / 2);
        data.rest_pose.insert(data.rest_pose.end(), {10, 0, 0, 1, 1});
        data.pictures.push_back({i, {0, -2}, {10, 2}, {0, 0, 1, 1}, {1, 1, 1, 1}});
        // The middle key differs from bone to bone, and the curve starts and ends at 0, so the
        // loop closes without a jump.
        swing.tracks.push_back({i * SkeletonData::kBoneNumbers + SkeletonData::kAngle,
                                Curve({{0, 0}, {0.3f, float(i)}, {0.7f, -20}, {1, 0}})});
    }
    data.rest_pose.resize(data.rest_pose.size() + kBones, 1);
    data.runs = {{0, 0, kBones}};
    data.animations = {swing};
    return data;
}

// Fits swinging_tree alone: track i must turn bone i, and the 10 units between bones are written
// in. Corners needs room for kBones * 4 entries.
void pose_by_hand(const SkeletonData& data, float time, Vector3* corners) {
    Vector2 right[kBones], up[kBones], origin[kBones];
    for (std::size_t i = 0; i < kBones; ++i) {
        const float angle = glm::radians(data.animations[0].tracks[i].curve.evaluate(time));
        const float sine = std::sin(angle), cosine = std::cos(angle);
        const int parent = data.parents[i];
        const Vector2 x = parent < 0 ? Vector2(1, 0) : right[parent];
        const Vector2 y = parent < 0 ? Vector2(0, 1) : up[parent];
        right[i] = x * cosine + y * sine;
        up[i] = y * cosine - x * sine;
        // A bone sits along its parent's axis, before its own turn, which moves only its picture
        // and its children. The root lands on (10, 0).
        origin[i] = (parent < 0 ? Vector2(0) : origin[parent]) + x * 10.0f;
        const Vector2 low = data.pictures[i].low, high = data.pictures[i].high;
        for (const Vector2 at : {low, Vector2(low.x, high.y), high, Vector2(high.x, low.y)}) {
            *corners++ = {origin[i] + right[i] * at.x + up[i] * at.y, 0};
        }
    }
}

const bench::Group playing([] {
    double clock = 0;
    Time::set_clock([&clock] { return clock; });
    auto* const skeleton = make<Skeleton>(swinging_tree());
    skeleton->set_materials({make<Material>()});
    for (std::size_t i = 0; i < kSkeletons; ++i) {
        auto* const player = SceneObject::create()->add_component<SkeletonAnimation>();
        player->set_skeleton(skeleton);
        player->Play("swing", true);
    }
    std::vector<Vector3> corners(kSkeletons * kBones * 4);
    std::vector<float> times(kSkeletons);
    bench::ratio(
        "100 skeletons of 30 bones and pictures, against the same over plain arrays", 2,
        [&] {
            clock += kStep;
            Frame::run();
        },
        [&] {
            for (std::size_t i = 0; i < kSkeletons; ++i) {
                // Steps of 1/64 are exact in a float, so the time reaches exactly 1 and then goes
                // on at 1/64.
                times[i] = times[i] < 1 ? times[i] + kStep : kStep;
                pose_by_hand(skeleton->data(), times[i], &corners[i * kBones * 4]);
            }
        });
    // The clock given above refers to a local variable, so it must go before this function
    // returns.
    Time::set_clock({});
});

}  // namespace
}  // namespace engine
