/*
 * Adds the panel helpers' classes, and the data record that shares its fields with `HUDText`, to
 * the engine's classes in one call; a new one needs its header above and its name there.
 */
#include "ui/framework/panels/classes.h"

#include "engine/object/class_info.h"
#include "ui/framework/panels/hud_text.h"
#include "ui/framework/panels/particle_clip_helper.h"
#include "ui/framework/panels/scroll_uv_helper.h"
#include "ui/framework/panels/ui_book.h"
#include "ui/framework/panels/ui_depth_helper.h"
#include "ui/framework/panels/ui_fade_in_out_panel.h"
#include "ui/framework/panels/ui_focus_to_circle_panel.h"
#include "ui/framework/panels/ui_follow_target.h"

namespace client {

void add_panel_classes() {
    engine::Classes::add<HUDText, HUDTextData, ParticleClipHelper, ScrollUVHelper, UIBook,
                         UIDepthHelper, UIFadeInOutPanel, UIFocusToCirclePanel, UIFollowTarget>();
}

}  // namespace client
