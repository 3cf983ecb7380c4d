// `ShowTime`: shows on the screen how long the spring bones took in this frame. They add their time
// up in `SpringBoneController::mUpdateTotalTime`; this clears it before they do.
//
// The pointer leaves a line in the engine's log when it comes over the object's collider, and in
// each frame in which it drags that.
#pragma once

#include "engine/graphics/overlay/overlay.h"
#include "engine/reset.h"
#include "engine/scene/component.h"

namespace client {

class ShowTime : public engine::Component, public engine::OverlayStep {
public:
    ShowTime() : OverlayStep(this) {}

    static ShowTime* GetInstance() { return instance_.get(); }  // the last one made; may be null

    void awake() override { instance_ = this; }
    void update() override;
    void draw_overlay() override;

    static void describe(engine::Describe<ShowTime>& c);

private:
    void follow_pointer();
    bool is_under_pointer() const;

    bool pointed_at_ = false, held_ = false;

    static inline engine::Ref<ShowTime> instance_;
    static const engine::Reset reset_;
};

}  // namespace client
