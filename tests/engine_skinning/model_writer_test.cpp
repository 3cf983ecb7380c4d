/*
 * Turns glTF figures into bundles through the model recipe, loads those bundles back and checks
 * them by name, by their numbers and by pictures taken of the result. A test first calls write(),
 * which fills the fixture's map of bundles; open(), json_in() and the helpers built on them read
 * from that map. For a picture, skeleton() comes first, then dress() for a part, which needs the
 * skeleton's bones, and animate() where a clip is wanted. The remaining tests look at error
 * messages and at the command that works on real folders.
 */
#include "tools/model_writer/model_writer.h"

#include <webp/decode.h>

#include "engine/animation/animator.h"
#include "engine/content/bundle.h"
#include "engine/content/text_asset.h"
#include "lettered_figure.h"
#include "studio.h"
#include "tests/support/process.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Key;

namespace {

class ModelWriter : public PictureStudio {
public:
    ModelWriter() {
        // The recipes that write() puts together name their shader by this bundle, so it is opened
        // before a material is loaded.
        const auto shaders = tools::pack_bundle(
            {{"bundle.json", R"({"name": "shaders"})"}, {"shaded.shader", std::string(kShaded)}});
        Bundle::open(shaders);
        look_from({-10, 0, 0});
    }

    // Looks at the upright axis through the origin from the height of the camera itself, which
    // keeps the view level.
    void look_from(Vector3 place) {
        camera->transform().set_position(place);
        camera->transform().look_at({0, place.y, 0});
    }

    // The recipe's members, but for the shader.
    void write(tools::FolderFiles source, const std::string& members) {
        // members follows a comma inside the JSON object, so it must hold at least one member and
        // no braces around them.
        source["model.json"] =
            R"({"material": {"shader": {"asset": "shaded", "bundle": "shaders"}}, )" + members +
            "}";
        // If the recipe throws, nothing is assigned and the bundles of an earlier call remain.
        bundles = tools::kModelRecipe.write("it", source);
    }

    Bundle* open(const std::string& name) {
        return Bundle::open(tools::pack_bundle(bundles.at(name)));
    }

    nlohmann::json json_in(const std::string& bundle, const std::string& file) const {
        // Copied into a folder so that a file can be looked up by its name.
        const tools::FolderFiles files(bundles.at(bundle).begin(), bundles.at(bundle).end());
        return nlohmann::json::parse(files.at(file));
    }

    // Looks at the start itself, then depth first through its children. The first of several equal
    // names wins, and nullptr means none.
    static Transform* find(Transform& from, const std::string& name) {
        if (from.name() == name) return &from;
        for (Transform* child : from.children()) {
            if (Transform* found = find(*child, name)) return found;
        }
        return nullptr;
    }

    // The info file maps the material's texture names to bundles. The asset inside is named like
    // its bundle without the last four characters: "it_picture0_png" holds "it_picture0". Pictures
    // are expected to be 32 by 32, the size of the figure's letter.
    Material* material_of(const std::string& part) {
        auto* material = open(part + "_mat")->load<Material>(part);
        const nlohmann::json textures = json_in(part + "_mat", part + "_info.json");
        for (const auto& item : textures.items()) {
            const std::string path = item.value();
            const auto file = open(path)->load<TextAsset>(path.substr(0, path.size() - 4))->bytes();
            Image image{32, 32, std::vector<Color32>(32 * 32)};
            // WebP gives the top row first while an Image starts at the bottom. Writing begins at
            // the last row, and the negative stride steps back one row of 128 bytes at a time.
            auto* top = reinterpret_cast<std::uint8_t*>(&image.pixels[31 * 32]);
            EXPECT_TRUE(WebPDecodeRGBAInto(file.data(), file.size(), top, 32 * 32 * 4, -32 * 4));
            // Goes through PNG because the texture is made by PngKind from what it reads.
            auto pixels = PngKind::read(encode_png(image));
            material->set(item.key(), PngKind::make(pixels));
        }
        return material;
    }

