/*
 * Registers the font and label classes with the engine, and hands its overlay the labels' function
 * for finding a default font.
 */
#include "ui/toolkit/text/classes.h"

#include "engine/graphics/overlay/overlay.h"
#include "engine/object/describe.h"
#include "ui/toolkit/text/ui_font.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/text/ui_label_sdf_ext.h"

namespace client {

void add_text_classes() {
    engine::Classes::add<UIFont, UILabel, UILabelSDFExt>();
    engine::Overlay::font = UILabel::defaultFont;
}

}  // namespace client
