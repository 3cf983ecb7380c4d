/*
 * Turns bones, tubes and sine waves into one glTF document and packs it as a binary file. The
 * constructor lays down the bones, which have to be the first nodes because their node numbers
 * double as joint numbers in the weights. A part goes from knots to rings, from rings to a grid of
 * vertices, and from there to a mesh and a band of the part's picture. Clips find their bones by
 * name and sample waves into channels. All of it gathers in `document_`, which grows with each
 * part and clip.
 */
#include "tools/sample_figures/sculptor.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <stdexcept>

#include "engine/color.h"
#include "engine/graphics/textures/image_file.h"
#include "engine/rotations.h"

namespace tools {
namespace {

using namespace engine;

constexpr float kFullTurn = 2 * std::numbers::pi_v<float>;
constexpr int kKeysInSecond = 30;

// Each tube has a band of its part's picture, with a margin against its neighbours' colours.
constexpr int kPictureWidth = 128, kPatternRows = 96, kPlainRows = 8, kMargin = 3;

// Thin tubes need fewer vertices to look round.
struct Detail {
    int sides, rings_between_knots, rings_in_end;
};

// The widest knot decides for the whole tube: 0.12 gives 18 sides, 0.05 gives 10 and 0.03 gives 8.
// There must be at least one knot, as an empty range has no maximum.
Detail detail_of(const Sculptor::Tube& tube) {
    const float widest = std::ranges::max(tube.knots, {}, &Sculptor::Knot::width).width;
    return widest > 0.11f ? Detail{18, 3, 5} : widest > 0.04f ? Detail{10, 2, 3} : Detail{8, 2, 2};
}

bool has_twin(const std::string& bone) { return bone.find('*') != bone.npos; }

std::string on_side(std::string bone, char side) {
    std::ranges::replace(bone, '*', side);
    return bone;
}

// Calls `add` with 'R' and 1, and for a twin also with 'L' and -1: the factor for x.
void each_side(bool twin, const std::function<void(char side, float x)>& add) {
    add('R', 1);
    if (twin) add('L', -1);
}

// From b to c, with the slopes that their neighbours give.
template <typename T>
T spline(T a, T b, T c, T d, float t) {
    // This gives b at t = 0 and c at t = 1, so a tube passes through its knots. The slope at b is
    // (c - a) / 2, the same from both sides, so neighbouring stretches meet without a kink.
    return b + (c - a + (a * 2.0f - b * 5.0f + c * 4.0f - d + ((b - c) * 3.0f + d - a) * t) * t) *
                   (t / 2);
}

// A ring mixes two knots of up to two bones each, so at most four entries arrive. Those without a
// share are dropped to leave their slot free, and `at` throws when the slots run out.
BoneWeights as_weights(const std::map<int, float>& shares) {
    BoneWeights weights;
    int count = 0;
    for (const auto& [bone, share] : shares) {
        if (share <= 0) continue;
        weights.bones.at(std::size_t(count)) = std::uint16_t(bone);
        weights.weights[count++] = share;
    }
    return weights;
}

// The vertices of one tube: ring by ring, each closed by a twin of its first.
struct Grid {
    int sides;
    std::vector<Vector3> places = {};

