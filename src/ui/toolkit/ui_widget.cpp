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

constexpr float kLeastAlpha = 0.001f;

struct Placed {
    Ref<UIWidget> widget;
    Ref<Material> to_adopt;
};
std::vector<Placed> placed;
std::vector<Ref<UIWidget>> fading;
const engine::Reset reset{placed, fading, UIWidget::sizeofThreeDElement};

// Takes those that wait now; the list keeps its memory.
template <typename T, typename Visit>
void drain(std::vector<T>& waiting, Visit visit) {
    if (waiting.empty()) return;
    std::vector<T> taken = std::move(waiting);
    waiting.clear();
    for (const T& item : taken) visit(item);
    taken.clear();
    if (waiting.empty()) waiting = std::move(taken);
}

std::uint8_t truncated_byte(float alpha) {
    return alpha > 0 ? static_cast<std::uint8_t>(std::min(alpha, 1.0f) * 255) : 0;
}

}  // namespace

UIWidget::UIWidget() = default;

UIWidget* UIWidget::Create(SceneObject* parent) { return WDGTTools::AddChild<UIWidget>(parent); }

void UIWidget::set_depth(int depth) {
    depth = std::clamp(depth, kMinDepth, kMaxDepth);
    if (depth == mDepth) return;
    UIPanel* const panel = panel_;
    RemoveFromPanel();
    mDepth = depth;
    if (panel) panel->AddWidget(this);
}

int UIWidget::raycastDepth() {
    if (!panel_) CreatePanel();
    const std::int64_t depth = std::int64_t{panel_ ? panel_->depth() : 0} * 1000 + mDepth;
    return static_cast<int>(std::clamp<std::int64_t>(depth, INT32_MIN, INT32_MAX));
}

void UIWidget::BringtoFront() {
    if (UIPanel* panel = panel_ ? panel_ : UIPanel::Find(&transform())) {
        set_depth(WDGTTools::CalculateNextDepth(&panel->object()));
    }
}

std::pair<int, std::uint32_t> UIWidget::order_in_panel() const {
    const Material* const own = const_cast<UIWidget*>(this)->material();
    return {mDepth, own ? own->id() : 0};
}

int UIWidget::PanelCompareFunc(const UIWidget& left, const UIWidget& right) {
    const auto a = left.order_in_panel(), b = right.order_in_panel();
    return a == b ? 0 : a < b ? -1 : 1;
}

int UIWidget::FullCompareFunc(const UIWidget& left, const UIWidget& right) {
    const int by_panel = UIPanel::CompareFunc(left.panel_, right.panel_);
    return by_panel != 0 ? by_panel : PanelCompareFunc(left, right);
}

void UIWidget::set_color(Color color) {
    if (color == mColor) return;
    const bool other_alpha = color.a != mColor.a;
    mColor = color;
    Invalidate(other_alpha);
}

void UIWidget::set_alpha(float alpha) {
    if (std::isnan(alpha) || std::abs(alpha - mColor.a) <= kLeastAlpha) return;
    mColor.a = alpha;
    const bool matters = WidgetActived || !mChildren.empty();
    if (matters && !std::exchange(fade_due_, true)) fading.emplace_back(this);
}

