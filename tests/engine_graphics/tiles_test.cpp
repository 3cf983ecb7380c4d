// One picture, a row of small tiles, each of which comes out in another colour when the back end
// hands one setting or value on wrongly.
#include "stage.h"

using namespace engine;

namespace {

// The picture is 256 x 4 pixels. There must be no more than kMostTiles tiles, as later ones would
// fall outside it.
constexpr int kSide = 4, kMostTiles = 64;

// Places the quad without any matrix. Tile 3 spans 3/64 to 4/64 of the width, which is -0.90625 to
// -0.875 in clip space. A negative _Place.w swaps left and right and so turns the front into a
// back.
constexpr std::string_view kFill = R"(
pass
vertex
    uniform vec4 _Place;  // the tile, its depth, how steep it is, and whether it is mirrored
    void main() {
        float x = (_Place.x + 0.5 + 0.5 * position.x * _Place.w) / TILES;
        gl_Position = vec4(2.0 * x - 1.0, position.y, _Place.y + _Place.z * position.y, 1.0);
    }
end
fragment
    uniform vec4 _Color;
    void main() { color_out = _Color; }
end
)";

struct Rgb {
    int r, g, b;
    Vector4 color() const { return Vector4(r, g, b, 255) / 255.0f; }
};
// Chosen so that the blend actions give different results. Subtracting ground from paint leaves
// 30, 0, 0, and the other way round 0, 110, 180, as negative values are cut to 0.
constexpr Rgb kGround{100, 150, 200}, kPaint{130, 40, 20}, kOther{10, 240, 90};

// One draw over the ground: settings are lines of shader text, and facing is 1 for a front or -1
// for a back.
struct Layer {
    std::string settings;
    Rgb color = kPaint;
    float depth = 0, slope = 0, facing = 1;
};

struct Tile {
    std::string name;
    Rgb wanted;
    std::vector<Layer> layers;  // over the ground, which leaves the depth alone
};

Layer blended(const std::string& action) { return {"blend one one\nblend_action " + action}; }

// Each way through the stencil test leaves another number, and only the right one lets paint in.
Tile stencil(const std::string& way, int number) {
    // The first layer writes no colour, only the stencil. Starting from 0, a pass replaces it with
    // 5, a stencil failure inverts it to 255, and a depth failure raises it to 1.
    const std::string actions =
        "color_mask 0\nstencil 5\nstencil_pass replace\nstencil_fail invert\n"
        "stencil_depth_fail rise_and_stay\n";
    return {"the stencil after " + way,
            kPaint,
            {{actions + way}, {"stencil_test equal\nstencil " + std::to_string(number)}}};
}

// Paint at the very depth of another colour shows only when it is moved nearer.
Tile offset(const std::string& by, float slope, Rgb wanted) {
    // Both layers have the same depth, so "less" fails unless the offset moves the second one
    // nearer. The first number is scaled by the slope: -1 does nothing on a flat quad but lets the
    // paint through on a slope. The second counts without a slope too.
    return {"depth_offset " + by + (slope ? " on a slope" : ""),
            wanted,
            {{"", kOther, 0, slope}, {"depth_test less\ndepth_offset " + by, kPaint, 0, slope}}};
}

// Each entry gives the name, the colour expected in the end and the layers. Colour masks count red
// as 8, green as 4, blue as 2 and alpha as 1, so "red alone" takes 130 from the paint and keeps
// 150, 200 of the ground.
const Tile kTiles[] = {
    {"add", {230, 190, 220}, {blended("add")}},
    {"subtract", {30, 0, 0}, {blended("subtract")}},
    {"reverse_subtract", {0, 110, 180}, {blended("reverse_subtract")}},
    {"min", {100, 40, 20}, {blended("min")}},
    {"max", {130, 150, 200}, {blended("max")}},
    {"max without factors", {130, 150, 200}, {{"blend_action max"}}},
    {"a front, culling backs", kPaint, {{"cull back"}}},
    {"a front, culling fronts", kGround, {{"cull front"}}},
    {"a back, culling backs", kGround, {{"cull back", kPaint, 0, 0, -1}}},
    {"a back, culling fronts", kPaint, {{"cull front", kPaint, 0, 0, -1}}},
    offset("0 -64", 0, kPaint),
    offset("0 64", 0, kOther),
    offset("-1 0", 0, kOther),
    offset("-1 0", 0.5f, kPaint),
    offset("0 0", 0.5f, kOther),
    {"red alone", {130, 150, 200}, {{"color_mask 8"}}},
    {"green alone", {100, 40, 200}, {{"color_mask 4"}}},
    {"blue alone", {100, 150, 20}, {{"color_mask 2"}}},
    {"alpha alone", kGround, {{"color_mask 1"}}},
    stencil("stencil_test always", 5),
    stencil("stencil_test never", 255),
    stencil("depth_test never", 1),
};

