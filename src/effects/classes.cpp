#include "effects/classes.h"

#include "engine/object/class_info.h"

namespace client {

void add_effect_classes() {
}

}  // namespace client
