// `StaticPanel`: the frame rate of the last seconds as a graph over the picture. Its marks are at
// 60, 45, 30 and 15 frames a second, and say how long such a frame takes.
//
//     StatHelper::Instance().ChangeFPSPanelState();      // makes it, and then destroys it
//
// It is a component of the main camera's object, and samples twice a second while game time goes
// on. All graphs share their points, which outlast them.
#pragma once

#include <vector>

#include "diag/stats/frame_rate.h"
#include "engine/graphics/overlay/overlay.h"
#include "engine/math.h"
#include "engine/reset.h"
#include "engine/scene/component.h"

namespace client {

class StaticPanel : public engine::Component, public engine::OverlayStep {
public:
    StaticPanel();
    // On the main camera, unless that has one. Without a main camera, the one that was made last.
    static StaticPanel* CreateInstance();
    static void Destroy();

    // In pixels from the lower left, two for each sample, the oldest first.
    static const std::vector<engine::Vector2>& points() { return fpsPointList; }

    void start() override;
    void update() override;
    void draw_overlay() override;
    static void describe(engine::Describe<StaticPanel>& c);

private:
    static engine::Ref<StaticPanel> mInst;
    static inline std::vector<engine::Vector2> fpsPointList;

    engine::Vector2 newest_{0};  // where the last sample ended
    FrameRate fps_;
    float time_click = 0;  // game time since the last sample

    static const engine::Reset reset_;
};

}  // namespace client
