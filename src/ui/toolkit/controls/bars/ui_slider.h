// `UISlider`: a progress bar that the player sets. A press on the background puts the value there;
// the thumb is dragged from where it was grabbed.
//
// What can be pressed is settled at its start: the background if that has a collider, or else the
// slider's own object; and the thumb if that has one.
#pragma once

#include "ui/toolkit/controls/bars/ui_progress_bar.h"

namespace client {

class UISlider : public UIProgressBar {
public:
    bool isColliderEnabled() const;

    static void describe(engine::Describe<UISlider>& c);

protected:
    enum class Direction { Horizontal, Vertical, Upgraded };
    enum class Part { Background, Foreground };

    void Upgrade() override;
    void OnStart() override;
    void listen_to(SceneObject& object, Part part);

    bool mInverted = false;  // of older layouts

private:
    enum class Gesture { Press, Drag, Release };
    void handle(Part part, Gesture gesture);

    float mOffset = 0;  // from the value under the pointer to the slider's, while the thumb is held

    // Of older layouts.
    Ref<Transform> foreground;
    float rawValue = 1;
    Direction direction = Direction::Upgraded;
};

}  // namespace client
