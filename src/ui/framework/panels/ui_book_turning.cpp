// A page's way from the press to its new place.
#include "core/text/format.h"
#include "engine/application/input.h"
#include "engine/application/log.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "ui/framework/panels/ui_book.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

constexpr float kReleasedSpeed = 0.6f;  // of a dragged corner's

Vector2 PointerPos() {
    const auto& touches = engine::Input::touches();
    return touches.empty() ? engine::Input::pointer() : touches[0].position;
}

// Within one unit it jumps to the end, so that the corner arrives exactly, as the comparison in
// step() needs. Farther off, a way of 100 at a share of 0.3 leaves 70.
Vector2 approach(Vector2 from, Vector2 to, float share) {
    return glm::dot(to - from, to - from) <= 1 ? to : glm::mix(from, to, share);
}

void lay(const engine::Component& part, float x, float angle) {
    part.transform().set_local_position({x, 0, 0});
    part.transform().set_local_euler_angles({0, 0, angle});
}

}  // namespace

void UIBook::OnPress() {
    // A turn that only waits for its backgrounds to be drawn ends now, so that this press acts on
    // the new spread.
    if (state_ == State::kLanded) finish_turn();
    if (state_ != State::kIdle || !is_whole()) return;
    camera_ = UICamera::currentCamera;
    find_origin();
    selectPageDir = PointerPos().x <= Origin.x;
    // With four pages, the spread at 0 has none before it and the one at 2 none after it; such a
    // press leaves the book idle.
    if (next_spread() < 0 || next_spread() >= Size()) return;

    state_ = State::kDragged;
    AutoPointerPos = corner(selectPageDir);
    for (const Side& side : sides_) {
        if (side.mask) side.mask->object().set_active(true);
    }
    set_backgrounds(next_spread(), &Side::next);
    place_spread(next_spread(), &Side::next, true);
    SetInteractable(CurrentLPageNum, false);
    SetInteractable(next_spread(), false);
    manualTurningStart();
}

void UIBook::OnReleaseOrDragOut() {
    // Leaving the collider and letting go both lead here; the second of them finds the state
    // changed and does nothing.
    if (state_ != State::kDragged) return;
    state_ = State::kReleased;
    targetTurningDir = PointerPos().x <= Origin.x;
    manualTurning2autoTurning();
}

// It has arrived by the time that the book shows again.
void UIBook::disable() {
    engine::Frame::animation.remove(listener_);
    if (state_ != State::kDragged && state_ != State::kReleased) return;
    // A page still held goes back to its own side, while one already let go keeps its target. Both
    // are then in the released state with the corner at its end, ready for step() to land.
    if (std::exchange(state_, State::kReleased) == State::kDragged)
        targetTurningDir = selectPageDir;
    AutoPointerPos = corner(targetTurningDir);
}

void UIBook::step() {
    if (!is_whole()) {
        if (!has_started_) return;  // woken within this frame: it is built in the next
        return engine::log_warning(
            format("Book: {0} are not initialized , please call Init().", name()));
    }
    if (state_ == State::kIdle) return;
    if (state_ == State::kLanded) {
        // The masks stay until the backgrounds under them are drawn with their new pictures.
        const auto drawn = [](const Side& side) {
            return side.current->drawCall() || !side.current->mainTexture();
        };
        if (std::ranges::all_of(sides_, drawn)) finish_turn();
        return;
    }
    // Found anew in each step, since the book or the camera may have moved.
    find_origin();
    CalculatePointerPos();
    if (state_ == State::kReleased && AutoPointerPos == corner(targetTurningDir)) return land();
    TurningPage();
}

void UIBook::find_origin() {
    if (camera_) Origin = camera_->world_to_screen(transform().position());
}

Vector2 UIBook::corner(bool left) const {
    return Origin + Vector2(left ? -pageWidth : pageWidth, 0);
}

