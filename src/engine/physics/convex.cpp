/*
 * Tells whether two convex shapes, each the hull of some points widened by a radius, touch or
 * overlap. `overlap` follows the GJK method: it looks for the point of the hulls' difference that
 * is nearest to the origin, whose distance is that between the hulls. Each step adds the corner
 * that `farthest` finds in the origin's direction, then `nearest_to_origin` drops the corners that
 * don't matter.
 */
#include "engine/physics/convex.h"

#include <limits>

namespace engine {
namespace {

constexpr int kMostSteps = 32;  // ten are plenty but for rounding errors

// A few points of the difference of two hulls: at most a tetrahedron.
struct Simplex {
    // `add` checks no limit. There is room because every step ends with at most three corners, or
    // with four and the end of the search.
    Vector3 points[4];
    int count = 0;

    void add(Vector3 point) { points[count++] = point; }
    Vector3 keep(std::initializer_list<Vector3> kept, Vector3 nearest) {
        count = 0;
        for (const Vector3& point : kept) add(point);
        return nearest;
    }
};

// Each gives the point nearest to the origin, and leaves only the corners that it lies between.
Vector3 nearest_on_line(Simplex& s) {
    const Vector3 a = s.points[0], b = s.points[1], ab = b - a;
    const float along = glm::dot(-a, ab), length = glm::dot(ab, ab);
    // Two equal points give 0 here and keep the first, so the division below never meets a length
    // of 0.
    if (along <= 0) return s.keep({a}, a);
    if (along >= length) return s.keep({b}, b);
    // From (-1, 1, 0) to (3, 1, 0), `along` is 4 and `length` 16: a quarter of the way, at (0, 1,
    // 0).
    return a + ab * (along / length);
}

Vector3 nearest_on_triangle(Simplex& s) {
    const Vector3 a = s.points[0], b = s.points[1], c = s.points[2];
    const Vector3 normal = glm::cross(b - a, c - a);
    const float area = glm::dot(normal, normal);
    const auto outside = [&](Vector3 from, Vector3 to) {
        // An origin right above an edge counts as outside and is left to that edge.
        return glm::dot(glm::cross(to - from, -from), normal) <= 0;
    };
    if (area > 0 && !outside(a, b) && !outside(b, c) && !outside(c, a)) {
        // The origin's foot on the plane. `area` is the normal's squared length, so the normal
        // needs no scaling first. All three corners stay.
        return normal * (glm::dot(a, normal) / area);
    }
    Simplex best;
    Vector3 nearest(0);
    float least = std::numeric_limits<float>::infinity();
    // Also the way for a triangle without area, which has no usable normal.
    const Vector3 edges[3][2] = {{a, b}, {b, c}, {c, a}};
    for (const auto& edge : edges) {
        Simplex line;
        line.add(edge[0]);
        line.add(edge[1]);
        const Vector3 point = nearest_on_line(line);
        if (glm::dot(point, point) >= least) continue;
        least = glm::dot(point, point);
        nearest = point;
        best = line;
    }
    s = best;
    return nearest;
}

Vector3 nearest_in_tetrahedron(Simplex& s) {
    const auto [a, b, c, d] = s.points;
    const Vector3 faces[4][4] = {{a, b, c, d}, {a, c, d, b}, {a, d, b, c}, {b, d, c, a}};
    Simplex best;
    Vector3 nearest(0);
    float least = std::numeric_limits<float>::infinity();
    for (const auto& face : faces) {
        // Outside of a face when the origin isn't where the fourth corner is.
        const Vector3 normal = glm::cross(face[1] - face[0], face[2] - face[0]);
        const float origin = glm::dot(-face[0], normal);
        const float fourth = glm::dot(face[3] - face[0], normal);
        // A flat tetrahedron gives 0 here, so its faces are still tried.
        if (origin * fourth > 0) continue;
        Simplex triangle;
        for (int i = 0; i < 3; ++i) triangle.add(face[i]);
        const Vector3 point = nearest_on_triangle(triangle);
        if (glm::dot(point, point) >= least) continue;
        least = glm::dot(point, point);
        nearest = point;
        best = triangle;
    }
    // If no face was tried, the origin is inside: all four corners stay, which `overlap` takes as
    // its sign to stop.
    if (best.count > 0) s = best;
    return nearest;
}

Vector3 nearest_to_origin(Simplex& s) {
    switch (s.count) {
        case 1:
            return s.points[0];
        case 2:
            return nearest_on_line(s);
        case 3:
            return nearest_on_triangle(s);
        default:
            return nearest_in_tetrahedron(s);
    }
}

}  // namespace

// Some corner is always among the farthest points of a hull, so the inside needs no look. The
// radius is left to the caller.
Vector3 Convex::farthest(Vector3 direction) const {
    Vector3 best = points[0];
    float most = glm::dot(best, direction);
    for (int i = 1; i < count; ++i) {
        const float reach = glm::dot(points[std::size_t(i)], direction);
        if (reach <= most) continue;
        most = reach;
        best = points[std::size_t(i)];
    }
    return best;
}

Bounds Convex::bounds() const {
    Vector3 low = points[0], high = points[0];
    for (int i = 1; i < count; ++i) {
        low = glm::min(low, points[std::size_t(i)]);
        high = glm::max(high, points[std::size_t(i)]);
    }
    return {(low + high) * 0.5f, (high - low) * 0.5f + radius};
}

// Walks over the difference of the two hulls towards the origin, which is in it when they overlap.
bool overlap(const Convex& a, const Convex& b) {
    // Shapes with radii of 0.5 and 1 touch once their hulls are within 1.5.
    const float reach = a.radius + b.radius;
    Simplex simplex;
    Vector3 nearest = a.points[0] - b.points[0];
    simplex.add(nearest);
    for (int step = 0; step < kMostSteps; ++step) {
        const float squared = glm::dot(nearest, nearest);
        if (squared <= reach * reach) return true;
        // The farthest corner of a difference is that of `a` one way less that of `b` the other
        // way.
        const Vector3 next = a.farthest(-nearest) - b.farthest(nearest);
        const float gap = glm::dot(next, nearest);  // times the length of `nearest`
        // The whole difference lies at least gap / length from the origin. With `nearest` 3 long
        // and a gap of 6 that is 2, more than a reach of 1.5: 36 > 2.25 * 9. Squares save the root
        // but lose the sign, hence the first test.
        if (gap > 0 && gap * gap > reach * reach * squared) return false;
        if (squared - gap <= squared * 1e-6f) return false;  // no nearer point is left
        simplex.add(next);
        nearest = nearest_to_origin(simplex);
        if (simplex.count == 4) return true;
    }
    // Shapes still undecided after the last step count as apart.
    return false;
}

}  // namespace engine