    int rings() const { return int(places.size()) / (sides + 1); }
    // Rings past an end stop at the last one, while sides wrap round: with 8 sides, -1 reads 7 and
    // 8 reads 0. So the seam's second vertex has exactly the place and normal of the first.
    Vector3 at(int ring, int side) const {
        return places[std::size_t(std::clamp(ring, 0, rings() - 1) * (sides + 1) +
                                  (side + sides) % sides)];
    }
    Vector3 between(float along, float around) const {
        const float ring = along * float(rings() - 1), side = around * float(sides);
        const int r = int(ring), s = int(side);
        return glm::mix(glm::mix(at(r, s), at(r, s + 1), side - float(s)),
                        glm::mix(at(r + 1, s), at(r + 1, s + 1), side - float(s)), ring - float(r));
    }
    Vector3 normal(int ring, int side) const {
        const int wide = std::clamp(ring, 1, rings() - 2);  // the two outermost are points
        // Both neighbours along the tube count, so the normal leans with its taper and rounds off
        // at its ends.
        const Vector3 along = direction_of(at(ring + 1, side) - at(ring, side)) +
                              direction_of(at(ring, side) - at(ring - 1, side));
        return direction_of(glm::cross(at(wide, side + 1) - at(wide, side - 1), along));
    }
};

void paint_band(Image& picture, const Grid& grid, const Sculptor::Paint& paint) {
    const auto* const pattern = std::get_if<Sculptor::Pattern>(&paint);
    const int rows = pattern ? kPatternRows : kPlainRows;
    for (int row = 0; row < rows; ++row) {
        // Margin rows repeat the colour at the nearer end. Of a pattern's 96 rows, 0 to 2 clamp to
        // 0 and 93 to 95 clamp to 1, while row 48 gives 45.5 / 90, about 0.506.
        const float along = clamp01((float(row - kMargin) + 0.5f) / float(rows - 2 * kMargin));
        for (int column = 0; column < kPictureWidth; ++column) {
            const float around = (float(column) + 0.5f) / kPictureWidth;
            const Vector3 color =
                pattern ? (*pattern)(grid.between(along, around), along) : std::get<Vector3>(paint);
            picture.pixels.push_back({to_byte(color.r), to_byte(color.g), to_byte(color.b)});
        }
    }
    picture.height += rows;
}

}  // namespace

struct Sculptor::Ring {
    Vector3 center, axis;
    Vector2 radii;
    BoneWeights weights;
};

Vector3 divided(Vector3 below, Vector3 above, float value, float edge, float softness) {
    // The blend reaches `softness` to each side of the edge. With 0.004, a value 0.002 past it
    // gets 0.25 + 0.5 = 0.75 of `above`. A softness of 0 would divide by zero.
    const float share = clamp01((value - edge) / softness / 2 + 0.5f);
    return share == 0 ? below : share == 1 ? above : glm::mix(below, above, share);
}

Sculptor::Tube Sculptor::ball(Vector3 center, Vector3 radii, const std::string& bone, Paint paint) {
    // Two knots at one place would leave the tube without an axis, so they stand a hundredth of
    // the height to either side. The rounded ends make the ball: they reach out by the smaller
    // radius times the bulge, which is radii.y again.
    const Vector3 hair_breadth{0, radii.y / 100, 0};
    return {{{center - hair_breadth, radii.x, radii.z, bone},
             {center + hair_breadth, radii.x, radii.z, bone}},
            std::move(paint),
            radii.y / std::min(radii.x, radii.z)};
}

Sculptor::Sculptor(const std::vector<Bone>& bones) {
    gltf::Skin& skin = document_.skins.emplace_back();
    for (const Bone& bone : bones) {
        each_side(has_twin(bone.name), [&](char side, float x) {
            // Throws if the parent isn't there yet. A parent without "*" keeps its name, so both
            // twins hang from the same middle bone.
            const int parent = bone.parent.empty() ? -1 : bone_named(on_side(bone.parent, side));
            const Vector3 above =
                parent < 0 ? Vector3(0) : Vector3(document_.node_to_world(parent)[3]);
            skin.joints.push_back(int(document_.nodes.size()));
            // Places are given from the figure's origin but stored relative to the parent. A plain
            // subtraction is enough only while no parent is turned, which is why bones with
            // children must not have a `turn`.
            document_.nodes.push_back({on_side(bone.name, side), parent,
                                       bone.place * Vector3(x, 1, 1) - above, bone.turn});
            // Undoes the pose at rest, so the mesh can be written where it stands. The node has to
            // be in the document before its world matrix is asked for.
            skin.bind_poses.push_back(glm::inverse(document_.node_to_world(skin.joints.back())));
        });
    }
}

// The result serves both as node and as joint. Parts are nodes too, but come later, so a bone wins
// over a part of the same name.
int Sculptor::bone_named(const std::string& name) const {
    const auto found = std::ranges::find(document_.nodes, name, &gltf::Node::name);
    if (found == document_.nodes.end()) throw std::runtime_error("no bone is named " + name);
    return int(found - document_.nodes.begin());
}

std::vector<Sculptor::Ring> Sculptor::rings_of(const Tube& tube) const {
    const int last = int(tube.knots.size()) - 1;
    const auto knot = [&](int i) -> const Knot& {
        // Beyond the ends the outer knot repeats, so the spline has four points even in the first
        // and last stretch.
        return tube.knots[std::size_t(std::clamp(i, 0, last))];
    };
    const auto radii = [&](int i) { return Vector2(knot(i).width, knot(i).depth); };
    const Detail detail = detail_of(tube);
    // A tube of two knots is straight, so rings in between would add nothing to its shape.
    const int between = last == 1 ? 1 : detail.rings_between_knots;

    std::vector<Ring> rings;
    // The last step lands on the last knot with t = 0. With 4 knots and 3 rings between, step 5
    // lies at knot 1 with t = 2/3.
    for (int step = 0; step <= last * between; ++step) {
        const int i = step / between;
        const float t = float(step % between) / float(between);
        std::map<int, float> shares;
        for (const auto& [from, share] : {std::pair{&knot(i), 1 - t}, {&knot(i + 1), t}}) {
            // Each knot gives its share in two halves, and both go to `bone` if there is no other,
            // so the sum stays 1. Halfway from a knot on A to one on B and C, A gets 0.5 and B and
            // C get 0.25 each.
            shares[bone_named(from->bone)] += share / 2;
            shares[bone_named(from->other_bone.empty() ? from->bone : from->other_bone)] +=
                share / 2;
        }
        rings.push_back(
            {spline(knot(i - 1).place, knot(i).place, knot(i + 1).place, knot(i + 2).place, t),
             {},
             spline(radii(i - 1), radii(i), radii(i + 1), radii(i + 2), t),
             as_weights(shares)});
    }
    for (std::size_t i = 0; i < rings.size(); ++i) {
        rings[i].axis = direction_of(rings[std::min(i + 1, rings.size() - 1)].center -
                                     rings[i > 0 ? i - 1 : 0].center);
    }

    // These are copies because the insertions below move the vector's contents.
    const Ring first = rings.front(), final = rings.back();
    for (int step = 1; step <= detail.rings_in_end; ++step) {
        const float angle = kFullTurn / 4 * float(step) / float(detail.rings_in_end);
        const auto closing = [&](Ring ring, float outward) {
            // Follows a quarter of a circle. With two steps and a round radius of 0.1, the rings
            // lie 0.071 and 0.1 further out, with radii of 0.071 and 0.
            const float height = std::min(ring.radii.x, ring.radii.y) * tube.bulge;
            ring.center += ring.axis * (outward * height * std::sin(angle));
            // Rounding can make the cosine of a quarter turn slightly negative, which would turn
            // the last ring inside out.
            ring.radii *= std::max(std::cos(angle), 0.0f);
            return ring;
        };
        // Each step goes outside the one before it, so the rings stay in order from tip to tip.
        rings.insert(rings.begin(), closing(first, -1));
        rings.push_back(closing(final, 1));
    }
    return rings;
}

void Sculptor::add_part(const std::string& name, const std::vector<Tube>& tubes) {
    MeshData mesh;
    mesh.coordinate_size = 2;
    std::vector<std::int32_t>& corners = mesh.triangles.emplace_back();
    Image picture{kPictureWidth, 0, {}};

    for (const Tube& written : tubes) {
        // Both sides read the same band, so its start is noted before either is made.
        const int first_row = picture.height;
        const auto on_one_side = [this](const std::string& bone) {
            return document_.node_to_world(bone_named(bone))[3].x != 0;
        };
        // A knot at x = 0.05 on a middle bone makes a twin, but one on a bone that itself stands
        // off the middle doesn't. "*" has to be tested first, since no node has it in its name and
        // the search would throw.
        const bool twin = std::ranges::any_of(written.knots, [&](const Knot& knot) {
            return has_twin(knot.bone) || (knot.place.x != 0 && !on_one_side(knot.bone));
        });
        each_side(twin, [&](char side, float x) {
            Tube tube{{}, {}, written.bulge};  // only its shape on this side
            for (const Knot& knot : written.knots) {
                tube.knots.push_back({knot.place * Vector3(x, 1, 1), knot.width, knot.depth,
                                      on_side(knot.bone, side), on_side(knot.other_bone, side)});
            }
            const std::vector<Ring> rings = rings_of(tube);
            Grid grid{detail_of(tube).sides};
            Vector3 across = kRight * x;  // carried along, so that the tube doesn't twist
            for (const Ring& ring : rings) {
                // Takes out what points along the axis, which leaves `across` square to it. A tube
                // must not start exactly along `kRight`, or nothing remains.
                across = direction_of(across - ring.axis * glm::dot(across, ring.axis));
                for (int i = 0; i <= grid.sides; ++i) {
                    const float angle = kFullTurn * float(i) / float(grid.sides);
                    grid.places.push_back(ring.center + across * (ring.radii.x * std::cos(angle)) +
                                          glm::cross(ring.axis, across) *
                                              (ring.radii.y * std::sin(angle)));
                }
            }
            // A pattern is asked only about places on the right, and the left copy shows the same
            // colours mirrored.
            if (side == 'R') paint_band(picture, grid, written.paint);

            const bool plain = std::holds_alternative<Vector3>(written.paint);
            for (int ring = 0; ring < grid.rings(); ++ring) {
                const float along = float(ring) / float(grid.rings() - 1);
                // Counted in pixel rows for now, because the picture's height isn't known until
                // the last tube is painted. A pattern that starts at row 8 has its middle at 8 + 3
                // + 45 = 56.
                const float row =
                    float(first_row) +
                    (plain ? kPlainRows / 2.0f : kMargin + along * (kPatternRows - 2 * kMargin));
                for (int i = 0; i <= grid.sides; ++i) {
                    // The left grid runs round the other way, so its coordinate is reversed: with
                    // 8 sides, vertex 2 on the left shows the colours of vertex 6 on the right.
                    const float around =
                        float(side == 'R' ? i : grid.sides - i) / float(grid.sides);
                    const auto here = std::int32_t(mesh.positions.size()),
                               next = here + grid.sides + 1;
                    mesh.positions.push_back(grid.at(ring, i));
                    mesh.normals.push_back(grid.normal(ring, i));
                    mesh.coordinates[0].emplace_back(plain ? 0.5f : around, row, 0, 0);
                    mesh.bone_weights.push_back(rings[std::size_t(ring)].weights);
                    // The last ring and the seam's second vertex only close faces that others
                    // began.
                    if (i == grid.sides || ring == grid.rings() - 1) continue;
                    corners.insert(corners.end(), {here, here + 1, next, next, here + 1, next + 1});
                }
            }
        });
    }
    for (Vector4& coordinate : mesh.coordinates[0]) coordinate.y /= float(picture.height);

    // Every part adds one picture, one surface and one shape, so a single number fits all three
    // lists. Skin 0 is the one from the constructor.
    const int index = int(document_.shapes.size());
    document_.pictures.push_back({name, encode_png(picture)});
    document_.surfaces.push_back({.name = name, .picture = index});
    document_.shapes.push_back({name, std::move(mesh), {index}});
    document_.nodes.push_back({.name = name, .shape = index, .skin = 0});
}

std::string Sculptor::glb() const {
    const std::vector<std::uint8_t> bytes = gltf::write_glb(document_);
    return {bytes.begin(), bytes.end()};
}

void Sculptor::add_clip(const Clip& clip) {
    // One more key than steps, so that both ends have one: 1 s gives 31. Dividing by keys - 1 puts
    // the last key exactly at the end, but needs a clip long enough to round to at least one step.
    const int keys = int(std::round(clip.seconds * kKeysInSecond)) + 1;
    std::vector<float> times;
    for (int key = 0; key < keys; ++key)
        times.push_back(clip.seconds * float(key) / float(keys - 1));

    std::map<int, std::vector<Vector4>> moves;  // of each bone at each key, by `Wave::Motion`
    for (const Wave& wave : clip.waves) {
        each_side(has_twin(wave.bone), [&](char side, float x) {
            // Waves on the same bone add up, as `resize` fills in zeros only the first time.
            std::vector<Vector4>& move = moves[bone_named(on_side(wave.bone, side))];
            move.resize(times.size(), Vector4(0));
            // Pitch and rise look the same in a mirror, while yaw and roll change sign.
            const float mirror = wave.motion == Wave::kYaw || wave.motion == Wave::kRoll ? x : 1;
            for (std::size_t key = 0; key < times.size(); ++key) {
                const float share = times[key] / clip.seconds;
                const float sine = std::sin(kFullTurn * (float(wave.cycles) * share + wave.phase));
                // A gesture fades in over the first fifth and out over the last: at a tenth of the
                // clip the strength is 0.5, and at both ends it is 0.
                const float strength =
                    clip.gesture ? glm::smoothstep(0.0f, 0.2f, std::min(share, 1 - share)) : 1;
                // With middle 10, swing 20 and a sine of 1, pitch is 30 on the right and -10 on
                // the left, and roll is 30 and 10.
                move[key][wave.motion] += (wave.middle + wave.swing * sine * x) * mirror * strength;
            }
        });
    }

    gltf::Clip& made = document_.clips.emplace_back(gltf::Clip{clip.name, {}});
    for (const auto& [bone, move] : moves) {
        gltf::Channel turns{bone, gltf::Channel::kRotation, gltf::Channel::kLinear, times, {}};
        gltf::Channel places{bone, gltf::Channel::kPosition, gltf::Channel::kLinear, times, {}};
        for (const Vector4& key : move) {
            const Quaternion turn = from_euler(Vector3(key));
            turns.values.emplace_back(turn.x, turn.y, turn.z, turn.w);
            // The channel replaces the node's position, so the rise is added to the place at rest.
            places.values.emplace_back(document_.nodes[std::size_t(bone)].position + kUp * key.w,
                                       0);
        }
        made.channels.push_back(std::move(turns));
        // A bone that doesn't rise gets no channel for its place and keeps the node's own.
        if (std::ranges::any_of(move, [](const Vector4& key) { return key.w != 0; }))
            made.channels.push_back(std::move(places));
    }
}

}  // namespace tools
