// `SpringPosition`: pulls its object to a target, lands on it, disables itself and tells of it.
//
//     SpringPosition::Begin(card, {0, 200, 0}, 13)->onFinished = [] { ... };
#pragma once

#include <optional>
#include <string>

#include "engine/scene/component.h"
#include "ui/toolkit/callback_field.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class SpringPosition : public engine::Component {
public:
    // The object's spring, added when it has none. Its other settings and callbacks stay.
    static SpringPosition* Begin(SceneObject* object, Vector3 position, float strength);
    // Back into some bounds, by a way in the parent's space: at once, or by a spring in real time.
    static void bring_back(Transform& moved, Vector3 way, bool immediate);
    static void stop(SceneObject& object);  // where it is, in silence

    static inline Ref<SpringPosition> current;  // while it tells of its arrival

    Vector3 target{0};
    float strength = 10;
    bool worldSpace = false, ignoreTimeScale = false;
    bool updateScrollView = false;  // the bars of the nearest one, on arrival

    CallbackField<> onFinished;
    Ref<SceneObject> eventReceiver;  // then gets this message, with the spring
    std::string callWhenFinished;

    void enable() override { mThreshold.reset(); }
    void update() override;

    static void describe(engine::Describe<SpringPosition>& c);

private:
    void arrive();

    std::optional<float> mThreshold;  // from the distance at its first step
};

}  // namespace client
