#include "ui/framework/classes.h"

#include "engine/object/describe.h"
#include "ui/framework/assets/dynamic_atlas/ui_dynamic_atlas.h"
#include "ui/framework/richtext/ui_richlabel.h"

namespace client {

void add_framework_classes() {
    engine::Classes::add<UIDynamicAtlas>();
    engine::Classes::add<RichWidget, UIRichlabel>();
}

}  // namespace client
