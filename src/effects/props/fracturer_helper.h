// `FracturerHelper`: how scripts break an object (`engine/fracture/fractured_object.h`).
//
//     local breakable = crystal:AddComponent(FracturedObject)
//     local voronoi = FracturedObject.Pattern.Voronoi
//     if FracturerHelper.FractureToChunks(breakable, voronoi, 24, true) then
//         for _, chunk in ipairs(breakable.chunks) do ... end
//     end
#pragma once

#include "engine/fracture/fractured_object.h"

namespace client {

class FracturerHelper {
public:
    static bool FractureToChunks(engine::FracturedObject* object, int fracturePattern,
                                 int numOfPieces, bool bPositionOnSourceAndHideOriginal);

    static void describe(engine::Describe<FracturerHelper>& c);
};

}  // namespace client
