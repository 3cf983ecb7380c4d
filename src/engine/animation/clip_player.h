// `ClipPlayer`: what `Animation` and `Animator` share: a speed, and a turn in every frame's
// animation step, between the frame steps and the late ones, while they are active. One that begins
// after that step is posed before the first camera, so no frame shows it as it was built.
//
// Whoever wants another clock switches the component off and calls `step`.
#pragma once

#include <cstddef>

#include "engine/scene/component.h"

namespace engine {

class Camera;

class ClipPlayer : public Component {
public:
    // 0 pauses, below 0 plays backwards. What is no number counts as 0.
    float speed() const { return speed_; }
    void set_speed(float speed);

    // Lets so many seconds pass, times the speed, and writes the pose. With 0 it only writes.
    void step(float seconds);

    void enable() override;
    void disable() override;

    static void describe(Describe<ClipPlayer>& c);

protected:
    virtual void advance(double seconds) = 0;
    virtual void pose() = 0;
    virtual bool culled() { return false; }  // then the frame only lets its time pass

    // It shows something new, which mustn't wait for the next frame.
    void pose_before_drawing();

private:
    static void step_all();
    static void pose_newcomers(Camera&);

    float speed_ = 1;
    bool unposed_ = false;
    std::size_t place_ = 0;  // among the active ones
};

}  // namespace engine
