/*
 * Builds meshes vertex by vertex, and holds the chance and noise that shape them. The solids all
 * go through `add`, which returns a vertex's index, and `face`, which takes such indices and turns
 * each triangle to its normals, so no solid has to care about winding. Triangles gather in the
 * part begun last, and `face` begins one if there is none. `glb` packs the whole as a single named
 * shape. Chance comes from seeds and coordinates alone, so the same calls give the same mesh.
 */
#include "tools/sample_island/modeler.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>
#include <map>

#include "engine/color.h"
#include "engine/content/gltf/document.h"
#include "engine/rotations.h"

namespace tools {
namespace {

using engine::direction_of;

constexpr float kFullTurn = 6.2831853f;

float chance(int x, int y) {
    // Unsigned numbers wrap, so cells below 0 work as well. The last 16 bits become a share from 0
    // to 1, both included.
    unsigned bits = unsigned(x) * 374761393u + unsigned(y) * 668265263u;
    bits = (bits ^ bits >> 13) * 1274126177u;
    return float((bits ^ bits >> 16) & 0xffffu) / 65535.0f;
}

// A ball of triangles, as directions.
struct Ball {
    std::vector<Vector3> points;
    std::vector<std::array<int, 3>> faces;

    explicit Ball(int fineness) {
        // Points 1 to 4 go round the middle in order, so each forms an edge of an octahedron with
        // its next. Every split then makes four faces of one: 8, 32, 128.
        points = {engine::kUp,     engine::kRight,    engine::kForward,
                  -engine::kRight, -engine::kForward, -engine::kUp};
        for (int i = 1; i <= 4; ++i) {
            faces.push_back({0, i, i % 4 + 1});
            faces.push_back({5, i, i % 4 + 1});
        }
        for (int i = 0; i < fineness; ++i) split();
    }

