/*
 * Builds closed solids from triangles, cuts them by planes and measures them. Faces are runs of
 * directed edges in one shared list, and a solid is closed when each edge has its reverse.
 * `Solid::of` establishes this, and `Cut` keeps it by giving every new edge along the plane to the
 * trimmed face one way and to the cut face the other way. `mass` relies on it too.
 */
#include "engine/fracture/solid.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <unordered_map>

#include "engine/box.h"

namespace engine {
namespace {

using Point = Solid::Point;

std::uint64_t key_of(std::uint32_t from, std::uint32_t to) {
    // Direction matters: 1 to 2 and 2 to 1 have different keys.
    return std::uint64_t{from} << 32 | to;
}

// Each edge has a twin that runs the other way.
bool closed(const Solid& solid) {
    std::vector<std::uint64_t> forth, back;
    for (const auto [from, to] : solid.edges) {
        forth.push_back(key_of(from, to));
        back.push_back(key_of(to, from));
    }
    std::ranges::sort(forth);
    std::ranges::sort(back);
    // Compared with repeats, so an edge that several pairs of triangles share is fine as long as
    // both directions balance.
    return forth == back;
}

// Keeps the part of a solid below a plane. Good for one cut, as `make` gives the part away, and
// the whole must live until then.
class Cut {
public:
    Cut(const Solid& whole, Point through, Point normal) : whole_(whole), normal_(normal) {
        for (const Point& point : whole.points) {
            heights_.push_back(glm::dot(point - through, normal));
            places_.push_back(std::uint32_t(part_.points.size()));
            // A point exactly on the plane goes. So a staying one is strictly below, and the
            // division in `crossing` is never by 0.
            if (heights_.back() < 0) part_.points.push_back(point);
        }
    }

    Solid make() && {
        for (const Solid::Face& face : whole_.faces) keep_part_of(face);
        const std::size_t first = part_.edges.size();
        // The rim is complete only after all faces were trimmed. It becomes a face whose normal
        // points to the side that was cut away.
        part_.edges.insert(part_.edges.end(), rim_.begin(), rim_.end());
        close_face(Solid::Face::kCut, normal_, first);
        return std::move(part_);
    }

private:
    void keep_part_of(const Solid::Face& face) {
        const std::size_t first = part_.edges.size();
        exits_.clear();
        entries_.clear();
        for (const auto [from, to] : whole_.edges_of(face)) {
            const bool from_stays = heights_[from] < 0, to_stays = heights_[to] < 0;
            // For corners at heights -1, 1 and 1, the first edge is shortened to an exit, the
            // second dropped and the third begins at an entry. The edge from exit to entry below
            // closes the face again.
            if (!from_stays && !to_stays) continue;
            if (!to_stays) exits_.push_back(crossing(from, to));
            if (!from_stays) entries_.push_back(crossing(to, from));
            part_.edges.push_back({from_stays ? places_[from] : entries_.back(),
                                   to_stays ? places_[to] : exits_.back()});
        }
        // The plane crosses the face in stretches that don't overlap, each from an exit to an
        // entry.
        const Point line = glm::cross(normal_, face.normal);
        const auto along = [&](std::uint32_t at) { return glm::dot(part_.points[at], line); };
        std::ranges::sort(exits_, {}, along);
        std::ranges::sort(entries_, {}, along);
        // A closed face is left as often as it is entered, so the two lists are equally long.
        for (std::size_t i = 0; i < exits_.size(); ++i) {
            part_.edges.push_back({exits_[i], entries_[i]});
            rim_.push_back({entries_[i], exits_[i]});
        }
        close_face(face.triangle, face.normal, first);
    }

    std::uint32_t crossing(std::uint32_t staying, std::uint32_t going) {
        // The staying end always comes first in the key, so the edge and its twin in the
        // neighbouring face get the same point and no gap opens.
        const auto [known, is_new] =
            crossings_.try_emplace(key_of(staying, going), std::uint32_t(part_.points.size()));
        if (is_new) {
            // Heights -1 and 3 give -1 / (-1 - 3) = 0.25 of the way.
            const double share = heights_[staying] / (heights_[staying] - heights_[going]);
            part_.points.push_back(glm::mix(whole_.points[staying], whole_.points[going], share));
        }
        return known->second;
    }

