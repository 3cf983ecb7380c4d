// `DrawBezierLine`: an arc from its object to another, with the line renderer beside it. It is
// drawn anew only when something has moved. Effects get one from `AttachedFX::SetBezierLine`.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/scene/transform.h"

namespace engine {
class LineRenderer;
}

namespace client {

struct ArcSettings {
    engine::Ref<engine::Transform> target;
    int lerpPointCount = 0;                 // steps: 20 when below 1, and 10,000 at most
    engine::Vector3 controlPointOffset{0};  // from the middle between the two objects
    engine::Vector3 startPointOffset{0}, endPointOffset{0};
};

class DrawBezierLine final : public engine::Component, public ArcSettings {
public:
    using Vector3 = engine::Vector3;

    void SetLineTarget(engine::Transform* to, int pointCount, Vector3 controlOffset,
                       Vector3 startOffset, Vector3 endOffset);
    void SetLineParams(engine::Color startColor, engine::Color endColor);

    // A point for each step, and then the end once more.
    void DrawCurveBy1Control(engine::LineRenderer& line, Vector3 start, Vector3 control,
                             Vector3 end);
    void DrawCurveBy2Control(engine::LineRenderer& line, Vector3 start, Vector3 control1,
                             Vector3 control2, Vector3 end);

    void enable() override;
    void late_update() override;

    static void describe(engine::Describe<DrawBezierLine>& c);

private:
    template <typename Curve>
    void draw(engine::LineRenderer& line, Vector3 end, Curve curve);

    engine::Ref<engine::LineRenderer> lineRenderer;
    std::optional<std::array<Vector3, 3>> drawn_;  // start, control and end
    std::vector<Vector3> points_;                  // for its memory
};

}  // namespace client
