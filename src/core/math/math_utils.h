// `MathUtils`: nearest points and distances between points, segments, lines and triangles, and fast
// square roots. Single precision, no state, any thread.
//
// A segment runs from an origin along an extent, or between two ends; its points are counted from 0
// at the first end to 1 at the other. A triangle has three corners, or one corner and the two edges
// that leave it; its points are that corner plus s times the first edge plus t times the second.
#pragma once

#include <bit>
#include <cstdint>

#include "engine/math.h"

namespace client {

class MathUtils {
public:
    using Vector3 = engine::Vector3;

    static constexpr float ZERO_TOLERANCE = 1e-6f;
    static constexpr float ZERO_TOLERANCE_SQUARE = 1e-12f;

    // Where on a triangle the nearest point lies: 0 to 2 the corners a, b, c; 3 the edge ab, 4 bc,
    // 5 ac; 6 the inside.
    struct OnTriangle {
        Vector3 point;
        int code;
        float s, t;
    };
    static OnTriangle GetClosestPoint2Triangle(Vector3 p, Vector3 a, Vector3 b, Vector3 c);
    static Vector3 ClosestPoint(Vector3 a, Vector3 b, Vector3 c, Vector3 p) {
        return GetClosestPoint2Triangle(p, a, b, c).point;
    }

    struct TriangleDistance {
        float squared;
        int code;
        float s, t;
    };
    static TriangleDistance GetClosestPoint2TriangleSquared(Vector3 p, Vector3 triangleOrigin,
                                                            Vector3 triangleEdge0,
                                                            Vector3 triangleEdge1);

    struct SegmentDistance {
        float squared;
        float u, v;  // the nearest points, on the first and the second segment
    };
    static SegmentDistance GetDistanceOfSegment2SegmentSquared(Vector3 origin0, Vector3 extent0,
                                                               Vector3 origin1, Vector3 extent1);
    // Segments by their middles, unit directions and half lengths; u and v are lengths from there.
    static SegmentDistance GetDistanceOfSegment2SegmentSquared2(Vector3 origin0, Vector3 dir0,
                                                                float extent0, Vector3 origin1,
                                                                Vector3 dir1, float extent1);

    struct SegmentTriangleDistance {
        float squared;
        Vector3 triNormal;  // not normalised
        float t;            // the nearest point of the segment
        float u, v;         // and of the triangle, along its two edges
    };
    static SegmentTriangleDistance GetSegment2TriangleSquared(Vector3 origin, Vector3 dir,
                                                              Vector3 p0, Vector3 triEdge0,
                                                              Vector3 triEdge1);

    // The hit is at linePointA + distance * lineDir; infinitely far when there is none.
    struct TriangleHit {
        float distance;
        float u, v;  // the weights of b - a and c - a
    };
    static TriangleHit IntersectLineTri(Vector3 linePointA, Vector3 lineDir, Vector3 a, Vector3 b,
                                        Vector3 c);

    // The nearest points of a segment and a triangle.
    struct PointPair {
        Vector3 on_triangle;
        Vector3 closestPoint;  // of the segment
    };
    static PointPair GetClosestPoint(Vector3 linePointA, Vector3 linePointB, Vector3 a, Vector3 b,
                                     Vector3 c);

    // The point of a triangle's edges that is nearest to a segment.
    struct OnTriangleEdge {
        Vector3 point;
        float u, v;  // the weights of a and b
        float d;     // the segment's point
    };
    static OnTriangleEdge ClosestPointToTriangleEdge(Vector3 linePointA, Vector3 linePointB,
                                                     Vector3 a, Vector3 b, Vector3 c);

    // The point of segment 0 that is nearest to segment 1, its place d, and its partner's place d2.
    struct OnSegments {
        Vector3 point;
        float d, d2;
    };
    static OnSegments ClosestPointOfSegments(Vector3 lineA0, Vector3 lineB0, Vector3 lineA1,
                                             Vector3 lineB1);
    static float Distance(Vector3 lineA0, Vector3 lineB0, Vector3 lineA1, Vector3 lineB1);

    struct OnSegment {
        Vector3 point;
        float d;
    };
    static OnSegment ClosestPoint(Vector3 lineA, Vector3 lineB, Vector3 point);
    static Vector3 GetPoint(Vector3 lineA, Vector3 lineB, float d) {
        return (1 - d) * lineA + d * lineB;
    }

    // The nearest points P + d * U and Q + d2 * W of two endless lines; both infinite when a
    // direction is zero.
    struct OnLines {
        float d, d2;
    };
    static OnLines ClosestPointLineLine(Vector3 P, Vector3 U, Vector3 Q, Vector3 W);

    // The weights of a, b and c that make up a point of their plane.
    static Vector3 BarycentricUVW(Vector3 a, Vector3 b, Vector3 c, Vector3 point);
    static float TriArea2D(float x1, float y1, float x2, float y2, float x3, float y3) {
        return (x1 - x2) * (y2 - y3) - (x2 - x3) * (y1 - y2);
    }
    // As seen along z; the edges belong to it.
    static bool IsInTriangle(Vector3 p, Vector3 a, Vector3 b, Vector3 c);

    // Right to about a fifth of a percent.
    static float InverseSqrtFast(float x);
    static float SqrtFast(float x) { return x * InverseSqrtFast(x); }
    static float MagnitudeFastBySqr(float squared) { return SqrtFast(squared); }
    static float MagnitudeFast(Vector3 v) { return SqrtFast(glm::dot(v, v)); }
    static void NormalizedFast(Vector3& v) { NormalizedFastBySqr(v, glm::dot(v, v)); }
    static void NormalizedFastBySqr(Vector3& v, float squared) { v *= InverseSqrtFast(squared); }

    static float intBitsToFloat(std::int32_t bits) { return std::bit_cast<float>(bits); }
    static std::int32_t floatToIntBits(float number) { return std::bit_cast<std::int32_t>(number); }
};

}  // namespace client
