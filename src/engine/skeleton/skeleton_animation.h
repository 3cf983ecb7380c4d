// `SkeletonAnimation`: a `SkeletonRenderer` that plays its skeleton's animations, one at a time.
//
//     {"class": "SkeletonAnimation", "skeleton": {"asset": "gull"}, "animation": "fly",
//      "loop": true}
//
//     gull:Play("glide", false)
//
// One that content names plays by itself. It runs on game time, and without `loop` it holds its
// last pose, which then costs nothing. What an animation doesn't set is as at rest.
#pragma once

#include <string>

#include "engine/skeleton/skeleton_renderer.h"

namespace engine {

class SkeletonAnimation : public SkeletonRenderer {
public:
    bool loop = false;
    float speed = 1;  // below 0 it runs backwards

    // From its beginning. An unknown name is logged, gives false and changes nothing.
    bool Play(std::string name, bool looping);

    const std::string& animation() const { return animation_; }
    float time() const { return time_; }  // within it

    void late_update() override;

    static void describe(Describe<SkeletonAnimation>& c);

private:
    void show_first_pose() override;
    const SkeletonData::Animation* find(const std::string& name) const;

    std::string animation_;
    const SkeletonData::Animation* playing_ = nullptr;  // good while the skeleton is there
    float time_ = 0;
};

}  // namespace engine
