/*
 * Links a rect to the nearest one above it and turns its anchors into side positions in the space
 * of its parent object. `parent` looks the link up when asked and enters the rect in the other's
 * `mChildren`: invalidation runs down that list, while alpha is multiplied on the way up. For
 * anchors, `find_anchor_targets` notes what each target is, `apply_anchors` brings target rects up
 * to date, and the subclass's `OnAnchor` then places the rect, with `anchored_sides` to work out
 * the positions.
 */
#include "ui/toolkit/ui_rect.h"

#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/reset.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

constexpr std::uint32_t kNever = ~0u;

const engine::Reset reset{UIRect::autoClearAnchor};

// Where the anchor stands without its offset; none for a target without sides.
std::optional<float> on_sides(const UIRect::AnchorPoint& anchor, Transform* space, int axis) {
    Sides sides;
    if (!anchor.GetSides(space, sides)) return {};
    // Sides run left, top, right, bottom, so 0 and 2 span x, and 3 to 1 spans y upwards. From -50
    // to 50, a relative of 0.25 gives -25.
    return axis == 0 ? WDGTMath::Lerp(sides[0].x, sides[2].x, anchor.relative)
                     : WDGTMath::Lerp(sides[3].y, sides[1].y, anchor.relative);
}

void keep_at(UIRect::AnchorPoint& anchor, Transform* parent, int axis, float position) {
    if (!anchor.target) return;
    const std::optional<float> side = on_sides(anchor, parent, axis);
    // The reverse of `anchored_position`: with the target's side at 40 and a wanted position of
    // 52.4, the offset becomes 12. A target without sides counts from its origin, the translation
    // in column 3 of the matrix.
    const float from = side ? *side : space_between(anchor.target.get(), parent)[3][axis];
    anchor.absolute = WDGTMath::RoundHalfUp(position - from);
}

UIRect* nearest_rect(Transform* from) {
    UIRect* const found = from ? from->object().component_in_parents<UIRect>(true) : nullptr;
    if (!found || !found->hasBeenDestroyed) return found;
    for (UIRect* rect : from->object().components_in_parents<UIRect>(true)) {
        if (!rect->hasBeenDestroyed) return rect;
    }
    return nullptr;
}

}  // namespace

void UIRect::AnchorPoint::Set(float new_relative, float new_absolute) {
    relative = new_relative;
    absolute = WDGTMath::RoundHalfUp(new_absolute);
}

void UIRect::AnchorPoint::Set(Transform* new_target, float new_relative, float new_absolute) {
    target = new_target;
    Set(new_relative, new_absolute);
}

void UIRect::AnchorPoint::SetToNearest(float fromLow, float fromMiddle, float fromHigh) {
    const float low = std::abs(fromLow), middle = std::abs(fromMiddle), high = std::abs(fromHigh);
    if (low < middle && low < high) {
        Set(0, fromLow);
    } else if (middle < low && middle < high) {
        Set(0.5f, fromMiddle);
    } else {
        Set(1, fromHigh);
    }
}

void UIRect::AnchorPoint::SetHorizontal(Transform* parent, float localPos) {
    keep_at(*this, parent, 0, localPos);
}

void UIRect::AnchorPoint::SetVertical(Transform* parent, float localPos) {
    keep_at(*this, parent, 1, localPos);
}

bool UIRect::AnchorPoint::GetSides(Transform* relativeTo, Sides& sides) const {
    if (!target || !(rect || view)) return false;
    sides = rect ? rect->GetSides(relativeTo) : WDGTTools::GetSides(view.get(), {}, relativeTo);
    return true;
}

UIRect::UIRect() : mChildren(&UIRect::place_among_children_) {}

UIRect* UIRect::parent() {
    // A parent that is switched off looks for its own anew, and may by now find this one.
    UIRect* const kept = mParent.get();
    const bool stale = kept && !kept->WidgetActived && !transform().is_child_of(&kept->transform());
    if (mParentFound && !stale) return kept;
    Transform* const above = transform().parent();
    UIRect* const found = nearest_rect(above);
    // One that is switched off still hands alphas down to those below. It isn't told of a move,
    // so it looks anew each time.
    const bool hands_down = !mChildren.empty() && object().active() && !hasBeenDestroyed;
    // A disabled rect with nothing to hand down gets its answer without being linked, so it
    // doesn't enter the other's `mChildren`. One already linked to the right parent stays as it
    // is.
    if (!WidgetActived && (!hands_down || found == mParent.get())) return found;
    leave_parent();
    // Rects above that were moved in silence may still take this one for their parent.
    for (UIRect* known = found; known; known = known->mParent.get()) {
        // If this was moved from above to below `found`, which still keeps it as parent, linking
        // would close a ring, and the walks upwards would never end. Cutting the links of all
        // rects above makes them look again.
        if (known != this) continue;
        for (UIRect* rect : above->object().components_in_parents<UIRect>(true))
            rect->leave_parent();
        break;
    }
    mParent = found;
    mParentFound = WidgetActived;
    if (found) found->mChildren.add(this);
    return found;
}

