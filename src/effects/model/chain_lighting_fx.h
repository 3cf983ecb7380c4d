// `ChainLightingFx`: a bolt of lightning from its object to a point or another object, jagged anew
// in every frame. It draws with the first line renderer on or below its object, and turns that
// object to its target. Effects get one from `SetLightningEffect` (`effects/fx_record.h`).
#pragma once

#include "engine/scene/transform.h"

namespace engine {
class LineRenderer;
}

namespace client {

struct BoltSettings {
    engine::Vector3 targetPos{0};
    engine::Ref<engine::Transform> targetTrans;  // goes before the point, and leaves its last one
    engine::Vector3 offsetPos{0};                // from that object
    engine::Color color{0, 0, 1, 1};
    float startBoltWidth = 0.15f, endBoltWidth = 0.15f;
    int segmentFactor = 5;  // vertices for each unit of length
    float noise = 0.1f;     // how far they stray, along each axis
};

class ChainLightingFx final : public engine::Component, public BoltSettings {
public:
    static constexpr int maxLength = 15;  // vertices

    void SetChainTarget(engine::Vector3 point, engine::Transform* targetTra,
                        engine::Vector3 offset);
    void SetChainArg(engine::Color clr, float startWidth, float endWidth, int segmentFac,
                     float noiseFac);

    void start() override;
    void late_update() override;

    static void describe(engine::Describe<ChainLightingFx>& c);

private:
    void style_line() const;

    engine::Ref<engine::LineRenderer> lineRenderer;
    int length = 0;  // the vertices that it has now
    float sectionLen = 0;
};

}  // namespace client
