/*
 * Registers the springs, bars, scrolling, layout and dragging controls with `engine::Classes`, one
 * call for each group. A control added to one of these groups needs both its header above and its
 * type in the matching call.
 */
#include "ui/toolkit/controls/motion/classes.h"

#include "engine/object/class_info.h"
#include "ui/toolkit/controls/bars/ui_scroll_bar.h"
#include "ui/toolkit/controls/dragging/ui_drag_drop.h"
#include "ui/toolkit/controls/dragging/ui_drag_object.h"
#include "ui/toolkit/controls/dragging/ui_drag_resize.h"
#include "ui/toolkit/controls/dragging/ui_draggable_camera.h"
#include "ui/toolkit/controls/layout/camera_layouts.h"
#include "ui/toolkit/controls/layout/ui_grid.h"
#include "ui/toolkit/controls/layout/ui_stretch.h"
#include "ui/toolkit/controls/layout/ui_table.h"
#include "ui/toolkit/controls/motion/spring_panel.h"
#include "ui/toolkit/controls/motion/spring_position.h"
#include "ui/toolkit/controls/scrolling/ui_center_on_child.h"
#include "ui/toolkit/controls/scrolling/ui_drag_scroll_view.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/controls/scrolling/ui_wrap_content.h"

namespace client {

void add_motion_classes() {
    using engine::Classes;
    Classes::add<SpringPanel, SpringPosition>();
    Classes::add<UIProgressBar, UIScrollBar, UISlider>();
    Classes::add<DragReceiver, UICenterOnChild, UICenterOnClick, UIDragScrollView, UIScrollView,
                 UIWrapContent>();
    // `ChildLayout` is abstract, but the descriptions of `UIGrid` and `UITable` name it as their
    // base and inherit its settings and functions, so it is listed with them.
    Classes::add<ChildLayout, UIGrid, UIOrthoCamera, UIStretch, UITable, UIViewport>();
    Classes::add<UIDragCamera, UIDragDropContainer, UIDragDropItem, UIDragDropRoot, UIDragObject,
                 UIDragResize, UIDraggableCamera>();
}

}  // namespace client
