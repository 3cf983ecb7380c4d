/*
 * Describes only the base, `Component`, as the class has no fields.
 */
#include "ui/toolkit/sprites/dynamic_image_source.h"

#include "engine/object/describe.h"

namespace client {

void DynamicImageSource::describe(engine::Describe<DynamicImageSource>& c) { c.base<Component>(); }

}  // namespace client
