/*
 * Recomputes camera settings each frame from the screen size and from transforms, so that resizing
 * or moving them needs no notice. One component sets the orthographic size alone; the other sets
 * the viewport and a size to go with it. Both do nothing while a camera that they need is lacking.
 */
#include "ui/toolkit/controls/layout/camera_layouts.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

void UIOrthoCamera::update() {
    auto* const camera = object().component<Camera>();
    if (!camera) return;
    // The viewport's height is a share of the screen: 0.5 of 1080 gives 540 pixels. The
    // orthographic size is half the visible height, so 270 at a world scale of 1.
    const float pixels = camera->viewport().height * WDGTTools::screenSize().y;
    camera->set_orthographic(true);
    camera->set_orthographic_size(pixels / 2 * transform().world_scale().y);
}

void UIOrthoCamera::describe(engine::Describe<UIOrthoCamera>& c) {
    c.base<Component>().needs<Camera>();
}

void UIViewport::late_update() {
    if (!topLeft || !bottomRight || !topLeft->object().active()) return;
    if (!sourceCamera) sourceCamera = Camera::main();
    auto* const camera = object().component<Camera>();
    if (!camera || !sourceCamera) return;
    const auto on_screen = [&](const Transform& corner) {
        // Drops the depth and turns pixels into shares of the screen, the unit that a viewport
        // uses.
        return Vector2(sourceCamera->world_to_screen(corner.position())) / WDGTTools::screenSize();
    };
    const Vector2 from = on_screen(*topLeft), to = on_screen(*bottomRight);
    // Screen y grows upwards, so the lower edge comes from `bottomRight`. Corners at (0.25, 0.75)
    // and (0.75, 0.25) give x 0.25, y 0.25, width 0.5 and height 0.5.
    camera->set_viewport({from.x, to.y, to.x - from.x, from.y - to.y});
    // Shrinks with the viewport's height, so that things keep their size on the screen: half the
    // height shows half of `fullSize`.
    camera->set_orthographic_size(fullSize * (from.y - to.y));
    camera->set_enabled(true);
}

void UIViewport::describe(engine::Describe<UIViewport>& c) {
    c.base<Component>()
        .needs<Camera>()
        .setting<&UIViewport::sourceCamera>("sourceCamera")
        .setting<&UIViewport::topLeft>("topLeft")
        .setting<&UIViewport::bottomRight>("bottomRight")
        .setting<&UIViewport::fullSize>("fullSize");
}

}  // namespace client
