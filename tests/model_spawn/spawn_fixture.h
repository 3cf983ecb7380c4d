// A running game with figures of a test's own making beside the sample's. Each is the lettered
// figure, with the parts "body" and "badge", and the clips "stat", which loops, and "lower".
#pragma once

#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "model/spawn/model_resource_manager.h"
#include "tests/engine_skinning/lettered_figure.h"
#include "tests/model/model_fixture.h"
#include "tools/model_writer/model_writer.h"

namespace client {

class SpawnTest : public ModelTest {
public:
    using Bundles = std::map<std::string, tools::BundleFiles>;
    using ModelTest::ModelTest;

    // `more` is merged into its "model.json".
    static Bundles figure(const std::string& name, const char* more = "{}") {
        auto recipe = nlohmann::ordered_json::parse(R"({
            "material": {"shader": {"asset": "character", "bundle": "shader/model.kessab"}},
            "parts": {"body": {"mesh": "Body"}, "badge": {"mesh": "Badge"}},
            "clips": {"stat": {"from": "Lower", "loop": true}, "lower": {"from": "Lower"}}})");
        recipe.merge_patch(nlohmann::ordered_json::parse(more));
        tools::FolderFiles files = lettered_figure();
        files["model.json"] = recipe.dump();
        return tools::kModelRecipe.write(name, files);
    }
    void install_all(const Bundles& bundles) const {
        for (const auto& [name, files] : bundles) install("model/characters/" + name, files);
    }
    static std::string& file(tools::BundleFiles& bundle, std::string_view name) {
        return std::ranges::find(bundle, name, &tools::BundleFiles::value_type::first)->second;
    }

    static engine::SkinnedMeshRenderer& skin(const ModelData& model) {
        return *model.GetInstanceObj()->component<engine::SkinnedMeshRenderer>();
    }
    static std::string kept(const std::string& name) {
        return "model/characters/" + name + ".kessab";
    }
    static ModelResourceManager& cache() { return ModelResourceManager::GetInstance(); }
};

}  // namespace client
