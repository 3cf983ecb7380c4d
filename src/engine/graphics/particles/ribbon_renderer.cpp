/*
 * Turns the points that a subclass gives into a strip of vertices, two for a point, and bounds the
 * space that they fill. Both extent and write ask points() for the row, so the span it returns
 * must stay valid until they are done. They bring the points into the world first and apply the
 * widths there. The setters change a pair of values and then call changed(), and the script
 * properties go through them as well.
 */
#include "engine/graphics/particles/ribbon_renderer.h"

#include <algorithm>
#include <cmath>

#include "engine/box.h"
#include "engine/color.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"

namespace engine {

void RibbonRenderer::set_widths(float start, float end) {
    start_width_ = start;
    end_width_ = end;
    changed();
}

void RibbonRenderer::set_colors(Color start, Color end) {
    start_color_ = start;
    end_color_ = end;
    changed();
}

std::optional<Bounds> RibbonRenderer::extent() const {
    const std::span<const Vector3> row = points();
    Extent all;
    // A NaN or an infinity in a width or a point survives in the sum, so one test at the end
    // covers the whole row.
    Vector3 sum(start_width_ + end_width_);
    for (const Vector3& point : row) {
        all.add(point);
        sum += point;
    }
    if (row.size() < 2 || !std::isfinite(sum.x + sum.y + sum.z)) return std::nullopt;
    Bounds box = transformed(all.bounds(), points_to_world());
    // Half the wider end is enough on either side: with widths 1 and 3 the box grows by 1.5.
    box.extents += std::max(std::abs(start_width_), std::abs(end_width_)) / 2;
    return box;
}

void RibbonRenderer::write(const View& view, const Vertices& out) const {
    const std::span<const Vector3> row = points();
    const Matrix4x4& to_world = points_to_world();
    Vector3* const centres = out.centres;
    // The shares below need the whole length, so it is added up before any vertex is written.
    float length = 0;
    for (std::size_t i = 0; i < row.size(); ++i) {
        centres[i] = to_world * Vector4(row[i], 1);
        if (i > 0) length += glm::distance(centres[i - 1], centres[i]);
    }

    float behind = 0;
    Vector3 arriving(0), side = view.up;
    for (std::size_t i = 0; i < row.size(); ++i) {
        // At the last point min picks the point itself, so onward is zero and the arriving
        // direction decides alone; at the first one it is the leaving direction. In between, both
        // count equally, however long their segments are.
        const Vector3 here = centres[i], onward = centres[std::min(i + 1, row.size() - 1)] - here;
        const Vector3 leaving = direction_of(onward);
        // Where it has no direction, or runs straight at the camera, it keeps the one before.
        const Vector3 across = direction_of(glm::cross(view.towards(here), arriving + leaving));
        if (across != Vector3(0)) side = across;

        // Points at 0, 1 and 4 along a line get the shares 0, 0.25 and 1. Widths from 2 to 4 then
        // make 2.5 at the second point, 1.25 to either side.
        const float share = clamp01(behind / length);
        const Vector3 half = side * (std::lerp(start_width_, end_width_, share) / 2);
        const Color32 color = to_color32(mix(start_color_, end_color_, share));
        for (std::size_t edge = 0; edge < 2; ++edge) {
            out.positions[2 * i + edge] = edge ? here + half : here - half;
            out.colors[2 * i + edge] = color;
            out.coordinates[2 * i + edge] = {share, float(edge)};
        }
        behind += glm::length(onward);
        arriving = leaving;
    }
}

void RibbonRenderer::describe(Describe<RibbonRenderer>& c) {
    using R = RibbonRenderer;
    c.base<Renderer>()
        .stored<&R::start_width_>("startWidth")
        .stored<&R::end_width_>("endWidth")
        .stored<&R::start_color_>("startColor")
        .stored<&R::end_color_>("endColor")
        .function<&R::set_widths>("SetWidth", "first, last")
        .function<&R::set_colors>("SetColors", "first, last")
        .property<&R::start_width, [](R& r, float to) { r.set_widths(to, r.end_width()); }>(
            "startWidth")
        .property<&R::end_width, [](R& r, float to) { r.set_widths(r.start_width(), to); }>(
            "endWidth")
        .property<&R::start_color, [](R& r, Color to) { r.set_colors(to, r.end_color()); }>(
            "startColor")
        .property<&R::end_color, [](R& r, Color to) { r.set_colors(r.start_color(), to); }>(
            "endColor");
}

}  // namespace engine
