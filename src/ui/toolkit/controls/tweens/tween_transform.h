// `TweenTransform`: takes its object from the place, rotation and scale of one transform to those
// of another, both of which may move meanwhile.
#pragma once

#include "ui/toolkit/controls/tweens/ui_tweener.h"

namespace client {

class TweenTransform : public UITweener {
public:
    Ref<Transform> from;              // none: where the object was at the first step
    Ref<Transform> to;                // none: nothing moves
    bool parentWhenFinished = false;  // it ends as a child of `to`

    static TweenTransform* Begin(SceneObject* object, float duration, Transform* from,
                                 Transform* to);

    static void describe(engine::Describe<TweenTransform>& c);

private:
    struct Pose {
        explicit Pose(const Transform& transform);
        Vector3 position, scale;
        Quaternion rotation;
    };

    void OnUpdate(float factor, bool finished) override;

    std::optional<Pose> first_;
};

}  // namespace client