void UIWidget::apply_fades() {
    drain(fading, [](const Ref<UIWidget>& widget) {
        if (!widget) return;
        widget->fade_due_ = false;
        widget->ReChangeAlpha();
    });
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
    if (mDrawCall) mDrawCall->isDirty = true;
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

void UIWidget::refresh_visibility() {
    if (!panel_) return;
    const bool tested = panel_->calculateAlphaType != UIPanel::CalculateAlphaType::AllIsVisible &&
                        !panel_->mForced && (hideIfOffScreen || panel_->hasCumulativeClipping());
    const bool by_panel = !tested || panel_->IsVisible(this);
    UpdateVisibility(CalculateFinalAlpha() > kLeastAlpha, by_panel);
}

void UIWidget::Invalidate(bool includeChildren) {
    set_changed();
    refresh_visibility();
    UIRect::Invalidate(includeChildren);
}

// An alpha that was filled in at a low value is known too coarsely to be told from a vertex's own,
// so one that grows to more than twice that is filled anew.
bool UIWidget::can_fade_in_place() const {
    return hasVertices() && (!fillGeometry || finalAlpha <= 2 * even_alpha_);
}

void UIWidget::ReChangeAlpha() {
    if (panel_) {
        UpdateVisibility(CalculateFinalAlpha() > kLeastAlpha, mIsVisibleByPanel);
        if (can_fade_in_place()) {
            mAlphaChanged = panel_->geometry_due_ = true;
        } else {
            set_changed();
        }
    }
    mChildren.walk([](UIRect& child) { child.ReChangeAlpha(); });
}

void UIWidget::set_changed() {
    mChanged = true;
    if (panel_) panel_->updates_due_ = panel_->geometry_due_ = true;
}

void UIWidget::MarkAsChanged() { set_changed(); }

void UIWidget::SetDirty() {
    if (mDrawCall) {
        mDrawCall->isDirty = true;
    } else if (drawn()) {
        CreatePanel();
    }
}

void UIWidget::request_resources() {
    resources_due_ = true;
    if (panel_) panel_->resources_due_ = true;
}

void UIWidget::request_update() {
    update_due_ = true;
    if (panel_) panel_->updates_due_ = true;
}

void UIWidget::set_every_frame(bool on) {
    every_frame_ = on;
    if (on) request_update();
}

UIPanel* UIWidget::CreatePanel() {
    if (panel_ || !WidgetActived) return panel_;
    if (!mStarted || !FindPanel()) UIPanel::creatingPanelList().add(this);
    return panel_;
}

bool UIWidget::FindPanel() {
    UIPanel* const found = UIPanel::Find(&transform());
    if (!found || found->hasBeenDestroyed) return false;
    if (found->active()) found->start();
    resources_due_ = true;
    found->AddWidget(this);
    CheckLayer();
    Invalidate(false);
    return true;
}

void UIWidget::RebindPanel() {
    if (being_placed_) return;
    if (UIPanel* const panel = panel_) {
        RemoveFromPanel();
        panel->AddWidget(this);
    } else {
        CreatePanel();
    }
}

void UIWidget::RemoveFromPanel() {
    if (panel_) panel_->RemoveWidget(this);
}

void UIWidget::CheckLayer() {
    if (panel_) object().set_layer(panel_->object().layer());
}

void UIWidget::ParentHasChanged() {
    if (panel_ && panel_ != UIPanel::Find(&transform())) RemoveFromPanel();
    UIRect::ParentHasChanged();
    CreatePanel();
}

void UIWidget::set_drawCall(UIDrawCall* drawCall, Material* toAdopt) {
    if (drawCall == mDrawCall) return;
    if (mDrawCall) {
        mDrawCall->widgets.remove(this);
        mDrawCall->isDirty = true;
    }
    mDrawCall = drawCall;
    if (drawCall) {
        drawCall->widgets.add(this);
        drawCall->isDirty = drawCall->widgets_joined_ = true;
    }
    if (onDrawCallChanged || toAdopt) placed.push_back({this, toAdopt});
}

void UIWidget::tell_of_new_draw_calls() {
    drain(placed, [](const Placed& entry) {
        UIWidget* const widget = entry.widget.get();
        if (!widget) return;
        widget->being_placed_ = true;
        if (entry.to_adopt && widget->mDrawCall && widget->material() != entry.to_adopt.get()) {
            widget->set_material(nullptr);
            widget->set_material(entry.to_adopt.get());
        }
        if (const auto callback = widget->onDrawCallChanged) callback(widget->mDrawCall);
        widget->being_placed_ = false;
    });
}

void UIWidget::UpdateSelf() {
    update_due_ = false;
    if (enableFollow) UpdateFollowTarget();
    CheckAnchor();
    if (panel_) OnUpdate();
    if (every_frame_ || enableFollow || anchored_every_frame()) request_update();
}

bool UIWidget::UpdateTransform() {
    const std::uint32_t changes = transform().changes();
    if (changes != seen_changes_ && !panel_->widgetsAreStatic) mMoved = true;
    seen_changes_ = changes;
    if (!mMoved) return mChanged;
    onChange();
    return true;
}

void UIWidget::fill() {
    geometry.Clear();
    const float filled_with = finalAlpha;
    extras_ = {requireUV2(), requireUV3(), requireNormal()};
    if (extras_.any()) {
        OnFill(geometry.verts, geometry.uvs, geometry.cols, extras_.uv2 ? &geometry.uv2s : nullptr,
               extras_.uv3 ? &geometry.uv3s : nullptr, extras_.normal ? &geometry.norms : nullptr);
    } else {
        OnFill(geometry.verts, geometry.uvs, geometry.cols);
    }
    onPostFill(this, geometry);

    // The extra channels may hold colours too.
    const std::uint8_t low = truncated_byte(filled_with), high = engine::to_byte(filled_with);
    const bool even = !extras_.any() && !premultipliedAlpha() &&
                      std::ranges::all_of(geometry.cols.view(), [=](Color32 color) {
                          return color.a == low || color.a == high;
                      });
    even_alpha_ = even ? filled_with : 0;
}

bool UIWidget::place_in_panel() {
    const Matrix4x4 place = space_between(&transform(), panel_ ? &panel_->transform() : nullptr);
    return std::exchange(mLocalToPanel, place) != place;
}

bool UIWidget::UpdateGeometry() {
    const bool had_vertices = hasVertices();
    const bool faded = std::exchange(mAlphaChanged, false), moved = std::exchange(mMoved, false);
    if (std::exchange(mChanged, false)) {
        const bool shows = CalculateFinalAlpha() > kLeastAlpha && isVisible() &&
                           widgetType() != WidgetType::Widget && shader();
        if (fillGeometry && shows) fill();
        if (fillGeometry && !shows) geometry.Clear();
        if (!hasVertices()) return had_vertices;
        place_in_panel();
        geometry.ApplyTransform(mLocalToPanel);
        return true;
    }
    if (!had_vertices) return false;
    if (faded) {
        const std::uint8_t alpha = truncated_byte(finalAlpha);
        for (Color32& color : geometry.cols) color.a = alpha;
    }
    if (!moved || !place_in_panel()) return faded;
    geometry.ApplyTransform(mLocalToPanel);
    return true;
}

void UIWidget::OnInit() {
    UIRect::OnInit();
    RemoveFromPanel();
    mMoved = mChanged = update_due_ = true;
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
    OnRelease();
    UIRect::end();
}

}  // namespace client
