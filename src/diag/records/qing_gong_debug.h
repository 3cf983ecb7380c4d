// `QingGongDebug`: points of a character's leap, for whoever wants to look at them in the editor.
#pragma once

#include <vector>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace client {

class QingGongDebug : public engine::Component {
public:
    using Points = std::vector<engine::Vector3>;
    static inline Points path, line, co, endPos, startPos1, startPos2, p, n;

    static void describe(engine::Describe<QingGongDebug>& c);
};

}  // namespace client
