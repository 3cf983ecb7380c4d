/*
 * Registers both fracture classes with the class list in one call.
 */
#include "engine/fracture/classes.h"

#include "engine/fracture/fractured_object.h"
#include "engine/object/class_info.h"

namespace engine {

void add_fracture_classes() { Classes::add<FracturedChunk, FracturedObject>(); }

}  // namespace engine
