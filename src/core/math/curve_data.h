// `CurveData`: a curve with a name, as a data record. Only content uses it.
#pragma once

#include <string>

#include "engine/animation/curve.h"
#include "engine/content/asset.h"

namespace client {

class CurveData : public engine::Asset {
public:
    std::string cname;
    engine::Curve curve;
    bool bChanged = false;
    bool bCreate = false;

    static void describe(engine::Describe<CurveData>& c);
};

}  // namespace client
