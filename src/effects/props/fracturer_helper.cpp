/*
 * Lets scripts break an object through one static call. Pattern and chunk count are stored on the
 * object first, since `fracture` itself is passed only the flag; a null object or fewer than one
 * piece gives false.
 */
#include "effects/props/fracturer_helper.h"

#include "engine/object/describe.h"

namespace client {

bool FracturerHelper::FractureToChunks(engine::FracturedObject* object, int fracturePattern,
                                       int numOfPieces, bool bPositionOnSourceAndHideOriginal) {
    if (!object || numOfPieces < 1) return false;
    object->pattern = engine::FracturedObject::Pattern(fracturePattern);
    object->chunk_count = numOfPieces;
    return object->fracture(bPositionOnSourceAndHideOriginal);
}

void FracturerHelper::describe(engine::Describe<FracturerHelper>& c) {
    c.function<&FractureToChunks>(
        "FractureToChunks",
        "object, fracturePattern, numOfPieces, bPositionOnSourceAndHideOriginal");
}

}  // namespace client
