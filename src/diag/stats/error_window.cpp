/*
 * Builds a popup from widgets in code and feeds it from the errors that wait in `StatHelper`.
 * update() looks each frame whether the window has to be cleared away, built or shown, and from
 * then on confirm() moves it forward with each press. `showing` links the two: while it is set,
 * update() leaves the text alone, and once confirm() clears it, the next error pops the window up
 * again. A hidden window is kept and reused, so showing has to work for a new one and an old one
 * alike.
 */
#include "diag/stats/error_window.h"

#include "core/settings/client_info.h"
#include "diag/stats/stat_helper.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "engine/scene/lasting.h"
#include "engine/scene/layers.h"
#include "resources/update/ui_load_panel.h"
#include "ui/toolkit/controls/bars/ui_scroll_bar.h"
#include "ui/toolkit/controls/scrolling/ui_drag_scroll_view.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/controls/tweens/tween_scale.h"
#include "ui/toolkit/input/ui_event_listener.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

// The scroll area is a panel of its own and takes this depth plus one, so the text lies above the
// box.
constexpr int kPanelDepth = 90000;

struct Size {
    int width, height;
};
// Sizes and positions that differ between upright and wide screens. Positions count from the
// window's centre, except that of the text.
struct Layout {
    Size background, frame;
    Vector2 button;
    Size clip;
    Vector2 text;  // in the scroll area
    int text_width;
    Vector2 scroll_bar;
    int bar_height;
};
// The text's place adds to the scroll area's (-284, 141): 59 - 284 = -225 and 286 + 141 = 427.
// With a width of 450 it runs from -225 to 225, which leaves 15 on either side of the 480 wide
// clip.
constexpr Layout kPortrait{{500, 900}, {494, 894}, {200, -480}, {480, 880},
                           {59, 286},  450,        {285, -1},   894};
// The same sum gives -141 - 284 = -425, so 850 of text again leaves 15 on either side of the 880
// wide clip.
constexpr Layout kLandscape{{900, 500}, {894, 494}, {400, -270}, {880, 480},
                            {-141, 90}, 850,        {471, -1},   494};

void place(const engine::Component& component, Vector2 position) {
    component.transform().set_local_position({position, 0});
}

UITexture* add_picture(SceneObject* parent, Texture* texture, UIBasicSprite::Type type, Size size,
                       Color color, int depth) {
    auto* const picture = WDGTTools::AddWidget<UITexture>(parent);
    picture->set_mainTexture(texture);
    picture->set_type(type);
    // A sliced picture needs borders: these ten units at each edge keep their size while the
    // middle stretches.
    if (type == UIBasicSprite::Type::Sliced) picture->set_border(Vector4(10));
    picture->SetDimensions(size.width, size.height);
    picture->set_color(color);
    picture->set_depth(depth);
    return picture;
}

UITexture* add_box(SceneObject* parent, Size size, Color color, int depth) {
    return add_picture(parent, WDGTTools::SpriteTexture(), UIBasicSprite::Type::Sliced, size, color,
                       depth);
}

}  // namespace

ErrorWindow& ErrorWindow::CreateInstance() { return engine::lasting<ErrorWindow>(); }

// Scripts can reach the window's objects as they can all others.
bool ErrorWindow::is_whole() const { return errorWindowPanel && scroll_view_ && errText; }

// Clears `showing` too; otherwise update() would take the destroyed window for a visible one and
// never build another.
void ErrorWindow::take_down() {
    showing = false;
    engine::destroy_now(errorWindow.get());
}

// Its button calls this component.
void ErrorWindow::end() { take_down(); }

void ErrorWindow::update() {
    // Has to come before InitWindow(), which builds nothing while `errorWindow` exists and so
    // couldn't repair a window that lacks its label.
    if (!is_whole()) take_down();
    // The test for a root also protects InitWindow(), which takes the first one from the list
    // unchecked.
    if (showing || UIRoot::list().empty() || !StatHelper::NeedShowErrorWindow()) return;
    InitWindow();
    // A reused window still has the scale that its last pop ended with, so it is set back first.
    // The pop ends at 1.2, where the upright box of 500 by 900 covers 600 by 1080.
    errorWindow->transform().set_local_scale({0.7f, 0.7f, 1});
    auto* const pop = TweenScale::Begin(errorWindow.get(), 0.7f, {1.2f, 1.2f, 1});
    pop->method = TweenType::Elastic_EaseOut;
    pop->ResetToBeginning();
    showing = true;
    errorWindowPanel->set_alpha(1);
    // The caption isn't part of is_whole(), so it may be gone while the rest still works.
    if (caption_) caption_->set_text(UILoadPanel::text("confirm", "确定"));
    show_next();
}

// Takes the error off the queue as soon as it is on screen. Callers make sure that one waits and
// that the label exists.
void ErrorWindow::show_next() {
    errText->set_text(StatHelper::GetFirstErrorInfo());
    StatHelper::RemoveFirstErrorInfo();
}

