/*
 * Finds nearest points and distances between points, lines, segments and triangles, mostly by
 * solving the unbounded case first and falling back to ends and edges. One family takes origins
 * with edge or extent vectors and builds up from GetClosestPoint2Triangle and the centred segment
 * test to GetSegment2TriangleSquared. The other takes end points and leads from
 * ClosestPointLineLine through ClosestPointOfSegments to GetClosestPoint. Places on a segment are
 * fractions from 0 to 1, except in the centred test, which measures lengths from the middle.
 * Nothing is kept between calls.
 */
#include "core/math/math_utils.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/finite.h"

namespace client {

namespace {

using Vector3 = engine::Vector3;
using glm::cross;
using glm::dot;

// Serves both as a start that a finite distance beats and as the mark for no answer, which
// within_unit rejects.
constexpr float kInfinity = std::numeric_limits<float>::infinity();

float squared_length(Vector3 v) { return dot(v, v); }

bool within_unit(float d) { return d >= 0 && d <= 1; }

// Judges each component by itself, so the vector's length may lie slightly above the tolerance.
bool is_zero(Vector3 v) {
    return std::abs(v.x) <= MathUtils::ZERO_TOLERANCE &&
           std::abs(v.y) <= MathUtils::ZERO_TOLERANCE && std::abs(v.z) <= MathUtils::ZERO_TOLERANCE;
}

}  // namespace

// The corners and edges are tried in turn by the sides of their lines that the point lies on. An
// edge without length is left to the other two.
MathUtils::OnTriangle MathUtils::GetClosestPoint2Triangle(Vector3 p, Vector3 a, Vector3 b,
                                                          Vector3 c) {
    // Each d is the dot product of an edge with the way from a corner to p: d1 and d2 start at a,
    // d3 and d4 at b, d5 and d6 at c. Every result holds the point, a code for its region, and s
    // and t such that point = a + s * ab + t * ac.
    const Vector3 ab = b - a, ac = c - a;
    const float d1 = dot(ab, p - a), d2 = dot(ac, p - a);
    if (d1 <= 0 && d2 <= 0) return {a, 0, 0, 0};

    const float d3 = dot(ab, p - b), d4 = dot(ac, p - b);
    if (d3 >= 0 && d4 <= d3) return {b, 1, 1, 0};

    const float vc = d1 * d4 - d3 * d2;
    if (vc <= 0 && d1 >= 0 && d3 <= 0 && d1 > d3) {
        // The divisor is the squared length of ab, which the strict d1 > d3 keeps from being zero.
        // With a (0,0,0), b (4,0,0), c (0,4,0) and p (1,-2,0), d1 is 4 and d3 is -12, so w is 4 /
        // 16 and the point is (1,0,0).
        const float w = d1 / (d1 - d3);
        return {a + w * ab, 3, w, 0};
    }

    const float d5 = dot(ab, p - c), d6 = dot(ac, p - c);
    if (d6 >= 0 && d5 <= d6) return {c, 2, 0, 1};

    const float vb = d5 * d2 - d1 * d6;
    if (vb <= 0 && d2 >= 0 && d6 <= 0 && d2 > d6) {
        const float w = d2 / (d2 - d6);
        return {a + w * ac, 5, 0, w};
    }

    const float va = d3 * d6 - d5 * d4;
    const float from_b = d4 - d3, from_c = d5 - d6;
    if (va <= 0 && from_b >= 0 && from_c >= 0) {
        // w runs from b to c, so the share of ab falls as that of ac grows.
        const float w = from_b / (from_b + from_c);
        return {b + w * (c - b), 4, 1 - w, w};
    }

    // va, vb and vc are in proportion to the areas facing a, b and c, so dividing by their sum
    // makes them weights.
    const float k = 1 / (vc + (va + vb));
    return {a + ab * (vb * k) + ac * (vc * k), 6, vb * k, vc * k};
}

MathUtils::TriangleDistance MathUtils::GetClosestPoint2TriangleSquared(Vector3 p,
                                                                       Vector3 triangleOrigin,
                                                                       Vector3 triangleEdge0,
                                                                       Vector3 triangleEdge1) {
    const OnTriangle nearest = GetClosestPoint2Triangle(
        p, triangleOrigin, triangleOrigin + triangleEdge0, triangleOrigin + triangleEdge1);
    return {squared_length(p - nearest.point), nearest.code, nearest.s, nearest.t};
}

MathUtils::SegmentDistance MathUtils::GetDistanceOfSegment2SegmentSquared2(
    Vector3 origin0, Vector3 dir0, float extent0, Vector3 origin1, Vector3 dir1, float extent1) {
    // The origins are the middles and the extents half lengths. Each direction must be a unit
    // vector, because det counts its squared length as 1, or zero for a segment without length,
    // which makes det 1.
    const Vector3 diff = origin0 - origin1;
    const float a01 = dot(dir0, dir1), b0 = dot(diff, dir0), b1 = dot(diff, dir1);
    const float det = std::abs(1 - a01 * a01);

    if (det < ZERO_TOLERANCE) {
        const float sign = a01 < 0 ? -1 : 1;
        // On parallel lines only the offset lambda between the two places matters. It is held
        // within the joint reach and shared out by extent, so neither place leaves its segment:
        // extents 2 and 1 in the same direction with lambda 3 give u = 2 and v = -1.
        const float b = (b0 + sign * b1) / 2, reach = extent0 + extent1;
        const float lambda = std::clamp(-b, -reach, reach);
        const float v = reach > 0 ? -sign * lambda * extent1 / reach : 0;
        const float squared = lambda * (lambda + 2 * b) + dot(diff, diff);
        return {std::max(squared, 0.0f), lambda + sign * v, v};
    }

    const auto distance = [&](float u, float v) {
        return SegmentDistance{squared_length(diff + u * dir0 - v * dir1), u, v};
    };
    // Both derivatives of the squared distance are zero here, so these are the nearest places of
    // the unbounded lines.
    const float u = (a01 * b1 - b0) / det, v = (b1 - a01 * b0) / det;
    const float near_u = std::clamp(u, -extent0, extent0);
    const float near_v = std::clamp(v, -extent1, extent1);
    if (near_u == u && near_v == v) return distance(u, v);

    // The nearest points lie at an end that the lines' nearest points are beyond.
    SegmentDistance best{kInfinity, 0, 0};
    // With u fixed at an end, the best place on the other line is b1 + a01 * u, clamped to its
    // segment. The case below mirrors this, and when both places are beyond their ends the nearer
    // result wins.
    if (near_u != u) {
        best = distance(near_u, std::clamp(b1 + a01 * near_u, -extent1, extent1));
    }
    if (near_v != v) {
        const SegmentDistance other =
            distance(std::clamp(a01 * near_v - b0, -extent0, extent0), near_v);
        if (other.squared < best.squared) best = other;
    }
    return best;
}

MathUtils::SegmentDistance MathUtils::GetDistanceOfSegment2SegmentSquared(Vector3 origin0,
                                                                          Vector3 extent0,
                                                                          Vector3 origin1,
                                                                          Vector3 extent1) {
    // Converts an origin and a full extent to the centred form, and a place back to a fraction:
    // for length 4, place 1 gives (2 + 1) / 4 = 0.75. A segment without length keeps a zero
    // direction and reports 0, which avoids dividing by zero.
    struct Centred {
        Centred(Vector3 origin, Vector3 extent)
            : middle(origin + 0.5f * extent),
              length(glm::length(extent)),
              direction(length == 0 ? extent : extent / length) {}
        float fraction(float place) const {
            return length == 0 ? 0 : (length * 0.5f + place) / length;
        }
        Vector3 middle;
        float length;
        Vector3 direction;
    };
    const Centred s0(origin0, extent0), s1(origin1, extent1);
    const SegmentDistance nearest = GetDistanceOfSegment2SegmentSquared2(
        s0.middle, s0.direction, s0.length * 0.5f, s1.middle, s1.direction, s1.length * 0.5f);
    return {nearest.squared, s0.fraction(nearest.u), s1.fraction(nearest.v)};
}

// The nearest points of the segment's line and the triangle's plane tell which edges of the
// triangle and which end of the segment have to be tried.
MathUtils::SegmentTriangleDistance MathUtils::GetSegment2TriangleSquared(Vector3 origin,
                                                                         Vector3 dir, Vector3 p0,
                                                                         Vector3 triEdge0,
                                                                         Vector3 triEdge1) {
    const Vector3 normal = cross(triEdge0, triEdge1);
    SegmentTriangleDistance best{kInfinity, normal, 0, 0, 0};
    // Only a strictly nearer candidate replaces the best, so a tie stays with the one tried first.
    const auto candidate = [&best](float squared, float t, float u, float v) {
        if (squared < best.squared) best = {squared, best.triNormal, t, u, v};
    };
    const auto try_edge0 = [&] {
        const auto [squared, r, s] = GetDistanceOfSegment2SegmentSquared(origin, dir, p0, triEdge0);
        candidate(squared, r, s, 0);
    };
    const auto try_edge1 = [&] {
        const auto [squared, r, t] = GetDistanceOfSegment2SegmentSquared(origin, dir, p0, triEdge1);
        candidate(squared, r, 0, t);
    };
    const auto try_far_edge = [&] {
        const auto [squared, r, w] =
            GetDistanceOfSegment2SegmentSquared(origin, dir, p0 + triEdge0, triEdge1 - triEdge0);
        // w is 0 at the end of triEdge0 and 1 at the end of triEdge1, hence the weights 1 - w and
        // w.
        candidate(squared, r, 1 - w, w);
    };
    const auto try_end = [&](float r) {
        const TriangleDistance nearest =
            GetClosestPoint2TriangleSquared(origin + r * dir, p0, triEdge0, triEdge1);
        candidate(nearest.squared, r, nearest.s, nearest.t);
    };

    const float a00 = dot(dir, dir);
    // A segment this short is treated as the single point at its origin.
    if (a00 < ZERO_TOLERANCE_SQUARE) {
        try_end(0);
        return best;
    }

    const Vector3 delta = p0 - origin;
    // The squared distance is a quadratic in r along the segment and s and t along the edges. The
    // a values form its symmetric matrix, the c values are the cofactors that invert it, and the b
    // values further down are its linear part.
    const float a01 = -dot(dir, triEdge0), a02 = -dot(dir, triEdge1);
    const float a11 = dot(triEdge0, triEdge0), a12 = dot(triEdge0, triEdge1);
    const float a22 = dot(triEdge1, triEdge1);
    const float c00 = a11 * a22 - a12 * a12, c01 = a02 * a12 - a01 * a22;
    const float c02 = a01 * a12 - a02 * a11, c11 = a00 * a22 - a02 * a02;
    const float c12 = a02 * a01 - a00 * a12, c22 = a00 * a11 - a01 * a01;
    const float det = a00 * c00 + a01 * c01 + a02 * c02;

    // A triangle without area has no inside to be near to: its edges are all there is.
    const float across = dot(dir, normal);
    // Comparing against both squared lengths bounds the sine of the angle between segment and
    // plane, whatever their sizes. The test for a zero det still protects the division below.
    const bool parallel = across * across <= ZERO_TOLERANCE * a00 * dot(normal, normal) || det == 0;
    if (parallel) {
        try_edge0();
        try_edge1();
        try_far_edge();
        try_end(0);
        try_end(1);
        return best;
    }

    const float b0 = -dot(delta, dir), b1 = dot(delta, triEdge0), b2 = dot(delta, triEdge1);
    const float k = 1 / det, q0 = -b0 * k, q1 = -b1 * k, q2 = -b2 * k;
    const float r = c00 * q0 + c01 * q1 + c02 * q2;
    const float s = c01 * q0 + c11 * q1 + c12 * q2;
    const float t = c02 * q0 + c12 * q1 + c22 * q2;

    if (within_unit(r) && s >= 0 && t >= 0 && s + t <= 1) {
        // The segment crosses the triangle here, so the exact value is zero and this is what
        // rounding leaves; the floor keeps it from being negative.
        const float squared = r * (a00 * r + a01 * s + a02 * t + 2 * b0) +
                              s * (a01 * r + a11 * s + a12 * t + 2 * b1) +
                              t * (a02 * r + a12 * s + a22 * t + 2 * b2) + dot(delta, delta);
        return {std::max(squared, 0.0f), normal, r, s, t};
    }
    // Several of these may apply. With p0 (0,0,0), edges (1,0,0) and (0,1,0), origin (2,0.5,1) and
    // dir (0,0,-2), r is 0.5, s is 2 and t is 0.5, so only the far edge is tried, and its corner
    // (1,0,0) gives 1.25.
    if (s < 0) try_edge1();
    if (t < 0) try_edge0();
    if (s + t > 1) try_far_edge();
    if (r < 0) try_end(0);
    if (r > 1) try_end(1);
    return best;
}

// The distance is counted in lengths of lineDir and is negative behind linePointA; u is the weight
// of b and v that of c. A line that misses or runs along the plane gets an infinite distance.
MathUtils::TriangleHit MathUtils::IntersectLineTri(Vector3 linePointA, Vector3 lineDir, Vector3 a,
                                                   Vector3 b, Vector3 c) {
    const Vector3 e1 = b - a, e2 = c - a, h = cross(lineDir, e2);
    const float det = dot(e1, h);
    if (std::abs(det) <= ZERO_TOLERANCE) return {kInfinity, 0, 0};

    const float k = 1 / det;
    const Vector3 w = linePointA - a;
    const float u = k * dot(w, h);
    // The tolerance widens the triangle a little, so that rounding doesn't lose a line through its
    // rim.
    if (u < -ZERO_TOLERANCE || u > 1 + ZERO_TOLERANCE) return {kInfinity, u, 0};

    const Vector3 q = cross(w, e1);
    const float v = k * dot(lineDir, q);
    if (v < -ZERO_TOLERANCE || u + v > 1 + ZERO_TOLERANCE) return {kInfinity, u, v};
    return {k * dot(e2, q), u, v};
}

MathUtils::PointPair MathUtils::GetClosestPoint(Vector3 linePointA, Vector3 linePointB, Vector3 a,
                                                Vector3 b, Vector3 c) {
    // The direction spans the whole segment, so a distance from 0 to 1 means that the hit lies on
    // it.
    const TriangleHit hit = IntersectLineTri(linePointA, linePointB - linePointA, a, b, c);
    if (within_unit(hit.distance)) {
        return {a + (b - a) * hit.u + (c - a) * hit.v,
                GetPoint(linePointA, linePointB, hit.distance)};
    }
    const OnTriangleEdge edge = ClosestPointToTriangleEdge(linePointA, linePointB, a, b, c);
    PointPair best{edge.point, GetPoint(linePointA, linePointB, edge.d)};
    // An end over the inside can be nearer than any edge: a segment from height 1 to height 5
    // above a wide triangle meets the plane at -0.25, and its lower end gives the answer.
    for (const Vector3 end : {linePointA, linePointB}) {
        const PointPair pair{ClosestPoint(a, b, c, end), end};
        if (squared_length(pair.on_triangle - pair.closestPoint) <
            squared_length(best.on_triangle - best.closestPoint)) {
            best = pair;
        }
    }
    return best;
}

MathUtils::OnTriangleEdge MathUtils::ClosestPointToTriangleEdge(Vector3 linePointA,
                                                                Vector3 linePointB, Vector3 a,
                                                                Vector3 b, Vector3 c) {
    OnSegments best{};
    float best_squared = kInfinity;
    const Vector3 edges[][2] = {{a, b}, {b, c}, {c, a}};
    for (const auto& [from, to] : edges) {
        const OnSegments pair = ClosestPointOfSegments(from, to, linePointA, linePointB);
        const float squared =
            squared_length(pair.point - GetPoint(linePointA, linePointB, pair.d2));
        if (squared < best_squared) {
            best = pair;
            best_squared = squared;
        }
    }
    // These are the weights of a and b, whereas IntersectLineTri gives those of b and c.
    const Vector3 weights = BarycentricUVW(a, b, c, best.point);
    return {best.point, weights.x, weights.y, best.d2};
}

MathUtils::OnSegments MathUtils::ClosestPointOfSegments(Vector3 lineA0, Vector3 lineB0,
                                                        Vector3 lineA1, Vector3 lineB1) {
    const auto [d, d2] = ClosestPointLineLine(lineA0, lineB0 - lineA0, lineA1, lineB1 - lineA1);
    if (within_unit(d) && within_unit(d2)) return {lineA0 + d * (lineB0 - lineA0), d, d2};

    // A segment without length makes both places infinite, so both ends become 1 and the last
    // comparison decides, where one candidate measures that single point against the other
    // segment.
    const float end = d < 0 ? 0 : 1, end2 = d2 < 0 ? 0 : 1;
    const Vector3 point = end == 0 ? lineA0 : lineB0, point2 = end2 == 0 ? lineA1 : lineB1;
    const OnSegment from_end2 = ClosestPoint(lineA0, lineB0, point2);
    const OnSegment from_end = ClosestPoint(lineA1, lineB1, point);
    // Segments (0,0,0) to (2,0,0) and (1,1,0) to (1,3,0) have d = 0.5 and d2 = -0.5, so the second
    // is held at its start and the first gives (1,0,0).
    if (within_unit(d)) return {from_end2.point, from_end2.d, end2};
    if (within_unit(d2)) return {point, end, from_end.d};
    return squared_length(from_end2.point - point2) <= squared_length(from_end.point - point)
               ? OnSegments{from_end2.point, from_end2.d, end2}
               : OnSegments{point, end, from_end.d};
}

float MathUtils::Distance(Vector3 lineA0, Vector3 lineB0, Vector3 lineA1, Vector3 lineB1) {
    const OnSegments nearest = ClosestPointOfSegments(lineA0, lineB0, lineA1, lineB1);
    return glm::length(GetPoint(lineA0, lineB0, nearest.d) - GetPoint(lineA1, lineB1, nearest.d2));
}

MathUtils::OnSegment MathUtils::ClosestPoint(Vector3 lineA, Vector3 lineB, Vector3 point) {
    const Vector3 along = lineB - lineA;
    const float length = squared_length(along);
    // The length is already squared, so the quotient is a fraction of the segment; equal ends give
    // lineA.
    const float d = length > 0 ? engine::clamp01(dot(point - lineA, along) / length) : 0;
    return {lineA + d * along, d};
}

MathUtils::OnLines MathUtils::ClosestPointLineLine(Vector3 P, Vector3 U, Vector3 Q, Vector3 W) {
    const float ww = dot(W, W);
    // ww is tested as well because it divides the result and can underflow to zero.
    if (is_zero(U) || is_zero(W) || ww == 0) return {kInfinity, kInfinity};
    const Vector3 r = P - Q;
    const float rw = dot(r, W), wu = dot(W, U), ru = dot(r, U), uu = dot(U, U);
    const float denominator = uu * ww - wu * wu;
    // Parallel lines have no single nearest pair, so the start of the first is taken and the
    // second line's place follows from it.
    const float d = denominator == 0 ? 0 : (rw * wu - ru * ww) / denominator;
    return {d, (rw + wu * d) / ww};
}

// The areas are measured on the plane of two axes that shows the most of the triangle.
Vector3 MathUtils::BarycentricUVW(Vector3 a, Vector3 b, Vector3 c, Vector3 point) {
    // The largest component of m becomes the divisor, so the triangle must have an area.
    const Vector3 m = cross(b - a, c - a), size = glm::abs(m);
    int x = 0, y = 1;
    float scale = 1 / m.z;
    if (size.x >= size.y && size.x >= size.z) {
        x = 1;
        y = 2;
        scale = 1 / m.x;
    } else if (size.y >= size.z) {
        y = 2;
        // Taking x and z as the axes reverses the winding, hence the minus sign.
        scale = 1 / -m.y;
    }
    const auto area = [x, y](Vector3 p, Vector3 q, Vector3 r) {
        return TriArea2D(p[x], p[y], q[x], q[y], r[x], r[y]);
    };
    // Each weight is the area facing its corner as a share of the whole; the third is the
    // remainder, so the sum is 1.
    const float u = area(point, b, c) * scale, v = area(point, c, a) * scale;
    return {u, v, 1 - u - v};
}

// Uses only the z of each cross product, so the test is made in x and y and ignores depth. Equal
// signs mean inside for either winding, and points on an edge count as inside.
bool MathUtils::IsInTriangle(Vector3 p, Vector3 a, Vector3 b, Vector3 c) {
    const float ab = cross(p - a, p - b).z, bc = cross(p - b, p - c).z, ca = cross(p - c, p - a).z;
    return (ab >= 0 && bc >= 0 && ca >= 0) || (ab <= 0 && bc <= 0 && ca <= 0);
}

// Shifting the bits halves the exponent and the subtraction negates it, which gives a first guess
// that one Newton step refines. For x = 4 the guess is about 0.483 and the result about 0.499. x
// must be positive.
float MathUtils::InverseSqrtFast(float x) {
    const float y = intBitsToFloat(0x5F375A86 - (floatToIntBits(x) >> 1));
    return y * (1.5f - y * ((0.5f * x) * y));
}

}  // namespace client