    // A copy of the part's object, on the bones of that skeleton.
    void dress(SceneObject& skeleton, const std::string& part) {
        auto* skin = copy(open(part)->load<SceneObject>(part))->component<SkinnedMeshRenderer>();
        const nlohmann::json holder = json_in(part, "meshHolder.record.json");
        std::vector<Ref<Transform>> bones;
        // The skin's weights refer to bones by position, so the order of the names has to be kept.
        // A name that isn't found is reported, yet its empty place stays, so the later ones don't
        // move up.
        for (const std::string name : holder["BoneContent"]) {
            bones.push_back(find(skeleton.transform(), name));
            EXPECT_TRUE(bones.back()) << name;
        }
        skin->set_bones(bones);
        skin->set_shared_material(material_of(part));
        last_part = skin;
    }

    // A copy, so that a test can dress and animate it while the loaded object stays as it is.
    SceneObject& skeleton() { return *copy(open("it_bone")->load<SceneObject>("characterbase")); }

    Animator* animate(SceneObject& object) {
        auto* animator = object.add_component<Animator>();
        animator->set_controller(open("it_anim")->load<AnimatorController>("it_anim"));
        return animator;
    }

    // What shows so far right of the picture's middle, and so far above.
    Color32 seen(const Image& image, float right, float up) const {
        // The middle is pixel 64, 64 and a unit is 32 pixels, with rows counted from the bottom: 1
        // right and 1 up is pixel 96, 96. A place off the picture's rows makes at() throw.
        return image.pixels.at(std::size_t(int(64 + up * 32) * kSide + int(64 + right * 32)));
    }

    std::map<std::string, tools::BundleFiles> bundles;
    Ref<SkinnedMeshRenderer> last_part;
};

constexpr const char* kLettered =
    R"("parts": {"body": {"mesh": "Body"}, "badge": {"mesh": "Badge"}},
                                     "clips": {"lower": {"from": "Lower"}})";

