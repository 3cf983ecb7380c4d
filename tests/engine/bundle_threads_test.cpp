/*
 * Opens bundles and loads assets and a scene through asynchronous operations, many at once, and
 * checks that the results match those of plain loading. The test waits by running frames until an
 * operation is done.
 */
#include <thread>

#include "engine/scene/frame.h"
#include "tests/engine/content_fixture.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Frames must keep running while it waits, since an operation may need them to finish. The short
// sleep leaves time to the other threads.
void finish(const AsyncOperation& operation) {
    while (!operation.done()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Frame::run();
    }
}

TEST_F(ContentTest, BundlesOpenAndLoadOnOtherThreads) {
    const auto bytes = tools::pack_bundle({{"a.record.json", R"({"class": "Card", "title": "x"})"},
                                           {"b.record.json", "damaged"},
                                           {"c.txt", "c"},
                                           {"s.scene.json", R"({"objects": [{"name": "o"}]})"}});
    std::vector<std::shared_ptr<BundleOpening>> openings;
    for (int i = 0; i < 8; ++i) openings.push_back(Bundle::open_async(bytes));
    const auto missing = Bundle::open_async("no such file");
    for (const auto& opening : openings) finish(*opening);
    finish(*missing);
    EXPECT_EQ(missing->bundle(), nullptr);
    // The damaged record isn't told of yet: opening doesn't parse it.
    EXPECT_THAT(log(), ElementsAre(HasSubstr("No such file")));

    Bundle* bundle = openings[0]->bundle();
    Object* a = bundle->load("a");
    // Eight openings of the same bytes give separate bundles with separate assets.
    EXPECT_NE(a, openings[1]->bundle()->load("a"));
    destroy_now(bundle->load("c"));  // so that there is something to read again
    const auto loading = bundle->load_all_async();
    finish(*loading);
    // The asset loaded before is given again, not remade. The broken record and the scene are left
    // out.
    EXPECT_THAT(loading->assets(), ElementsAre(a, bundle->load("c")));

    const auto interrupted = openings[1]->bundle()->load_all_async();
    const auto scene = load_scene_async("s");
    finish(*scene);
    EXPECT_NE(Scene::find("o"), nullptr);
    // The bundle goes before its loading has been waited for. The operation must still finish,
    // with no assets.
    for (const auto& opening : openings) opening->bundle()->unload(true);
    finish(*interrupted);
    EXPECT_TRUE(interrupted->assets().empty());
}

}  // namespace
