/*
 * Packs small texts into archives in memory, opens them as bundles and checks what loading gives.
 * The tests go from finding assets by name through references, object trees and scenes to damaged
 * archives. Broken content shows in two places, a null, false or shorter result and a line in the
 * log, so many tests compare the log as well and expect it empty where nothing is wrong.
 */
#include "engine/content/bundle.h"

#include <algorithm>
#include <cstring>

#include "engine/content/bundle_manifest.h"
#include "engine/content/object_tree.h"
#include "engine/graphics/lights/light.h"
#include "tests/engine/content_fixture.h"

using namespace engine;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

TEST_F(ContentTest, AssetsAreFoundByNameAndType) {
    Bundle* bundle = open({{"bundle.json", R"({"name": "gui/a.kessab", "main": "hero"})"},
                           {"z/hero.record.json", R"({"class": "Card", "title": "t"})"},
                           {"hero.webp", std::string("RIFF\0x", 6)},
                           {"lamp.object.json", R"({"name": "Lamp"})"},
                           {"town.scene.json", R"({"objects": []})"}});
    EXPECT_EQ(bundle->name(), "gui/a.kessab");
    // Names come in the order of packing. Scenes have a list of their own, and bundle.json is in
    // neither.
    EXPECT_THAT(bundle->asset_names(),
                ElementsAre("z/hero.record.json", "hero.webp", "lamp.object.json"));
    EXPECT_THAT(bundle->scene_names(), ElementsAre("town"));

    // Two files are called "hero", and the wanted type picks between them. Without a type the
    // first one packed is given, and a full file name reaches the other.
    Card* card = bundle->load<Card>("hero");
    EXPECT_EQ(card->title, "t");
    EXPECT_EQ(bundle->main_asset(), card);
    // Loading again gives the same object, not a second one.
    EXPECT_EQ(bundle->load("hero"), card);
    EXPECT_EQ(bundle->load<TextAsset>("hero")->bytes().size(), 6);
    EXPECT_EQ(bundle->load<TextAsset>("hero"), bundle->load("hero.webp"));
    EXPECT_EQ(bundle->load<SceneObject>("lamp")->name(), "Lamp");
    // Asking for a name or type that isn't there is no fault: it gives null, and the log stays
    // empty.
    EXPECT_EQ(bundle->load<Card>("lamp"), nullptr);
    EXPECT_EQ(bundle->load<BundleManifest>("hero"), nullptr);
    EXPECT_EQ(bundle->load("nobody"), nullptr);
    EXPECT_EQ(bundle->load_all().size(), 3);
    EXPECT_TRUE(log().empty());
}

TEST_F(ContentTest, UnloadingEndsWhatWasTakenOrLeavesIt) {
    const tools::BundleFiles files{{"a.txt", "a"}};
    // Both bundles come from the same files, yet each makes its own asset.
    Bundle* first = open(files);
    Bundle* second = open(files);
    const Ref<TextAsset> a = first->load<TextAsset>("a");
    const Ref<TextAsset> b = second->load<TextAsset>("a");
    EXPECT_NE(a, b);
    // With false the asset outlives its bundle and can still be read; with true it ends, and
    // references to it turn empty.
    first->unload(false);
    second->unload(true);
    EXPECT_EQ(a->text(), "a");
    EXPECT_FALSE(b);
}

TEST_F(ContentTest, WhatWasParsedStaysOnlyPackedAndCanBeMadeAgain) {
    const std::string title(5000, 't');
    BundleFile file = read_bundle(
        tools::pack_bundle({{"a.record.json", R"({"class": "Card", "title": ")" + title + "\"}"}}));
    // A weak pointer taken before the file moves into the bundle, so it tells when the bundle lets
    // go of the unpacked text without keeping that alive itself.
    const std::weak_ptr text = file.entries[0].bytes;
    Bundle* bundle = make<Bundle>(std::move(file));
    // Loading parses the text, after which the bundle drops it. With the asset ended too, the next
    // load has to unpack and parse the file again.
    destroy_now(bundle->load("a"));
    EXPECT_TRUE(text.expired());
    EXPECT_EQ(bundle->load<Card>("a")->title, title);
    bundle->unload(true);
}

