// The widget's life, its place in a panel, and its quads. Its rectangle: `ui_widget_layout.cpp`.
#include "ui/toolkit/ui_widget.h"

#include "engine/color.h"
#include "engine/graphics/shading/material.h"
#include "engine/reset.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

// Keeps a widget registered with a panel and limits the work that a change causes. Changes are
// gathered in `due` through `request`; the panel's pass then calls `UpdateSelf`, `UpdateTransform`
// and `UpdateGeometry`, which refill, recolour or merely move the quads. A widget gets its panel
// in `FindPanel` or waits in `creatingPanelList`, and it joins the same panel again when its depth
// changes. New alphas wait in `fading`, which all widgets share, until `apply_fades` runs.
constexpr float kLeastAlpha = 0.001f;

std::vector<Ref<UIWidget>> fading;
const engine::Reset reset{fading, UIWidget::sizeofThreeDElement};

// Cuts off instead of rounding: 0.5 gives 127. Values above 1 give 255, and a NaN fails the
// comparison and gives 0.
std::uint8_t truncated_byte(float alpha) {
    return alpha > 0 ? static_cast<std::uint8_t>(std::min(alpha, 1.0f) * 255) : 0;
}

}  // namespace

UIWidget::UIWidget() = default;

UIWidget* UIWidget::Create(SceneObject* parent) { return WDGTTools::AddChild<UIWidget>(parent); }

void UIWidget::set_depth(int depth) {
    depth = std::clamp(depth, kMinDepth, kMaxDepth);
    if (depth == mDepth) return;
    mDepth = depth;
    // Leaving and joining again gives the panel the chance to put it at its new place in the
    // order.
    if (panel()) JoinPanel(*panel());
}

int UIWidget::raycastDepth() {
    const UIPanel* const own = CreatePanel();
    // Panel depth 2 and widget depth 30 give 2030. The product is made in 64 bits, since a large
    // panel depth would overflow an int before the clamp.
    const std::int64_t depth = std::int64_t{own ? own->depth() : 0} * 1000 + mDepth;
    return static_cast<int>(std::clamp<std::int64_t>(depth, INT32_MIN, INT32_MAX));
}

void UIWidget::BringtoFront() {
    if (UIPanel* own = panel() ? panel() : UIPanel::Find(&transform())) {
        set_depth(WDGTTools::CalculateNextDepth(&own->object()));
    }
}

std::pair<int, std::uint32_t> UIWidget::order_in_panel() const {
    const Material* const own = const_cast<UIWidget*>(this)->material();
    // At equal depth the material's id decides, so that widgets with one material stand side by
    // side: (3, 7) comes before (3, 9). No material counts as 0.
    return {mDepth, own ? own->id() : 0};
}

int UIWidget::PanelCompareFunc(const UIWidget& left, const UIWidget& right) {
    const auto a = left.order_in_panel(), b = right.order_in_panel();
    return a == b ? 0 : a < b ? -1 : 1;
}

int UIWidget::FullCompareFunc(const UIWidget& left, const UIWidget& right) {
    const int by_panel = UIPanel::CompareFunc(left.panel(), right.panel());
    return by_panel != 0 ? by_panel : PanelCompareFunc(left, right);
}

void UIWidget::set_color(Color color) {
    if (color == mColor) return;
    const bool other_alpha = color.a != mColor.a;
    mColor = color;
    Invalidate(other_alpha);
}

void UIWidget::set_alpha(float alpha) {
    // Steps of up to 0.001 are dropped, measured from the last alpha that was accepted, so a slow
    // fade still gets through once its steps add up.
    if (std::isnan(alpha) || std::abs(alpha - mColor.a) <= kLeastAlpha) return;
    mColor.a = alpha;
    const bool matters = WidgetActived || !mChildren.empty();
    // The flag keeps a widget from being listed twice, however often its alpha is set before the
    // next `apply_fades`.
    if (matters && !std::exchange(fades_, true)) fading.emplace_back(this);
}

void UIWidget::apply_fades() {
    for (std::size_t i = 0; i < fading.size(); ++i) {  // more may join
        // A copy, because a widget that joins during the loop may make the vector reallocate.
        const Ref<UIWidget> widget = fading[i];
        if (!widget) continue;
        // Cleared before the call, so that an alpha set from within it lists the widget again and
        // is handled by this same loop.
        widget->fades_ = false;
        widget->ReChangeAlpha();
    }
    fading.clear();
}

Texture* UIWidget::mainTexture() {
    const Material* const own = material();
    return own ? own->main_texture() : nullptr;
}

Shader* UIWidget::shader() {
    const Material* const own = material();
    return own ? own->shader() : nullptr;
}

