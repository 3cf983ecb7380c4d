/*
 * Registers the classes of the toolkit's core, bridge and tools itself, then calls one function
 * for each remaining folder, so a new class in such a folder is listed there and not here. Nothing
 * here guards against a second call.
 */
#include "ui/toolkit/classes.h"

#include "engine/object/describe.h"
#include "ui/toolkit/bridge/ui_behaviour_helper.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/controls/classes.h"
#include "ui/toolkit/controls/motion/classes.h"
#include "ui/toolkit/controls/tweens/classes.h"
#include "ui/toolkit/input/classes.h"
#include "ui/toolkit/sprites/classes.h"
#include "ui/toolkit/text/classes.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"

namespace client {

void add_toolkit_classes() {
    engine::Classes::add<UIHelper, UIBehaviourHelper, UIRect, UIWidget, UIPanel, UIDrawCall, UIRoot,
                         WDGTMath, WDGTTools>();
    add_sprite_classes();
    add_tween_classes();
    add_motion_classes();
    add_input_classes();
    add_text_classes();
    add_control_classes();
}

}  // namespace client
