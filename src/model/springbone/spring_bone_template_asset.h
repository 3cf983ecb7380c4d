// `SpringBoneTemplateAsset`: a set of spring-bone values that authors start from. Bundles may hold
// one; the client itself reads none.
#pragma once

#include "engine/animation/curve.h"
#include "engine/content/asset.h"

namespace client {

class SpringBoneTemplateAsset : public engine::Asset {
public:
    float Stiffness = 0.01f, Damping = 0.28f, Elasticity = 0.045f, Inert = 0, Radius = 0;
    engine::Curve StiffnessCurve = even(), DampingCurve = even(), ElasticityCurve = even(),
                  InertCurve = even(), RadiusCurve = even();
    engine::Vector3 Force{0}, Gravity{0};
    float EndLength = 0;
    engine::Vector3 EndOffset{0};
    bool HasChange = false;

    static void describe(engine::Describe<SpringBoneTemplateAsset>& c);

private:
    static engine::Curve even() { return engine::Curve::linear(0, 1, 1, 1); }
};

}  // namespace client
