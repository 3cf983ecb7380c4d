// `SpringPanel`: scrolls its object's panel to a position, in real time: the object moves, and the
// clip region stays where it is on the screen. A strength of 1,000 or more arrives in one frame.
// It disables itself on arrival; disabling it sooner stops it in silence.
#pragma once

#include "engine/scene/component.h"
#include "ui/toolkit/callback_field.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIPanel;
class UIScrollView;

class SpringPanel : public engine::Component {
public:
    // The object's spring, added when it has none. Its offset and callback stay.
    static SpringPanel* Begin(SceneObject* object, Vector3 position, float strength);

    static inline Ref<SpringPanel> current;  // while `onFinished` runs

    Vector3 target() const { return mTarget; }  // a local position
    void set_target(Vector3 position) { mTarget = position + offset; }

    float strength = 10;
    Vector3 offset{0};
    CallbackField<> onFinished;

    void start() override;
    void update() override { AdvanceTowardsPosition(); }

    static void describe(engine::Describe<SpringPanel>& c);

protected:
    virtual void AdvanceTowardsPosition();

private:
    Vector3 mTarget{0};
    Ref<UIPanel> mPanel;
    Ref<UIScrollView> mDrag;
};

}  // namespace client