TEST_F(ModelWriter, AFigureFacesMinusXAndIsNotMirrored) {
    write(lettered_figure(), kLettered);
    // The map is sorted by name, so the keys are expected in that order. The badge has a plain
    // colour, hence a single picture.
    EXPECT_THAT(bundles,
                ElementsAre(Key("it_anim"), Key("it_badge"), Key("it_badge_mat"), Key("it_body"),
                            Key("it_body_mat"), Key("it_bone"), Key("it_picture0_png")));
    SceneObject& figure = skeleton();
    // The skeleton comes with a renderer but no mesh; the parts bring theirs.
    EXPECT_EQ(figure.component<SkinnedMeshRenderer>()->mesh(), nullptr);
    ASSERT_EQ(figure.transform().children().size(), 1u);
    EXPECT_TRUE(figure.transform().find("Bip_Root/Hip/Arm"));
    dress(figure, "it_body");
    dress(figure, "it_badge");

    // Who faces it has its left arm on the right, and reads the letter.
    Image image = picture();
    EXPECT_TRUE(looks_like(encode_png(image), "lettered", "engine_skinning/pictures"));
    // The arm starts at 0.5, 0.5 and points up at 45 degrees, so it passes through 1, 1. In a
    // mirrored figure it would show at -1, 1 instead.
    EXPECT_NE(seen(image, 1, 1), kNothing);
    EXPECT_EQ(seen(image, -1, 1), kNothing);
    // The chest is 1 wide and 2 high, so a cell of the letter is 0.125 by 0.25. At -0.25, -0.3
    // lies column 2 of row 5, which is blue ink with little red; at 0.25 lies blank column 6. A
    // mirrored F would swap the two.
    EXPECT_LT(seen(image, -0.25f, -0.3f).r, 40);  // the stem
    EXPECT_GT(seen(image, 0.25f, -0.3f).r, 80);
    EXPECT_LT(seen(image, 0.25f, 0.62f).r, 40);  // the upper bar
    // The badge sits 1.3 along the arm: 0.5 + 1.3 * 0.707 is about 1.42, both right and up.
    // Lowered, it comes to 0.5 - 0.92, about -0.42.
    EXPECT_EQ(seen(image, 1.42f, 1.42f).g, 0);   // the badge, in its hand
    EXPECT_GT(seen(image, 1.42f, 1.42f).r, 80);

    Animator* animator = animate(figure);
    animator->play("lower", 0, 1);
    // A step of no time puts the clip's pose on the bones before the picture is taken.
    animator->step(0);
    image = picture();
    EXPECT_EQ(seen(image, 1, 1), kNothing);
    EXPECT_NE(seen(image, 1, 0), kNothing);
    EXPECT_NE(seen(image, 1.42f, -0.42f), kNothing);

    look_from({10, 0, 0});
    EXPECT_EQ(seen(picture(), 0, 0), kNothing);  // it has no back
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelWriter, AnArtistsBisonWalksHeadFirst) {
    const std::string file = folder + "/bison.glb";
    // The model is first converted by the assimp command; without its file the rest makes no
    // sense, so a failure ends the test here.
    ASSERT_EQ(Process({"/usr/bin/assimp", "export", "/usr/share/assimp/models/X/Testwuson.X", file,
                       "-fglb2"})
                  .end(),
              0);
    write({{"bison.glb", content(file)}},
          R"("parts": {"body": {"mesh": "Wuson",
                                               "material": {"numbers": {"_Color": [1, 0.7, 0.4, 1]}}}},
             "clips": {"walk": {"from": "Wuson_Walk", "loop": true}})");
    SceneObject& bison = skeleton();
    dress(bison, "it_body");
    EXPECT_EQ(last_part->bones().size(), 37u);
    const Bounds box = last_part->local_bounds();
    EXPECT_NEAR(box.extents.x, 1.62f, 0.05f);
    // The box's centre less half its height is its lowest point: the hooves stand on the ground.
    EXPECT_NEAR(box.center.y - box.extents.y, 0, 0.05f);

    Animator* animator = animate(bison);
    // Seen from the side, as the bison faces minus x: the mouth must end up at negative x and the
    // tail at positive x.
    look_from({0, 0.7f, -10});
    const Image standing = picture();
    animator->step(0.4f);
    EXPECT_LT(find(bison.transform(), "Mouth")->position().x, -1);
    EXPECT_GT(find(bison.transform(), "Tail03")->position().x, 0.5f);
    const Image walking = picture();
    EXPECT_GT(differing(standing, walking), 100);
    EXPECT_TRUE(looks_like(encode_png(walking), "bison", "engine_skinning/pictures"));
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelWriter, ASplitSetTellsWhereItsClipsAre) {
    write(lettered_figure(), R"("split": true, "folder": "model/npc", "clips": {
        "stat": {"from": "Lower", "loop": true}, "nod": {"from": "Lower", "layer": 1}})");
    // With "split", a clip has a bundle of its own, and animinfo.json tells its path: the recipe's
    // folder, the bundle's name and the ending.
    EXPECT_EQ(json_in("it_anim", "animinfo.json")["nod"], "model/npc/it_anim_nod.kessab");
    EXPECT_TRUE(open("it_anim")->load<TextAsset>("animinfo"));
    const auto& layers = open("it_anim")->load<AnimatorController>("it_anim")->layers();
    ASSERT_EQ(layers.size(), 2u);
    EXPECT_EQ(layers[0].states[0].clip->name(), "stat_tmp");
    EXPECT_TRUE(layers[0].states[0].loop);
    // Layer 1 begins with a state named "null", so its first clip is at index 1.
    EXPECT_EQ(layers[1].states[0].name, "null");
    EXPECT_EQ(layers[1].states[1].name, "nod");
    EXPECT_EQ(open("it_anim_nod")->load<AnimationClip>("nod")->length(), 1);
}

