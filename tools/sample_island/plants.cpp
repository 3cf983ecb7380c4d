/*
 * Makes trees, bushes, a tuft of grass, a flower and the picture of leaves. A `Tree` first gathers
 * wood and leaf cards and turns them into a mesh only in `glb`, since all the bark has to come
 * before the leaves: they are its two parts. Its one `dice` serves both the builders and the
 * methods, so an added throw changes what follows in that plant. The seeds are fixed, so every run
 * makes the same shapes.
 */
#include <algorithm>
#include <cmath>

#include "engine/color.h"
#include "engine/graphics/textures/image_file.h"
#include "engine/rotations.h"
#include "tools/sample_island/modeler.h"
#include "tools/sample_island/models.h"

namespace tools {
namespace {

using engine::direction_of;
using engine::kUp;

constexpr float kFullTurn = 6.2831853f;
constexpr Vector3 kBark{0.42f, 0.33f, 0.26f};

class Tree {
public:
    Tree(unsigned seed, float high) : dice(seed), high_(high) {}

    // The second coordinate is 0 at the ground and below, so the foot stands still, and 1 at
    // `high_`: 2.3 up a tree of 4.6 it is 0.5.
    Coat coat(Vector3 place, Vector3 tint, Vector2 uv) const {
        return {tint, 1, uv, {std::max(place.y, 0.0f) / high_, 0}};
    }

    // From its foot to its end, with a bend on the way.
    void branch(Vector3 from, Vector3 to, float thick, float thin, int sides) {
        const Vector3 bend = dice.on_sphere() * glm::distance(from, to) * 0.08f;
        std::vector<Knot> knots;
        if (from.y < 0.1f) {  // deep enough for a slope
            // A trunk from -0.25 gets this knot at -0.85, as wide as the foot that follows.
            const Vector3 below = from - kUp * 0.6f;
            knots.push_back({below, thick * 1.55f, coat(below, kBark * 0.75f, Vector2(0))});
        }
        for (int i = 0; i <= 4; ++i) {
            const float share = float(i) / 4;
            // The sine is 0 at both ends, so the bend leaves `from` and `to` where they were asked
            // for.
            const Vector3 place =
                glm::mix(from, to, share) + bend * std::sin(share * kFullTurn / 2);
            const float foot = i == 0 && from.y < 0.1f ? 1.55f : 1;  // roots
            knots.push_back({place, glm::mix(thick, thin, share) * foot,
                             coat(place, kBark * (0.75f + 0.25f * share), Vector2(0))});
        }
        wood.push_back({knots, sides});
    }

    // A tuft of leaves: cards that look outward, lit as one soft ball.
    void tuft(Vector3 middle, Vector3 radii, int cards, float size, Vector3 crown) {
        for (int i = 0; i < cards; ++i) {
            const Vector3 out = dice.on_sphere();
            const Vector3 at = middle + out * radii * dice.between(0.55f, 1.0f);
            const Vector3 facing = direction_of(out + dice.on_sphere() * 0.55f);
            add_card(at, facing, size * dice.between(0.75f, 1.2f), crown);
        }
    }

    void add_card(Vector3 at, Vector3 facing, float size, Vector3 crown) {
        // A chance direction gives the card a roll about `facing`; the cross product makes
        // `right`, and then the card's `up`, square to it.
        Vector3 right = glm::cross(facing, dice.on_sphere());
        right = direction_of(right) * size * 0.5f;
        leaves.push_back({at, right, direction_of(glm::cross(facing, right)) * size * 0.5f, crown,
                          dice.between(0.86f, 1.1f)});
    }

    std::string glb(const std::string& name, float low, float top) {
        Modeler made;
        made.begin_part();
        for (const auto& [knots, sides] : wood) made.add_tube(knots, sides);
        made.begin_part();
        for (const Card& card : leaves) {
            // Dark inside and below, bright where the sky reaches.
            const Vector3 out = card.at - card.crown;
            const float light = 0.52f + 0.5f * fade(low, top, card.at.y) * card.tone;
            // Leads away from the crown and not out of the card's plane; the share of `kUp` then
            // lifts it towards the sky.
            const Vector3 normal = direction_of(direction_of(out) + kUp * 0.45f);
            int corners[4];
            for (int i = 0; i < 4; ++i) {
                const float x = i == 1 || i == 2 ? 1.0f : -1.0f, y = i > 1 ? 1.0f : -1.0f;
                const Vector3 place = card.at + card.right * x + card.up * y;
                // 0.47 keeps the picture's coordinates between 0.03 and 0.97, off its very edge.
                corners[i] = made.add(place, normal + direction_of(place - card.crown) * 0.5f,
                                      coat(place, Vector3(light * (1 + 0.05f * card.tone)),
                                           Vector2(x, y) * 0.47f + 0.5f));
            }
            made.face(corners[0], corners[1], corners[2], corners[3]);
        }
        return made.glb(name);
    }

