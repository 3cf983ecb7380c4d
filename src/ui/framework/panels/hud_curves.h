// `HudCurves`: what one animation of a `HUDText` moves. A missing curve leaves its channel alone.
//
// `HUDTextData` is such an animation as a data record, which scripts read and hand to
// `HUDText.begin`.
#pragma once

#include <optional>
#include <string>

#include "engine/animation/curve.h"
#include "engine/content/asset.h"

namespace client {

struct HudCurves {
    using Curve = std::optional<engine::Curve>;

    Curve xoffsetCurveList = {}, yoffsetCurveList = {}, zoffsetCurveList = {};
    Curve alphaCurveList = {};
    Curve scaleCurveList = {};  // the scale itself, not a factor
    Curve xrotCurveList = {}, yrotCurveList = {}, zrotCurveList = {};  // added degrees
    Curve cameraScaleCurveList = {};  // added to the orthographic size of a camera below
};

struct HudAnimation : HudCurves {
    float duration = 3;
    float rotateYAngle = 0;  // turns the offset about the vertical axis

    // Only kept for scripts.
    std::string animationName;
    int type = 1;
    float animationStartTime = 0;

    template <typename T>
    static void describe_fields(engine::Describe<T>& c);  // in `hud_text.cpp`
};

class HUDTextData : public engine::Asset, public HudAnimation {
public:
    static void describe(engine::Describe<HUDTextData>& c);
};

}  // namespace client