TEST_F(ContentTest, ReferencesReachOtherBundlesAndGoInCircles) {
    // Makes a card whose list holds one reference and one null. The null keeps its place, so the
    // list has two entries.
    const auto card = [](const char* next, const char* owner) {
        return std::string(R"({"class": "Card", "next": [{"asset": ")") + next +
               R"(", "bundle": ")" + owner + R"("}, null]})";
    };
    // The one that refers is opened first.
    Bundle* a = open({{"bundle.json", R"({"name": "a"})"}, {"one.record.json", card("two", "b")}});
    Bundle* b = open({{"bundle.json", R"({"name": "b"})"}, {"two.record.json", card("one", "a")}});
    // Loading "one" finds "two" in the other bundle, which refers back. The circle closes because
    // a card being loaded is found again instead of made twice.
    Card* one = a->load<Card>("one");
    Card* two = b->load<Card>("two");
    ASSERT_EQ(one->next.size(), 2);
    EXPECT_EQ(one->next[0], two);
    EXPECT_EQ(two->next[0], one);
    EXPECT_TRUE(log().empty());

    // The card "two" lives on, but its bundle can no longer be found by name. A card loaded now
    // gets an empty reference and a line in the log.
    b->unload(false);
    Card* late = open({{"three.record.json", card("two", "b")}})->load<Card>("three");
    EXPECT_FALSE(late->next[0]);
    EXPECT_THAT(log(), ElementsAre(HasSubstr("\"two\" of \"b\", which isn't there")));
}

