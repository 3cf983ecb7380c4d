// `LineRenderer`: a ribbon through given points, of the world or of its object's space.
//
//     line->set_widths(0.2f, 0);
//     line->set_positions(std::array{hand, target});
//
// It shows nothing with fewer than two points, or with one that is not a number.
#pragma once

#include "engine/graphics/particles/ribbon_renderer.h"

namespace engine {

class LineRenderer : public RibbonRenderer {
public:
    static constexpr int kMostPoints = 100'000;

    const std::vector<Vector3>& positions() const { return positions_; }
    void set_positions(std::span<const Vector3> positions);
    void set_position_count(int count);              // new ones are zero
    void set_position(int index, Vector3 position);  // nothing where it has no such point

    bool world_space() const { return world_space_; }
    void set_world_space(bool on);

    static void describe(Describe<LineRenderer>& c);

private:
    std::span<const Vector3> points() const override { return positions_; }
    const Matrix4x4& points_to_world() const override;

    std::vector<Vector3> positions_;
    bool world_space_ = true;
};

}  // namespace engine