void UIWidget::set_onRender(std::function<void(Material*)> callback) {
    mOnRender = std::move(callback);
    if (drawCall()) drawCall()->isDirty = true;
}

bool UIWidget::UpdateVisibility(bool visibleByAlpha, bool visibleByPanel) {
    if (mIsVisibleByAlpha == visibleByAlpha && mIsVisibleByPanel == visibleByPanel) return false;
    mIsVisibleByAlpha = visibleByAlpha;
    mIsVisibleByPanel = visibleByPanel;
    set_changed();
    return true;
}

void UIWidget::SetVisibleByPanel(bool visible) {
    visibleByPanel = visible;
    if (ignorCaculateVisible && visible != mIsVisibleByPanel) set_changed();
}

void UIWidget::Invalidate(bool includeChildren) {
    set_changed();
    if (panel()) panel()->test_visibility(*this, panel()->hasCumulativeClipping());
    UIRect::Invalidate(includeChildren);
}

// An alpha that was filled in at a low value is known too coarsely to be told from a vertex's own,
// so one that grows to more than twice that is filled anew.
bool UIWidget::can_fade_in_place() const {
    // Filled at 0.1, it fades in place up to 0.2, and at 0.3 it is filled anew. An `even_alpha_`
    // of 0 permits only a fade to 0. Quads that the owner filled are always recoloured, as
    // `OnFill` could not make them again.
    return hasVertices() && (!fillGeometry || finalAlpha <= 2 * even_alpha_);
}

void UIWidget::ReChangeAlpha() {
    if (panel()) {
        UpdateVisibility(CalculateFinalAlpha() > kLeastAlpha, mIsVisibleByPanel);
        const bool in_place = can_fade_in_place();
        // If the visibility has just changed, a fill is already due as well, and `UpdateGeometry`
        // lets the fill win over the fade.
        request({.fill = !in_place, .fade = in_place});
    }
    mChildren.walk([](UIRect& child) { child.ReChangeAlpha(); });
}

void UIWidget::request(Due more) {
    // Without a panel the request is not lost: it stays in `due`.
    due |= more;
    if (panel()) panel()->request(more);
}

void UIWidget::MarkAsChanged() { set_changed(); }

void UIWidget::SetDirty() {
    if (drawCall()) {
        drawCall()->isDirty = true;
    } else if (drawn()) {
        CreatePanel();
    }
}

void UIWidget::set_every_frame(bool on) {
    every_frame_ = on;
    if (on) request_update();
}

UIPanel* UIWidget::CreatePanel() {
    if (panel() || !WidgetActived) return panel();
    // Before its start a widget does not even look for a panel but is put on the waiting list. The
    // result may therefore be null.
    if (!mStarted || !FindPanel()) UIPanel::creatingPanelList().add(this);
    return panel();
}

bool UIWidget::waits_for_panel() const { return UIPanel::creatingPanelList().contains(this); }

bool UIWidget::FindPanel() {
    UIPanel* const found = UIPanel::Find(&transform());
    if (!found || found->hasBeenDestroyed) return false;
    // Starting the panel may run other code, so `JoinPanel`, `CheckLayer` and `Invalidate` each
    // test again what they rely on.
    if (found->active()) found->start();
    request_resources();
    JoinPanel(*found);
    CheckLayer();
    Invalidate(false);
    return true;
}

void UIWidget::JoinPanel(UIPanel& joined) {
    if (!WidgetActived || joined.hasBeenDestroyed) return;
    // It has to leave first even when `joined` is the panel it is in: `set_depth` and
    // `RebindPanel` use that to be sorted in anew.
    RemoveFromPanel();
    joined.AddWidget(*this);
    set_changed();  // a label's text needs no new layout
    CheckAnchor();
}

void UIWidget::RebindPanel() {
    if (being_told) return;
    if (panel()) {
        JoinPanel(*panel());
    } else {
        CreatePanel();
    }
}

void UIWidget::RemoveFromPanel() {
    if (panel()) panel()->RemoveWidget(*this);
}

void UIWidget::CheckLayer() {
    if (panel()) object().set_layer(panel()->object().layer());
}

void UIWidget::ParentHasChanged() {
    // A move below the same panel keeps the membership, and then `CreatePanel` has nothing to do.
    if (panel() && panel() != UIPanel::Find(&transform())) RemoveFromPanel();
    UIRect::ParentHasChanged();
    CreatePanel();
}

void UIWidget::UpdateSelf() {
    // Cleared first, so that an update requested by the hooks below is kept for the next pass.
    due.update = false;
    if (mFollowTarget) UpdateFollowTarget();
    CheckAnchor();
    // Anchoring may call `onChange`, which may have taken the widget out of its panel.
    if (panel()) OnUpdate();
    if (every_frame_ || mFollowTarget || anchored_every_frame()) request_update();
}

