// The widget's rectangle: its size, pivot and anchors, and following a target.
#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/reset.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

// Works out the rectangle from a size, a pivot and the object's position. Sizes from setters go
// through `size_was_given` and those from anchors do not, but both end in `resize`, which applies
// the aspect ratio and reports a change just once. When both sides of an axis are anchored, a new
// size has to go to the anchors instead. Following a target runs in each pass from `UpdateSelf`,
// with two cameras that all widgets share.
constexpr int kLargest = 1 << 29;
constexpr Vector3 kBehindTheCamera{-10000};

Ref<Camera> game_camera, ui_camera;
const engine::Reset reset{game_camera, ui_camera};

void find_cameras(UIWidget& widget) {
    // Looked up only while the reference is empty, so the first camera found serves every widget
    // until it is gone.
    if (!game_camera) game_camera = Camera::main();
    if (!ui_camera && widget.root()) ui_camera = widget.root()->camera();
}

float rounded(float value) { return float(WDGTMath::RoundToInt(value)); }

}  // namespace

void UIWidget::set_width(int width) {
    // Here the width follows from the height, so a given width is ignored.
    if (keepAspectRatio != AspectRatioSource::BasedOnHeight) {
        resize_along(0, std::max(width, minWidth()));
    }
}

void UIWidget::set_height(int height) {
    if (keepAspectRatio != AspectRatioSource::BasedOnWidth) {
        resize_along(1, std::max(height, minHeight()));
    }
}

void UIWidget::resize_along(int axis, int size) {
    size_was_given();
    const int now = axis == 0 ? mWidth : mHeight;
    if (size == now) return;
    const bool anchored = axis == 0 ? leftAnchor.target && rightAnchor.target
                                    : bottomAnchor.target && topAnchor.target;
    // With at most one side anchored the size is the widget's own and can be set directly.
    if (!anchored) return axis == 0 ? SetDimensions(size, mHeight) : SetDimensions(mWidth, size);

    const float pivot = pivotOffset()[axis];
    float growth = float(size) - float(now);
    // A centred widget grows by an even amount, so that each side moves by whole units: 5 becomes
    // 4, or 2 on each side, and -5 becomes -6.
    if (pivot == 0.5f) growth = 2 * std::floor(growth / 2);
    Vector4 edges{0};
    // The pivot divides the growth between the sides. Growing by 10 with a pivot of 1 moves the
    // low edge by -10 and the high edge by 0. Axis 0 uses x and z, axis 1 uses y and w.
    edges[axis] = -growth * pivot;
    edges[axis + 2] = growth * (1 - pivot);
    WDGTMath::AdjustWidget(this, edges.x, edges.y, edges.z, edges.w);
}

void UIWidget::SetDimensions(int width, int height) {
    size_was_given();
    resize(width, height);
}

void UIWidget::resize(int width, int height) {
    width = std::clamp(width, -kLargest, kLargest);
    height = std::clamp(height, -kLargest, kLargest);
    if (keepAspectRatio == AspectRatioSource::BasedOnWidth && aspectRatio > 0) {
        // A width of 200 with a ratio of 2 gives a height of 100, whatever height was passed. A
        // ratio of 0 or less is ignored.
        height = WDGTMath::RoundToInt(float(width) / aspectRatio);
    } else if (keepAspectRatio == AspectRatioSource::BasedOnHeight && aspectRatio > 0) {
        width = WDGTMath::RoundToInt(float(height) * aspectRatio);
    }
    // Compared after the ratio was applied, so that anchors giving the same size in each pass
    // cause no new fill.
    if (width == mWidth && height == mHeight) return;
    mWidth = width;
    mHeight = height;
    MarkAsChanged();
    ResizeCollider();
    // Comes last, when size and collider already agree, because the callback may do anything.
    onChange();
}

void UIWidget::SetRect(float x, float y, float width, float height) {
    const Vector2 pivot = pivotOffset();
    int w = WDGTMath::RoundHalfUp(width), h = WDGTMath::RoundHalfUp(height);
    // An even size puts both edges of a centred widget at whole distances from its position: 101
    // becomes 100.
    if (pivot.x == 0.5f) w &= ~1;
    if (pivot.y == 0.5f) h &= ~1;
    // The position is that of the pivot: x = 10 and a width of 100 give 60 when centred. The depth
    // along z is kept.
    transform().set_local_position({WDGTMath::RoundHalfUp(x + width * pivot.x),
                                    WDGTMath::RoundHalfUp(y + height * pivot.y),
                                    transform().local_position().z});
    if (has_anchor_target()) {
        Transform* const space = transform().parent();
        // The anchors must take the new edges too, or the next `OnAnchor` would pull the widget
        // back.
        leftAnchor.SetHorizontal(space, x);
        rightAnchor.SetHorizontal(space, x + width);
        bottomAnchor.SetVertical(space, y);
        topAnchor.SetVertical(space, y + height);
    }
    SetDimensions(std::max(w, minWidth()), std::max(h, minHeight()));
}

