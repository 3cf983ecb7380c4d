// The panel's life, its clip region and its widgets. The pass: `ui_panel_pass.cpp`.
#include "ui/toolkit/ui_panel.h"

#include "core/log/vlog.h"
#include "engine/finite.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/textures/texture.h"
#include "engine/physics/rigid_body.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/motion/spring_position.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_root.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

// True when at least one component is more than 0.001 apart. A NaN fails the comparison, so it
// counts as no difference and the setters that ask here keep their old value.
template <typename Vector>
bool differs(Vector a, Vector b) {
    return glm::any(glm::greaterThan(glm::abs(a - b), Vector(0.001f)));
}

// Runs bottom left, top left, top right, bottom right: middle (10, 0) and size (4, 2) give (8,
// -1), (8, 1), (12, 1), (12, -1). Entries 0 and 2 are opposite corners, which `overlaps` relies
// on.
Corners corners_of(Vector2 middle, Vector2 size) {
    const Vector2 low = middle - size / 2.0f, high = middle + size / 2.0f;
    return {Vector3(low, 0), Vector3(low.x, high.y, 0), Vector3(high, 0),
            Vector3(high.x, low.y, 0)};
}

}  // namespace

UIPanel::UIPanel() = default;

// The list is never freed, so panels that go away during static destruction still find it.
ChangingList<UIPanel>& UIPanel::panels() {
    static auto* const list = new ChangingList<UIPanel>(&UIPanel::place_);
    return *list;
}

ChangingList<PanelEntry>& UIPanel::creatingPanelList() {
    static auto* const list = new ChangingList<PanelEntry>(&PanelEntry::place);
    return *list;
}

std::vector<UIPanel*> UIPanel::list() {
    std::vector<UIPanel*> all = panels().members();
    std::ranges::sort(all, [](UIPanel* a, UIPanel* b) { return CompareFunc(a, b) < 0; });
    return all;
}

// One above the highest depth in use. The cap keeps the addition from overflowing: with a panel at
// INT32_MAX the answer is INT32_MAX again, and the ids then decide the order.
int UIPanel::nextUnusedDepth() {
    const std::vector<UIPanel*> all = list();
    return all.empty() ? 0 : std::min(all.back()->mDepth, INT32_MAX - 1) + 1;
}

// Ids break ties between equal depths, so two different panels never compare as equal. Null on
// either side gives 0.
int UIPanel::CompareFunc(const UIPanel* a, const UIPanel* b) {
    if (!a || !b || a == b) return 0;
    return std::pair(a->mDepth, a->id()) < std::pair(b->mDepth, b->id()) ? -1 : 1;
}

UIPanel* UIPanel::Find(Transform* transform, bool createIfMissing, int layer) {
    if (!transform) return nullptr;
    UIPanel* const found = transform->object().component_in_parents<UIPanel>(true);
    return found || !createIfMissing ? found : WDGTTools::CreateUI(false, layer, transform);
}

UIPanel* UIPanel::Create(SceneObject* parent) { return WDGTTools::AddChild<UIPanel>(parent); }

// Depth decides the order of the pass and of the render queues, so a new one has the list sorted
// again.
void UIPanel::set_depth(int depth) {
    if (std::exchange(mDepth, depth) != depth) list_changed();
}

// The step is measured from the stored alpha, so a slow fade isn't lost: small steps add up until
// they exceed 0.001. NaN needs its own test, since it would fail the comparison and be stored.
void UIPanel::set_alpha(float alpha) {
    alpha = engine::clamp01(alpha);
    if (std::isnan(alpha) || std::abs(alpha - mAlpha) <= 0.001f) return;
    mAlpha = alpha;
    SetDirty();
}

void UIPanel::set_clipping(Clipping clipping) {
    if (std::exchange(mClipping, clipping) != clipping) InvalidateClipping();
}

void UIPanel::set_baseClipRegion(Vector4 region) {
    if (!differs(region, mClipRange)) return;
    mClipRange = region;
    InvalidateClipping();
    onClipRegionChanged();
    onClipMove(this);
}

void UIPanel::set_clipOffset(Vector2 offset) {
    if (!differs(offset, mClipOffset)) return;
    mClipOffset = offset;
    InvalidateClipping();
    onClipMove(this);
}

// Panels further down are marked too, as their widgets are also tested against this panel's
// region. The mark makes `update_geometries` test visibility again even when no widget moved.
void UIPanel::InvalidateClipping() {
    mResized = true;
    panels().walk([this](UIPanel& other) {
        for (UIPanel* above = other.parentPanel(); above; above = above->parentPanel()) {
            if (above == this) other.mResized = true;
        }
    });
}