// With two errors waiting, update() shows the first, one press shows the second, and the next
// press hides the window.
void ErrorWindow::confirm() {
    // Part of the window may have ended since the last update(), which clears it away in its next
    // turn.
    if (!is_whole()) return;
    if (StatHelper::NeedShowErrorWindow()) {
        show_next();
        // Comes after the new text is set, so that it is shown from its beginning however far the
        // last one was scrolled.
        scroll_view_->ResetPosition();
    } else {
        showing = false;
        errorWindowPanel->set_alpha(0);
    }
}

void ErrorWindow::InitWindow() {
    if (errorWindow) return;
    // The layout is chosen when the window is built; a later turn of the screen changes nothing
    // until it is built anew.
    const Layout& layout = ClientInfo::IsHorizontal ? kLandscape : kPortrait;
    const int layer = engine::Layers::find("UI");

    errorWindowPanel = WDGTTools::AddChild<UIPanel>(&UIRoot::list()[0]->object());
    errorWindowPanel->set_depth(kPanelDepth);
    SceneObject* const window = &errorWindowPanel->object();
    window->set_name("ErrorPanel");
    window->set_layer(layer);
    errorWindow = window;

    UITexture* const background = add_box(window, layout.background, {0.7f, 0.7f, 0.7f, 1}, 1);
    background->set_alpha(0.5f);
    WDGTTools::AddWidgetCollider(&background->object());  // so that touches don't reach the game
    // The frame is six units smaller than the box in both directions and lies one depth above it.
    place(*add_picture(window, WDGTTools::SpriteStripTexture(), UIBasicSprite::Type::Tiled,
                       layout.frame, {0.345f, 0.345f, 0.345f, 0.36f}, 2),
          {-1, -1});

    UITexture* const button = add_box(window, {100, 40}, {1, 1, 1, 1}, 2);
    place(*button, layout.button);
    WDGTTools::AddWidgetCollider(&button->object());
    // Called for press and release alike; acting on both would skip an error with each tap.
    UIEventListener::Get(&button->object())->onPress = [this](SceneObject*, bool pressed) {
        if (pressed) confirm();
    };
    caption_ = UILabel::Create(&button->object(), "", 24);
    caption_->set_color({0, 0, 0, 1});
    caption_->set_depth(3);

    scroll_view_ = WDGTTools::AddChild<UIScrollView>(window);
    SceneObject* const scroll = &scroll_view_->object();
    scroll->set_name("Scroll");
    scroll->set_layer(layer);
    place(*scroll_view_, {-284, 141});
    UIPanel* const clip = scroll_view_->panel();
    clip->set_depth(kPanelDepth + 1);
    clip->set_clipping(UIPanel::Clipping::SoftClip);
    // Centre and size, counted from the scroll area: (-284, 141) plus (284, -138) puts the centre
    // at (0, 3) in the window.
    clip->set_baseClipRegion({284, -138, layout.clip.width, layout.clip.height});
    scroll_view_->movement = UIScrollView::Movement::Vertical;
    scroll_view_->showScrollBars = UIScrollView::ShowCondition::Always;

    errText = UILabel::Create(scroll, "", 24);
    errText->set_supportEncoding(false);                 // an error shows as it is
    errText->set_effectStyle(UILabel::Effect::Outline);  // the game shines through
    errText->set_effectColor({0.1f, 0.1f, 0.1f, 1});
    errText->set_pivot(UIWidget::Pivot::TopLeft);
    // The width stays fixed and long errors grow in height. With the pivot at the top left they
    // grow downwards, so the first line keeps its place.
    errText->set_overflowMethod(UILabel::Overflow::ResizeHeight);
    errText->set_width(layout.text_width);
    place(*errText, layout.text);
    WDGTTools::AddWidgetCollider(&errText->object());
    // The collider follows the text's height, so a drag can start anywhere on a long error.
    errText->autoResizeBoxCollider = true;
    errText->object().add_component<UIDragScrollView>()->scrollView = scroll_view_;

    UITexture* const track = add_box(window, {20, layout.bar_height}, {0.8f, 0.985f, 0.776f, 1}, 2);
    place(*track, layout.scroll_bar);
    WDGTTools::AddWidgetCollider(&track->object());
    UITexture* const thumb = add_box(&track->object(), {36, layout.bar_height}, {1, 1, 1, 1}, 3);
    auto* const bar = track->object().add_component<UIScrollBar>();
    bar->set_foregroundWidget(thumb);
    bar->set_backgroundWidget(track);
    bar->set_barSize(0.1f);
    bar->set_value(0);
    bar->set_fillDirection(UIScrollBar::FillDirection::TopToBottom);
    // Joined to the view last, when the bar has its track, thumb and direction.
    scroll_view_->verticalScrollBar = bar;
}

void ErrorWindow::describe(engine::Describe<ErrorWindow>& c) { c.base<Component>(); }

}  // namespace client
