// Opens any bytes as a bundle and takes everything from it. Checksums would hide the readers of
// single files, so bytes that are no archive are one file: its name, a line break, its content.

#include <algorithm>
#include <string>

#include "engine/content/bundle.h"
#include "engine/content/classes.h"
#include "engine/object/describe.h"
#include "engine/scene/scene.h"

using namespace engine;

namespace {

// Has a list of references, a list of vectors, an optional small number and a text, so that the
// input can reach the reader of each.
class Record : public Asset {
public:
    std::vector<Ref<Asset>> refs;
    std::vector<Vector3> points;
    std::optional<std::int8_t> number;
    std::string text;
    static void describe(Describe<Record>& c) {
        c.base<Asset>()
            .stored<&Record::refs>("refs")
            .stored<&Record::points>("points")
            .stored<&Record::number>("number")
            .stored<&Record::text>("text");
    }
};

// Lets the objects of a tree or scene refer to each other and to components.
class Part : public Component {
public:
    Ref<Part> other;
    Ref<SceneObject> object;
    static void describe(Describe<Part>& c) {
        c.base<Component>().stored<&Part::other>("other").stored<&Part::object>("object");
    }
};

// Gives null if the bytes are refused as an archive. As an example, "a.txt", a line break and "hi"
// make a bundle of one file a.txt that holds "hi".
Bundle* open(std::span<const std::uint8_t> data) {
    const auto line_end = std::find(data.begin(), data.end(), '\n');
    // Archives begin with "PK", so no single file can have a name that starts with P. Input
    // without a line break also goes to the archive reader, which must refuse it.
    if (data.size() < 2 || data[0] == 'P' || line_end == data.end()) return Bundle::open(data);
    BundleFile file;
    const std::string name(data.begin(), line_end);
    file.entries.push_back({name,
                            "one",
                            &AssetKinds::of_file(name),
                            std::make_shared<std::vector<std::uint8_t>>(line_end + 1, data.end()),
                            {},
                            {}});
    return make<Bundle>(std::move(file));
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // The classes are added once per process, before the first bundle is opened; a static's
    // initializer runs only on the first call.
    static const bool added = (add_content_classes(), Classes::add<Record, Part>(), true);
    Bundle* bundle = added ? open({data, size}) : nullptr;
    if (bundle) {
        bundle->load_all();
        for (const std::string& scene : bundle->scene_names()) load_scene(scene);
        // Ends the assets taken from the bundle, and the next line the objects that the scenes
        // left, so that no input meets the remains of the one before.
        bundle->unload(true);
        Scene::clear();
    }
    // Also runs when no bundle was opened.
    Objects::end_frame();
    return 0;
}
