/*
 * Drives the switch from one map to another through the scripts' terrain helper and checks
 * callbacks, log, settings and what stays in memory. A switch has two halves that a script starts
 * separately: a preload, which ends in "ready", and a change, which waits for the preload,
 * replaces the scene ("changed") and then adds the groups ("filled"). The tests interrupt, repeat,
 * damage or cancel these at different moments. After most of them a further switch has to work, as
 * state left behind by a failed one would show there. The later tests cover quality, shaders, walk
 * maps and downloads.
 */
#include "core/settings/common_const.h"
#include "core/z_client_proxy.h"
#include "engine/audio/audio_source.h"
#include "engine/content/bundle.h"
#include "engine/content/loading.h"
#include "engine/content/unused_assets.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "model/template_factory_manager.h"
#include "render/quality/hard_ware_quality.h"
#include "scene/load/show_map_info_helper.h"
#include "script/lua_script_mgr.h"
#include "tests/maps/maps_fixture.h"

namespace client {
namespace {

using engine::Bundle;
using engine::Loading;
using engine::Scene;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// A preload raises these limits, and each way out of a switch, also a failed or cancelled one, has
// to put them back.
void expect_usual_settings() {
    EXPECT_EQ(CommonConst::MaxConcurrentWWWCnt, 3);
    EXPECT_EQ(CommonConst::MaxOneFrameCompleteWWWCount, 1000);
    EXPECT_EQ(Loading::time_slice, 4);
    EXPECT_EQ(Loading::priority, Loading::Priority::kNormal);
}

// Also looks in inactive children. Null if the filter has no mesh; the object and its filter
// themselves must exist.
engine::Mesh* mesh_of(const char* object) {
    return Scene::find(object)->component_in_children<engine::MeshFilter>(true)->mesh();
}

TEST_F(Maps, AScriptPreloadsChangesAndSeesTheMapFillFromNearToFar) {
    lua(R"(terrain.NotifyProgressStage = function(p) progress = p end
           on["town ready"] = function() change("town") loading = terrain:IsLoadingScene() end
           on["town changed"] = function() still = terrain:IsLoadingScene() end
           preload("town"))");
    // No frame has passed since the script ran, so the limits are already raised by the call
    // itself.
    EXPECT_EQ(Loading::time_slice, 33);
    EXPECT_EQ(CommonConst::MaxConcurrentWWWCnt, 20);
    wait_for("town filled");

    EXPECT_EQ(events(), "town ready, town changed, town filled");
    EXPECT_EQ(lua("loading, still, progress"), "true, false, 50");
    std::string steps;
    for (const std::string& line : log()) {
        if (const auto at = line.find("[SwitchScene] Step "); at != line.npos)
            steps += line[at + 19];
    }
    EXPECT_EQ(steps, "123456");
    // Nearest first: 3.2, 15.9, 40.7.
    EXPECT_THAT(groups(), ElementsAre("group2", "group3", "group1"));
    EXPECT_EQ(Scene::find("group1(Clone)")->transform().position(), engine::Vector3(0));
    EXPECT_THAT(mesh_of("group1(Clone)")->name(), testing::StartsWith("Combined Mesh"));
    EXPECT_EQ(lua("blocked(0, 0), blocked(1, 0)"), "true, false");
    // The floor's collider works too, and not only its picture.
    EXPECT_EQ(lua("ray(Vector3(3, 5, 4), Vector3.down)"), "true");
    // Once the map is filled its bundles are closed; what was loaded from them lives on without
    // them.
    EXPECT_FALSE(Bundle::find("town.kessab") || Bundle::find("wood.kessab"));
    expect_usual_settings();
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Maps, TheSameMapIsPreloadedOnceAndOnlyItsNewestCallbackIsCalled) {
    // There is no map 701 here, yet its callback comes, and without a first step in the log.
    lua("terrain:PreLoadScene('701', tell('first'))");
    // "town ready" is replaced before it can be called and must never appear.
    lua("preload('town') terrain:PreLoadScene('town', tell('newer'))");
    wait_for("newer");
    // The town is already preloaded, so the callback comes within the call, before any frame.
    lua("terrain:PreLoadScene('town', tell('at once'))");
    EXPECT_EQ(events(), "first, newer, at once");
    EXPECT_EQ(logged("Step 1/6"), 1);
    // The second call only adds a callback to the preload that the first began without one.
    // Nothing new is heard until that is done.
    lua("terrain:PreLoadScene('cave', nil) terrain:PreLoadScene('cave', tell('in time'))");
    EXPECT_EQ(lua("#heard, terrain.PreLoadCallback ~= nil"), "3, true");
    wait_for("in time");

    // The preload is gone when the change is asked for, so there is no map to change to and the
    // change ends at once.
    lua("terrain:ClearPreLoadedScene() change('town')");
    EXPECT_EQ(logged("LoadScene Scene Name is empty"), 1);
    EXPECT_EQ(lua("terrain:IsLoadingScene()"), "false");
    expect_usual_settings();
    go("town");
    // Going to the map one is already in is a full switch, hence two last steps in the log.
    go("town");
    EXPECT_EQ(logged("Step 6/6"), 2);
}

TEST_F(Maps, ANewSwitchInAnyFrameOfAnotherEndsInTheMapLastAskedFor) {
    go("cave");
    for (const std::string next : {"cave", "town"}) {
        bool was_through = false;
        // Interrupts the switch after 0 frames, then after 1, 2 and so on, until it was over
        // before the interruption. So each frame of it has had its turn.
        for (int delay = 0; !was_through; ++delay) {
            SCOPED_TRACE(next + " after " + std::to_string(delay));
            lua("heard = {} go('town')");
            for (int i = 0; i < delay; ++i) {
                frame(0);
                // Gives work in the background some real time, as frame(0) lets no game time pass.
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
            was_through = events().ends_with("filled");
            lua("heard = {} go('" + next + "')");
            wait_for("filled");
            // A few more frames, in which remains of the abandoned switch would show themselves.
            frames(4, 0);
            // Exactly the three events of the second switch: the first must not call back any
            // more.
            ASSERT_EQ(events(), next + " ready, " + next + " changed, " + next + " filled");
            ASSERT_EQ(Scene::name, next);
            ASSERT_EQ(groups().size(), next == "town" ? 3u : 1u);
            ASSERT_EQ(lua("blocked(0, 0), terrain:IsLoadingScene()"),
                      next == "town" ? "true, false" : "false, false");
            expect_usual_settings();
        }
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Maps, AClearedPreloadTakesNothingElseAlong) {
    go("town");
    // Something that belongs to neither map's bundles, to see that clearing a preload leaves it
    // alone.
    lua("block = terrain:AddDynamicBlock(Bounds(Vector3(5, 0, 5), Vector3(1, 1, 1)), 0, 0)");
    for (int i = 0; i < 2; ++i) {  // the town's own bundles close, and what only those used ends
        frames(10, 0);
        engine::unload_unused_assets();
    }
    const auto meshes = [] {  // shaders come in the background, whenever that is
        return std::ranges::count_if(engine::Asset::all(), [](engine::Asset* asset) {
            return engine::as<engine::Mesh>(asset) != nullptr;
        });
    };
    const auto before = meshes();
    lua("preload('cave')");
    wait_for("cave ready");
    // Clears once after the preload is complete, and once right after asking, before a frame has
    // passed.
    lua("terrain:ClearPreLoadedScene() preload('cave') change('cave') "
        "terrain:ClearPreLoadedScene()");
    // The change is withdrawn, and the town's walk map still answers: its cell (0, 0) is blocked,
    // the cave's is not.
    EXPECT_EQ(lua("terrain:IsLoadingScene(), blocked(0, 0)"), "false, true");
    // The meshes of both cleared preloads have to go again.
    wait([&] { return meshes() == before; });
    lua("terrain:RemoveDynamicBlock(block)");
    EXPECT_FALSE(Scene::find("Dynamic Block"));

    // The change that was withdrawn above must not take this new preload for its own.
    lua("heard = {} preload('cave')");
    wait_for("cave ready");
    frames(5, 0);
    EXPECT_EQ(Scene::name, "town") << "nobody has asked for the change";
}

TEST_F(Maps, AnUpdateBetweenPreloadAndChangeBringsTheNewMapWhole) {
    lua("preload('town')");
    wait_for("town ready");
    // The town is ready from files with three groups. After the update it has one, and a mixture
    // of both must not appear.
    add_map("town", {5});
    install();
    finish_update();
    lua("change('town')");
    wait_for("town filled");
    EXPECT_THAT(groups(), ElementsAre("group1"));
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Maps, ACallbackMayBeginTheNextSwitchWhichStopsTheFilling) {
    // The next switch begins inside the callback of the change, when the town has no groups yet.
    // Its "filled" must not come afterwards.
    lua("on['town changed'] = function() go('cave') end go('town')");
    wait_for("cave filled");
    EXPECT_EQ(events(), "town ready, town changed, cave ready, cave changed, cave filled");
    // Only the cave gets as far as combining its meshes.
    EXPECT_EQ(logged("Begin Batch Scene"), 1);
}

// As when a player taps a door twice.
TEST_F(Maps, AChangeTooManyLeavesTheMapThatIsOnItsWayWhole) {
    lua("preload('town')");
    wait_for("town ready");
    // The second change takes the place of the first one's callback, so "town changed" is never
    // heard. Its own callback clears the preload, which must not harm the map that is just
    // arriving.
    lua(R"(change('town') terrain:ChangeScene(tell('again'), nil, nil, Vector3(0, 0, 0))
        on.again = function() terrain:ClearPreLoadedScene() end)");
    wait_for("town filled");
    EXPECT_EQ(events(), "town ready, again, town filled");
    EXPECT_EQ(groups().size(), 3u);
    EXPECT_EQ(lua("terrain:IsLoadingScene()"), "false");

    // Here the surplus change comes from within the callback of the change itself.
    lua("on['cave changed'] = function() change('cave') end");
    go("cave");
    EXPECT_EQ(groups().size(), 1u);
}

TEST_F(Maps, ABadBundleFailsItsStepAndIsGoodOnTheNextTry) {
    // The file to damage and the line that its step must log. "town/town" is the manifest, the
    // others are the map's own bundle and one that maps share.
    const struct {
        const char *file, *line;
    } cases[]{{"town/town", "Load Manifest Error town"},
              {"town/town.kessab", "Load scene depend bundles error: town"},
              {"common/wood.kessab", "Load scene depend bundles error: town"}};
    for (const auto& [file, line] : cases) {
        for (const bool missing : {false, true}) {
            SCOPED_TRACE(file);
            // Starting from the cave makes the town a new map in each round, whose files have to
            // be read again.
            go("cave");
            frames(5, 0);
            make_file(writable + path_of(file), "damaged");
            if (missing) std::filesystem::remove(writable + path_of(file));
            // The next two cases log the same line, so an older one would end the wait too early.
            forget_log();
            lua("heard = {} go('town')");
            wait_for_line(line);
            frames(5, 0);
            // No callback comes from a failed preload, and the change goes on waiting.
            EXPECT_EQ(events(), "");
            EXPECT_THAT(errors(), Contains(HasSubstr(file)));
            expect_usual_settings();

            // The change that still waits is replaced, and doesn't take a later preload.
            install();
            go("town");
            lua("preload('cave')");
            wait_for("cave ready");
            frames(5, 0);
            EXPECT_EQ(Scene::name, "town");
        }
    }
}

TEST_F(Maps, AChangeIsOnItsWayOnlyWhileItsMapMayCome) {
    const auto is_loading = [&] { return lua("terrain:IsLoadingScene()"); };
    // With nothing to wait for, the callback comes within the call.
    lua("terrain:RegisterUnLoadResCompleteCallBack(tell('unloaded')) "
        "terrain:UnLoadResourceInPool()");
    EXPECT_EQ(events() + ", " + is_loading(), "unloaded, false");

    // No map "moon" is installed, so its manifest fails. The change still waits, but it doesn't
    // count as loading while no preload is running.
    lua("heard = {} go('moon')");
    wait_for_line("Load Manifest Error moon");
    EXPECT_EQ(is_loading(), "false");

    // The change that waits goes on with the next preload.
    lua("preload('town')");
    EXPECT_EQ(is_loading(), "true");
    // The waiting change keeps its own callbacks. So the town's preload is reported as "town
    // ready", but its arrival as "moon changed" and "moon filled".
    wait_for("moon filled");
    EXPECT_EQ(events() + ", " + is_loading(), "town ready, moon changed, moon filled, false");
}

TEST_F(Maps, AScriptMayEndAChangeThatWaitsForNothing) {
    lua("go('moon')");
    wait_for_line("Load Manifest Error moon");
    // The first call ends the waiting change and calls its callback; the second finds none and
    // must do nothing.
    lua("terrain:ChangeSceneSuccess() terrain:ChangeSceneSuccess()");
    EXPECT_EQ(events(), "moon changed");
    go("town");
}

TEST_F(Maps, ASceneThatTheEngineCannotLoadLeavesTheOldOne) {
    go("cave");
    // The bundle is in order, but the 5 is no object, so the failure comes only when the engine
    // builds the scene.
    bundle("town/town") = {{"town.scene.json", R"({"objects": [{"name": "SceneRoot"}, 5]})"}};
    install();
    lua("heard = {} go('town')");
    wait_for_line("The scene town couldn't be loaded");
    frames(5, 0);
    EXPECT_EQ(events(), "town ready");
    EXPECT_EQ(lua("terrain:IsLoadingScene()"), "false");
    // This is the cave's only group: the old scene is untouched.
    EXPECT_THAT(groups(), ElementsAre("group1"));
    EXPECT_FALSE(Bundle::find("town.kessab"));
    expect_usual_settings();
    add_map("town");
    install();
    go("town");
}

TEST_F(Maps, ABadGroupOrWalkMapCostsOnlyItself) {
    bundle("Data/townData") = {{"a.walk.png", "no picture"}};
    install();
    // After install(), which would write the good file over it.
    make_file(writable + path_of("town/town_prefab_2.kessab"), "damaged");
    go("town");
    // The others still come in the order of their distances.
    EXPECT_THAT(groups(), ElementsAre("group3", "group1"));
    EXPECT_EQ(logged("Load Other Scene Object Error town"), 1);
    EXPECT_EQ(logged("load scene config null"), 1);
    EXPECT_THAT(errors(), Contains(HasSubstr("a.walk.png")));
}

TEST_F(Maps, AMapWithoutSceneRootGivesItsBundlesBack) {
    // The scene loads but has no SceneRoot, so the switch stops after its bundles have been
    // opened, and they must be closed on this way out as well.
    bundle("cave/cave") = {{"cave.scene.json", R"({"objects": []})"}};
    install();
    lua("go('cave')");
    wait_for_line("Can't find SceneObject SceneRoot");
    EXPECT_FALSE(Bundle::find("cave.kessab"));
    go("town");
}

TEST_F(Maps, AChangeSilencesTheOldOneAndAgesWhatNobodyUses) {
    // The model is made only to leave a template in the cache when it is destroyed, one that
    // nobody uses from then on.
    lua(R"(SkinQualityConfig = { MainRole = 4 }
        local look = VisualPropertyInfo.New()
        look:setBoneAndAnim("hero_bone", "hero_anim")
        look:addPartElement("body", "hero_body", "hero_body_mat")
        hero = ModelDataManager.Instance:CreateModelData(1, ModelData.EntityType.MainRole,
            tell("hero"), look))");
    wait_for("hero");
    lua("hero:Destroy() soundManager.GetInstance():PlayBGMusic('music/island', true, -1)");
    const auto& templates = TemplateFactoryManager::GetInstance().GetAllTemplateFactory();
    const auto is_playing = [](const engine::AudioSource* source) { return source->playing(); };
    const auto music = [&] {
        return std::ranges::any_of(Scene::components<engine::AudioSource>(), is_playing);
    };
    // Silence after the switch proves nothing unless the music was playing before.
    wait(music);
    // With a limit of M seconds and S added by a change of map, M - S - 1 pass here. The change
    // brings the age to about M - 1, so the template is still there, and 1.5 seconds more end it.
    frame(TemplateFactoryManager::GetFactoryMaxCacheTime() -
          CommonConst::FactorySubTimeAfterChangeScene - 1);
    go("town");
    EXPECT_FALSE(music());
    EXPECT_EQ(templates.size(), 1u);
    frame(1.5);
    EXPECT_EQ(templates.size(), 0u);
}

TEST_F(Maps, MayLoadEachStepAtOnce) {
    CommonConst::PreLoadSceneDirect = true;
    go("town");
    EXPECT_EQ(groups().size(), 3u);
    go("cave");
    // Taken back so that the second setting is tried by itself.
    CommonConst::PreLoadSceneDirect = false;
    CommonConst::LoadSceneOtherDirect = true;
    go("town");
    EXPECT_THAT(groups(), ElementsAre("group2", "group3", "group1"));
    EXPECT_TRUE(mesh_of("group1(Clone)"));
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Maps, MayReferToAnyShaderAtAnyTime) {
    // The bundle's first file is the wood's material; only its text is exchanged.
    bundle("common/wood")[0].second =
        R"({"shader": {"asset": "weather_rain", "bundle": "shaderEX.kessab"}})";
    bundles["/assetbundle/android/shader/shaderEX.kessab"] = {};
    install();
    wait_for_line("Load All ShaderEx complete");
    go("town");
    const engine::Material* const wood =
        Scene::find("group1(Clone)")->component_in_children<engine::Renderer>()->shared_material();
    ASSERT_TRUE(wood && wood->shader());
    EXPECT_EQ(wood->shader()->name(), "Weather/Rain");
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Maps, AChangeEndsWhatOnlyTheOldMapUsed) {
    go("town");
    const std::uint32_t mesh = mesh_of("group1(Clone)")->id();  // a `Ref` would be a use
    const auto is_there = [mesh] {
        return std::ranges::count(engine::Asset::all(), mesh, &engine::Asset::id) > 0;
    };
    // Shows that the search finds the mesh at all, or the wait below would prove nothing.
    EXPECT_TRUE(is_there());
    go("cave");
    wait([&] { return !is_there(); });
}

TEST_F(Maps, QualityDecidesOverGroupsAndFineTextures) {
    // No groups are listed here, but the prefabs of the fixture's town are still in `bundles`. One
    // of them is asked for by "fine", from quality level 2 on, and with capitals that its file
    // doesn't have.
    add_map("town", {}, R"(, {"name": "fine", "components": [{"class": "DependsObject", "level": 2,
        "DependObjects": [{"prefabName": "Town_Prefab_1"}]},
        {"class": "MeshFilter", "mesh": {"asset": "m", "bundle": "wall_tex_normal.kessab"}}]})");
    bundle("town/wall_tex_normal") = {{"m.mesh.json", square(1)}};
    install();
    for (const int level : {1, 2}) {
        HardWareQuality::SetPlayerQualityLevel(level);
        go("town");
        EXPECT_EQ(Scene::find("group1(Clone)") != nullptr, level == 2);
        // At level 1 the bundle with the fine texture's name is left out, so the mesh it holds is
        // missing.
        EXPECT_EQ(mesh_of("fine") != nullptr, level == 2);
    }
}

TEST_F(Maps, ReplacedMeshesEndUnlessSomethingStillHoldsThem) {
    // "hidden" shows the same crate as the group, but is inactive. "trap" is an inactive collider,
    // which shares its tile with an active one.
    add_map("town", {5},
            R"(, {"name": "hidden", "children": [{"active": false, "components": [)" +
                showing("town", "crate") + R"(]}]},
            {"name": "trap", "position": [50, 0, 0], "active": false, "components": [
                {"class": "MeshCollider", "sharedMesh": )" +
                part("town", "tile") + R"(}]},
            {"position": [70, 0, 0], "components": [
                {"class": "MeshCollider", "sharedMesh": )" +
                part("town", "tile") + "}]}");
    install();
    go("town");
    // The inactive crate still needs its mesh after the group's crates have been combined.
    ASSERT_TRUE(mesh_of("hidden"));
    EXPECT_TRUE(mesh_of("hidden")->readable());
    engine::SceneObject& trap = Scene::find("SceneRoot")->transform().find("trap")->object();
    // Colliding takes no normals, so they are dropped from a mesh that only colliders use.
    EXPECT_THAT(trap.component<engine::MeshCollider>()->mesh()->normals(), IsEmpty());
    // The trap was inactive while the map was filled, and must still have a shape to be hit when
    // it is switched on later.
    trap.set_active(true);
    EXPECT_EQ(lua("ray(Vector3(50, 5, 0.2), Vector3.down)"), "true");

    engine::Ref<engine::Mesh> crate;
    lua("go('cave')");
    // Catches the moment when the group is there but not yet combined, so that its mesh is still
    // the crate's own.
    wait([&] { return Scene::name == "cave" && !groups().empty(); });
    crate = mesh_of("group1(Clone)");
    wait_for("cave filled");
    // The `Ref` counts as a use, so only an outright destruction of the replaced mesh can make it
    // false.
    EXPECT_FALSE(crate);

    lua("terrain.openSceneStaticBatching = false");
    go("cave");
    EXPECT_EQ(mesh_of("group1(Clone)")->name(), "crate");
    // Without combining, nobody has to read the mesh again, so its data needn't be kept readable.
    EXPECT_FALSE(mesh_of("group1(Clone)")->readable());
    EXPECT_EQ(logged("no combine scene mesh"), 1);
}

TEST_F(Maps, NothingPilesUpOverAHundredSwitches) {
    const auto settled = [&](int switches) {
        // An even number of switches ends in the town, so both measurements see the same map.
        for (int i = 0; i < switches; ++i) go(i % 2 ? "town" : "cave");
        frames(5, 0);
        // The first pass may only run finalizers; the second frees what they had kept alive.
        lua("collectgarbage() collectgarbage()");
        engine::unload_unused_assets();
        frame(0);
        // Functions in the registry are those that something outside Lua holds, such as callbacks.
        // One that is never released shows as a higher count.
        return std::pair(engine::Objects::alive(), lua(R"(local n = 0
            for _, v in pairs(debug.getregistry()) do n = n + (type(v) == "function" and 1 or 0) end
            return n)"));
    };
    // These shaders load in the background and would otherwise add objects between the
    // measurements.
    wait_for_line("Load All ShaderEx complete");
    // Two switches beforehand fill whatever is loaded once and kept.
    const auto before = settled(2);
    EXPECT_EQ(settled(100), before);
    EXPECT_TRUE(zClientProxy::mNeedUnloadUnusedAssets);
}

TEST_F(Maps, TheWalkMapAnswersByCellAndShowsInColours) {
    // Row z = 1 is 1, 1, 0, 1, and cell (3, 2) holds 6.
    bundle("Data/7Data") = {{"a.walk.png", walk_map(4, 3, {0, 0, 0, 0, 1, 1, 0, 1, 1, 0, 0, 6})}};
    install();
    lua("terrain:LoadSceneConfig('6')");
    EXPECT_EQ(lua("MapInstance.Instance:IsMask(Vector2(0, 0), 1)"), "false");
    EXPECT_EQ(logged("there is no map/Data/6Data.kessab"), 1);
    // Loading 7 twice is allowed, and the failed 8 leaves it in place: the questions below are
    // answered from 7.
    lua("terrain:LoadSceneConfig('7') terrain:LoadSceneConfig('7') terrain:LoadSceneConfig('8')");
    EXPECT_EQ(logged("could not find data.bytes 8"), 1);
    // The mask is tested bit by bit: 6 is 4 + 2, so 2 and 4 hit and 1 doesn't. Coordinates are cut
    // towards zero, so -0.5 is still column 0 while -1.2 is outside. Outside the 4 x 3 cells, and
    // for 0 / 0, the answer is false for any mask.
    const std::pair<const char*, bool> cases[]{
        {"3, 2), 2", true},      {"3, 2), 4", true},       {"3, 2), 1", false},
        {"3, 2), 0", false},     {"4, 0), 255", false},    {"0, 3), 255", false},
        {"-0.5, 2.7), 1", true}, {"-1.2, 1), 255", false}, {"0 / 0, 1), 255", false}};
    for (const auto& [question, answer] : cases) {
        EXPECT_EQ(lua(std::string("MapInstance.Instance:IsMask(Vector2(") + question + ")"),
                  answer ? "true" : "false")
            << question;
    }

    ShowMapInfoHelper::ShowInfo();
    frame();
    // Four cells hold 1, but twelve corners make three rectangles, so two neighbours share one.
    EXPECT_EQ(mesh_of("block")->positions().size(), 12u);
    // The cell of 6 at (3, 2), by its middle: 3.5 and 2.5.
    EXPECT_EQ(Scene::find("safe")->component<engine::Renderer>()->bounds().center,
              engine::Vector3(3.5f, -110, 2.5f));
    ShowMapInfoHelper::HideInfo();
    frame();
    EXPECT_FALSE(Scene::find("block"));
    EXPECT_EQ(lua("terrain:ClearMapConfigData() return blocked(0, 1)"), "false");
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Maps, AMapsBundlesAreListedForDownloadsAndNoneLeavesTheMapsFolder) {
    const auto list = [&](const std::string& map) {
        // `list` is set to nil first, so the wait can't end on an earlier answer. A map without a
        // manifest gives nil, which becomes "none".
        lua("list = nil terrain:GetSceneDependRes('" + map +
            "', function(all) list = table.concat(all or {'none'}, ' ') end)");
        wait([&] { return lua("list") != "nil"; });
        return lua("list");
    };
    EXPECT_EQ(list("cave"),
              "/map/cave/cave_parts.kessab /map/shader_bake.kessab /map/common/wood.kessab "
              "/map/cave/cave_prefab_1.kessab /map/cave/cave.kessab");
    EXPECT_EQ(list("moon"), "none");
    // A manifest written by hand, with a need that climbs out of the maps' folder. That need is
    // dropped with an error and the rest of the list stays.
    download(path_of("x/x"),
             std::string(as_text(tools::pack_bundle(
                 {{"AssetBundleManifest.record.json", R"({"class": "BundleManifest", "bundles": [
            {"name": "x.kessab", "needs": ["../../gui/a.kessab", "b.kessab"]}]})"}}))));
    EXPECT_EQ(list("x"), "/map/x/b.kessab /map/x/x.kessab");
    EXPECT_THAT(errors(), Contains(HasSubstr("../../gui/a.kessab")));

    // The same rule when packing: with the wood moved to another folder, the maps need something
    // outside theirs, and add_manifests() reports it.
    bundles[Util::GetAssetPath("gui/wood.kessab")] = bundle("common/wood");
    bundles.erase(path_of("common/wood.kessab"));
    EXPECT_FALSE(tools::add_manifests(bundles).empty());
}

// Leaves out LoadSceneShader() at the start, so that the test chooses when the shaders come.
struct MapsWithLateShaders : Maps {
    MapsWithLateShaders() : Maps(false) {}
};

TEST_F(MapsWithLateShaders, WaitForThemAndThenFindThem) {
    const tools::BundleFiles::value_type variants{
        "a.record.json",
        R"({"class": "ShaderWarmUp", "shaders": [{"shader": {"asset": "stone", "bundle": "bake"}}]})"};
    // Two records for all maps, and below one for the town alone.
    bundle("scene_common_svc") = {variants, {"b.record.json", variants.second}};
    bundle("town/svc_town") = {variants};
    install();
    lua("go('town')");
    wait_for("town ready");
    frames(10, 0);
    // The preload is complete, but the change holds back until the shaders are there.
    EXPECT_NE(Scene::name, "town");
    // The second call must not load them again: the start is logged once.
    lua("terrain:LoadSceneShader() terrain:LoadSceneShader()");
    wait_for("town filled");
    const auto* const floor = Scene::find("common")->component<engine::Renderer>();
    // The material has its shader although the map was ready before the shaders were loaded.
    ASSERT_TRUE(floor->shared_material()->shader());
    EXPECT_EQ(floor->shared_material()->shader()->name(), "Map/Stone");

    go("town");
    wait([] { return logged("common scene shader variants") == 2 && logged("single scene"); });
    // The town's own variants are logged once, though it has been entered twice.
    EXPECT_EQ(logged("single scene shader variants"), 1);
    EXPECT_EQ(logged("Start Load Shader"), 1);
    EXPECT_EQ(logged("isn't there"), 0);
}

}  // namespace
}  // namespace client
