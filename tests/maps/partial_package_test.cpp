/*
 * Plays from a package that lacks the maps while a studio server offers them, and checks that they
 * arrive when needed, on request, in the background and after failures. The fixture writes the
 * package, sets the server's answers and lets the game start through its update, which brings no
 * maps. The tests then note files with AddSceneResInfo, start them with DownloadSceneRes and wait
 * for callbacks, or simply switch maps. Outages are staged by exchanging the server's answer for a
 * single file.
 */
#include "core/settings/common_const.h"
#include "engine/content/bundle.h"
#include "engine/scene/frame.h"
#include "tests/maps/maps_fixture.h"
#include "tools/studio_service/studio.h"

namespace client {
namespace {

// The sample's package without any map, which the studio has; through the real update.
class PartialPackage : public MapsBase {
protected:
    explicit PartialPackage(bool with_shaders = false) {
        if (!with_shaders) {
            // Nothing may need a bundle that is gone, so the wood gets a material without a
            // shader.
            bundles.erase(kShaders);
            bundle("common/wood") = {{"wood.material.json", "{}"}};
        }
        add_map("town");
        add_map("cave");
        make_file(package + "/misc/android/res_priority.json", "[]");
        make_file(package + "/version/level.txt", "1");
        make_file(package + "/platform/platform.lua",
                  "PlatformTable = {common = {ditch_name = 'a', sdk_version = '1', login_mode = 0, "
                  "play_res_download = 1, config_url = '" +
                      studio.config_url() + "', config_url2 = '" + studio.config_url() +
                      "', plat_url_device_static = ''}}");
        install_sample();
        studio.settings = "ignore_remain_json = 1";
        // One version above the package's makes the game find an update at its start.
        release_for_later(std::stoi(content(package + "/version/version.txt")) + 1, packed());
        // Clears the flag in each frame of the start. The handler is removed afterwards, as the
        // list of events is shared by the whole program.
        const int ask_studio = engine::Frame::events.add([] { CommonConst::IsIosShenhe = false; });
        start_game();
        engine::Frame::events.remove(ask_studio);
    }
    ~PartialPackage() override { end_client(); }  // before the studio

    // No update brings them. The servers list the maps' shaders, but haven't got them.
    void release_for_later(int version, const service::Studio::Files& files) {
        // The version rises but the list of differences is empty, so the update ends without
        // fetching the files that release() has put on the server.
        studio.release(version, files);
        studio.answer["diff_file_list"] = {{"list", nlohmann::ordered_json::object()}, {"size", 0}};
        studio.tell();
        studio.http.answer(studio.at(kShaders), {.status = 404});
    }
    static bool lacks(const std::string& file) {
        return ResService::Instance().CheckIsNeedUpdate(path_of(file));
    }
    void wait_for(const std::string& event) {
        frames_until([&] { return has_heard(event); });
    }

    const std::string kShaders = path_of("shader_bake.kessab");
    service::Studio studio;
};

TEST_F(PartialPackage, PlaysAMapWhileTheRestArrives) {
    ASSERT_TRUE(lacks("town/town.kessab"));
    // The walk map's bundle isn't among a scene's dependencies, so it is noted by itself.
    lua(R"(terrain:GetSceneDependRes("town", function(list)
        terrain:AddSceneResInfo(list)
        terrain:AddSceneResInfo("map/Data/townData.kessab")
        began = terrain:DownloadSceneRes(function(all) assert(all) go("town") end)
        terrain.checkType = TerrainHelper.ResCheckType.CheckAll
    end))");
    wait_for("town filled");
    EXPECT_EQ(lua("began, blocked(0, 0)"), "true, true");
    EXPECT_EQ(groups().size(), 1u);
    // Only what was noted has come, so the package isn't full yet.
    EXPECT_TRUE(lacks("cave/cave.kessab"));
    EXPECT_FALSE(CommonProxy::IsFullPackage());