    Dice dice;

private:
    struct Card {
        Vector3 at, right, up, crown;
        float tone;
    };
    struct Branch {
        std::vector<Knot> knots;
        int sides;
    };
    std::vector<Branch> wood;
    std::vector<Card> leaves;
    float high_;
};

std::string oak(int number) {
    const unsigned seed = 11 + unsigned(number) * 7;
    Tree tree(seed, 4.6f);
    const Vector3 fork{tree.dice.between(-0.2f, 0.2f), 1.5f + 0.2f * float(number),
                       tree.dice.between(-0.2f, 0.2f)};
    tree.branch({0, -0.25f, 0}, fork, 0.23f, 0.15f, 7);
    // Every tuft shares this point, so their normals make one ball of the whole tree.
    const Vector3 crown = fork + kUp * 0.9f;
    const int boughs = 6;
    for (int i = 0; i < boughs; ++i) {
        // Six boughs have 60 degrees each, and chance moves them by at most 12, so two never swap
        // or meet.
        const float turn = kFullTurn * (float(i) + tree.dice.between(-0.2f, 0.2f)) / boughs;
        const float out = tree.dice.between(0.75f, 1.2f), up = tree.dice.between(0.5f, 1.45f);
        const Vector3 end = fork + Vector3(std::sin(turn) * out, up, std::cos(turn) * out);
        tree.branch(fork - kUp * 0.05f, end, 0.1f, 0.035f, 5);
        tree.tuft(end + kUp * 0.15f, Vector3(0.75f, 0.55f, 0.75f), 22, 0.85f, crown);
    }
    tree.tuft(fork + kUp * 2.0f, Vector3(0.85f, 0.65f, 0.85f), 26, 0.9f, crown);
    return tree.glb("oak" + std::to_string(number), 1.7f, 4.2f);
}

std::string pine(int number) {
    Tree tree(31 + unsigned(number) * 5, 5.2f);
    const float high = 4.6f + 0.4f * float(number);
    tree.branch({0, -0.25f, 0}, {0, high - 0.3f, 0}, 0.17f, 0.03f, 6);
    const int tiers = 10;
    for (int tier = 0; tier < tiers; ++tier) {
        const float share = float(tier) / (tiers - 1);
        const float reach = glm::mix(1.35f, 0.2f, share);
        // The power below 1 puts the lower tiers further apart: the second stands at 0.15 of the
        // way and not at 0.11.
        const float up = glm::mix(1.0f, high - 0.25f, std::pow(share, 0.85f));
        const int cards = int(glm::mix(13.0f, 5.0f, share));
        for (int i = 0; i < cards; ++i) {
            const float turn =
                kFullTurn * (float(i) + tree.dice.between(-0.3f, 0.3f)) / float(cards);
            const Vector3 out(std::sin(turn), 0, std::cos(turn));
            // They hang outward like the tiles of a roof.
            const Vector3 facing = direction_of(kUp + out * 0.75f + tree.dice.on_sphere() * 0.2f);
            // The middle of the card lies at 0.62 of the reach, and hangs lower the wider the tier
            // is.
            const Vector3 at = out * reach * 0.62f + kUp * (up - reach * 0.22f);
            tree.add_card(at, facing, 0.35f + reach * 0.95f, {0, up - 0.9f, 0});
        }
    }
    for (int i = 0; i < 3; ++i) {
        // These three cards stand upright through the trunk's axis, 60 degrees apart, and close
        // the tip.
        const float turn = kFullTurn * float(i) / 6;
        tree.add_card({0, high - 0.12f, 0}, {std::sin(turn), 0, std::cos(turn)}, 0.42f,
                      {0, high - 0.9f, 0});
    }
    return tree.glb("pine" + std::to_string(number), 0.4f, high);
}

std::string bush(int number) {
    Tree tree(61 + unsigned(number) * 3, 3);
    for (int i = 0; i < 3; ++i) {
        // Ends between 0.2 and 0.9 above the ground, never in it.
        const Vector3 end = tree.dice.on_sphere() * 0.35f + kUp * 0.55f;
        tree.branch({0, -0.1f, 0}, end, 0.04f, 0.015f, 4);
    }
    tree.tuft({0, 0.42f, 0}, {0.62f, 0.42f, 0.62f}, 26 + 4 * number, 0.62f, {0, 0.1f, 0});
    return tree.glb("bush" + std::to_string(number), 0, 0.95f);
}

// A tuft of narrow blades, which the shader bends by their second coordinate.
std::string blades() {
    Modeler made;
    Dice dice(5);
    for (int blade = 0; blade < 4; ++blade) {
        const float turn = kFullTurn * (float(blade) + dice.between(0.0f, 0.6f)) / 4;
        const Vector3 out(std::sin(turn), 0, std::cos(turn)), side(out.z, 0, -out.x);
        const float high = dice.between(0.24f, 0.4f), lean = dice.between(0.05f, 0.15f);
        const Vector3 root = out * 0.045f;
        int last[2] = {-1, -1};
        for (int row = 0; row < 2; ++row) {
            const float up = float(row) * 0.55f, wide = row ? 0.015f : 0.02f;
            // The lean grows with the square of the height: at 0.55 it has reached 0.3, so the
            // blade curves over.
            const Vector3 middle = root + out * lean * up * up + kUp * high * up;
            // With normals straight up, grass is lit like level ground, and `face` turns each
            // blade to the side that its lean shows the sky.
            const int left = made.add(middle - side * wide, kUp, {.uv = {0, up}});
            const int right = made.add(middle + side * wide, kUp, {.uv = {1, up}});
            if (row) made.face(last[0], last[1], right, left);
            last[0] = left;
            last[1] = right;
        }
        made.face(last[0], last[1],
                  made.add(root + out * lean + kUp * high, kUp, {.uv = {0.5f, 1}}));
    }
    return made.glb("blade");
}

std::string flower() {
    Modeler made;
    constexpr float kHigh = 0.3f;
    const int a = made.add({-0.008f, 0, 0}, kUp, {.uv = {0, 0}});
    const int b = made.add({0.008f, 0, 0}, kUp, {.uv = {1, 0}});
    made.face(a, b, made.add({0, kHigh, 0}, kUp, {.uv = {0.5f, 0.45f}}));
    // Lies 0.012 below the stalk's tip, and the petals' rims lie above it, so they form a shallow
    // cup.
    const int heart = made.add({0, kHigh - 0.012f, 0}, kUp, {.uv = {0.5f, 0.8f}});
    for (int petal = 0; petal < 5; ++petal) {
        const auto rim = [&](float part, float far, float up) {
            // Each petal has a fifth of the turn and uses 0.08 to 0.92 of it, which leaves about
            // 11.5 degrees between two.
            const float turn = kFullTurn * (float(petal) + part) / 5;
            return made.add({std::sin(turn) * far, kHigh + up, std::cos(turn) * far}, kUp,
                            {.uv = {0.5f, 1}});
        };
        made.face(heart, rim(0.08f, 0.045f, 0.012f), rim(0.5f, 0.06f, 0.018f),
                  rim(0.92f, 0.045f, 0.012f));
    }
    return made.glb("flower");
}

// Broad leaves around the middle, the later ones above.
std::string leaves_picture() {
    constexpr int kSide = 256;
    // Even where it is clear the picture is grey, so smoothing does not draw dark rims around the
    // leaves.
    engine::Image image{kSide, kSide,
                        std::vector<engine::Color32>(kSide * kSide, {150, 150, 150, 0})};
    Dice dice(3);
    for (int leaf = 0; leaf < 74; ++leaf) {
        // The root makes the spread even over the circle; without it leaves would crowd in the
        // middle. With 92 for the farthest middle and 30 for the longest leaf, all stay within 122
        // of the centre, inside the half side of 128.
        const float turn = dice.between(0.0f, kFullTurn), far = std::sqrt(dice.share()) * 92;
        const Vector2 middle = Vector2(std::sin(turn), std::cos(turn)) * far + kSide / 2.0f;
        const float lean = turn + dice.between(-0.9f, 0.9f);
        const Vector2 along(std::sin(lean), std::cos(lean)), across(along.y, -along.x);
        const float length = dice.between(21.0f, 30.0f),
                    width = length * dice.between(0.42f, 0.55f);
        // Rises from 0.62 to about 0.96 before chance, so leaves drawn later, over the others,
        // tend to be brighter.
        const float tone = 0.62f + 0.34f * float(leaf) / 74 + dice.between(-0.05f, 0.05f);
        for (int y = int(middle.y - length); y <= int(middle.y + length); ++y) {
            for (int x = int(middle.x - length); x <= int(middle.x + length); ++x) {
                if (x < 0 || y < 0 || x >= kSide || y >= kSide) continue;
                const Vector2 from = Vector2(float(x), float(y)) - middle;
                const float down = glm::dot(from, along) / length,
                            off = glm::dot(from, across) / width;
                // Pointed at its end, round at its stalk.
                const float half = (1 - down * down) * (down > 0 ? 1 - 0.35f * down : 1.0f);
                if (std::abs(down) >= 1 || std::abs(off) >= half) continue;
                // A darker line along the middle: 0.9 within 0.02 of it, 1 from 0.1 on.
                const float rib = fade(0.02f, 0.1f, std::abs(off)) * 0.1f + 0.9f;
                const float lit = tone * rib * (off > 0 ? 1.0f : 0.9f) * (0.93f + 0.09f * down);
                const auto grey = engine::to_byte(lit);
                image.pixels[std::size_t(y * kSide + x)] = {grey, grey, grey, 255};
            }
        }
    }
    const std::vector<std::uint8_t> file = engine::encode_png(image);
    return {file.begin(), file.end()};
}

}  // namespace

FolderFiles plants() {
    FolderFiles files{{"blade.mesh.glb", blades()},
                      {"flower.mesh.glb", flower()},
                      {"leaves.png", leaves_picture()}};
    // The number sets the seed and ends the name, so another round would add a new variant of each
    // kind and leave these as they are.
    for (int i = 0; i < 3; ++i) {
        const std::string ending = std::to_string(i) + ".mesh.glb";
        files["oak" + ending] = oak(i);
        files["pine" + ending] = pine(i);
        files["bush" + ending] = bush(i);
    }
    return files;
}

}  // namespace tools
