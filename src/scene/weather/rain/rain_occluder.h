// `RainOccluder`: marks what keeps the rain off. All that shows below its object's parent does, at
// the quality High.
//
//     {"name": "roof", "children": [{"name": "tiles", "components": [...]},
//                                   {"components": [{"class": "RainOccluder"}]}]}
#pragma once

#include "engine/graphics/marks/active_list.h"

namespace client {

class RainOccluder : public engine::ActiveList<RainOccluder> {
public:
    static void describe(engine::Describe<RainOccluder>& c);
};

}  // namespace client