void UIRect::join_parent() {
    leave_parent();
    parent();
}

void UIRect::leave_parent() {
    if (mParent) mParent->mChildren.remove(this);
    mParent = nullptr;
    mRoot = nullptr;
    mParentFound = mRootSet = false;
}

UIRoot* UIRect::root() {
    if (!mRootSet) mRoot = object().component_in_parents<UIRoot>(true);
    mRootSet = WidgetActived && mRoot;
    return mRoot.get();
}

Camera* UIRect::anchorCamera() {
    if (!mCam) mCam = WDGTTools::FindCameraForLayer(object().layer());
    return mCam.get();
}

void UIRect::set_panelAlpha(float alpha) {
    if (alpha == mPanelAlpha) return;
    mPanelAlpha = alpha;
    Invalidate(true);
}

float UIRect::CalculateFinalAlpha() {
    float product = 1;
    for (UIRect* rect = this; rect; rect = rect->parent()) {
        // With alphas of 0.5 here and 0.8 above, and each `panelAlpha` at 1, the product is 0.4. A
        // filmed rect still counts itself before the walk stops.
        product *= rect->mIsInFront ? rect->alpha() * rect->mPanelAlpha : 0;
        if (rect->is_filmed) break;
    }
    return finalAlpha = product;
}

Corners UIRect::worldCorners() {
    // Taken before the matrix is read: an override of `localCorners` may move the rect, and the
    // order of arguments within one call isn't fixed.
    const Corners corners = localCorners();
    return transformed(transform().local_to_world(), corners);
}

Sides UIRect::GetSides(Transform* relativeTo) {
    const Sides own = sides_of(localCorners());
    return transformed(space_between(&transform(), relativeTo), own);
}

bool UIRect::has_anchor_target() const {
    return leftAnchor.target || rightAnchor.target || bottomAnchor.target || topAnchor.target;
}

bool UIRect::isFullyAnchored() const {
    return leftAnchor.target && rightAnchor.target && bottomAnchor.target && topAnchor.target;
}

void UIRect::SetAnchor(Transform* target) {
    for (AnchorPoint* anchor : anchors()) anchor->target = target;
    ResetAndUpdateAnchors();
}

void UIRect::SetAnchor(SceneObject* target, int left, int bottom, int right, int top) {
    leftAnchor.Set(0, float(left));
    bottomAnchor.Set(0, float(bottom));
    rightAnchor.Set(1, float(right));
    topAnchor.Set(1, float(top));
    SetAnchor(target ? &target->transform() : nullptr);
}

void UIRect::find_anchor_targets() {
    mAnchorsCached = true;
    for (AnchorPoint* anchor : anchors()) {
        const SceneObject* const target = anchor->target ? &anchor->target->object() : nullptr;
        anchor->rect = target ? target->component<UIRect>() : nullptr;
        const bool plain = target && !anchor->rect;
        anchor->view = plain ? target->component<Camera>() : nullptr;
        anchor->targetCam = plain ? WDGTTools::FindCameraForLayer(target->layer()) : nullptr;
    }
}

void UIRect::ResetAnchors() {
    mCam = nullptr;
    find_anchor_targets();
    mUpdateAnchors = true;
    mUpdateFrame = kNever;
    anchors_became_due();
}

void UIRect::UpdateAnchors() {
    if (!mAnchorsCached && has_anchor_target()) find_anchor_targets();
    apply_anchors();
}

void UIRect::ResetAndUpdateAnchors() {
    ResetAnchors();
    apply_anchors();
}

void UIRect::CheckAnchor() {
    if (mUpdateFrame == engine::Time::frame()) return;
    if (mUpdateAnchors || anchored_every_frame()) UpdateAnchors();
}

void UIRect::apply_anchors() {
    // Marked before the targets are visited, which ends the recursion when two rects are anchored
    // to each other: the second finds the first already marked and takes its sides as they are.
    mUpdateFrame = engine::Time::frame();
    mUpdateAnchors = false;
    if (!has_anchor_target()) return;
    for (AnchorPoint* anchor : anchors()) {
        UIRect* const target = anchor->rect.get();
        if (target && target->active()) target->start();  // which may give it anchors
        // The target must be placed first, or this rect would follow its sides of an earlier
        // frame.
        if (target && target->mUpdateFrame != mUpdateFrame) target->UpdateAnchors();
    }
    if (!hasBeenDestroyed) OnAnchor();
}