TEST_F(ModelWriter, APropHasAPlainRendererAndNoSkeleton) {
    nlohmann::json text = lettered_figure_text();
    text.erase("skins");
    text.erase("animations");
    // The node's skin has to go along with the list of skins, or it would point at nothing.
    text["nodes"][2].erase("skin");
    write(lettered_figure(text), R"("scale": 2, "parts": {"door_mat": {"mesh": "Body"}})");
    // A part whose own name ends in "_mat" still gets a separate bundle for its material, with a
    // second "_mat" added. Without skin and clips there is no "it_bone" or "it_anim".
    EXPECT_THAT(bundles,
                ElementsAre(Key("it_door_mat"), Key("it_door_mat_mat"), Key("it_picture0_png")));
    EXPECT_TRUE(open("it_door_mat_mat")->load<Material>("it_door"));
    SceneObject* prop = copy(open("it_door_mat")->load<SceneObject>("it_door_mat"));
    // The body reaches from -1 to 1. At scale 2 it is 4 high, and extents hold half of that.
    EXPECT_NEAR(prop->component<MeshRenderer>()->bounds().extents.y, 2, 1e-4);
    EXPECT_THAT(tools::kModelRecipe.about(bundles), HasSubstr("4.00 m high"));
}

TEST_F(ModelWriter, WhatIsWrongIsToldWithItsFile) {
    // The message begins with the file at fault, the recipe or the figure, in the cases that spell
    // it out. A part or clip that names no source is looked up under its own name, which is why
    // "coat" and "run" are not found.
    const std::pair<const char*, const char*> cases[]{
        {R"("partz": {})", R"(model.json: unknown member "partz")"},
        {R"("parts": {"../up": {}})", "model.json: the name"},
        {R"("parts": {"body": {"material": {"shader": null}}})", "names no shader"},
        {R"("parts": {"coat": {}})",
         R"(figure.gltf: no mesh is named "coat"; it has "Badge", "Body")"},
        {R"("parts": {"Body": {"surface": "Wool"}})", R"(it has "Shirt")"},
        {R"("parts": {"anim": {"mesh": "Body"}})", R"(two bundles would be named "it_anim")"},
        {R"("clips": {"run": {}})", R"(no animation is named "run"; it has "Lower")"},
    };
    for (const auto& wrong : cases) {
        EXPECT_THAT([&] { write(lettered_figure(), wrong.first); },
                    testing::ThrowsMessage<std::runtime_error>(HasSubstr(wrong.second)));
    }
}

TEST_F(ModelWriter, APictureIsFoundBesideTheFileOrNamed) {
    nlohmann::json text = lettered_figure_text();
    // The figure asks for a subfolder, but the picture lies beside it under its bare name; the
    // first write must find it there.
    text["images"][0]["uri"] = "textures/letter.png";
    tools::FolderFiles source = lettered_figure(text);
    write(source, kLettered);
    // The file is found but isn't a PNG. The message still uses the name that the figure gives.
    source["letter.png"] = "GIF89a";
    EXPECT_THAT([&] { write(source, kLettered); },
                testing::ThrowsMessage<std::runtime_error>(
                    HasSubstr(R"("textures/letter.png" is damaged, or of a wrong kind)")));
    source.erase("letter.png");
    EXPECT_THAT([&] { write(source, kLettered); },
                testing::ThrowsMessage<std::runtime_error>(
                    HasSubstr(R"("textures/letter.png" is missing)")));
}

TEST_F(ModelWriter, TheCommandWritesNothingOfADamagedFigure) {
    tools::FolderFiles source = lettered_figure();
    source["model.json"] = R"({"material": {"shader": null}, "parts": {"Body": {}}})";
    source["letter.png"] = "no picture";
    for (const auto& [name, bytes] : source) make_file(folder + "/it/" + name, bytes);
    // The command takes its arguments as char*, so they need strings of their own that can be
    // written to and that outlive both calls.
    std::string words[]{"model_writer", folder + "/it", folder + "/out"};
    char* arguments[]{words[0].data(), words[1].data(), words[2].data()};
    // The picture alone is damaged, yet the output folder must not even be made. With the picture
    // put right, the same arguments succeed.
    EXPECT_EQ(tools::recipe_command(tools::kModelRecipe, 3, arguments), 1);
    EXPECT_FALSE(std::filesystem::exists(folder + "/out"));
    make_file(folder + "/it/letter.png", lettered_figure().at("letter.png"));
    EXPECT_EQ(tools::recipe_command(tools::kModelRecipe, 3, arguments), 0);
    EXPECT_TRUE(Bundle::open(folder + "/out/it_bone.kessab"));
}

}  // namespace