bool UIWidget::UpdateTransform() {
    const std::uint32_t changes = transform().changes();
    // Needs a panel. In a static one the count is still taken over below, so a move made meanwhile
    // is not made up for later.
    due.move |= changes != seen_changes && !panel()->widgetsAreStatic;
    seen_changes = changes;
    if (!due.move) return due.fill;
    onChange();
    return true;
}

void UIWidget::fill() {
    geometry.Clear();
    // Kept aside, because `OnFill` and `onPostFill` may change `finalAlpha`.
    const float filled_with = finalAlpha;
    const ExtraChannels extras = geometry.extras = {requireUV2(), requireUV3(), requireNormal()};
    if (extras.any()) {
        OnFill(geometry.verts, geometry.uvs, geometry.cols, extras.uv2 ? &geometry.uv2s : nullptr,
               extras.uv3 ? &geometry.uv3s : nullptr, extras.normal ? &geometry.norms : nullptr);
    } else {
        OnFill(geometry.verts, geometry.uvs, geometry.cols);
    }
    onPostFill(this, geometry);

    // The extra channels may hold colours too.
    const std::uint8_t low = truncated_byte(filled_with), high = engine::to_byte(filled_with);
    // Either byte counts as the widget's own alpha, since a subclass may cut off or round.
    // Premultiplied colours are ruled out because their red, green and blue depend on the alpha
    // too.
    const bool even = !extras.any() && !premultipliedAlpha() &&
                      std::ranges::all_of(geometry.cols.view(), [=](Color32 color) {
                          return color.a == low || color.a == high;
                      });
    even_alpha_ = even ? filled_with : 0;
}

bool UIWidget::place_in_panel() {
    const Matrix4x4 place = space_between(&transform(), panel() ? &panel()->transform() : nullptr);
    return std::exchange(mLocalToPanel, place) != place;
}

bool UIWidget::UpdateGeometry() {
    const bool had_vertices = hasVertices();
    const Due now = due;
    // Cleared before any hook runs, so that what `OnFill` asks for stays due.
    due.fill = due.fade = due.move = false;
    if (now.fill) {
        const bool shows = CalculateFinalAlpha() > kLeastAlpha && isVisible() &&
                           widgetType() != WidgetType::Widget && shader();
        if (fillGeometry && shows) fill();
        if (fillGeometry && !shows) geometry.Clear();
        // With nothing left to draw, the answer is still true if there were quads before or a draw
        // call is held, so that the old ones get removed.
        if (!hasVertices()) return had_vertices || drawCall();  // its owner may have emptied it
        place_in_panel();
        // Needed even if the matrix is the same as before, since the vertices are new.
        geometry.ApplyTransform(mLocalToPanel);
        return true;
    }
    if (!had_vertices) return false;
    if (now.fade) {
        const std::uint8_t alpha = truncated_byte(finalAlpha);
        for (Color32& color : geometry.cols) color.a = alpha;
    }
    // If the widget moved together with its panel, the matrix is unchanged and the quads need not
    // be handed over for the move.
    if (!now.move || !place_in_panel()) return now.fade;
    geometry.ApplyTransform(mLocalToPanel);
    return true;
}

void UIWidget::OnInit() {
    UIRect::OnInit();
    RemoveFromPanel();
    request({.update = true, .fill = true, .move = true});
    // A default size with a large scale marks an older layout: a scale of (200, 50, 1) has a
    // length of about 206. The upgrade reads the scale, so it must come before the reset to 1.
    if (mWidth == 100 && mHeight == 100 && glm::length(transform().local_scale()) > 8) {
        UpgradeFrom265();
        transform().set_local_scale(Vector3(1));
    }
}

void UIWidget::enable() {
    UIRect::enable();
    CreatePanel();
}

void UIWidget::start() {
    UIRect::start();
    CreatePanel();
}

void UIWidget::disable() {
    RemoveFromPanel();
    // Otherwise a disabled widget would go on waiting for a panel.
    UIPanel::creatingPanelList().remove(this);
    UIRect::disable();
}

void UIWidget::end() {
    hasBeenDestroyed = true;
    onChange = nullptr;
    onVisibleChange = nullptr;
    onPostFill = nullptr;
    onDrawCallChanged = nullptr;
    hitCheck = nullptr;
    mOnRender = nullptr;
    geometry.Destroy();
    // Called here and not in a destructor, where the subclass's override would no longer be
    // reached.
    OnRelease();
    UIRect::end();
}

}  // namespace client