// The size comes from `GetViewSize`, so without clipping this is a region of the screen's size
// around the stored middle.
Vector4 UIPanel::finalClipRegion() { return {Vector2(mClipRange) + mClipOffset, GetViewSize()}; }

Texture* UIPanel::clipTexture() const { return mClipTexture.get(); }
void UIPanel::set_clipTexture(Texture* texture) { mClipTexture = texture; }

int UIPanel::clipCount() const {
    int count = 0;
    for (const UIPanel* panel = this; panel; panel = panel->parentPanel()) {
        count += panel->hasClipping();
    }
    return count;
}

Vector2 UIPanel::GetViewSize() {
    return mClipping == Clipping::None ? WDGTTools::screenSize()
                                       : Vector2(mClipRange.z, mClipRange.w);
}

Vector2 UIPanel::GetWindowSize() {
    const UIRoot* const top = root();
    return WDGTTools::screenSize() * (top ? top->pixelSizeAdjustment() : 1);
}

// Without clipping or `anchorOffset` the corners are those of the camera's view, at the panel's
// distance along the camera's forward axis, so they stay put when the panel moves sideways.
// Otherwise they are built in the panel's own space and carried into `space`; null stands for the
// world.
Corners UIPanel::corners_in(Transform* space) {
    Camera* const camera = mClipping == Clipping::None && !anchorOffset ? anchorCamera() : nullptr;
    if (camera) {
        const Transform& eye = camera->transform();
        const float depth = glm::dot(transform().position() - eye.position(), eye.forward());
        return WDGTTools::GetWorldCorners(camera, depth, space);
    }
    const Corners own = mClipping == Clipping::None
                            ? corners_of(Vector2(0), GetWindowSize())
                            : corners_of(Vector2(finalClipRegion()), GetViewSize());
    return transformed(space_between(&transform(), space), own);
}

Corners UIPanel::localCorners() { return corners_in(&transform()); }
Corners UIPanel::worldCorners() { return corners_in(nullptr); }
Sides UIPanel::GetSides(Transform* relativeTo) { return sides_of(corners_in(relativeTo)); }

// Sizes are rounded, then made even by clearing the lowest bit, and are at least 2: 7 becomes 6,
// and 1 becomes 0 and then 2. An even size has its edges on whole units around a whole middle.
void UIPanel::SetRect(float x, float y, float width, float height) {
    const auto even = [](float size) {
        return float(std::max(2, WDGTMath::RoundHalfUp(size) & ~1));
    };
    set_baseClipRegion(
        {WDGTMath::RoundHalfUp(x), WDGTMath::RoundHalfUp(y), even(width), even(height)});
}

// Anchors work in the parent's space, the region in the panel's, so the origin is added before and
// taken off after. With the panel at x = 100, no offset and anchored sides at 50 and 250, the
// region gets middle 150 - 100 = 50 and width 200. The panel itself doesn't move; only its region
// does.
void UIPanel::OnAnchor() {
    if (mClipping == Clipping::None) return;
    const Vector2 origin = Vector2(transform().local_position()) + mClipOffset;
    const Vector2 size = GetViewSize(), low = origin + Vector2(mClipRange) - size / 2.0f;
    const Vector4 sides = anchored_sides({low, low + size});
    const Vector2 from(sides.x, sides.y), to(sides.z, sides.w);
    set_baseClipRegion({(from + to) / 2.0f - origin, glm::max(to - from, Vector2(2))});
}

// Compares bounding boxes, so a turned widget may count as overlapping though only its box does.
// Boxes that just touch overlap.
bool UIPanel::overlaps(const Corners& corners) {
    Vector2 low = corners[0], high = low;
    for (const Vector3& corner : corners) {
        low = glm::min(low, Vector2(corner));
        high = glm::max(high, Vector2(corner));
    }
    // Without clipping, what counts is the window, in the panel's own units.
    const Corners own = mClipping == Clipping::None
                            ? localCorners()
                            : corners_of(Vector2(finalClipRegion()), GetViewSize());
    const Vector2 min = glm::min(own[0], own[2]), max = glm::max(own[0], own[2]);
    return !(high.x < min.x || high.y < min.y || low.x > max.x || low.y > max.y);
}

