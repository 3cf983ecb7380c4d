/*
 * The frame rate graph, the statistics beside the picture and the search for leaked objects are
 * driven here through messages, touches and Lua, with frames of a chosen length in place of real
 * time. Pictures, the graph's points and the log tell the outcome. The graph needs a main camera,
 * which the Graphs fixture makes first; the leak checks use the plain client fixture.
 */
#include "diag/stats/performance_module.h"
#include "diag/stats/stat_helper.h"
#include "diag/stats/static_panel.h"
#include "engine/application/input.h"
#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/textures/render_texture.h"
#include "engine/scene/scene.h"
#include "tests/support/in_order.h"
#include "tests/support/ui_fixture.h"

namespace client {
namespace {

class Graphs : public UiTest {
public:
    Graphs() {
        install_sample();
        auto* const eye = SceneObject::create("eye")->add_component<Camera>();
        eye->object().set_tag("MainCamera");
        eye->set_depth(-1);
    }
    // For so many seconds.
    void run(double seconds, double rate) { frames(int(seconds * rate + 0.5), 1 / rate); }
};

TEST_F(Graphs, ShowTheLastSecondsFrameRates) {
    draw(960, 540);
    StatHelper& stats = StatHelper::Instance();
    stats.object().send_message("ChangeFPSPanelState");
    for (const double rate : {59.0, 59.0, 29.0, 29.0, 13.0, 13.0, 44.0, 59.0}) run(1.1, rate);
    EXPECT_TRUE(shows("graph", "diag_stats/pictures"));
    stats.object().send_message("ChangeFPSPanelState");
    EXPECT_THAT(engine::Scene::components<StaticPanel>(true), testing::IsEmpty());
}

TEST_F(Graphs, SampleWhereEachRateStands) {
    // A reference to storage that outlives the panel, so it can still be read after Destroy.
    const auto& points = StaticPanel::points();
    ASSERT_TRUE(StaticPanel::CreateInstance());
    EXPECT_EQ(StaticPanel::CreateInstance(), engine::Scene::components<StaticPanel>().at(0));
    frame(1), frame(1);
    ASSERT_GE(points.size(), 2u);
    // Both heights fit (20 + rate) hundredths of 720: a rate of 60 gives 0.8 * 720 = 576, and a
    // frame of one second, a rate of 1, gives 0.21 * 720 = 151.2. The later point stands 10 to the
    // right of the earlier one.
    EXPECT_EQ(points[0], Vector2(853 - 10, 576)) << "from the mark of 60 frames a second";
    EXPECT_EQ(points[1], Vector2(853, 0.01f * 21 * 720));

    const std::size_t before = points.size();
    engine::Time::set_scale(0);
    frames(4, 1);
    EXPECT_EQ(points.size(), before) << "while game time stands still";
    engine::Time::set_scale(1);
    frames(50, 1);
    EXPECT_EQ(points.size(), 32u) << "a hidden graph keeps no more either";
    StaticPanel::Destroy();
    EXPECT_EQ(points.size(), 32u);
}

TEST_F(Graphs, NeedAMainCamera) {
    engine::destroy_now(engine::Scene::find("eye"));
    EXPECT_FALSE(StaticPanel::CreateInstance());
}

// With everything unfolded.
TEST_F(Graphs, StatisticsStandBesideThePicture) {
    lua("ConfigTable = {ScriptModule = {open_lua_profiler = 1}}");
    draw(640, 720);
    StatHelper& stats = StatHelper::Instance();
    stats.showDebugUI = true;
    run(1.1, 50);
    const auto tap = [this](Vector2 at) {
        for (const auto phase : {engine::TouchPhase::kBegan, engine::TouchPhase::kEnded}) {
            engine::Input::touch(0, phase, at);
            frame(0.02);
        }
    };
    tap({100, 720 - 30});
    // Touches count from the bottom, sections from the top, and each tap lands 30 below a
    // section's start. The second section starts at 60 + 240 = 300, touched at 720 - 330 = 390;
    // the third starts at 300 + 60 + 96 = 456, touched at 234.
    const int first_section = 60 + 10 * 24;
    tap({100, float(720 - first_section - 30)});
    const int second_section = first_section + 60 + 4 * 24;
    tap({100, float(720 - second_section - 30)});
    EXPECT_EQ(lua("ConfigTable.ScriptModule.open_lua_profiler"), "0");
    frame(0.02);
    EXPECT_TRUE(shows("statistics", "diag_stats/pictures"));
}

using Leaks = ClientTest;

TEST_F(Leaks, AreNamed) {
    SceneObject::create("old");
    // The first end has no beginning, and the second begin repeats the first. The check must still
    // start from here, with old already known.
    lua(R"(stats = StatManager.PerformanceModule.Instance
           stats:EndObjectLeakChecks()
           stats:BeginObjectLeakChecks()
           stats:BeginObjectLeakChecks())");
    SceneObject* const left = SceneObject::create("left behind");
    destroy_now(SceneObject::create("gone"));
    auto* const texture = engine::make<engine::RenderTexture>(engine::RenderTextureFormat{4, 4});
    texture->set_name("picture");
    forget_log();
    lua("stats:EndObjectLeakChecks()");
    Lines named = log();
    std::erase_if(named, [](const std::string& line) { return !line.starts_with("name:"); });
    // What is left behind is named three times: once among the SceneObjects, then as a SceneObject
    // and as its Transform among all Objects. gone was destroyed before the end and old was there
    // before the beginning, so neither appears.
    EXPECT_EQ(named,
              (Lines{"name:left behind", "name:left behind  type:SceneObject",
                     "name:left behind  type:Transform", "name:picture  type:RenderTexture"}));
    EXPECT_EQ(first_missing(log(), {"delta SceneObject ---", "before count : ", "after count : ",
                                    "delta Object ---", "before count : ", "after count : "}),
              "");
    forget_log();
    lua("stats:EndObjectLeakChecks()");
    EXPECT_THAT(log(), testing::IsEmpty());
    destroy_now(left);
}

}  // namespace
}  // namespace client
