/*
 * Takes assets from the bytes of their files to a drawn frame and back to bytes. One test packs a
 * bundle whose files refer to each other by name, renders a copy of its object and inspects the
 * recorded draw. The others check that asking a tree for its size doesn't keep it loaded, that a
 * written material or mesh reads back the same, and that damaged files give ContentError.
 */
#include <nlohmann/json.hpp>

#include "engine/content/asset_kind.h"
#include "engine/content/bundle.h"
#include "engine/content/unused_assets.h"
#include "engine/graphics/textures/cube_map.h"
#include "stage.h"
#include "tools/bundle_writer/bundle_writer.h"

using namespace engine;

namespace {

// Stands in where the content has no references that matter: each is written as null and read as
// none.
struct NoReferences : References {
    void write(Json& out, const AnyRef&) const override { out = nullptr; }
    AnyRef read(const Json&, const ClassInfo&) const override { return {}; }
};

struct Assets : Stage {
    // A picture that is green below and red above.
    static std::string picture(int width, int height) {
        Image image{width, height, std::vector<Color32>(std::size_t(width * height))};
        // The first half of the pixels is the lower half of the picture. Green holds the column
        // number, so a test can tell from a pixel's color where in the picture it came from.
        for (int i = 0; i < width * height; ++i) {
            const bool low = i < width * height / 2;
            image.pixels[std::size_t(i)] = {std::uint8_t(low ? 0 : 255), std::uint8_t(i % width),
                                            0};
        }
        const auto png = encode_png(image);
        return {png.begin(), png.end()};
    }
};

TEST_F(Assets, ComeFromBundlesAndFindEachOther) {
    Bundle* bundle = Bundle::open(tools::pack_bundle({
        {"wood.png", picture(4, 4)},
        {"sky.cube.png", picture(12, 2)},
        {"tinted.shader", "shader Tinted\nproperty _Color color 1 1 1 1\npass"},
        {"floor.material.json", R"({"shader": {"asset": "tinted"}, "queue": 2100,
            "keywords": ["FOG"], "numbers": {"_Color": [0, 1, 0, 1], "_Size": [3]},
            "textures": {"_MainTex": {"asset": "wood"}}})"},
        {"tile.mesh.json", R"({"positions": [0,0,0, 0,2,0, 2,2,0],
            "colors": [255,0,0,255, 0,0,0,255, 0,0,0,255], "triangles": [[0, 1, 2]]})"},
        {"floor.object.json", R"({"name": "floor", "position": [0, 0, 5], "components": [
            {"class": "MeshFilter", "mesh": {"asset": "tile"}},
            {"class": "MeshRenderer", "materials": [{"asset": "floor.material.json"}]}]})"},
    }));
    ASSERT_TRUE(bundle);
    // Only the copy stands in the scene; the loaded object is a pattern and isn't drawn, hence the
    // single draw.
    copy(bundle->load<SceneObject>("floor.object.json"));
    camera()->render();
    const auto draws = recorder.draws();
    ASSERT_EQ(draws.size(), 1u);
    EXPECT_EQ(draws[0].shader, "Tinted");
    EXPECT_EQ(draws[0].material->queue(), 2100);
    EXPECT_TRUE(draws[0].material->keywords().has("FOG"));
    EXPECT_EQ(draws[0].get<Color>("_Color"), (Color{0, 1, 0, 1}));
    EXPECT_EQ(draws[0].get<float>("_Size"), 3);
    // The corners reach from (0, 0, 0) to (2, 2, 0), which gives a center of (1, 1, 0) and a half
    // size of (1, 1, 0).
    EXPECT_EQ(draws[0].mesh->bounds(), (Bounds{{1, 1, 0}, {1, 1, 0}}));
    EXPECT_EQ(draws[0].mesh->colors()[0].r, 255);

    auto* wood = bundle->load<Texture2D>("wood");
    EXPECT_EQ(draws[0].get<Texture*>("_MainTex"), wood);
    // Row 0 is the lowest row of a texture, so red is 0 there and 1 in row 3.
    EXPECT_EQ(wood->pixel(0, 0).r, 0);
    EXPECT_EQ(wood->pixel(0, 3).r, 1);
    const std::vector<Color32>& top = bundle->load<CubeMap>("sky")->face(CubeMap::kTop);
    // The 12 by 2 picture holds six squares of 2 by 2, and the third begins at column 4, which is
    // the green value. Red 255 shows that a face begins with its upper row, unlike a texture.
    EXPECT_EQ(top[0], (Color32{255, 4, 0}));  // from the upper left corner of the third square
    // This comes last because draws, wood and top still lead to the bundle's assets.
    bundle->unload(true);
}