// The widget's corners are tested in the space of each panel on the way up, until one of them
// rejects it. A panel without clipping has a say only for widgets with `hideIfOffScreen`. With
// `ignorCaculateVisible` no test is made, and the widget is told its present state again.
bool UIPanel::IsVisible(UIWidget* widget) {
    if (!widget) return false;
    bool visible = widget->visibleByPanel;
    if (!widget->ignorCaculateVisible) {
        visible = true;
        const Corners corners = widget->localCorners();
        for (UIPanel* panel = this; panel && visible; panel = panel->parentPanel()) {
            if (!panel->hasClipping() && !widget->hideIfOffScreen) continue;
            visible = panel->overlaps(
                transformed(space_between(&widget->transform(), &panel->transform()), corners));
        }
    }
    widget->onVisibleChange(visible);
    return visible;
}

// Two answers go to the widget: whether its alpha lets it show (more than 0.001) and whether the
// panels do. A forced panel, one dragged without culling, answers yes to both. The costly corner
// test is skipped when nothing clips the widget and it needn't hide off screen.
void UIPanel::test_visibility(UIWidget& widget, bool clipped) {
    const bool tested = calculateAlphaType != CalculateAlphaType::AllIsVisible && !mForced &&
                        (clipped || widget.hideIfOffScreen);
    const bool by_panel = !tested || IsVisible(&widget);
    widget.UpdateVisibility(mForced || widget.CalculateFinalAlpha() > 0.001f, by_panel);
}

bool UIPanel::IsVisible(Vector3 worldPosition) {
    if (!hasClipping()) return true;
    const Vector3 point = transform().point_to_local(worldPosition);
    // One point given as all four corners makes a box without size, so a point on the edge counts
    // as inside.
    return overlaps({point, point, point, point});
}

// Climbs from the widget's own panel. That one affects it even without clipping, a panel further
// up only if it clips.
bool UIPanel::Affects(UIWidget* widget) const {
    for (const UIPanel* panel = widget ? widget->panel() : nullptr; panel;
         panel = panel->parentPanel()) {
        if (panel == this) return panel == widget->panel() || hasClipping();
    }
    return false;
}

// With a view of 100 by 80 and a softness of (10, 5), the half size shrinks from (50, 40) to (40,
// 35), so content comes to rest inside the soft border.
Vector3 UIPanel::CalculateConstrainOffset(Vector2 min, Vector2 max) {
    const Vector2 middle = finalClipRegion();
    Vector2 half = GetViewSize() / 2.0f;
    if (softBorderPadding && mClipping == Clipping::SoftClip) half -= mClipSoftness;
    return {WDGTMath::ConstrainRect(min, max, middle - half, middle + half), 0};
}

bool UIPanel::ConstrainTargetToBounds(Transform* target, bool immediate) {
    Bounds bounds = WDGTMath::CalculateRelativeWidgetBounds(&transform(), target);
    return ConstrainTargetToBounds(target, bounds, immediate);
}

bool UIPanel::ConstrainTargetToBounds(Transform* target, Bounds& targetBounds, bool immediate) {
    if (!target) return false;
    const Vector3 offset = CalculateConstrainOffset(targetBounds.center - targetBounds.extents,
                                                    targetBounds.center + targetBounds.extents);
    // Written as a negation so that a NaN offset also ends here and never reaches the target's
    // position.
    if (!(glm::dot(offset, offset) > 0)) return false;
    // The 0 in the fourth component leaves out translation: the offset is a direction, to be
    // turned and scaled into the space of the target's parent.
    const Vector3 way = space_between(&transform(), target->parent()) * Vector4(offset, 0);
    SpringPosition::bring_back(*target, way, immediate);
    // The caller's bounds follow an immediate move only; otherwise they still tell where the
    // target was found.
    if (immediate) targetBounds.center += offset;
    return true;
}

Bounds UIPanel::GetBoundingBox() {
    Enclosure box;
    for (const UIDrawCall* drawCall : drawCalls()) box.add(drawCall->verts.view());
    return box.bounds();
}

// The waiting list and `widgets_` both keep an entry's position in its `place`, so it has to leave
// the one before it joins the other. Work that the widget already owed is passed on to this
// panel's next pass.
void UIPanel::AddWidget(PanelEntry& widget) {
    creatingPanelList().remove(&widget);
    widgets_.add(&widget);
    widget.owner = this;
    widgetListChanged = mSortWidgets = true;
    request(widget.due);
}

// The requested move matters for safety: `watched_` holds plain pointers to transforms, and the
// widget may be gone by the next pass. With `move` due, `update_geometries` doesn't look through
// the old list but builds it anew.
void UIPanel::RemoveWidget(PanelEntry& widget) {
    draw_calls_.release(widget);
    widgets_.remove(&widget);
    widget.owner = nullptr;
    widgetListChanged = true;
    request({.move = true});  // `watched_` has it still
}