void UIBook::CalculatePointerPos() {
    if (state_ == State::kReleased) {
        AutoPointerPos = approach(AutoPointerPos, corner(targetTurningDir), speed * kReleasedSpeed);
        return;
    }
    Vector2 reach = approach(AutoPointerPos, PointerPos(), speed) - Origin;
    // The corner stays above the lower edge and within a page's width of the foot of the spine, as
    // paper that is fixed there can't stretch. At a width of 400, a reach of (300, 400) is 500
    // long and shrinks to (240, 320).
    reach.y = std::max(reach.y, 0.0f);
    const float length = glm::length(reach), longest = float(pageWidth);
    AutoPointerPos = Origin + (length > longest ? reach / length * longest : reach);
}

// The fold is the line halfway between the corner's own place and where it is held.
void UIBook::TurningPage() {
    const Vector2 way = AutoPointerPos - corner(selectPageDir);
    const Vector2 middle = corner(selectPageDir) - Origin + way / 2.0f;
    // Take a right page 400 wide, held at (200, 200) from the origin: way is (-200, 200), middle
    // is (300, 100), and the fold meets the lower edge at 200, equally far from both corners.
    const float fold = middle.x + way.y / way.x * middle.y;  // where it meets the lower edge
    // A corner still in its own place gives 0 / 0, and the masks stay as they were.
    if (!std::isfinite(fold)) return;

    // Measured from the vertical, hence x before y: here -45 degrees, which makes shift about
    // (141, 141) and angle -45.
    const float direction = std::atan2(way.x, way.y);
    const Vector2 shift{fold * std::abs(std::sin(direction)), std::abs(fold * std::cos(direction))};
    const float angle = (selectPageDir == LEFT_PAGE ? 90 : -90) - glm::degrees(direction);
    lay_masks(shift, angle);
    for (const Side& side : sides_) {
        const bool uncovered = side.left == selectPageDir;
        // The uncovered page undoes the tilt of its mask and so lies still. The back of the
        // turning page starts at twice the fold's distance and tilts once more, which brings its
        // corner to the pointer.
        const float place = uncovered ? 0 : 2 * shift.x, turn = uncovered ? -angle : angle;
        lay(*side.next, place, turn);
        if (!side.shade) continue;
        // Upright in the mask, whose inner edge is the fold.
        lay(*side.shade, 0, -turn);
        // Uses the rotation just set, to carry the fold's place from the mask's directions into
        // those of the page.
        side.shade->transform().set_local_position(side.shade->transform().local_rotation() *
                                                   Vector3(shift.x - place, 0, 0));
    }
}

void UIBook::lay_masks(Vector2 shift, float angle) {
    for (const Side& side : sides_) {
        if (!side.mask) continue;
        const Vector4 region = side.mask->baseClipRegion();
        const Vector2 size(region.z, region.w);
        // Puts the lower inner corner of the region at the shift, where the fold meets the lower
        // edge. A width of 530 has its middle at 265 to the right or left of that.
        const Vector2 middle = glm::floor(size / 2.0f) * Vector2(side.sign(), 1);
        side.mask->set_baseClipRegion({middle + shift, size});
        lay(*side.mask, 0, angle);
    }
}

// A page that fell back is finished at once. After a completed turn step() finishes later, so
// autoTurningEnd is called while CurrentLPageNum is still the old one.
void UIBook::land() {
    state_ = State::kLanded;
    if (targetTurningDir == selectPageDir) {
        finish_turn();
    } else {
        set_backgrounds(next_spread(), &Side::current);
    }
    autoTurningEnd();
}

void UIBook::finish_turn() {
    state_ = State::kIdle;
    const bool turned = targetTurningDir != selectPageDir;
    // Taken before CurrentLPageNum changes, on which it depends. The spread that is no longer seen
    // returns to the next backgrounds, hidden: the old one after a turn, else the one that was
    // coming.
    const int next = next_spread();
    place_spread(turned ? CurrentLPageNum : next, &Side::next, false);
    if (turned) {
        place_spread(next, &Side::current, true);
        CurrentLPageNum = next;
    }
    SetInteractable(CurrentLPageNum, true);
    put_masks_away();
    if (turned) pageNumChanged();
}

// Turned upside down, the next backgrounds lie outside their masks until the corner first moves.
void UIBook::put_masks_away() {
    lay_masks({0, 0}, 0);
    for (const Side& side : sides_) {
        if (side.next) lay(*side.next, 0, 180);
        if (side.mask) side.mask->object().set_active(false);
    }
}

}  // namespace client
