/*
 * Lets components act on boxes in the yard and reads what they changed: the wind speed in a tree's
 * material, the camera's layer distances, the sorting orders of a hierarchy. Tests set a
 * component's public fields, then run frames or switch objects on. Several checks depend on that
 * order, since a component acts on the state it finds when it wakes or when a frame runs.
 */
#include "scene/culing_tool.h"
#include "scene/load/scene_sorting_order.h"
#include "scene/tree_wind_manager.h"
#include "tests/scenery/yard.h"

namespace client {
namespace {

TEST_F(Yard, WindEasesFromGustToGustOnceTheTreeHasItsShader) {
    MeshRenderer* const tree = box({}, Vector3(1), {});
    auto* const wind = tree->object().add_component<TreeWindManager>();
    wind->direct = {1, 2};
    wind->strength = 3;
    wind->changeWindPerTime = 1;
    Material* const bark = tree->shared_material();
    const auto after = [&](int quarters) {
        frames(quarters, 0.25);
        return bark->get<Vector4>("WindSpeed");
    };
    EXPECT_EQ(after(3), Vector4(0));

    bark->set_shader(Shader::find("Scene/SpeedTree"));
    // This frame completes a second with the three before it, so from is read where a gust ends.
    // The loop keeps that step with 1 + 1 + 2 quarters a round.
    float from = after(1).x, least = 0, most = 0;
    for (int gust = 0; gust < 40; ++gust) {
        const float quarter = after(1).x;
        const Vector4 half = after(1);
        // The easing follows a cosine: a quarter of the way it has covered (1 - cos 45 degrees) /
        // 2 = 0.146 of the change, halfway 0.5, and 0.146 / 0.5 gives 0.29289. Since half is the
        // middle, 2 * half.x - from below is where the gust will end.
        EXPECT_NEAR(quarter - from, (half.x - from) * 0.29289f, 1e-4f);
        EXPECT_EQ(half, Vector4(half.x, 2 * half.x, 0, 0));
        least = std::min(least, 2 * half.x - from);
        most = std::max(most, 2 * half.x - from);
        from = after(2).x;
    }
    EXPECT_NEAR(least, -3, 0.01);
    EXPECT_NEAR(most, 2, 1);

    wind->changeWindPerTime = 0;
    EXPECT_TRUE(std::isfinite(after(6).x));
}

TEST_F(Yard, TreesLeanWithTheWind) {
    draw_off_screen(64, 64);
    MeshRenderer* const tree = box({}, Vector3(2), {0, 1, 0, 1}, "Scene/SpeedTree");
    tree->shared_material()->set("_Height", 0.25f);
    tree->object().add_component<TreeWindManager>()->changeWindPerTime = 0.5f;
    frame(0.25);
    const auto calm = Graphics::capture();
    frame(0.25);
    EXPECT_NE(Graphics::capture(), calm);
}

TEST_F(Yard, EachLayerIsSeenAsFarAsTheMapSays) {
    // The camera stands at z = -5.5, so this box is about 80 units away: beyond the 70 that Plants
    // gets first, within the 90 set later.
    box({0, 0, 75}, Vector3(1), {})->object().set_layer(Layers::find("Plants"));
    eye->layer_distances[0] = 5;
    eye->set_enabled(false);
    auto* const tool = SceneObject::create()->add_component<CulingTool>();
    frames(2);
    eye->set_enabled(true);
    EXPECT_THAT(next_draws(), testing::IsEmpty());
    EXPECT_EQ(eye->layer_distances, (std::array<float, 32>{0, 0, 300, 70}));

    tool->plants_cut = 90;
    EXPECT_THAT(next_draws(), testing::SizeIs(1));

    destroy_now(&tool->object());
    EXPECT_EQ(eye->layer_distances, (std::array<float, 32>{})) << "the next map's are its own";
}

TEST_F(Yard, AWakingOrderSortsAllActiveRenderersBelow) {
    MeshRenderer* const top = box({}, Vector3(1), {});
    MeshRenderer* const shown = box({}, Vector3(1), {});
    MeshRenderer* const hidden = box({}, Vector3(1), {});
    shown->transform().set_parent(&top->transform());
    hidden->transform().set_parent(&shown->transform());
    hidden->object().set_active(false);
    top->object().set_active(false);
    // The object is inactive, so the component wakes at set_active(true) below, when order is
    // already 5.
    top->object().add_component<SceneSortingOrder>()->order = 5;
    EXPECT_EQ(top->sorting_order(), 0);
    top->object().set_active(true);
    EXPECT_THAT((std::array{top->sorting_order(), shown->sorting_order(), hidden->sorting_order()}),
                testing::ElementsAre(5, 5, 0));
}

}  // namespace
}  // namespace client