// The flag stays set when `sort_by` returns false, so the next caller tries again. `UpdateWidgets`
// also reads it to decide on another round.
void UIPanel::sort_widgets() {
    if (!mSortWidgets) return;
    mSortWidgets =
        !widgets_.sort_by([](const PanelEntry& it) { return it.widget().order_in_panel(); });
}

void UIPanel::SortWidgets() {
    mSortWidgets = true;
    sort_widgets();
}

std::vector<UIWidget*> UIPanel::widgets() {
    sort_widgets();
    std::vector<UIWidget*> members;
    widgets_.walk([&members](PanelEntry& entry) { members.push_back(&entry.widget()); });
    return members;
}

bool UIPanel::CreatePanelContainsWidget(const UIWidget* widget) {
    return widget && widget->waits_for_panel();
}

int UIPanel::GetAllChildrenDrawCallCount() {
    int count = 0;
    for (const UIPanel* panel : object().components_in_children<UIPanel>()) {
        count += panel->drawCallCount();
    }
    return count;
}

// Marked dirty first, so that the fill has something to do even if no widget changed. A null draw
// call, or one of another panel, gives false.
bool UIPanel::FillDrawCall(UIDrawCall* drawCall) {
    if (!drawCall || drawCall->panel() != this) return false;
    drawCall->isDirty = true;
    return drawCall->fill();
}

void UIPanel::RemoveDrawCall(UIDrawCall* drawCall) { draw_calls_.forget(drawCall); }

void UIPanel::Rebuild() { mRebuild = true; }

// Sorting comes first, as the batches are built from the widgets in drawing order.
void UIPanel::FillAllDrawCalls() {
    SortWidgets();
    draw_calls_.rebuild(widgets_);
}

// For a change that concerns all quads, such as the panel's alpha: each draw call is marked, then
// the rects below are told.
void UIPanel::SetDirty() {
    for (UIDrawCall* drawCall : drawCalls()) drawCall->isDirty = true;
    Invalidate(true);
}

void UIPanel::Invalidate(bool includeChildren) {
    CalculateFinalAlpha();
    UIRect::Invalidate(includeChildren);
}

void UIPanel::warn_of_tilt() {
    if (std::exchange(warned_of_tilt_, true)) return;
    VLog::LogWarning("Panel can only be clipped properly if X and Y rotation is left at 0");
}

void UIPanel::find_parent_panel() {
    // Of all above too: one that was moved in silence might otherwise close a ring.
    for (UIPanel* panel = this; panel; panel = panel->parentPanel()) {
        // The search starts at the parent because `Find` also looks at the transform it is given,
        // and a panel would find itself.
        panel->mParentPanel = Find(panel->transform().parent());
    }
    mResized = true;
}

void UIPanel::ParentHasChanged() {
    UIRect::ParentHasChanged();
    find_parent_panel();
}

// The parent panel has to be known before the body is considered, since only a panel without one
// gets it. Kinematic and without gravity, the body leaves the panel where it is. A panel that
// isn't active stays out of the list, and so out of the pass.
void UIPanel::OnInit() {
    UIRect::OnInit();
    find_parent_panel();
    if (!mParentPanel && !object().component<engine::RigidBody>() && takes_pointer_in_3d()) {
        auto* const body = object().add_component<engine::RigidBody>();
        body->kinematic = true;
        body->gravity = false;
    }
    if (WidgetActived && panels().add(this)) list_changed();
}

// `disable` cleared the draw calls, so all widgets have to be batched anew and tested again.
// Taking the layer here keeps `UpdateLayers` from seeing a change that happened while the panel
// was off.
void UIPanel::enable() {
    mRebuild = mResized = true;
    mLayer = object().layer();
    placed_changes_ = 0;
    UIRect::enable();
}

// The panel leaves the list before it is checked for being empty, so that the last one to go
// releases the draw calls that are left.
void UIPanel::disable() {
    draw_calls_.clear();
    if (panels().remove(this)) list_changed();
    if (panels().empty()) UIDrawCall::ReleaseAll();
    UIRect::disable();
}

// Widgets outlive their panel: each goes back to the waiting list, from which the next pass starts
// it again. `RemoveWidget` has to come first, as both lists use the entry's `place`. Clearing the
// callbacks lets go of whatever they captured.
void UIPanel::end() {
    hasBeenDestroyed = true;
    widgets_.walk([this](PanelEntry& widget) {
        RemoveWidget(widget);
        creatingPanelList().add(&widget);
    });
    onGeometryUpdated = nullptr;
    onClipRegionChanged = nullptr;
    onClipMove = nullptr;
    onDrawCallsChanged = nullptr;
    UIRect::end();
}

}  // namespace client
