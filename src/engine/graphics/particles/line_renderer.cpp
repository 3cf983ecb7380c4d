/*
 * Keeps the points of a line and says which matrix takes them to the world. Each setter ends in
 * `changed()`, so that the mesh is made anew when a camera next asks for it.
 */
#include "engine/graphics/particles/line_renderer.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "engine/scene/transform.h"

namespace engine {

void LineRenderer::set_positions(std::span<const Vector3> positions) {
    // Limited before the cast, so a huge size can't overflow the int. Afterwards `positions_` is
    // no longer than the input, and its size is the right number to copy.
    set_position_count(int(std::min<std::size_t>(positions.size(), kMostPoints)));
    std::copy_n(positions.begin(), positions_.size(), positions_.begin());
}

void LineRenderer::set_position_count(int count) {
    positions_.resize(std::size_t(std::clamp(count, 0, kMostPoints)), Vector3(0));
    changed();
}

void LineRenderer::set_position(int index, Vector3 position) {
    // A negative index becomes a huge unsigned one, so one comparison rejects both ends.
    if (std::size_t(index) < positions_.size()) positions_[std::size_t(index)] = position;
    changed();
}

void LineRenderer::set_world_space(bool on) {
    // The points are not converted: the same numbers are now read in the other space.
    world_space_ = on;
    changed();
}

const Matrix4x4& LineRenderer::points_to_world() const {
    return world_space_ ? place() : transform().local_to_world();
}

void LineRenderer::describe(Describe<LineRenderer>& c) {
    using L = LineRenderer;
    c.base<RibbonRenderer>()
        .stored<&L::positions_>("positions")
        .stored<&L::world_space_>("worldSpace")
        .property<&L::positions,
                  [](L& line, const std::vector<Vector3>& to) { line.set_positions(to); }>(
            "positions")
        .property<[](const L& line) { return int(line.positions().size()); },
                  &L::set_position_count>("positionCount")
        .property<&L::world_space, &L::set_world_space>("worldSpace")
        .function<&L::set_position>("SetPosition", "index, position");
}

}  // namespace engine
