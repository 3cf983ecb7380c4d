/*
 * Brings scenes in the way content arrives, packed into a bundle and copied out of it, and
 * compares shader globals and captured pictures with what is wanted.
 */
#include "tests/lighting/lighting_fixture.h"

#include "engine/content/bundle.h"
#include "engine/scene/layers.h"
#include "tests/support/picture.h"
#include "tools/bundle_writer/bundle_writer.h"
#include "tools/files.h"

namespace client {

SceneObject* LightingTest::place(const std::string& object_json) {
    const auto bytes = tools::pack_bundle({{"thing.object.json", object_json}});
    Bundle* const bundle = Bundle::open(bytes);
    // The copy must be made while the bundle is open, and it is the copy that the caller gets.
    SceneObject* const made = copy(bundle->load<SceneObject>("thing"));
    bundle->unload(false);
    return made;
}

void LightingTest::expect_near(Vector4 value, Vector4 wanted, std::string_view what) {
    for (int i = 0; i < 4; ++i) {
        // The difference of two equal infinities is not a number and would fail the check below.
        // Other values may be off by a thousandth, so about 0.01 for a wanted 10.
        if (value[i] == wanted[i]) continue;  // also infinity
        EXPECT_NEAR(value[i], wanted[i], 0.00001f + std::abs(wanted[i]) * 0.001f) << what << i;
    }
}

void LightingTest::expect_globals(const std::vector<Published>& wanted) {
    for (const auto& [name, value, row] : wanted) {
        const auto rows = shader_globals().get<std::vector<Vector4>>(name);
        // Leaves the function when the row is missing, so the access below stays in range, but the
        // remaining entries then go unchecked.
        ASSERT_LT(row, rows.size()) << name;
        expect_near(rows[row], value, name);
    }
}

SceneObject* LightingTest::show_island(int width, int height) {
    draw_off_screen(width, height);
    Layers::set_name(9, "Terrain");
    tools::BundleFiles ground;
    for (auto& file : tools::read_folder(source_path("tests/lighting/paved_ground")))
        ground.push_back(file);
    SceneObject* const island =
        copy(Bundle::open(tools::pack_bundle(ground))->load<SceneObject>("island"));
    for (auto* renderer : island->components_in_children<MeshRenderer>()) {
        renderer->shared_material()->set_shader(Shader::find("Sample/Lit"));
    }
    eye->transform().set_position({0, 4, -8});
    eye->transform().look_at({0, 0.5f, 0});
    return island;
}

testing::AssertionResult LightingTest::shows(const std::string& picture) {
    return looks_like(Graphics::capture(), picture, "lighting/pictures");
}

}  // namespace client
