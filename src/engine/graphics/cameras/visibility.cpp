/*
 * Keeps a list of renderers in sight, each stamped with the number of the frame that last saw it.
 * see() stamps, and lists a renderer at first sight; end_frame() then drops those with an older
 * stamp and tells their objects.
 */
#include "engine/graphics/cameras/visibility.h"

#include <vector>

#include "engine/graphics/cameras/drawing_steps.h"
#include "engine/graphics/meshes/renderer.h"

namespace engine {
namespace {

std::uint32_t frame = 1;
std::vector<Ref<Renderer>> in_sight;
std::vector<Ref<Renderer>> switched_off;  // with their objects, while in sight: those hear nothing

void tell_out_of_sight(Renderer& renderer) {
    call_steps(renderer.object(), Component::kBecameInvisible, "became_invisible",
               [](Component& component) { component.became_invisible(); });
}

}  // namespace

void Visibility::see(Renderer& renderer) {
    renderer.seen_ = frame;
    if (renderer.visible_) return;
    // Set before the event and the steps, so that a nested call for the same renderer returns
    // above and does not list it twice.
    renderer.visible_ = true;
    in_sight.emplace_back(&renderer);
    came_into_sight(renderer);
    call_steps(renderer.object(), Component::kBecameVisible, "became_visible",
               [](Component& component) { component.became_visible(); });
}

void Visibility::end_frame() {
    // Counted up before any step runs: what a step makes visible gets the next number, and the
    // test for `ended` or later keeps it.
    const std::uint32_t ended = frame++;
    std::size_t kept = 0;
    // By index: a step can make another camera see things, which joins them at the end.
    for (std::size_t i = 0; i < in_sight.size(); ++i) {
        const Ref<Renderer> renderer = in_sight[i];
        if (!renderer) continue;
        if (renderer->seen_ >= ended) {
            in_sight[kept++] = renderer;
            continue;
        }
        renderer->visible_ = false;
        if (renderer->object().active()) {
            tell_out_of_sight(*renderer);
        } else {
            switched_off.push_back(renderer);
        }
    }
    in_sight.resize(kept);

    std::vector<Ref<Renderer>> on_again;
    // One that is gone, or visible again, leaves the list without a call.
    std::erase_if(switched_off, [&](const Ref<Renderer>& renderer) {
        if (renderer && !renderer->object().active()) return false;
        if (renderer && !renderer->visible_) on_again.push_back(renderer);
        return true;
    });
    for (const Ref<Renderer>& renderer : on_again) {
        // Tested again, since an earlier step may have ended this one.
        if (renderer) tell_out_of_sight(*renderer);
    }
}

}  // namespace engine
