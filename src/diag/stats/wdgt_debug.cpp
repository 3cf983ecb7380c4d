/*
 * Names and outlines what the pointer is on, while a `UICamera` has its `debug` on. `draw_overlay`
 * takes the object and the place from the pointer and keeps both while there is none, so the last
 * hit stays up. It then writes the object's path, wrapped by `in_lines`, and, if a camera's ray at
 * that place meets the object's collider, draws the edges of its box as that camera sees them.
 */
#include "diag/stats/wdgt_debug.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

using engine::Overlay;

constexpr engine::Color kOutline{1, 0.2f, 0.9f, 1}, kBehindText{0, 0, 0, 0.75f};
constexpr float kLetter = 0.55f, kLine = 1.2f;  // width and height, for a text of the size 1

// Null once its fingers are lifted.
UICamera::Pointer pointer_in_use() {
    if (!UICamera::activeTouches.empty()) return UICamera::activeTouches.back();
    const bool has_mouse = UICamera::currentScheme() == UICamera::ControlScheme::Mouse;
    return has_mouse ? UICamera::GetMouse(0) : nullptr;
}

// The corners of the collider's box on the screen, from (0, 0) to (1, 1). Each bit of a corner's
// number tells its side along one axis.
std::array<Vector2, 8> corners_of(engine::Collider& collider, const Camera& eye) {
    const auto* const box = engine::as<engine::BoxCollider>(&collider);
    // A box's centre and half size are in its own space and go through its transform, so the
    // outline turns with the object. Another collider's `bounds` are used as world coordinates
    // just as they are.
    const engine::Bounds around =
        box ? engine::Bounds{box->center(), box->size() / 2.0f} : collider.bounds();
    std::array<Vector2, 8> corners;
    for (int i = 0; i < 8; ++i) {
        // Corner 5, binary 101, is on the plus side in x and z and on the minus side in y.
        const Vector3 side(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1);
        const Vector3 corner = around.center + around.extents * side;
        const Vector3 in_world = box ? collider.transform().point_to_world(corner) : corner;
        corners[std::size_t(i)] = Vector2(eye.world_to_screen(in_world)) / WDGTTools::screenSize();
    }
    return corners;
}

// The one through which a ray at that pixel meets the collider.
const Camera* eye_of(const engine::Collider& collider, Vector2 pixel) {
    for (UICamera* const events : UICamera::list()) {
        const Camera* const eye =
            events->inputCamera ? events->inputCamera.get() : events->cachedCamera();
        if (!eye) continue;
        // All hits are searched, so a collider behind another one is found too. The first camera
        // in the list that meets it wins.
        for (const engine::RayHit& hit :
             engine::Physics::raycast_all(eye->screen_ray({pixel, 0}))) {
            if (hit.collider == &collider) return eye;
        }
    }
    return nullptr;
}

void draw_outline(engine::Collider& collider, const Camera& eye) {
    const auto corners = corners_of(collider, eye);
    for (std::size_t from = 0; from < corners.size(); ++from) {
        // Setting a bit that is clear leads to a neighbour: 1 goes to 3 and 5. Each edge thus
        // comes up once, from its lower number.
        for (const std::size_t to : {from | 1, from | 2, from | 4}) {
            Overlay::line(corners[from], corners[to], kOutline);  // none to the corner itself
        }
    }
}

// In lines of so many bytes, which end behind a whole name where they can.
std::string in_lines(std::string_view path, std::size_t most) {
    std::string lines;
    while (path.size() > most) {
        // Without a separator, `npos` + 1 gives 0. With `most` at 5, `ab\cdef\gh` becomes `ab\`,
        // `cdef\` and `gh`. `most` must be at least 1, or `most - 1` wraps around.
        std::size_t end = path.rfind('\\', most - 1) + 1;
        if (end == 0) end = most;
        while (end > 1 && (path[end] & 0xC0) == 0x80) --end;  // within a character
        lines.append(path.substr(0, end)) += '\n';
        path.remove_prefix(end);
    }
    return lines.append(path);
}

void show_text(std::string_view text, Vector2 pointer) {
    const Vector2 screen = WDGTTools::screenSize();
    const float size = std::round(std::max(16.0f, std::min(screen.x, screen.y) / 40));
    const float letter = size * kLetter, margin = size / 2;
    const std::string lines =
        in_lines(text, std::size_t(std::max((screen.x - size) / letter, 1.0f)));
    const float height = float(std::ranges::count(lines, '\n') + 1) * size * kLine + margin;
    // The pointer's `y` counts from below and `top` from above. A pointer within two text heights
    // of the lower edge sends the text to the top.
    const float top = pointer.y > 2 * height ? screen.y - height : 0;
    Overlay::box({0, top, std::min(float(text.size()) * letter + size, screen.x), height},
                 kBehindText);
    Overlay::label({margin, top + margin / 2, screen.x, height}, lines, {int(size)});
}

}  // namespace

void WDGTDebug::draw_overlay() {
    if (std::ranges::none_of(UICamera::list(), &UICamera::debug)) return void(hit_ = nullptr);
    if (const UICamera::Pointer pointer = pointer_in_use()) {
        hit_ = pointer->current;
        pointer_ = pointer->pos;
    }
    if (!hit_) return;
    show_text(WDGTTools::GetHierarchy(hit_.get()), pointer_);
    auto* const collider = hit_->component<engine::Collider>();
    if (const Camera* const eye = collider ? eye_of(*collider, pointer_) : nullptr) {
        draw_outline(*collider, *eye);
    }
}

void WDGTDebug::describe(engine::Describe<WDGTDebug>& c) { c.base<Component>(); }

}  // namespace client
