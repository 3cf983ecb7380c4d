// The loading screen, and what the update does when the time passes without an answer.
#include "engine/application/device.h"
#include "engine/application/time.h"
#include "engine/content/bundle.h"
#include "engine/scene/frame.h"
#include "resources/shaders/shader_manager.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_controller_ex.h"
#include "tests/update/update_fixture.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace client {
namespace {

// Runs the client on a clock that stands still until a test moves it, so that waiting times can be
// checked to the second without real waiting. Package and release are both version 7, so there is
// nothing to download.
class LoadingTest : public UpdateTest {
protected:
    LoadingTest() {
        install(7);
        studio.release(7, {});
        engine::Time::set_clock([this] { return seconds; });
    }

    double seconds = 0;
};

TEST_F(LoadingTest, TheBarFollowsInSmallSteps) {
    start();
    LuaScriptMgr::Instance()->DoString(
        "steps = '' function SetPlatformProcess(p) steps = steps .. string.format('%.2f ', p) end");
    // Sets a goal, runs 30 frames of 0.01 seconds, and returns what Lua was told meanwhile. The
    // global is emptied afterwards, so each call gives its own steps alone.
    const auto steps = [this](float percent) {
        UILoadPanel::Instance()->SetProcess(percent);
        for (int i = 0; i < 30; ++i) {
            seconds += 0.01;
            engine::Frame::run();
        }
        const LuaTable globals = LuaScriptMgr::Instance()->GetLuaTable("_G");
        std::string told = globals.get<std::string>("steps").value_or("");
        globals.set("steps", std::string());
        return told;
    };
    // No step is larger than about 0.06, the last one lands on the goal, and the remaining frames
    // tell nothing.
    EXPECT_EQ(steps(0.2f), "0.06 0.11 0.16 0.20 ");
    EXPECT_EQ(steps(0.1f), "") << "never back";
    // 1.2 is ignored, not cut down to 1; otherwise the bar would move on and the end would be
    // reached already.
    EXPECT_EQ(steps(1.2f), "") << "never beyond the end";
    EXPECT_FALSE(UILoadPanel::Instance()->IsProcessEnd);
    EXPECT_THAT(steps(1), testing::EndsWith("1.00 "));
    EXPECT_TRUE(UILoadPanel::Instance()->IsProcessEnd);
}

TEST_F(LoadingTest, ItsShadersComeFromItsOwnBundle) {
    const auto bundle =
        tools::pack_bundle({{"Text.shader", "shader \"Text\"\nvariant\nlevel 100\npass\n"}});
    // Has to be there before the start, which loads it. It holds "Text" but not "SdfText", hence
    // the one complaint in the log.
    write("/platform/android/PlatformBundle.kessab", as_text(bundle));
    start();
    EXPECT_TRUE(ShaderManager::Instance().FindShader("Text"));
    EXPECT_EQ(logged("Can't Find Shader<SdfText>"), 1);

    UILoadPanel::Instance()->Destroy();
    // Closing may take some frames after Destroy().
    for (int i = 0; i < 10; ++i) engine::Frame::run();
    EXPECT_FALSE(engine::Bundle::find("")) << "closed";
}

TEST_F(LoadingTest, AsksForAMinuteWhenNobodyAnswers) {
    // The server takes the request and stays silent, so nothing but the clock can end the wait.
    studio.http.answer("/config.php", {.fate = service::Fate::kSilent});
    std::string asked;
    for (int run = 0; run < 2; ++run) {
        start();
        const double begin = seconds;
        long requests = 0;
        // The limit of 100 seconds ends the loop if the client never gives up.
        while (!client->failed() && seconds < begin + 100) {
            seconds += 0.5;
            client->run_frame();
            const long now = logged("no confuse mobile config");
            // Notes the second whenever the number of log lines has changed since the last frame.
            // Seconds are cut to whole ones, so the first frame, at 0.5, is noted as 0.
            if (std::exchange(requests, now) != now) {
                asked += std::to_string(static_cast<int>(seconds - begin)) + " ";
            }
        }
        EXPECT_THAT(shown("error"), testing::HasSubstr("(20)"));
        asked += std::to_string(static_cast<int>(seconds - begin)) + "; ";
    }
    // In each run the last number is the moment of giving up, the others are those of the log
    // lines. The second run has the same times, so a new start begins the waiting afresh.
    EXPECT_EQ(asked, "0 2 16 31 47 62; 0 2 16 31 47 62; ");
}

TEST_F(LoadingTest, GoesOnWhenTheNetworkIsBack) {
    engine::Device::current().online = [] { return false; };
    start();
    run_until([this] {
        // Time has to move along with the frames, or waits that go by this clock would not end.
        seconds += 0.01;
        return client->finished();
    });

    // Now the studio isn't on this machine, as far as its address tells.
    const std::string here = "127.0.0.1";
    settings.config_url.replace(settings.config_url.find(here), here.size(), "studio.localhost");
    start();
    for (int i = 0; i < 5; ++i) client->run_frame();
    EXPECT_THAT(shown("error"), testing::HasSubstr("(60)"));
    // There is no new start() here: the client that showed the error has to go on by itself.
    engine::Device::current().online = [] { return true; };
    run_until([this] {
        seconds += 0.01;
        return client->finished();
    });
}

}  // namespace
}  // namespace client