// Fills the picture from left to right. The last entry of wanted is the tile being drawn, so begin
// must come before any draw, and an entry's index is its place in the picture.
class Tiles : public Stage {
public:
    Tiles() {
        draw_off_screen(kSide * kMostTiles, kSide);
        Graphics::clear(true, true);
    }

    static Material* fill(const std::string& settings) {
        // The settings stand before the pass and so apply to it. kFill starts with a line break,
        // which ends the last setting. TILES gets ".0" to be a float in the shader.
        return make<Material>(shader("shader Fill\ndefine TILES " + std::to_string(kMostTiles) +
                                     ".0\n" + settings + std::string(kFill)));
    }

    void draw(Material* material, const Layer& layer = {}, Mesh* mesh = quad()) const {
        const auto tile = float(wanted.size() - 1);
        // The place goes through the globals, so the materials hold nothing but their colour.
        shader_globals().set("_Place", Vector4(tile, layer.depth, layer.slope, layer.facing));
        Graphics::draw_mesh(mesh, Matrix4x4(1), material);
    }

    void begin(const std::string& name, Rgb color) {
        wanted.push_back({name, color, {}});
        // The ground does not write depth, so the first layer is tested against the cleared depth
        // and not against the ground.
        ground->set("_Color", kGround.color());
        draw(ground);
    }

    // Two draws of one shader with nothing between them but `change`.
    void again(const std::string& name, Rgb color, Material* first,
               const std::function<Material*()>& change) {
        begin(name, color);
        draw(first);
        // Calls Graphics directly, because draw would set _Place again and so change a value
        // between the two draws. The tile must end up in the second draw's colour.
        Graphics::draw_mesh(quad(), Matrix4x4(1), change());
    }

    // The order matters: each step builds on the values left by those before. The material without
    // a value must come out black, which holds only while no global _Color is set, so the global
    // comes last.
    void draw_changing_values() {
        Material* const one = fill("");
        Material* const other = make<Material>(one->shader());
        Material* const bare = make<Material>(one->shader());
        one->set("_Color", kPaint.color());
        other->set("_Color", kOther.color());
        again("another material", kOther, one, [&] { return other; });
        again("an older material", kPaint, other, [&] { return one; });
        again("a material without the value", {0, 0, 0}, one, [&] { return bare; });
        again("a changed value", kOther, one, [&] {
            one->set("_Color", kOther.color());
            return one;
        });
        again("a changed global value", kPaint, bare, [&] {
            shader_globals().set("_Color", kPaint.color());
            return bare;
        });
    }

    // The quad's corners come last, behind many that lie in one point.
    void draw_long_mesh(std::size_t vertices) {
        const auto corners = quad()->positions();
        // The filler points all lie at the origin. An index cut to 16 bits would land among them
        // and leave the tile unpainted. Needs at least as many vertices as the quad has corners.
        std::vector<Vector3> positions(vertices - corners.size(), Vector3(0));
        std::vector<std::int32_t> triangles;
        for (const std::uint32_t corner : quad()->sub_meshes()[0].indices) {
            triangles.push_back(std::int32_t(positions.size() + corner));
        }
        positions.insert(positions.end(), corners.begin(), corners.end());
        Mesh* const mesh = make<Mesh>();
        mesh->set_positions(positions);
        mesh->set_triangles(0, std::span<const std::int32_t>(triangles));
        Material* const paint = fill("");
        paint->set("_Color", kPaint.color());
        begin(std::to_string(vertices) + " vertices", kPaint);
        draw(paint, {}, mesh);
    }

    Material* const ground = fill("depth_write off");
    std::vector<Tile> wanted;
};

TEST_F(Tiles, EachSettingAndValueReachesTheDriver) {
    for (const Tile& tile : kTiles) {
        begin(tile.name, tile.wanted);
        for (const Layer& layer : tile.layers) {
            Material* const material = fill(layer.settings);
            material->set("_Color", layer.color.color());
            draw(material, layer);
        }
    }
    draw_changing_values();
    // With 0x10000 vertices the highest index is 65535, the last that fits 16 bits. One vertex
    // more needs 32.
    for (const std::size_t vertices : {0x10000, 0x10001, 70'000}) draw_long_mesh(vertices);

    const Image picture = decode_image(Graphics::capture()).value();
    for (std::size_t i = 0; i < wanted.size(); ++i) {
        const auto& [name, color, layers] = wanted[i];
        // Checks all 16 pixels of a tile: pixel 6 of tile 3 is at x = 14, y = 1.
        for (int pixel = 0; pixel < kSide * kSide; ++pixel) {
            const int x = int(i) * kSide + pixel % kSide, y = pixel / kSide;
            const Color32 got = picture.pixels[std::size_t(y * picture.width + x)];
            const int off =
                std::abs(got.r - color.r) + std::abs(got.g - color.g) + std::abs(got.b - color.b);
            // The three differences together may reach 3, which leaves room for rounding. After a
            // failure the break keeps it to one message a tile.
            if (off <= 3) continue;
            ADD_FAILURE() << name << ": " << +got.r << " " << +got.g << " " << +got.b;
            break;
        }
    }
}

}  // namespace
