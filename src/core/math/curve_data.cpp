/*
 * Registers the four fields of a named curve, each under the name by which content stores it.
 */
#include "core/math/curve_data.h"

#include "engine/object/describe.h"

namespace client {

void CurveData::describe(engine::Describe<CurveData>& c) {
    c.base<Asset>()
        .stored<&CurveData::cname>("cname")
        .stored<&CurveData::curve>("curve")
        .stored<&CurveData::bChanged>("bChanged")
        .stored<&CurveData::bCreate>("bCreate");
}

}  // namespace client