TEST_F(ContentTest, TreesKeepTheirReferencesAndSleepUntilCopied) {
    // Component 2 of the child is its second Pointer, number 3. The misspelt member, the unknown
    // class and the listed Transform each cost one log line, and the rest of the tree is still
    // made.
    Bundle* bundle = open({{"card.record.json", R"({"class": "Card"})"}, {"tree.object.json", R"({
        "name": "root", "layer": 5, "tag": "T", "position": [1, 2, 3],
        "components": [
            {"class": "Pointer", "number": 1, "nubmer": 2, "other": {"object": "x", "component": 2},
             "object": {"object": "x"}, "card": {"asset": "card"}},
            {"class": "Gone"}, {"class": "Transform"}],
        "children": [{"name": "child", "id": "x", "active": false,
                      "components": [{"class": "Pointer", "number": 2},
                                     {"class": "Pointer", "number": 3, "enabled": false}]}]})"}});
    SceneObject* tree = bundle->load<SceneObject>("tree");
    // Run on the loaded tree and on its copy: references within the tree must lead to that tree's
    // own child, while the card is the same asset for both.
    const auto check = [&](SceneObject* root) {
        const Pointer* pointer = root->component<Pointer>();
        const SceneObject& child = root->transform().children().at(0)->object();
        EXPECT_EQ(pointer->other->number, 3);
        EXPECT_EQ(&pointer->other->object(), &child);
        EXPECT_EQ(pointer->object_ref.get(), &child);
        EXPECT_EQ(pointer->card.get(), bundle->load("card"));
        // The child has no position of its own, so in the world it stands where its root does.
        EXPECT_EQ(child.transform().position(), (Vector3{1, 2, 3}));
        EXPECT_FALSE(child.active_self());
        EXPECT_FALSE(pointer->other->enabled());
        EXPECT_EQ(root->layer(), 5);
        EXPECT_EQ(root->tag(), "T");
    };
    check(tree);
    EXPECT_THAT(log(), ElementsAre(HasSubstr("\"nubmer\"; there is \"number\""),
                                   HasSubstr("class \"Gone\""), HasSubstr("class \"Transform\"")));
    // A loaded tree is only a model: nothing in it has awoken, and the scene doesn't find it.
    EXPECT_TRUE(Pointer::woken.empty());
    EXPECT_EQ(Scene::find("root"), nullptr);

    SceneObject* made = copy(tree);
    check(made);
    // Only the root's Pointer wakes, because the child is inactive.
    EXPECT_THAT(Pointer::woken, ElementsAre("root(Clone)"));

    // What is written reads the same.
    struct Names : References {
        void write(Json& out, const AnyRef& ref) const override {
            out = ref ? Json{{"asset", ref.object()->name()}} : Json();
        }
        AnyRef read(const Json&, const ClassInfo&) const override { return nullptr; }
    };
    const SceneObject* roots[] = {made};
    const std::string again = write_objects(roots, Names()).front().dump();
    Bundle* second = open({{"bundle.json", "{}"}, {"again.object.json", again}});
    // The second bundle has no card to find, so that reference is empty, while the one within the
    // tree survives.
    EXPECT_FALSE(second->load<SceneObject>("again")->component<Pointer>()->card);
    EXPECT_EQ(second->load<SceneObject>("again")->component<Pointer>()->other->number, 3);
}

TEST_F(ContentTest, MembersThatNobodyReadsAreNamed) {
    // Each file has one member that no reader knows, at the top or, as with "need", deeper inside.
    // That is no reason to refuse the file, only to name the member together with its file or
    // object.
    open({{"a.object.json", R"({"name": "lamp", "postion": [0, 1, 0], "tag": "T"})"},
          {"b.record.json", R"({"class": "Card", "titel": "of the card"})"},
          {"c.record.json",
           R"({"class": "BundleManifest", "bundles": [{"name": "a", "need": []}]})"},
          {"d.mesh.json", R"({"normal": [], "positions": []})"},
          {"e.material.json", R"({"texture": {}, "queue": 3000})"}})
        ->load_all();
    EXPECT_THAT(log(), ElementsAre(AllOf(HasSubstr("\"postion\""), HasSubstr("\"lamp\"")),
                                   HasSubstr("b.record.json: Card has no stored field \"titel\""),
                                   AllOf(HasSubstr("c.record.json"), HasSubstr("\"need\"")),
                                   HasSubstr("d.mesh.json: Mesh has no stored field \"normal\""),
                                   AllOf(HasSubstr("e.material.json"), HasSubstr("\"texture\""))));
}

TEST_F(ContentTest, ScenesTakeTheCurrentOnesPlace) {
    open({{"card.record.json", R"({"class": "Card", "title": "of the scene"})"},
          {"town.scene.json", R"({"objects": [
              {"name": "a", "components": [{"class": "Pointer", "other": {"object": "b"}}]},
              {"name": "b", "id": "b", "components": [{"class": "Pointer",
                                                       "card": {"asset": "card"}}]},
              {"name": "off", "active": false, "components": [{"class": "Pointer"}]}]})"},
          {"bad.scene.json", R"({"objects": [{"name": "c"}, {"name": 5}]})"}});
    // A reference, so that the test can see whether the object ended; the kept one is held by a
    // plain pointer because it must outlive the change of scene.
    const Ref<SceneObject> old = SceneObject::create("old");
    SceneObject* kept = SceneObject::create("kept");
    kept->keep_across_scenes();
    const Color dusk = RenderSettings::ambient_sky_color = {0.3f, 0.2f, 0.2f, 1};

    // A scene that is missing or broken must leave the current one as it was, with its objects and
    // its light, although the first object of "bad" is well formed.
    EXPECT_FALSE(load_scene("nowhere"));
    EXPECT_FALSE(load_scene("bad"));
    EXPECT_TRUE(old);
    EXPECT_EQ(RenderSettings::ambient_sky_color, dusk);
    EXPECT_THAT(log(), ElementsAre(HasSubstr("nowhere"), HasSubstr("expected a text")));

    // Now the old object ends and the sky colour returns to its default, since "town" sets none.
    // The inactive object "off" doesn't wake.
    EXPECT_TRUE(load_scene("town"));
    EXPECT_FALSE(old);
    EXPECT_EQ(RenderSettings::ambient_sky_color, RenderSettings::kDarkSky);
    EXPECT_EQ(Scene::find("kept"), kept);
    EXPECT_THAT(Pointer::woken, ElementsAre("a", "b"));
    EXPECT_EQ(Scene::find("a")->component<Pointer>()->other->card->title, "of the scene");
}

