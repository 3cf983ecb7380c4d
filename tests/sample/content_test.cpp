// Everything that the sample's bundles say is read by somebody.
#include <filesystem>

#include "engine/content/bundle.h"
#include "engine/scene/layers.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using SampleContent = ClientTest;

TEST_F(SampleContent, SaysNothingInVain) {
    install_sample();
    engine::Layers::read(content(package + "/layers.json"));
    std::vector<engine::Bundle*> bundles;
    for (const auto& entry :
         std::filesystem::recursive_directory_iterator(package + "/assetbundle")) {
        if (entry.path().extension() != ".kessab") continue;
        if (auto* const bundle = engine::Bundle::open(entry.path())) bundles.push_back(bundle);
    }
    forget_log();  // videos have that ending too
    ASSERT_FALSE(bundles.empty());
    for (engine::Bundle* bundle : bundles) bundle->load_all();
    EXPECT_THAT(log(), testing::IsEmpty());
    for (engine::Bundle* bundle : bundles) bundle->unload(true);
}

}  // namespace
}  // namespace client
