// The console window of `UIHelper`. It needs no content but the default font.

#include "core/util/util.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/reset.h"
#include "resources/update/ui_load_panel.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/controls/bars/ui_scroll_bar.h"
#include "ui/toolkit/controls/scrolling/ui_drag_scroll_view.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/controls/tweens/tween_scale.h"
#include "ui/toolkit/input/ui_event_listener.h"
#include "ui/toolkit/input/ui_input.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

constexpr Color kWhite{1, 1, 1, 1};

// The toggle below never clears this itself: opening a second time relies on the reference testing
// false once its object has been destroyed.
Ref<SceneObject> open_window;
const engine::Reset reset{open_window};

// Makes the sliced look that the plates of this window share. `at` is relative to the parent, and
// the caller may still change the returned widget, as the inner frame does.
UITexture& add_plate(SceneObject& parent, Vector2 at, int width, int height, Color color,
                     int depth) {
    UITexture& plate = *WDGTTools::AddChild<UITexture>(&parent);
    plate.set_mainTexture(WDGTTools::SpriteTexture());
    plate.set_type(UITexture::Type::Sliced);
    plate.set_border(Vector4(10));
    plate.SetDimensions(width, height);
    plate.set_color(color);
    plate.set_depth(depth);
    plate.transform().set_local_position({at, 0});
    return plate;
}

// Gives the widget a collider, so that it can receive touches, and returns its object so that a
// component or listener can be added in the same expression. Callers set the widget's size first.
SceneObject& touchable(UIWidget& widget) {
    WDGTTools::AddWidgetCollider(&widget.object());
    return widget.object();
}

void add_inner_frame(SceneObject& window) {
    UITexture& frame = add_plate(window, {-1, -1}, 894, 494, {0.345f, 0.345f, 0.345f, 0.36f}, 2);
    // Replaces the sliced look that `add_plate` has just set: the strip is tiled, and with a
    // border of 0 no edge is kept apart from the pattern.
    frame.set_mainTexture(WDGTTools::SpriteStripTexture());
    frame.set_type(UITexture::Type::Tiled);
    frame.set_border(Vector4(0));
}

UIScrollBar* add_scroll_bar(SceneObject& window) {
    UITexture& track = add_plate(window, {471, -1}, 20, 494, {0.8f, 0.985f, 0.776f, 1}, 2);
    auto* const bar = touchable(track).add_component<UIScrollBar>();
    bar->set_backgroundWidget(&track);
    // The thumb is a child of the track, so it follows the track's position, and its depth of 3
    // puts it over the track's 2.
    bar->set_foregroundWidget(&add_plate(track.object(), {0, 0}, 36, 494, kWhite, 3));
    bar->set_barSize(0.1f);
    bar->set_value(0);
    bar->set_fillDirection(UIScrollBar::FillDirection::TopToBottom);
    return bar;
}

SceneObject& add_scroll_area(SceneObject& window) {
    UIPanel& panel = *UIPanel::Create(&window);
    panel.set_name("Scroll");
    panel.transform().set_local_position({-284, 141, 0});
    panel.set_clipping(UIPanel::Clipping::SoftClip);
    // The centre undoes the panel's own offset: -284 + 284 = 0 and 141 - 138 = 3, so the region of
    // 880 by 480 lies around (0, 3) of the window.
    panel.set_baseClipRegion({284, -138, 880, 480});
    // One above the window's own panel at 90003, so that the text is drawn over the plates.
    panel.set_depth(90004);
    UIScrollView& view = *panel.object().add_component<UIScrollView>();
    view.movement = UIScrollView::Movement::Vertical;
    view.showScrollBars = UIScrollView::ShowCondition::Always;
    // The bar hangs under the window and not under this panel; otherwise it would be clipped and
    // scrolled along with the text.
    view.verticalScrollBar = add_scroll_bar(window);
    return panel.object();
}

void add_input_label(SceneObject& area, Ref<UIInput> input) {
    UILabel* const label = UILabel::Create(&area);
    label->set_name("InputLabel");
    label->set_pivot(UIWidget::Pivot::TopLeft);
    // Within the window the top left corner comes to -284 - 141 = -425 and 141 + 90 = 231. With a
    // width of 850 the lines run from -425 to 425, inside the clip region's -440 to 440.
    label->transform().set_local_position({-141, 90, 0});
    // The width stays fixed and long code grows downwards, which gives the view something to
    // scroll; the collider is set below to follow that growth.
    label->set_overflowMethod(UILabel::Overflow::ResizeHeight);
    label->set_width(850);
    label->set_supportEncoding(false);  // "t[10]" is no markup
    label->set_text(UILoadPanel::text("type_lua", "输入lua代码"));
    touchable(*label).add_component<UIDragScrollView>();
    label->autoResizeBoxCollider = true;
    input->label = label;
    // Its collider covers the field's.
    UIEventListener::Get(&label->object())->onClick = [input](SceneObject*) {
        // The listener may outlive the field, so it holds a `Ref` and tests it at each click.
        if (input) input->set_isSelected(true);
    };
}

void add_run_button(SceneObject& window, Ref<UIInput> input) {
    SceneObject& button = touchable(add_plate(window, {400, -270}, 100, 40, kWhite, 2));
    UILabel& label = *UILabel::Create(&button);
    label.set_text(UILoadPanel::text("run", "执行"));
    label.set_color({0, 0, 0, 1});
    label.set_depth(3);
    UIEventListener::Get(&button)->onClick = [input](SceneObject*) {
        // The text is read at the click, not when the button is made. The copy lasts until the
        // call returns, so the script may change the field or close the window while it runs.
        if (input) Util::DoLuaString(std::string(input->value()));
    };
}

SceneObject& make_window(SceneObject& root) {
    UIPanel& panel = *UIPanel::Create(&root);
    panel.set_name("LuaTestPanel");
    panel.set_depth(90003);
    SceneObject& window = panel.object();

    UITexture& back = add_plate(window, {0, 0}, 900, 500, {0.7f, 0.7f, 0.7f, 0.1f}, 1);
    // The field sits on the back plate and must exist before the button and the label, which both
    // keep a reference to it.
    UIInput* const input = touchable(back).add_component<UIInput>();
    add_inner_frame(window);
    add_run_button(window, input);
    add_input_label(add_scroll_area(window), input);

    window.transform().set_local_position({-50, -50, 0});
    window.transform().set_local_scale({0.7f, 0.7f, 1});
    // The window starts at the scale of 0.7 set above and springs to full size, so that scale has
    // to be set before the tween begins.
    TweenScale::Begin(&window, 0.7f, Vector3(1))->method = TweenType::Elastic_EaseOut;
    return window;
}

}  // namespace

void UIHelper::ShowLuaTestWindow() {
    const UIRoot* const root = UIRoot::ActiveMainRoot();
    // Only a call that opens the window leaves this true. Without an active root nothing can be
    // opened, and the call takes the closing branch.
    showLuaWindow = !open_window && root;
    if (showLuaWindow) {
        open_window = &make_window(root->object());
    } else {
        engine::destroy_now(open_window.get());
    }
}

}  // namespace client
