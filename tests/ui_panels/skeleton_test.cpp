/*
 * Checks skeletons from the packed file to the finished mesh. The fixture packs a skeleton, two
 * materials and an object into a bundle in memory, loads the object and copies it, and the tests
 * then advance frames and read the mesh's corners, colours and materials. Damaged variants of the
 * same file have to fail with one error each. The last test uses the same packing to check the
 * manifest that lists how bundles depend on each other.
 */
#include "engine/application/time.h"
#include "engine/content/bundle.h"
#include "engine/content/bundle_manifest.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/scene/scene_object.h"
#include "engine/skeleton/skeleton_animation.h"
#include "tests/support/client_fixture.h"
#include "tests/support/source_path.h"
#include "tools/game_writer/manifests.h"

namespace engine {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

// `arm` is the sound file that all the skeleton tests start from; `open` takes the text as an
// argument so that a changed one can be packed in the same way.
class Skeletons : public client::ClientTest {
public:
    const std::string arm = content(source_path("tests/ui_panels/skeleton/arm.json"));

    static Bundle* open(const std::string& skeleton) {
        return Bundle::open(tools::pack_bundle({{"red.material.json", "{}"},
                                                {"blue.material.json", "{}"},
                                                {"arm.skeleton.json", skeleton},
                                                {"robot.object.json", R"({"components": [
            {"class": "SkeletonAnimation", "skeleton": {"asset": "arm"}, "animation": "raise"}]})"}}));
    }
    // The loaded object is an asset; the test plays a copy of it. Nobody calls Play here: the
    // component's own "animation" entry starts "raise".
    SkeletonAnimation* robot() const {
        return copy(open(arm)->load<SceneObject>("robot"))->component<SkeletonAnimation>();
    }
    static Mesh& mesh_of(const Component* part) {
        return *part->object().component<MeshRenderer>()->mesh();
    }
    // The glove's lower left and upper right corner, rounded.
    static Vector4 glove(const Component* part) {
        // Each part has four corners, so the glove, as the third part, begins at 8, and 10 is the
        // corner diagonally across. They are lower left and upper right in the glove's own frame,
        // so a turned glove may have the larger x first.
        const auto& corners = mesh_of(part).positions();
        return glm::round(Vector4(Vector2(corners[8]), Vector2(corners[10])));
    }
};

TEST_F(Skeletons, ALoadedObjectPlaysByItselfOnGameTimeAndHoldsItsLastPose) {
    SkeletonAnimation* const player = robot();
    const Mesh& mesh = mesh_of(player);
    EXPECT_EQ(glove(player), Vector4(22, 0, 18, 8));
    EXPECT_EQ(mesh.colors()[8], (Color32{255, 0, 0, 255}));

    Time::set_scale(0.5f);
    // 32 frames are half a second, and at half speed that is 0.25 s of game time.
    frames(32);
    EXPECT_FLOAT_EQ(player->time(), 0.25f);
    EXPECT_EQ(mesh.colors()[8].a, 128);
    frames(100);
    // This is the first pose turned by a quarter about (10, 0): the corner (22, 0) goes to (10,
    // 12), and (18, 8) to (2, 8). The bounds must follow, so their top is 12 as well.
    EXPECT_EQ(glove(player), Vector4(10, 12, 2, 8));
    EXPECT_NEAR(mesh.bounds().center.y + mesh.bounds().extents.y, 12, 0.001);
    // Once the last pose is held the mesh must not be written again, or each idle skeleton would
    // cost an update every frame.
    const auto changes = mesh.changes();
    frame();
    EXPECT_EQ(mesh.changes(), changes);

    // Whatever "raise" changed, place and alpha alike, must be gone when another animation starts.
    EXPECT_TRUE(player->Play("rest", true));
    frame();
    EXPECT_EQ(glove(player), Vector4(22, 0, 18, 8));
    EXPECT_EQ(mesh.colors()[8].a, 255);
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Skeletons, LoopBothWaysAndRefuseAnUnknownName) {
    SkeletonAnimation* const player = robot();
    player->Play("raise", true);
    frames(80);
    // "raise" lasts one second, so 80 frames, or 1.25 s, come round to 0.25.
    EXPECT_FLOAT_EQ(player->time(), 0.25f);
    player->speed = -2;
    frames(16);
    // A quarter second at speed -2 goes back by 0.5, from 0.25 to -0.25, which wraps to 0.75.
    EXPECT_FLOAT_EQ(player->time(), 0.75f);
    EXPECT_FALSE(player->Play("wave", false));
    EXPECT_THAT(errors(), ElementsAre(HasSubstr("no animation \"wave\"")));
    // The refused call asked for no looping. It must leave the player as it was, still looping.
    EXPECT_TRUE(player->loop);
}

TEST_F(Skeletons, EachRunHasACopyOfItsMaterialThatEndsWithThem) {
    SkeletonAnimation* const player = robot();
    // A `Ref` becomes false when its object is destroyed, which lets the test see the mesh and the
    // materials go.
    const Ref<Mesh> mesh = &mesh_of(player);
    std::vector<std::size_t> indices;
    for (const auto& part : mesh->sub_meshes()) indices.push_back(part.indices.size());
    // A quad takes 6 indices. Neighbouring parts with the same material share one run, here the
    // last two parts with 12.
    EXPECT_THAT(indices, ElementsAre(6, 6, 12));
    const auto copies = player->object().component<MeshRenderer>()->shared_materials();
    ASSERT_EQ(copies.size(), 3);
    EXPECT_EQ(copies[1]->name(), "blue");
    // The renderer has a copy, so changing it leaves the skeleton's own material alone.
    EXPECT_NE(copies[1].get(), player->skeleton()->material(1));

    // A copy of a living one shares none of that.
    SceneObject* const twin = copy(&player->object());
    destroy_now(&player->object());
    EXPECT_FALSE(mesh || copies[0] || copies[2]);
    EXPECT_TRUE(twin->component<MeshRenderer>()->mesh());
    EXPECT_TRUE(twin->component<MeshRenderer>()->shared_material(2));
}

TEST_F(Skeletons, ADamagedFileGivesOneErrorAndNoAsset) {
    // Each pair is a piece of the sound file and what replaces its first occurrence: wrong
    // parents, names used twice, a missing bone, material indices outside 0 and 1, wrong types
    // and, last, broken JSON.
    const std::pair<std::string, std::string> damages[] = {
        {R"("parent": "arm")", R"("parent": "hand")"},
        {R"({"name": "arm", )", R"({"name": "arm", "parent": "hand", )"},
        {R"("name": "hand")", R"("name": "arm")"},
        {R"({"bone": "hand"})", "{}"},
        {R"("material": 1)", R"("material": 2)"},
        {R"("material": 1)", R"("material": -1)"},
        {R"("of": "glove")", R"("of": "hand")"},
        {R"("sets": "angle")", R"("sets": "z")"},
        {R"("name": "rest")", R"("name": "raise")"},
        {R"("size": [2, 2])", R"("size": 2)"},
        {R"({"asset": "red"})", R"({"asset": 5})"},
        {"}]}]},", "}]}],"},
    };
    for (const auto& [sound, damaged] : damages) {
        // Without this the errors of the earlier rounds would be counted too, and exactly one is
        // expected.
        forget_log();
        // If `arm.json` is edited so that a piece is no longer in it, `find` gives npos and
        // `replace` throws, so a damage can't silently stop being tested.
        Bundle* const bundle =
            open(std::string(arm).replace(arm.find(sound), sound.size(), damaged));
        EXPECT_FALSE(bundle->load<Skeleton>("arm")) << damaged;
        EXPECT_THAT(errors(), ElementsAre(HasSubstr("arm.skeleton.json"))) << damaged;
    }
}

TEST_F(Skeletons, TheManifestListsWhatEachBundleRefersTo) {
    const std::string top = "/assetbundle/android/";
    // A bundle is referred to by the name in its `bundle.json`, as "skins" is, or by its file
    // name. The references in `gull.kessab` cover both ways, one nested deeper, and one to the
    // bundle itself.
    std::map<std::string, tools::BundleFiles> bundles{
        {top + "gui/skins.kessab", {{"bundle.json", R"({"name": "skins"})"}}},
        {top + "kelvo/birds/parts.kessab", {}},
        {top + "kelvo/gull.kessab",
         {{"a.json",
           R"([{"asset": "a", "bundle": "skins"}, {"asset": "b", "bundle": "gull.kessab"}])"},
          {"b.json", R"({"deep": {"asset": "a", "bundle": "parts.kessab"}})"}}}};
    // This adds to the map: the manifest becomes a bundle of its own under `kelvo/kelvo.xxx`.
    tools::add_manifests(bundles);
    const auto* const manifest = Bundle::open(tools::pack_bundle(bundles[top + "kelvo/kelvo.xxx"]))
                                     ->load<BundleManifest>("AssetBundleManifest");
    // Only the bundles below `kelvo` are listed. The one from outside appears just as a need, by a
    // path relative to that folder, and the bundle's reference to itself is left out.
    EXPECT_THAT(manifest->names(), ElementsAre("birds/parts.kessab", "gull.kessab"));
    EXPECT_THAT(manifest->needs("gull.kessab"),
                ElementsAre("birds/parts.kessab", "../gui/skins.kessab"));
}

}  // namespace
}  // namespace engine
