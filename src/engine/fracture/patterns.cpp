/*
 * Breaks a solid by cutting it with planes, in two ways. One halves the piece of most volume until
 * there are enough; the other scatters points inside and cuts a copy of the whole down to the
 * surroundings of each. Both draw their numbers from one seeded `Dice` in a fixed order, on which
 * equal results depend.
 */
#include "engine/fracture/patterns.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <random>

namespace engine {
namespace {

using Point = Solid::Point;

// The standard's distributions differ between its libraries.
class Dice {
public:
    explicit Dice(std::uint32_t seed) : numbers_(seed) {}

    // The half keeps it strictly between 0 and 1: the least is 0.5 / 2^32, the greatest falls
    // short of 1 by as much.
    double share() { return (double(numbers_()) + 0.5) / 0x1p32; }
    Point direction() {
        // Slices of a sphere of equal height have equal area, so an even `y` gives even
        // directions.
        const double y = 2 * share() - 1, angle = 2 * std::numbers::pi * share();
        const double radius = std::sqrt(1 - y * y);
        return {radius * std::cos(angle), y, radius * std::sin(angle)};
    }

private:
    std::mt19937 numbers_;
};

struct Triangle {
    Point corner, side, other_side, normal;
};

// Finds points inside, however thin the solid is: on the way in from a random place of its surface.
class Inside {
public:
    explicit Inside(const Solid& solid) {
        double area = 0;
        for (const Solid::Face& face : solid.faces) {
            const auto edges = solid.edges_of(face);
            // The first three edges must be the whole face, as they are in an uncut solid.
            const Point corner = solid.points[edges[0].from];
            const Triangle triangle{corner, solid.points[edges[1].from] - corner,
                                    solid.points[edges[2].from] - corner, face.normal};
            triangles_.push_back(triangle);
            // These are doubled areas, which does no harm as only their proportions matter.
            areas_.push_back(area += glm::length(glm::cross(triangle.side, triangle.other_side)));
        }
    }

    Point point(Dice& dice) const {
        // Large triangles are chosen more often. With sums 1 and 4, a share of 0.5 looks for 2 and
        // finds the second triangle. The share is below 1, so the search never runs off the end.
        const auto chosen = std::ranges::lower_bound(areas_, dice.share() * areas_.back());
        const Triangle& triangle = triangles_[std::size_t(chosen - areas_.begin())];
        // The area up to a distance from the corner grows with its square; the root makes up for
        // that.
        const double out = std::sqrt(dice.share()), across = dice.share();
        const Point from =
            triangle.corner + glm::mix(triangle.side, triangle.other_side, across) * out;
        return from - triangle.normal * (way_out(from, -triangle.normal) * dice.share());
    }

private:
    double way_out(Point from, Point direction) const {
        double nearest = std::numeric_limits<double>::infinity();
        for (const Triangle& triangle : triangles_) {
            // The way leaves only through faces that look along it. This also rules out the
            // triangle it starts on and those parallel to it.
            if (glm::dot(triangle.normal, direction) <= 0) continue;
            const Point offset = from - triangle.corner;
            const Point p = glm::cross(direction, triangle.other_side);
            const Point q = glm::cross(offset, triangle.side);
            const Point hit = Point(glm::dot(offset, p), glm::dot(direction, q),
                                    glm::dot(triangle.other_side, q)) /
                              glm::dot(triangle.side, p);
            // `x` and `y` place the hit within the triangle, `z` is the distance to it.
            if (hit.x >= 0 && hit.y >= 0 && hit.x + hit.y <= 1 && hit.z > 0) {
                nearest = std::min(nearest, hit.z);
            }
        }
        // If rounding lets the way miss every triangle, the point stays on the surface.
        return std::isfinite(nearest) ? nearest : 0;
    }

    std::vector<Triangle> triangles_;
    std::vector<double> areas_;  // summed up to each
};

Solid cell_of(Point center, std::vector<Point> others, Solid cell) {
    std::ranges::sort(others, {}, [=](Point other) { return glm::distance(other, center); });
    for (const Point other : others) {
        // Skips the center itself, and any other at the same place, for which there is no
        // direction to normalize.
        if (other == center) continue;
        const Point middle = (center + other) / 2.0, normal = glm::normalize(other - center);
        double height = 0, reach = 0;
        for (const Point point : cell.points) {
            height = std::max(height, glm::dot(point - middle, normal));
            reach = std::max(reach, glm::dot(point - center, point - center));
        }
        // With the other 6 away the plane is 3 away; if the cell reaches only 2.5, it can't be
        // cut. The others are sorted by distance, so the search may stop.
        if (std::sqrt(reach) < glm::distance(middle, center)) break;  // nor will any farther one
        if (height > 0) cell = cell.behind(middle, normal);
    }
    return cell;
}

}  // namespace

std::vector<Solid> break_by_planes(const Solid& whole, std::size_t count, std::uint32_t seed) {
    Dice dice(seed);
    std::vector<Solid> pieces{whole};
    std::vector<Solid::Mass> masses{whole.mass()};
    while (pieces.size() < count) {
        const auto mass = std::ranges::max_element(masses, {}, &Solid::Mass::volume);
        Solid& largest = pieces[std::size_t(mass - masses.begin())];
        const Point normal = dice.direction();
        // Cut off before `largest` is overwritten, as both halves come from the same piece and the
        // same centre.
        Solid other = largest.behind(mass->center, -normal);
        largest = largest.behind(mass->center, normal);
        *mass = largest.mass();
        // `mass` and `largest` point into the vectors, which adding may move, so they aren't used
        // after this.
        masses.push_back(other.mass());
        pieces.push_back(std::move(other));
    }
    return pieces;
}

std::vector<Solid> break_into_cells(const Solid& whole, std::size_t count, std::uint32_t seed) {
    Dice dice(seed);
    const Inside inside(whole);
    std::vector<Point> centers(count);
    for (Point& center : centers) center = inside.point(dice);
    std::vector<Solid> cells;
    for (const Point center : centers) cells.push_back(cell_of(center, centers, whole));
    return cells;
}

}  // namespace engine
