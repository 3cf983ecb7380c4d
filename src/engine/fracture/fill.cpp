/*
 * Triangulates a face in two dimensions. Its edges are projected onto the plane's axes and chained
 * into loops, whose signed area tells outlines from holes. Each hole is spliced into an outline,
 * and the resulting simple loops are cut down ear by ear. Corners carry their point's number in
 * the solid all the way, so the triangles refer to existing points.
 */
#include "engine/fracture/fill.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

namespace engine {
namespace {

using Flat = glm::dvec2;

struct Corner {
    std::uint32_t point;
    Flat at;
};
// Outlines run counter-clockwise in the plane, holes clockwise.
using Loop = std::vector<Corner>;

// Above 0 where the way through the three turns left.
double turn(Flat a, Flat b, Flat c) {
    // Twice the signed area of the triangle: (0, 0), (1, 0), (0, 1) gives 1 * 1 - 0 * 0 = 1.
    return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

const Corner& before(const Loop& loop, std::size_t i) {
    // The size is added first because 0 - 1 would wrap round.
    return loop[(i + loop.size() - 1) % loop.size()];
}
const Corner& after(const Loop& loop, std::size_t i) { return loop[(i + 1) % loop.size()]; }

double area_of(const Loop& loop) {
    double area = 0;
    for (std::size_t i = 1; i + 1 < loop.size(); ++i) {
        // The parts are signed, so those outside a concave loop cancel out.
        area += turn(loop[0].at, loop[i].at, loop[i + 1].at) / 2;
    }
    return area;
}

std::vector<Loop> loops_of(const Solid& solid, const Solid::Face& face) {
    const auto [x, y] = axes_of(face.normal);
    // A point where loops touch has several edges onward, hence the multimap. Such loops may come
    // out as one that passes the point twice.
    std::multimap<std::uint32_t, std::uint32_t> onward;
    for (const auto [from, to] : solid.edges_of(face)) onward.emplace(from, to);
    std::vector<Loop> loops;
    while (!onward.empty()) {
        Loop& loop = loops.emplace_back();
        for (auto edge = onward.begin(); edge != onward.end();) {
            const auto [from, to] = *edge;
            loop.push_back(
                {from, {glm::dot(solid.points[from], x), glm::dot(solid.points[from], y)}});
            // Each edge is used once, so the walk ends where no edge leads on, which in a closed
            // face is where it began.
            onward.erase(edge);
            edge = onward.find(to);
        }
    }
    return loops;
}

// Whether the way from that corner to the place begins inside the face.
bool opens_toward(const Loop& loop, std::size_t i, Flat place) {
    const Flat a = before(loop, i).at, b = loop[i].at, c = after(loop, i).at;
    const bool left_of_first = turn(a, b, place) > 0, left_of_second = turn(b, c, place) > 0;
    // At a convex corner the inside is left of both edges; at a reflex one, left of either is
    // enough.
    return turn(a, b, c) > 0 ? left_of_first && left_of_second : left_of_first || left_of_second;
}

bool crosses_any(Flat from, Flat to, const std::vector<Loop>& loops) {
    for (const Loop& loop : loops) {
        for (std::size_t i = 0; i < loop.size(); ++i) {
            const Flat a = loop[i].at, b = after(loop, i).at;
            // Compared by place, not by number, so that the doubled corners of earlier detours are
            // passed over too.
            if (a == from || a == to || b == from || b == to) continue;
            // A corner exactly on the way counts as a crossing, so the way can't slip through
            // between two edges.
            if (turn(from, to, a) * turn(from, to, b) <= 0 &&
                turn(a, b, from) * turn(a, b, to) < 0) {
                return true;
            }
        }
    }
    return false;
}

// Makes the last hole a part of the outline around it, by a way there and back from its first
// corner to the nearest that this sees.
void join_last_hole(std::vector<Loop>& outlines, std::vector<Loop>& holes) {
    const Loop& hole = holes.back();
    const Flat from = hole[0].at;
    // If no corner passes the tests below, the first one of the first outline is taken.
    Loop* outline = &outlines[0];
    std::size_t corner = 0;
    double nearest = std::numeric_limits<double>::infinity();
    for (Loop& loop : outlines) {
        for (std::size_t i = 0; i < loop.size(); ++i) {
            const Flat to = loop[i].at;
            if (glm::distance(from, to) >= nearest || !opens_toward(loop, i, from) ||
                !opens_toward(hole, 0, to) || crosses_any(from, to, outlines) ||
                crosses_any(from, to, holes)) {
                continue;
            }
            nearest = glm::distance(from, to);
            outline = &loop;
            corner = i;
        }
    }
    // Outline A B C D with hole h0 h1 h2 joined at B becomes A B h0 h1 h2 h0 B C D. The detour is
    // built apart, since the insertion moves the outline's corners, and the hole is dropped only
    // after it was copied.
    Loop detour{(*outline)[corner]};
    detour.insert(detour.end(), hole.begin(), hole.end());
    detour.push_back(hole[0]);
    outline->insert(outline->begin() + std::ptrdiff_t(corner), detour.begin(), detour.end());
    holes.pop_back();
}

bool is_ear(const Loop& loop, std::size_t i, double slack) {
    const Flat a = before(loop, i).at, b = loop[i].at, c = after(loop, i).at;
    return turn(a, b, c) > slack && std::ranges::none_of(loop, [&](const Corner& other) {
               const Flat p = other.at;
               // Corners at the same place as one of the ear's own don't block it: detours leave
               // such doubles.
               return turn(c, a, p) >= -slack && turn(a, b, p) >= -slack &&
                      turn(b, c, p) >= -slack && p != a && p != b && p != c;
           });
}

// The next ear from that corner on. Where rounding has left none, the flattest corner does.
std::size_t find_ear(const Loop& loop, std::size_t from, double slack) {
    std::size_t flattest = 0;
    double least = std::numeric_limits<double>::infinity();
    for (std::size_t step = 0; step < loop.size(); ++step) {
        const std::size_t i = (from + step) % loop.size();
        if (is_ear(loop, i, slack)) return i;
        const double bend = std::abs(turn(before(loop, i).at, loop[i].at, after(loop, i).at));
        if (bend < least) {
            least = bend;
            flattest = i;
        }
    }
    // There is always an answer, so each round of `clip_ears` removes a corner and it must end.
    return flattest;
}

void clip_ears(Loop loop, std::vector<std::uint32_t>& triangles) {
    // Scales with the face, as the turns do: an area of 4 allows 4e-10.
    const double slack = std::abs(area_of(loop)) * 1e-10;
    for (std::size_t ear = 0; loop.size() >= 3;) {
        // After the erasure `ear` is the next corner, and + 1 skips it, which spreads the ears
        // round the loop. A loop of 9 corners gives 7 triangles.
        ear = find_ear(loop, ear + 1, slack);
        triangles.insert(triangles.end(),
                         {before(loop, ear).point, loop[ear].point, after(loop, ear).point});
        loop.erase(loop.begin() + std::ptrdiff_t(ear));
    }
}

}  // namespace

std::array<Solid::Point, 2> axes_of(Solid::Point normal) {
    // A normal close to `kUp` would make the cross product almost zero, so `kRight` takes over
    // there.
    const Solid::Point x =
        glm::normalize(glm::cross(Solid::Point(std::abs(normal.y) < 0.9 ? kUp : kRight), normal));
    return {x, glm::cross(normal, x)};
}

std::vector<std::uint32_t> fill_face(const Solid& solid, const Solid::Face& face) {
    std::vector<Loop> outlines, holes;
    for (Loop& loop : loops_of(solid, face)) {
        (area_of(loop) < 0 ? holes : outlines).push_back(std::move(loop));
    }
    // With only negative areas there is nothing to join holes to, so the loops are filled as
    // outlines.
    if (outlines.empty()) outlines.swap(holes);

    // From right to left, each by its rightmost corner: that always sees an outline.
    for (Loop& hole : holes) {
        // `join_last_hole` starts from the hole's corner 0.
        std::ranges::rotate(
            hole, std::ranges::max_element(hole, {}, [](const Corner& c) { return c.at.x; }));
    }
    // Ascending, because the holes are taken from the back.
    std::ranges::sort(holes, {}, [](const Loop& hole) { return hole[0].at.x; });
    while (!holes.empty()) join_last_hole(outlines, holes);

    std::vector<std::uint32_t> triangles;
    for (Loop& outline : outlines) clip_ears(std::move(outline), triangles);
    return triangles;
}

}  // namespace engine