void UIWidget::OnAnchor() {
    const Vector3 position = transform().local_position();
    const Vector2 pivot = pivotOffset(), size(mWidth, mHeight);
    const Vector2 corner = Vector2(position) - pivot * size;
    // Goes in with the present rectangle, so that a side without an anchor has a value to keep.
    const Vector4 sides = anchored_sides({corner, corner + size});

    Vector3 place = position;
    if (leftAnchor.target || rightAnchor.target) {
        // Sides at 100 and 300 with a centred pivot give 200. An axis without anchors keeps its
        // position unrounded.
        place.x = rounded(WDGTMath::Lerp(sides.x, sides.z, pivot.x));
    }
    if (bottomAnchor.target || topAnchor.target) {
        place.y = rounded(WDGTMath::Lerp(sides.y, sides.w, pivot.y));
    }
    if (place != position) transform().set_local_position(place);
    // Not `SetDimensions`, which would report the size as given by somebody else.
    resize(std::max(WDGTMath::RoundHalfUp(sides.z - sides.x), minWidth()),
           std::max(WDGTMath::RoundHalfUp(sides.w - sides.y), minHeight()));
}

void UIWidget::MakePixelPerfect() {
    transform().set_local_position(WDGTTools::Round(transform().local_position()));
    const Vector3 scale = transform().local_scale();
    // Only the sign of the scale survives, so mirrored widgets stay mirrored: (-1.3, 0.8) becomes
    // (-1, 1).
    transform().set_local_scale({scale.x < 0 ? -1 : 1, scale.y < 0 ? -1 : 1, 1});
}

void UIWidget::UpgradeFrom265() {
    const Vector3 scale = transform().local_scale();
    // Written directly, past the minimum and the aspect ratio. `OnInit` has already requested the
    // fill.
    mWidth = std::abs(WDGTMath::RoundToInt(scale.x));
    mHeight = std::abs(WDGTMath::RoundToInt(scale.y));
    WDGTTools::UpdateWidgetCollider(&object(), true);
}

void UIWidget::ResizeCollider() {
    if (autoResizeBoxCollider) WDGTTools::UpdateWidgetCollider(&object());
}

Vector2 UIWidget::pivotOffset() const { return WDGTMath::GetPivotOffset(mPivot); }

void UIWidget::set_rawPivot(Pivot pivot) {
    if (pivot == mPivot) return;
    mPivot = pivot;
    MarkAsChanged();
    ResizeCollider();
}

void UIWidget::set_pivot(Pivot pivot) {
    if (pivot == mPivot) return;
    const Vector3 before = localCorners()[0];
    set_rawPivot(pivot);
    Transform& place = transform();
    const Vector3 moved =
        place.local_position() +
        place.local_rotation() * ((before - localCorners()[0]) * place.local_scale());
    place.set_local_position({rounded(moved.x), rounded(moved.y), place.local_position().z});
}

Corners UIWidget::localCorners() {
    const Vector2 size(mWidth, mHeight), low = -pivotOffset() * size, high = low + size;
    // Bottom left, top left, top right, bottom right. `localSize`, `localCenter` and `set_pivot`
    // rely on this order.
    return {Vector3(low, 0), Vector3(low.x, high.y, 0), Vector3(high, 0),
            Vector3(high.x, low.y, 0)};
}

Vector2 UIWidget::localSize() {
    const Corners corners = localCorners();
    return corners[2] - corners[0];
}

Vector3 UIWidget::localCenter() {
    const Corners corners = localCorners();
    return (corners[0] + corners[2]) / 2.0f;
}

Vector3 UIWidget::worldCenter() { return transform().point_to_world(localCenter()); }

void UIWidget::set_drawRegion(Vector4 region) {
    if (region == mDrawRegion) return;
    mDrawRegion = region;
    MarkAsChanged();
    ResizeCollider();
}

Vector4 UIWidget::drawingDimensions() {
    const Vector2 size(mWidth, mHeight), low = -pivotOffset() * size;
    // A centred width of 100 with a region from 0.25 to 0.75 is drawn from -25 to 25.
    return Vector4(low, low) + Vector4(size, size) * mDrawRegion;
}

void UIWidget::SetFollowTarget(Transform* target, bool in3D) {
    // Null does not end the following: the earlier target stays.
    if (!target) return;
    mFollowTarget = target;
    request_update();
    find_cameras(*this);
    // A repeated call in the same mode stops here. Otherwise the scale computed in 3D would be
    // stored as the flat one.
    if (!ui_camera || std::exchange(threeDMode, in3D) == in3D) return;
    if (in3D) {
        flat_scale_ = transform().local_scale();
    } else {
        transform().set_local_scale(flat_scale_);
        transform().set_local_rotation(engine::kNoRotation);
    }
}

void UIWidget::UpdateFollowTarget() {
    find_cameras(*this);
    if (!game_camera || !ui_camera) return;

    const Vector3 target = mFollowTarget->position();
    const Vector3 seen = game_camera->world_to_screen(target);
    Transform& place = transform();
    if (!threeDMode) {
        // A target behind the camera still gets screen coordinates, so the widget is put far off
        // the screen instead.
        const Vector3 on_screen = seen.z > 0 ? Vector3(seen.x, seen.y, 0) : kBehindTheCamera;
        return place.set_position(ui_camera->screen_to_world(on_screen));
    }
    const Transform& eye = game_camera->transform();
    const Vector3 raised =
        seen + engine::kUp * sizeofThreeDElement * float(engine::Screen::height());
    place.set_position(target);
    place.set_rotation(engine::look_rotation(eye.forward(), eye.up()));
    // The scale is the world distance that covers a share of the screen's height at the target's
    // depth. With 0.5 and a height of 1080 that is 540 pixels. It grows with the distance, which
    // keeps the size on the screen the same.
    place.set_local_scale(Vector3(
        glm::distance(game_camera->screen_to_world(seen), game_camera->screen_to_world(raised))));
    panel()->is3DHudFollow = true;
}

}  // namespace client
