#include "ui/toolkit/input/classes.h"

#include "engine/object/describe.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/input/ui_event_listener.h"

namespace client {

void add_input_classes() { engine::Classes::add<UICamera, UIEventListener>(); }

}  // namespace client