void UIRect::ClearAnchor() {
    if (!autoClearAnchor) return;
    for (AnchorPoint* anchor : anchors()) {
        if (anchor->target) continue;
        *anchor = AnchorPoint(anchor == &rightAnchor || anchor == &topAnchor ? 1 : 0);
    }
}

float UIRect::anchored_position(const AnchorPoint& anchor, int axis, bool& in_front) {
    Transform* const space = transform().parent();
    const auto offset = float(anchor.absolute);
    if (const std::optional<float> side = on_sides(anchor, space, axis)) return *side + offset;

    Camera* const own = anchorCamera();
    if (!own || !anchor.targetCam || anchor.targetCam.get() == own) {
        return std::round(space_between(anchor.target.get(), space)[3][axis]) + offset;
    }
    // Two cameras can show one world point in different places, so the target goes through its own
    // camera to a viewport position, and from there out of this rect's camera to a point seen at
    // the same spot.
    const Vector3 seen = anchor.targetCam->world_to_viewport(anchor.target->position());
    // A point behind a perspective camera still projects, but mirrored, so the rect can't be shown
    // there.
    in_front &= anchor.targetCam->orthographic() || seen.z > 0;
    const Vector3 world = own->viewport_to_world(seen);
    return std::round((space ? space->point_to_local(world) : world)[axis]) + offset;
}

Vector4 UIRect::anchored_sides(Vector4 free) {
    const AnchorPoint* const sides[]{&leftAnchor, &bottomAnchor, &rightAnchor, &topAnchor};
    bool in_front = true;
    for (int i = 0; i < 4; ++i) {
        // In this order even indices are x and odd ones y, matching `free`: the top side is 3, so
        // axis 1.
        if (sides[i]->target) free[i] = anchored_position(*sides[i], i % 2, in_front);
    }
    // One target behind its camera is enough to make `CalculateFinalAlpha` give 0. Only a change
    // has the rects drawn anew, as this may run every frame.
    if (std::exchange(mIsInFront, in_front) != in_front) Invalidate(true);
    return free;
}

void UIRect::Invalidate(bool includeChildren) {
    if (includeChildren) mChildren.walk([](UIRect& child) { child.Invalidate(true); });
}

void UIRect::ParentHasChanged() {
    join_parent();
    Invalidate(false);
}

const std::string& UIRect::PrintTransformPath(bool all) {
    transformPath = name();
    int parents = 0;
    // For f below a, b, c, d and e this gives b->c->d->e->f. The returned string is the member
    // itself, overwritten by the next call.
    for (Transform* at = transform().parent(); at && (all || parents < 4); at = at->parent()) {
        transformPath.insert(0, at->name() + "->");
        ++parents;
    }
    return transformPath;
}

SceneObject* UIRect::AddChild(SceneObject* parent) { return WDGTTools::AddChild(parent); }

void UIRect::OnInit() {
    join_parent();
    if (anchorType != AnchorType::Unified || !mParent) return;
    for (AnchorPoint* anchor : anchors()) {
        // Only empty sides are filled, so running again at each enabling leaves earlier targets in
        // place. The flags below make `UpdateAnchors` look the new ones up.
        if (anchor->target) continue;
        anchor->target = &mParent->transform();
        mAnchorsCached = false;
        mUpdateAnchors = true;
        mUpdateFrame = kNever;
    }
}

void UIRect::enable() {
    // Has to precede `OnInit`, as `parent` marks a link as found only for an enabled rect.
    WidgetActived = true;
    mUpdateFrame = kNever;
    if (anchorType != AnchorType::None && updateAnchors == AnchorUpdate::OnUpdate) {
        updateAnchors = AnchorUpdate::OnEnable;
    }
    if (updateAnchors == AnchorUpdate::OnEnable) {
        mAnchorsCached = false;
        mUpdateAnchors = true;
    }
    if (mStarted) OnInit();
}

void UIRect::start() {
    // Set before the hooks run, so a call that comes back here through anchors returns at once.
    if (std::exchange(mStarted, true)) return;
    OnInit();
    if (!hasBeenDestroyed) OnStart();
}

void UIRect::disable() {
    WidgetActived = false;
    leave_parent();
    // Links it again if rects below depend on it, so that `Invalidate` from above still reaches
    // them.
    if (object().active()) parent();
}

void UIRect::end() {
    // Comes first, so that `nearest_rect` passes over this one when the children look for a new
    // parent.
    hasBeenDestroyed = true;
    ClearAnchor();
    mCam = nullptr;
    leave_parent();
    // Those that are still active outlive it: only this component has ended.
    mChildren.walk([](UIRect& child) {
        // Takes the child out of the very list being walked, which `walk` has to bear. The new
        // link then leads to the next rect above.
        child.leave_parent();
        if (!child.object().active()) return;
        child.parent();
        child.Invalidate(true);
    });
    OnDestroyCallback();
    OnDestroyCallback = nullptr;
}

}  // namespace client