    lua("terrain:StartDownloadResSilence(2)");
    frames_until([] { return !lacks("cave/cave.kessab") && !lacks("Data/caveData.kessab"); });
    lua("go('cave')");
    wait_for("cave filled");
    // The silent download must not fetch again what the first one brought.
    EXPECT_EQ(studio.requests(path_of("town/town.kessab")), 1u);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

TEST_F(PartialPackage, DownloadsOnAfterAnUpdateOfThePausedGame) {
    // Game time stands still, and the update restarts things while a download and a preload are
    // under way. Both callbacks must come all the same.
    lua(R"(Engine.Time.scale = 0
        terrain:AddSceneResInfo("map/Data/townData.kessab")
        terrain:DownloadSceneRes(tell("downloaded"))
        preload("cave")
        PlatformSDK.GetInstance():ReStartResourceUpdate())");
    wait_for("cave ready");
    wait_for("downloaded");
    EXPECT_EQ(logged("zClientProxy_Reload_end"), 2);
}

TEST_F(PartialPackage, AnOutageDelaysAMapAndItsGroups) {
    // Atomic because the server's handler reads it, possibly on another thread.
    std::atomic<bool> away = true;
    const auto only_later = [&](const std::string& file) {
        // The handler has its own copy of the bytes but refers to `away`, so setting that changes
        // the answer from the next request on.
        studio.http.answer(
            studio.at(path_of(file)), [&, bytes = packed().at(path_of(file))](auto&) {
                return away ? service::Answer{.status = 503} : service::Answer{.body = bytes};
            });
    };
    only_later("town/town.kessab");
    lua("go('town')");
    // The failure must have been seen before the server recovers, or no second try would be
    // tested.
    frames_until(
        [&] { return logged("Download Resource Failed: " + path_of("town/town.kessab")) > 0; });
    away = false;
    wait_for("town ready");

    away = true;
    only_later("cave/cave_prefab_1.kessab");
    lua("go('cave')");
    // A missing group doesn't hold up the map: it counts as filled without it, and the group is
    // added once its file can be had.
    wait_for("cave filled");
    EXPECT_THAT(groups(), testing::IsEmpty());
    away = false;
    frames_until([] { return groups().size() == 1; });
}

// Keeps the shader bundle in the maps' needs, though the server answers 404 for it.
class RefusedShaders : public PartialPackage {
protected:
    RefusedShaders() : PartialPackage(true) {}
};

TEST_F(RefusedShaders, HoldUpNoMapAndComeForLaterOnes) {
    const auto has_shader = [] { return engine::Bundle::find("bake") != nullptr; };
    lua("go('town')");
    wait_for("town filled");
    EXPECT_FALSE(has_shader());
    studio.http.answer(studio.at(kShaders), {.body = packed().at(kShaders)});
    frame(8);
    frames_until(has_shader);

    // Those of before serve until newer ones are there.
    bundle("shader_bake").emplace_back("news.txt", "");
    // The added file makes the bundle differ from the one the game has, and release_for_later()
    // has it refused once more.
    release_for_later(studio.version + 1, {{kShaders, packed().at(kShaders)}});
    const auto failures = [&] { return logged("Download Resource Failed: " + kShaders); };
    // The first refusal may already be in the log, so only a rise in the count shows a new one.
    const auto before = failures();
    lua("PlatformSDK.GetInstance():ReStartResourceUpdate()");
    frames_until([&] { return failures() > before; });
    frames(60);
    EXPECT_TRUE(has_shader());
}

TEST_F(PartialPackage, WhatIsNotedDuringADownloadIsForTheNext) {
    // The cave is noted when the download has begun, so "first" comes without it. It isn't
    // forgotten either: the next call returns true because there is something to fetch.
    lua(R"(terrain:AddSceneResInfo("map/town/town.kessab")
        terrain:DownloadSceneRes(tell("first"))
        terrain:AddSceneResInfo("map/cave/cave.kessab"))");
    wait_for("first");
    EXPECT_EQ(lua("terrain:DownloadSceneRes(tell('second'))"), "true");
    wait_for("second");
    EXPECT_FALSE(lacks("cave/cave.kessab"));
}

TEST_F(PartialPackage, BecomesFullByGettingAllAndACallbackMayAskAgain) {
    // The second download starts inside the callback of the first, so the first must be finished
    // with before it calls back.
    lua(R"(terrain:AddSceneResInfo("map/town/town")
        terrain:DownloadSceneRes(function()
            terrain.checkType = TerrainHelper.ResCheckType.CheckAll
            terrain:DownloadSceneRes(tell("all"))
        end))");
    wait_for("all");
    EXPECT_FALSE(lacks("cave/cave.kessab"));
    EXPECT_EQ(ResService::Instance().GetLocalLevel(), CommonProxy::kFullPackage);
    // With nothing left to fetch, no download begins and the size is 0.
    EXPECT_EQ(lua("terrain:DownloadSceneRes(nil), terrain:GetSceneResTotalSize()"), "false, 0");
}

}  // namespace
}  // namespace client
