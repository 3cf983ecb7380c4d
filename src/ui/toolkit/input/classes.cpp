/*
 * Registers the six classes of the toolkit's input with the engine in a single call, so that
 * add_toolkit_classes needn't name them.
 */
#include "ui/toolkit/input/classes.h"

#include "engine/object/describe.h"
#include "ui/toolkit/input/ui_button.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/input/ui_event_listener.h"
#include "ui/toolkit/input/ui_input.h"

namespace client {

void add_input_classes() {
    engine::Classes::add<UICamera, UIEventListener, UIWidgetContainer, UIButton, ExUIButton,
                         UIInput>();
}

}  // namespace client