TEST_F(ContentTest, ManifestsTellDirectNeedsInOrder) {
    // Needs keep the order in which they are written, "c" before "b", and an unknown bundle has
    // none.
    const auto* manifest =
        open({{"AssetBundleManifest.record.json", R"({"class": "BundleManifest", "bundles": [
                  {"name": "a", "needs": ["c", "b"]}, {"name": "b", "needs": []}]})"}})
            ->load<BundleManifest>("AssetBundleManifest");
    EXPECT_THAT(manifest->names(), ElementsAre("a", "b"));
    EXPECT_THAT(manifest->needs("a"), ElementsAre("c", "b"));
    EXPECT_TRUE(manifest->needs("x").empty());
}

TEST_F(ContentTest, DamageGivesAnErrorAndNoBundle) {
    std::vector<std::uint8_t> whole =
        tools::pack_bundle({{"a.record.json", R"({"class": "Card"})"}, {"b.txt", "text"}});
    // Cuts the archive at every length from 0 to one byte short. Each cut must be refused with
    // exactly one log line, hence the count below.
    for (std::size_t length = 0; length < whole.size(); ++length) {
        EXPECT_EQ(Bundle::open({whole.data(), length}), nullptr) << length;
    }
    EXPECT_EQ(log().size(), whole.size());
    EXPECT_EQ(Bundle::open("no such file"), nullptr);
    EXPECT_THAT(log().back(), HasSubstr("No such file"));

    std::vector<std::uint8_t> flipped = whole;
    flipped[45] ^= 1;  // inside the first file's packed bytes
    EXPECT_EQ(Bundle::open(flipped), nullptr);
    EXPECT_THAT(log().back(), HasSubstr("a.record.json: damaged"));
}

TEST_F(ContentTest, AFileThatUnpacksToMoreThanTheMemoryIsRefused) {
    std::string digits;
    // The unsigned product wraps around, which is well defined, and gives digits that hardly
    // repeat, so the packed file stays large.
    for (unsigned number = 1; digits.size() < 2'000'000; number *= 69069) {
        digits += std::to_string(number);
    }
    std::vector<std::uint8_t> bytes = tools::pack_bundle({{"a.txt", digits}});
    // The signature of an entry in a ZIP archive's central directory. The unpacked size stands 24
    // bytes after its start, and the copy below overwrites it with 600 million, in the byte order
    // of the machine, which must be little-endian as ZIP is.
    constexpr std::string_view kEntry = "PK\1\2";
    const auto entry = std::ranges::search(bytes, kEntry).begin();
    const std::uint32_t claimed = 600'000'000;
    std::memcpy(&entry[24], &claimed, sizeof claimed);
    EXPECT_EQ(Bundle::open(bytes), nullptr);
    EXPECT_THAT(log(), ElementsAre(HasSubstr("a.txt: the archive is too large")));
}

TEST_F(ContentTest, AWrongFileIsNoAssetAndHarmsNoOther) {
    // Four ways to be wrong: broken JSON, a component's class where a record's is needed, a number
    // for a text, and a wrong tag deep in a tree. Each gives one log line, and only the sound file
    // is loaded.
    Bundle* bundle = open({{"a.record.json", "{"},
                           {"b.record.json", R"({"class": "Pointer"})"},
                           {"c.record.json", R"({"class": "Card", "title": 7})"},
                           {"d.object.json", R"({"children": [{"tag": 1}]})"},
                           {"e.txt", "fine"}});
    EXPECT_THAT(bundle->load_all(), ElementsAre(bundle->load("e")));
    EXPECT_THAT(log(), ElementsAre(HasSubstr("a.record.json"), HasSubstr("no record is of class"),
                                   HasSubstr("Card.title"), HasSubstr("expected a text")));
}

}  // namespace
