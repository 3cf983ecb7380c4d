// `RibbonRenderer`: a band through a row of points that turns its face to the camera. Width and
// colour change evenly along its length, and so does the first texture coordinate, from 0 to 1.
// Widths are in the world's units, whatever the object's scale.
#pragma once

#include "engine/graphics/particles/facing_renderer.h"

namespace engine {

class RibbonRenderer : public FacingRenderer {
public:
    void set_widths(float start, float end);
    void set_colors(Color start, Color end);
    float start_width() const { return start_width_; }
    float end_width() const { return end_width_; }
    Color start_color() const { return start_color_; }
    Color end_color() const { return end_color_; }

    static void describe(Describe<RibbonRenderer>& c);

protected:
    RibbonRenderer() : FacingRenderer(Layout::kStrip) {}

    // From the start to the end, and the way from their space into the world.
    virtual std::span<const Vector3> points() const = 0;
    virtual const Matrix4x4& points_to_world() const { return place(); }

private:
    std::optional<Bounds> extent() const final;
    std::size_t vertex_count() const final { return points().size() * 2; }
    void write(const View& view, const Vertices& out) const final;

    float start_width_ = 1, end_width_ = 1;
    Color start_color_{1, 1, 1, 1}, end_color_{1, 1, 1, 1};
};

}  // namespace engine
