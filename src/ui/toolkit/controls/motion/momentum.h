// `Momentum`: what keeps a dragged thing going when it is let go, and what the wheel pushes it by.
// Its owner says in each frame whether the thing is held or coasts. All in real time.
#pragma once

#include "ui/toolkit/ui_types.h"

namespace client {

enum class DragEffect { None, Momentum, MomentumAndSpring };

template <typename Description>
void describe_drag_effect(Description& c) {
    c.template enumeration<DragEffect>("DragEffect",
                                       {{"None", DragEffect::None},
                                        {"Momentum", DragEffect::Momentum},
                                        {"MomentumAndSpring", DragEffect::MomentumAndSpring}});
}

class Momentum {
public:
    static constexpr float kDamping = 9;

    Vector3 velocity{0};

    void follow(Vector3 way, float amount, DragEffect effect);  // one step of a drag
    void turn_wheel(float by);  // what was left of a turn the other way is dropped

    bool moving(float least = 0.0001f) const;
    void hold();
    // Gives this frame's way. `push` is what a whole turn of the wheel adds to the velocity.
    Vector3 coast(Vector3 push, float damping = kDamping);

    void stop_wheel() { wheel_ = 0; }
    void stop() { *this = {}; }

private:
    float wheel_ = 0;
};

}  // namespace client