TEST_F(Assets, ALookAtATreesSizeIsNoUseOfIt) {
    Bundle* bundle = Bundle::open(tools::pack_bundle({{"floor.object.json", R"({"components": [
        {"class": "MeshFilter"}, {"class": "MeshRenderer"}]})"}}));
    const auto take = [&] { return bundle->load<SceneObject>("floor"); };
    SceneObject* tree = take();
    // The filter has no mesh, so the bounds are empty. Working them out must not leave behind
    // anything that holds the tree.
    EXPECT_EQ(tree->component<MeshRenderer>()->bounds(), Bounds());
    EXPECT_EQ(take(), tree);
    unload_unused_assets();
    // Loading gives the same tree until it is unloaded, and a new one afterwards. The old pointer
    // is only compared here, not followed.
    EXPECT_NE(take(), tree);
    bundle->unload(true);
}

TEST_F(Assets, AreWrittenAsTheyAreRead) {
    Material* first = material("first", 2500);
    first->set("_Place", Matrix4x4(2));
    // JSON has no number for infinity, so it takes a form of its own in the file for the value to
    // come back.
    first->set("_Far", INFINITY);
    first->set_keyword("FOG", true);
    const std::vector<std::uint8_t> file = MaterialKind::write(*first, NoReferences());
    // Reading is in three stages: read() turns bytes into data, make() builds the material from
    // it, and link() fills in what refers to other assets.
    Json data = MaterialKind::read(file);
    Material* second = MaterialKind::make(data);
    MaterialKind::link(*second, data, NoReferences());
    EXPECT_EQ(second->get<Matrix4x4>("_Place"), Matrix4x4(2));
    EXPECT_EQ(MaterialKind::write(*second, NoReferences()), file);
    EXPECT_EQ(second->get<float>("_Far"), INFINITY);

    MeshData mesh = MeshKind::read(MeshKind::write(*quad(), NoReferences()));
    EXPECT_EQ(mesh.positions, quad()->positions());
    // Texture coordinates are kept with four numbers, so the corner (1, 1) is filled up with
    // zeros. Six indices make the two triangles of the quad.
    EXPECT_EQ(mesh.coordinates[0][2], Vector4(1, 1, 0, 0));
    EXPECT_EQ(mesh.triangles[0].size(), 6u);
}

TEST_F(Assets, DamagedFilesGiveErrors) {
    // The cases range from bytes that aren't the format at all to JSON of the wrong shape: a list
    // for an object, two numbers where positions come in threes, text for numbers, and a file that
    // breaks off.
    const std::pair<const char*, const char*> cases[]{
        {"a.png", "no picture"},
        {"a.cube.png", "no picture"},
        {"a.shader", "shine"},
        {"a.material.json", "[1]"},
        {"a.mesh.json", R"({"positions": [1, 2]})"},
        {"a.mesh.json", R"({"positions": "many"})"},
        {"a.mesh.json", "{"},
    };
    for (const auto& [name, text] : cases) {
        // The length is taken from the text, so the closing zero isn't part of the file.
        const std::string_view bytes = text;
        EXPECT_THROW(AssetKinds::of_file(name).read(
                         {reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()}),
                     ContentError)
            << name << ": " << text;
    }
    // Nested deeper than the stack allows to copy.
    const std::string text =
        R"({"numbers": {"_A": )" + std::string(200'000, '[') + std::string(200'000, ']') + "}}";
    EXPECT_THROW(
        MaterialKind::read({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()}),
        ContentError);
}

}  // namespace