    void close_face(std::uint32_t triangle, Point normal, std::size_t first) {
        const std::size_t count = part_.edges.size() - first;
        // A face wholly cut away leaves no edges and is dropped, as is the cut face when the plane
        // misses.
        if (count > 0) part_.faces.push_back({triangle, normal, first, count});
    }

    const Solid& whole_;
    const Point normal_;
    Solid part_;
    std::vector<double> heights_;        // of the whole's points, above the plane
    std::vector<std::uint32_t> places_;  // of those that stay, in the part
    std::unordered_map<std::uint64_t, std::uint32_t> crossings_;
    std::vector<std::uint32_t> exits_, entries_;
    std::vector<Solid::Edge> rim_;
};

}  // namespace

std::optional<Solid> Solid::of(std::span<const Vector3> corners) {
    Extent extent;
    for (const Vector3& corner : corners) {
        // Also refuses finite corners so far out that their squares overflow.
        if (!std::isfinite(glm::dot(corner, corner))) return std::nullopt;
        extent.add(corner);
    }
    // Seams are rarely exact.
    const double grain = glm::length(Point(extent.bounds().extents)) * 1e-5;
    if (!(grain > 0)) return std::nullopt;

    Solid solid;
    std::map<std::array<double, 3>, std::uint32_t> known;
    const auto number_of = [&](Point corner) {
        // Corners that round to the same cell become one point, at the place of the first.
        const Point cell = glm::round(corner / grain);
        const auto [place, is_new] =
            known.try_emplace({cell.x, cell.y, cell.z}, std::uint32_t(solid.points.size()));
        if (is_new) solid.points.push_back(corner);
        return place->second;
    };
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
        const std::uint32_t a = number_of(corners[i]), b = number_of(corners[i + 1]),
                            c = number_of(corners[i + 2]);
        // What merging has collapsed can go: its remaining edges are each other's twins, so the
        // balance holds.
        if (a == b || b == c || c == a) continue;
        const Point across =
            glm::cross(solid.points[b] - solid.points[a], solid.points[c] - solid.points[a]);
        // Three points in a line have no normal, but the face must stay because its neighbours
        // need its edges as twins.
        const Point normal = glm::length(across) > 0 ? glm::normalize(across) : Point(kUp);
        solid.faces.push_back({std::uint32_t(i / 3), normal, solid.edges.size(), 3});
        solid.edges.insert(solid.edges.end(), {{a, b}, {b, c}, {c, a}});
    }
    // A solid turned inside out has a negative volume and is refused, like a flat one.
    if (!closed(solid) || !(solid.mass().volume > grain * grain * grain)) return std::nullopt;
    return solid;
}

Solid::Mass Solid::mass() const {
    // Measuring from a point of the solid keeps the numbers small when it lies far from the
    // origin.
    const Point apex = points.empty() ? Point(0) : points[0];
    double volume = 0;
    Point moment(0);
    for (const Face& face : faces) {
        const Point a = points[edges[face.first_edge].from] - apex;
        for (const auto [from, to] : edges_of(face)) {
            const Point b = points[from] - apex, c = points[to] - apex;
            // The signed volume of the pyramid from the apex over a, b and c; for the three unit
            // axes it is 1 / 6. Signs make concave faces and holes come out right, and the edges
            // may be in any order.
            const double pyramid = glm::dot(a, glm::cross(b, c)) / 6;
            volume += pyramid;
            // A pyramid's centre is the mean of its four corners, and the apex is 0 here.
            moment += (a + b + c) * (pyramid / 4);
        }
    }
    return {volume, volume > 0 ? apex + moment / volume : apex};
}

Solid Solid::behind(Point through, Point normal) const {
    return Cut(*this, through, normal).make();
}

}  // namespace engine