    void split() {
        std::map<std::pair<int, int>, int> middles;
        const auto middle = [&](int a, int b) {
            // The smaller index comes first in the key, so the two faces at an edge find the same
            // middle and no point is made twice.
            const auto [found, added] = middles.try_emplace(std::minmax(a, b), int(points.size()));
            if (added) points.push_back(direction_of(points[a] + points[b]));
            return found->second;
        };
        std::vector<std::array<int, 3>> finer;
        for (const auto& [a, b, c] : faces) {
            const int ab = middle(a, b), bc = middle(b, c), ca = middle(c, a);
            finer.insert(finer.end(), {{a, ab, ca}, {ab, b, bc}, {ca, bc, c}, {ab, bc, ca}});
        }
        faces = std::move(finer);
    }
};

}  // namespace

float Dice::between(float least, float most) {
    // A state of 0 would stay 0 through these steps, so it must start as something else.
    state_ ^= state_ << 13;
    state_ ^= state_ >> 17;
    state_ ^= state_ << 5;
    return least + (most - least) * float(state_ >> 8) / 16777216.0f;
}

Vector3 Dice::direction() {
    const float up = between(-1, 1), turn = between(0, kFullTurn);
    const float level = std::sqrt(std::max(1 - up * up, 0.0f));
    return {level * std::sin(turn), up, level * std::cos(turn)};
}

float noise(Vector2 at, int period) {
    const Vector2 cell = glm::floor(at), within = at - cell;
    const Vector2 share = within * within * (3.0f - 2.0f * within);
    const auto corner = [&](int right, int up) {
        int x = int(cell.x) + right, y = int(cell.y) + up;
        if (period) {
            // `%` keeps the sign: with a period of 4, -1 stays -1, and only the added period makes
            // it 3.
            x = (x % period + period) % period;
            y = (y % period + period) % period;
        }
        return chance(x, y);
    };
    return glm::mix(glm::mix(corner(0, 0), corner(1, 0), share.x),
                    glm::mix(corner(0, 1), corner(1, 1), share.x), share.y);
}

float cloudy_noise(Vector2 at, int period) {
    float sum = 0, weight = 0.5f;
    for (int i = 0; i < 4; ++i) {
        sum += noise(at + float(i) * (period ? 0.0f : 17.3f), period) * weight;
        at *= 2.0f;
        period *= 2;
        weight /= 2;
    }
    // The weights 0.5, 0.25, 0.125 and 0.0625 add up to this, so the result stays between 0 and 1.
    return sum / 0.9375f;
}

float fade(float low, float high, float value) {
    // With `low` above `high` both differences change sign: fade(5.2, 3.6, 4.4) has a share of
    // -0.8 / -1.6 = 0.5. The two must differ.
    const float share = engine::clamp01((value - low) / (high - low));
    return share * share * (3 - 2 * share);
}

Matrix4x4 placed(Vector3 place, float turn, Vector3 scale) {
    const Matrix4x4 moved = glm::translate(Matrix4x4(1), place);
    return glm::scale(glm::rotate(moved, glm::radians(turn), engine::kUp), scale);
}

int Modeler::add(Vector3 place, Vector3 normal, const Coat& coat) {
    using engine::to_byte;
    mesh_.positions.push_back(place);
    mesh_.normals.push_back(direction_of(normal));
    mesh_.colors.push_back(
        {to_byte(coat.tint.r), to_byte(coat.tint.g), to_byte(coat.tint.b), to_byte(coat.cover)});
    mesh_.coordinates[0].emplace_back(coat.uv, 0, 0);
    mesh_.coordinates[1].emplace_back(coat.uv2, 0, 0);
    return int(mesh_.positions.size()) - 1;
}

void Modeler::face(int a, int b, int c) {
    if (mesh_.triangles.empty()) begin_part();
    const auto& at = mesh_.positions;
    const auto& facing = mesh_.normals;
    const Vector3 front = glm::cross(at[b] - at[a], at[c] - at[a]);
    // Without an area there is no front to tell; collapsed corners of the solids end here.
    if (front == Vector3(0)) return;
    if (glm::dot(front, facing[a] + facing[b] + facing[c]) < 0) std::swap(b, c);
    mesh_.triangles.back().insert(mesh_.triangles.back().end(), {a, b, c});
}

void Modeler::add_block(const Matrix4x4& place, Vector3 half, float edge, const Coat& coat,
                        float rough, Dice* dice) {
    // Each corner has a vertex for each of its three sides.
    const int first = int(mesh_.positions.size());
    const auto vertex = [&](int corner, int axis) { return first + corner * 3 + axis; };
    for (int corner = 0; corner < 8; ++corner) {
        const Vector3 way(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
        // Thrown once per corner, so its three vertices move together and keep their shape.
        // Without `dice`, `rough` does nothing.
        const Vector3 moved = dice ? dice->direction() * rough : Vector3(0);
        for (int axis = 0; axis < 3; ++axis) {
            Vector3 at = way * (half - edge), normal(0);
            // The vertex reaches the full size along its own axis and stops short by `edge` on the
            // others, which leaves room for the slanted strips.
            at[axis] = way[axis] * half[axis];
            normal[axis] = way[axis];
            add(place * Vector4(at + moved, 1), glm::mat3(place) * normal, coat);
        }
    }
    for (int axis = 0; axis < 3; ++axis) {
        const int own = 1 << axis, b = 1 << (axis + 1) % 3, c = 1 << (axis + 2) % 3;
        for (const int side : {0, own}) {
            face(vertex(side, axis), vertex(side | b, axis), vertex(side | b | c, axis),
                 vertex(side | c, axis));
        }
        // The four edges along this axis.
        const int one = (axis + 1) % 3, other = (axis + 2) % 3;
        for (const int corner : {0, b, c, b | c}) {
            face(vertex(corner, one), vertex(corner | own, one), vertex(corner | own, other),
                 vertex(corner, other));
        }
    }
    for (int corner = 0; corner < 8; ++corner) {
        face(vertex(corner, 0), vertex(corner, 1), vertex(corner, 2));
    }
}

void Modeler::add_tube(const std::vector<Knot>& knots, int sides, bool hard) {
    Vector3 across = engine::kRight;
    std::vector<int> last;
    const auto ring = [&](const Knot& knot, Vector3 along, float slope, bool flat_end = false) {
        // Carried from ring to ring and only straightened, so the tube does not twist. The first
        // stretch must not run along `kRight`, or nothing would be left of it.
        across = direction_of(across - along * glm::dot(across, along));
        const Vector3 third = glm::cross(along, across);
        std::vector<int> made;
        // One vertex more than there are sides: the last lies on the first but has a `uv.x` larger
        // by 1, so a picture closes around the tube.
        for (int i = 0; i <= sides; ++i) {
            const float turn = kFullTurn * float(i) / float(sides);
            const Vector3 out = across * std::cos(turn) + third * std::sin(turn);
            Coat coat = knot.coat;
            coat.uv.x += float(i) / float(sides);
            made.push_back(
                add(knot.place + out * knot.radius, flat_end ? along : out + along * slope, coat));
        }
        return made;
    };
    const auto join = [&](const std::vector<int>& a, const std::vector<int>& b) {
        for (int i = 0; i < sides; ++i) face(a[i], a[i + 1], b[i + 1], b[i]);
    };
    for (std::size_t i = 0; i < knots.size(); ++i) {
        const Knot &here = knots[i], &before = knots[i ? i - 1 : 0];
        const Knot& after = knots[std::min(i + 1, knots.size() - 1)];
        if (!hard) {
            const float length = std::max(glm::distance(before.place, after.place), 1e-4f);
            const auto made = ring(here, direction_of(after.place - before.place),
                                   (before.radius - after.radius) / length);
            if (i) join(last, made);
            last = made;
        } else if (i) {
            // Stretches may be level, as the step of a lathe.
            const Vector3 way = here.place - before.place;
            const Vector3 along = direction_of(knots.back().place - knots.front().place);
            const float rise = glm::dot(way, along), out = here.radius - before.radius;
            // A level step has no rise to divide by: a widening one looks back to the start, a
            // narrowing one to the end.
            const float slope = std::abs(rise) < 1e-4f ? (out > 0 ? -1e4f : 1e4f) : -out / rise;
            // Both rings belong to this stretch alone, so the normals break at each knot.
            join(ring(before, along, slope), ring(here, along, slope));
        }
    }
    const Knot& end = knots.back();
    // Takes the last two knots, so there must be at least two. The first end stays open.
    const Vector3 along = direction_of(end.place - knots[knots.size() - 2].place);
    const auto rim = ring(end, along, 0, true);
    const int middle = add(end.place, along, end.coat);
    for (int i = 0; i < sides; ++i) face(middle, rim[i], rim[i + 1]);
}

void Modeler::add_rock(const Matrix4x4& place, unsigned seed, int fineness,
                       const std::function<Coat(Vector3 place, Vector3 normal)>& coat) {
    Dice dice(seed);
    struct Cut {
        Vector3 normal;
        float distance;
    };
    std::vector<Cut> cuts;
    for (int i = 0; i < 22; ++i) cuts.push_back({dice.direction(), dice.between(0.62f, 0.92f)});
    // The cut that a way from the middle meets first.
    const auto nearest = [&](Vector3 way, float& distance) {
        // Without a cut in the way the ball's own surface at 1 counts, and the result is -1.
        distance = 1;
        int found = -1;
        for (int i = 0; i < int(cuts.size()); ++i) {
            const float facing = glm::dot(way, cuts[i].normal);
            // A cut that faces away, or hardly towards, is never met; skipping it also keeps the
            // divisor above 0.05. One at 0.8 with a facing of 0.9 is met at 0.89.
            if (facing <= 0.05f || cuts[i].distance / facing >= distance) continue;
            distance = cuts[i].distance / facing;
            found = i;
        }
        return found;
    };
    // Keeps normals square to the faces of a rock scaled unevenly; `place` must have an inverse.
    const glm::mat3 turn_normals = glm::transpose(glm::inverse(glm::mat3(place)));
    const Ball ball(fineness);
    // Faces of one cut share vertices, while the same point under another cut gets its own, with a
    // different normal: this makes the edges.
    std::map<std::pair<int, int>, int> vertices;  // by point and cut
    for (const auto& corners : ball.faces) {
        float distance = 0;
        const Vector3 middle =
            ball.points[corners[0]] + ball.points[corners[1]] + ball.points[corners[2]];
        const int cut = nearest(direction_of(middle), distance);
        std::array<int, 3> own;
        for (int i = 0; i < 3; ++i) {
            const auto [found, added] = vertices.try_emplace({corners[i], cut}, 0);
            if (added) {
                const Vector3 way = ball.points[corners[i]];
                // Asked again for the corner itself: its place must not depend on the face's cut,
                // or faces of different cuts would part.
                nearest(way, distance);
                const Vector3 normal =
                    direction_of(turn_normals * ((cut < 0 ? way : cuts[cut].normal) + way * 0.25f));
                const Vector3 at = place * Vector4(way * distance, 1);
                found->second = add(at, normal, coat(at, normal));
            }
            own[i] = found->second;
        }
        face(own[0], own[1], own[2]);
    }
}

std::string Modeler::glb(const std::string& name) const {
    engine::gltf::Document document;
    document.shapes.push_back({name, mesh_, std::vector<int>(mesh_.triangles.size(), -1)});
    document.nodes.push_back({.name = name, .shape = 0});
    const std::vector<std::uint8_t> bytes = engine::gltf::write_glb(document);
    return {bytes.begin(), bytes.end()};
}

}  // namespace tools
