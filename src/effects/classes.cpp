#include "effects/classes.h"

#include "effects/props/classes.h"
#include "effects/story/classes.h"
#include "engine/object/class_info.h"

namespace client {

void add_effect_classes() {
    add_prop_classes();
    add_story_classes();
}

}  // namespace client
