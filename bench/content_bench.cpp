/*
 * Measures how bundles open and load, in two ways. The first loads a tree of 500 linked objects
 * and compares that with merely parsing its JSON. The second loads 10,000 assets that refer to
 * each other, against ten loads of 1,000, to show whether the cost grows faster than the number.
 * Classes have to be registered before their content is written or read, and each load is followed
 * by an unload and an end of frame.
 */
#include <nlohmann/json.hpp>

#include "bench/ratio.h"
#include "engine/content/bundle.h"
#include "engine/content/bundle_manifest.h"
#include "engine/content/classes.h"
#include "engine/content/object_tree.h"
#include "engine/object/describe.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace {

using namespace engine;

class Stone : public Component {
public:
    float weight = 1.5f, age = 20;
    std::string kind = "granite";
    Ref<Stone> next;
    static void describe(Describe<Stone>& c) {
        c.base<Component>()
            .stored<&Stone::weight>("weight")
            .stored<&Stone::age>("age")
            .stored<&Stone::kind>("kind")
            .stored<&Stone::next>("next");
    }
};

// The tree refers to nothing outside itself, so references to assets are written and read as null.
struct NoAssets : References {
    void write(Json& out, const AnyRef&) const override { out = nullptr; }
    AnyRef read(const Json&, const ClassInfo&) const override { return nullptr; }
};

// 500 objects, ten below each other's parent, that refer to each other.
std::string tree_as_content() {
    std::vector<SceneObject*> objects;
    Ref<Stone> last;
    while (objects.size() < 500) {
        auto* object = make<SceneObject>();
        object->set_name("stone");
        if (!objects.empty()) {
            // Objects 1 to 10 go below object 0, 11 to 20 below object 1, and so on.
            object->transform().set_parent(&objects[(objects.size() - 1) / 10]->transform(), false);
        }
        object->transform().set_local_position({0.1f, 2, 3});
        auto* stone = object->add_component<Stone>();
        // Points to the stone made just before and becomes the last one itself. The first stone's
        // reference is null.
        stone->next = std::exchange(last, stone);
        objects.push_back(object);
    }
    const SceneObject* root = objects[0];
    const std::string text = write_objects({&root, 1}, NoAssets()).front().dump(1);
    // The tree lives on as text alone, so the objects that are timed later come from the bundle.
    destroy_now(objects[0]);
    Objects::end_frame();
    return text;
}

const bench::Group opening([] {
    add_content_classes();
    Classes::add<Stone>();
    const std::string text = tree_as_content();
    const auto bytes = tools::pack_bundle({{"tree.object.json", text}});
    bench::ratio(
        "a bundle opened for its tree of 500 objects, to parsing its text", 2,
        [&] { Bundle::open(bytes)->load("tree"); },
        [&] {
            // The result is looked at, so that the parsing can't be dropped as unused.
            const Json parsed = Json::parse(text);
            if (parsed.empty()) std::abort();
        },
        [] {
            while (Bundle* bundle = Bundle::find("")) bundle->unload(true);
            Objects::end_frame();
        });
});

class Link : public Asset {
public:
    Ref<Link> next;
    static void describe(Describe<Link>& c) { c.base<Asset>().stored<&Link::next>("next"); }
};

// Records that each refer to one far from it, and a manifest of as many bundles.
std::vector<std::uint8_t> linked_records(int count) {
    tools::BundleFiles files;
    Json listed = Json::array();
    for (int i = 0; i < count; ++i) {
        const std::string name = "link" + std::to_string(i);
        // 7 has no factor in common with 1,000 or 10,000, so each record is referred to exactly
        // once. Of 1,000, record 0 needs 500 and record 1 needs 507.
        const std::string next = "link" + std::to_string((i * 7 + count / 2) % count);
        files.push_back(
            {name + ".record.json", Json{{"class", "Link"}, {"next", {{"asset", next}}}}.dump()});
        listed.push_back({{"name", name}, {"needs", Json::array({next})}});
    }
    files.push_back(
        {"manifest.record.json", Json{{"class", "BundleManifest"}, {"bundles", listed}}.dump()});
    return tools::pack_bundle(files);
}

const bench::Group growing([] {
    add_content_classes();
    Classes::add<Link>();
    const auto large = linked_records(10000), small = linked_records(1000);
    const auto use = [](const std::vector<std::uint8_t>& bytes) {
        Bundle* bundle = Bundle::open(bytes);
        bundle->load_all();
        const auto* manifest = bundle->load<BundleManifest>("manifest");
        for (const BundleManifest::Entry& entry : manifest->bundles) {
            // Goes through the manifest's needs by name, so looking up entries is part of what is
            // timed, and checks that the reference was filled in.
            if (!bundle->load<Link>(manifest->needs(entry.name).at(0))->next) std::abort();
        }
        bundle->unload(true);
        Objects::end_frame();
    };
    bench::ratio(
        "a bundle of 10,000 assets that refer to each other, to ten times 1,000", 1.5,
        [&] { use(large); },
        [&] {
            // The same number of assets in total: a cost in proportion to the count gives a ratio
            // of 1.
            for (int i = 0; i < 10; ++i) use(small);
        });
});

}  // namespace
