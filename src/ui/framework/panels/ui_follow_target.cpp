/*
 * Takes a point in the world through the game camera to the screen, and from there back through
 * the UI camera to where the UI object must stand. `update` does this, after looking for cameras
 * that are missing. Followers share the matrix for it, which holds as long as frame and cameras
 * are the same. Without a target, `update` counts down to the object's end instead.
 */
#include "ui/framework/panels/ui_follow_target.h"

#include "engine/application/log.h"
#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

constexpr float kOutOfSight = -100000;

// From the world to where the UI stands, for all followers of the same two cameras. That is so far
// out that single precision would let them tremble.
glm::dmat4 mx{1};
struct Cameras {
    std::uint32_t frame = ~0u, game = 0, ui = 0;
    bool operator==(const Cameras&) const = default;
} mapped;
const engine::Reset reset{mapped};

// To the whole screen's clip space, of which the camera may fill a part.
glm::dmat4 to_screen(const Camera& camera) {
    const Rect part = camera.viewport();
    // A camera on the right half, with x and width 0.5, gets the middle 0.5 and the scale 0.5, so
    // its -1 to 1 becomes 0 to 1.
    const glm::dvec3 middle(2 * part.x + part.width - 1, 2 * part.y + part.height - 1, 0);
    const glm::dmat4 place =
        glm::scale(glm::translate(glm::dmat4(1), middle), glm::dvec3(part.width, part.height, 1));
    return place * glm::dmat4(camera.projection()) * glm::dmat4(camera.view());
}

}  // namespace

void UIFollowTarget::Create(Transform* src, Transform* tar, std::optional<bool> threeDMode) {
    if (!src || !tar) return;
    if (auto* const widget = src->object().component<UIWidget>()) {
        widget->SetFollowTarget(tar, threeDMode.value_or(false));
    } else if (auto* const follower =
                   WDGTTools::AddMissingComponent<UIFollowTarget>(src->object())) {
        follower->target = tar;
    }
}

void UIFollowTarget::start() {
    if (!target) {
        engine::log_error("Expected to have 'target' set to a valid transform: " +
                          WDGTTools::GetHierarchy(&object()));
        set_enabled(false);
    } else if (!gameCamera) {
        gameCamera = Camera::main();
    }
    update();
}

void UIFollowTarget::take_ui_camera() {
    uiCamera = UIHelper::uiCamera;
    if (uiCamera) WDGTTools::SetLayer(&object(), uiCamera->object().layer());
}

void UIFollowTarget::wait_for_end() {
    const auto now = float(engine::Time::real());
    if (deleteTime <= 0) {
        deleteTime = now;
    } else if (now - deleteTime > delayTime) {
        // With a delay of 2, a target first missed at 12 ends the object in the first step after
        // 14.
        engine::destroy(&object());
    }
}

void UIFollowTarget::update() {
    if (!target) return wait_for_end();
    if (!uiCamera) take_ui_camera();
    if (!gameCamera || !uiCamera) {
        if (!gameCamera) gameCamera = Camera::main();
        return;
    }
    const Cameras now{std::uint32_t(engine::Time::frame()), gameCamera.id(), uiCamera.id()};
    if (std::exchange(mapped, now) != now) {
        mx = glm::inverse(to_screen(*uiCamera)) * to_screen(*gameCamera);
    }
    const glm::dvec4 seen = mx * glm::dvec4(target->position(), 1);
    const Vector3 point = glm::dvec3(seen) / seen.w;
    // Behind a perspective game camera w is negative, if the UI camera is orthographic, and
    // dividing by it would show the point mirrored, as if it were in front. Such a point keeps its
    // x and y but goes out of sight.
    Vector3 pos(point.x, point.y, seen.w > 0 && point.z >= 0 ? 0 : kOutOfSight);
    // A w of 0 gives no finite point. A NaN must not get into `lastPos`, or the comparison below
    // would fail from then on.
    if (!std::isfinite(pos.x + pos.y)) pos = {lastPos.x, lastPos.y, kOutOfSight};
    // The limit is a squared distance, so moves up to 0.001 are left out. They count from the
    // place last set, so a slow drift adds up and gets through.
    if (glm::dot(pos - lastPos, pos - lastPos) > 1e-6f) transform().set_position(lastPos = pos);
}

void UIFollowTarget::describe(engine::Describe<UIFollowTarget>& c) {
    using T = UIFollowTarget;
    c.base<Component>()
        .function<&T::Create>("Create", "src, tar, threeDMode")
        .function<[](T& follower, Camera* camera) { follower.gameCamera = camera; }>(
            "SetGameCamera", "camera")
        .function<[](T& follower) { follower.target = nullptr; }>("clearTarget")
        .property<&T::deleteTime>("deleteTime")
        .setting<&T::target>("target")
        .setting<&T::gameCamera>("gameCamera")
        .setting<&T::uiCamera>("uiCamera")
        .setting<&T::disableIfInvisible>("disableIfInvisible")
        .setting<&T::hudResname>("hudResname")
        .setting<&T::delayTime>("delayTime");
}

}  // namespace client
