#include "diag/profilers/game_perform_test_module.h"

#include <filesystem>

#include "app/desktop/phone/desktop_activity.h"
#include "core/files/zip_archive.h"
#include "engine/application/device.h"
#include "engine/application/profiler.h"
#include "engine/content/object_tree.h"
#include "engine/graphics/textures/image_file.h"
#include "engine/json_text.h"
#include "engine/object/class_info.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "platform/services/host_screen_capture.h"
#include "tests/net/http/http_fixture.h"
#include "tools/studio_service/ftp_service.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

struct Capture : HostScreenCapture {
    int mode = 0;
    bool ready = true, fails = false;
    std::vector<std::string> pictures;

    void ScreenCaptureInit(int how) override { mode = how; }
    bool isReady() override { return ready; }
    bool ScreenCapture(const std::string& path, int quality) override {
        if (fails) throw std::runtime_error("no picture");
        pictures.push_back(std::filesystem::path(path).filename().string() + " " +
                           std::to_string(quality));
        return true;
    }
};

struct Activity : DesktopActivity {
    std::shared_ptr<Capture> capture;

    std::shared_ptr<HostScreenCapture> load_screen_capture(const std::string& path) override {
        EXPECT_THAT(path, testing::EndsWith("/package/screen_capture.dex"));
        return capture;
    }
};

struct PerformanceTest : HttpTest {
    PerformanceTest() {
        auto activity = std::make_unique<Activity>();
        activity->capture = capture;
        HostActivity::install(std::move(activity));
        engine::Device::current().model = "My Phone";
        GamePerformTestModule::analysis_url = studio.url("/api/analysisresult");
    }

    const std::shared_ptr<Capture> capture = std::make_shared<Capture>();
    engine::SceneObject& home = *engine::SceneObject::create("test");

    GamePerformTestModule& begin() {
        auto& module = *home.add_component<GamePerformTestModule>();
        frame();
        return module;
    }
    // Runs frames until the screen tells something else.
    std::string next_message(const GamePerformTestModule& module) {
        const std::string before = module.uploadMsg;
        frames_until([&] {
            frame();
            return module.uploadMsg != before;
        });
        return module.uploadMsg;
    }
    void run(engine::Component& module, engine::Routine routine) {
        const engine::Routine running = module.start_routine(std::move(routine));
        frames_until([&] {
            frame();
            return !running.running();
        });
    }
};

TEST_F(PerformanceTest, ScriptsMakeItAndContentCant) {
    const auto map = engine::parse_json<engine::Json>(
        std::string_view(R"([{"components": [{"class": "GamePerformTestModule"}]}])"));
    engine::SceneObject* const made = engine::ObjectTree(map).roots().front();
    EXPECT_EQ(made->component<GamePerformTestModule>(), nullptr);
    engine::destroy_now(made);
    EXPECT_NE(home.add_component(*engine::Classes::find("GamePerformTestModule")), nullptr);
}

TEST_F(PerformanceTest, SendsWhatItHasRecorded) {
    make_file(writable + "/profilerData/old.log", "of another run");
    studio.answer("/api/analysisresult", {.body = "report 12"});
    GamePerformTestModule& module = begin();
    frames(9);
    home.send_message("OnGameExit");
    home.send_message("OnGameExit");
    EXPECT_EQ(module.uploadMsg, "性能数据正在压缩 ... ");
    EXPECT_EQ(next_message(module), "性能数据正在上传 ... ");
    EXPECT_EQ(next_message(module), "response:\nreport 12\n\n上传完成，请到web页查看报告");
    frames(9);
    ASSERT_THAT(studio.requests(), SizeIs(1));

    const std::string archive = content(writable + "/profilerData.zip");
    const service::Request sent = studio.requests()[0];
    EXPECT_EQ(sent.header("content-type"), "multipart/form-data; boundary=----SomeRandomText");
    EXPECT_EQ(sent.header("connection"), "close");
    EXPECT_TRUE(sent.body ==
                "\r\n------SomeRandomText\r\n"
                "\r\n------SomeRandomText\r\n"
                "Content-Disposition: form-data; name=\"game\"\r\n\r\nK21Game"
                "\r\n------SomeRandomText\r\n"
                "Content-Disposition: form-data; name=\"device_name\"\r\n\r\nMy Phone"
                "\r\n------SomeRandomText\r\n"
                "Content-Disposition: form-data;name=\"profiler_data\"; "
                "filename=\"profilerData.zip\"\r\nContent-Type: .zip\r\n\r\n" +
                    archive + "\r\n------SomeRandomText--\r\n")
        << sent.body;

    const ZipArchive zip(writable + "/profilerData.zip");
    std::vector<std::string> names;
    for (const auto& entry : zip.entries()) names.push_back(entry.name);
    EXPECT_THAT(names, testing::UnorderedElementsAre("mylog.log", "pictures/"));
    const std::string recorded = content(writable + "/profilerData/mylog.log");
    EXPECT_EQ(
        (recorded.size() - engine::Profiler::kFileHeader.size()) / sizeof(engine::Profiler::Frame),
        9u);
}

TEST_F(PerformanceTest, TellsWhyTheUploadHasFailed) {
    GamePerformTestModule& refused = begin();
    refused.OnGameExit();
    next_message(refused);
    EXPECT_EQ(next_message(refused), "上传数据失败:\nNot Found\n\n请手动操作");

    studio.answer("/api/analysisresult", {.fate = service::Fate::kRefused});
    GamePerformTestModule& cut_off = begin();
    cut_off.OnGameExit();
    next_message(cut_off);
    const std::string message = next_message(cut_off);
    EXPECT_THAT(message, StartsWith("上传数据失败：\n"));
    EXPECT_THAT(message, testing::EndsWith("\n\n请手动操作"));
    EXPECT_THAT(logged("[GamePerformTestModule] post data failed, ex: "), SizeIs(1));
}

TEST_F(PerformanceTest, KeepsPicturesOfTheScreen) {
    GamePerformTestModule& module = begin();
    EXPECT_EQ(capture->mode, 135);
    frame(2.5);
    frame(0.1);
    frame(2.5);  // too soon, by frames
    EXPECT_THAT(capture->pictures, ElementsAre("2.jpg 70"));

    const auto shot_at = [&](int frame) {
        module.frameId = frame;
        return module.Shot("a.jpg");
    };
    EXPECT_FALSE(shot_at(27));
    EXPECT_TRUE(shot_at(28));
    EXPECT_FALSE(shot_at(53));
    capture->ready = false;
    EXPECT_FALSE(shot_at(54));
    capture->ready = true;
    capture->fails = true;
    EXPECT_FALSE(shot_at(54));
}

TEST_F(PerformanceTest, TakesThePicturesItselfOnADesktop) {
    draw_off_screen(64, 36);
    HostActivity::install(std::make_unique<DesktopActivity>());
    begin();
    frame(2.5);
    const std::string file = content(writable + "/profilerData/pictures/2.jpg");
    EXPECT_THAT(file, StartsWith("\xff\xd8"));
    const auto picture = engine::decode_image(as_bytes(file));
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->width, 64);
}

TEST_F(PerformanceTest, DoesWithoutALibraryForPictures) {
    HostActivity::install(std::make_unique<Activity>());
    EXPECT_FALSE(begin().Shot("a.jpg"));
    EXPECT_THAT(logged("this.dexLoaded = false"), SizeIs(1));
}

TEST_F(PerformanceTest, StoresFilesOnTheFtpServer) {
    const service::FtpService server;
    GamePerformTestModule::ftp_root = server.url("/");
    GamePerformTestModule& module = begin();
    make_file(writable + "/data.zip", "data");
    for (const char* const name : {"5", "'isle'"}) {
        lua("PlatformTable = { common = { profiler_game_name = " + std::string(name) + " } }");
        run(module, module.PostDataByFtp(writable + "/data.zip"));
    }
    const auto files = server.files();
    ASSERT_THAT(files, SizeIs(2));
    const std::string time = "_[0-9][0-9_]+[.]zip";
    EXPECT_THAT(files.begin()->first, testing::ContainsRegex("^My_Phone_K8Orvanthi" + time));
    EXPECT_THAT(files.rbegin()->first, testing::ContainsRegex("^My_Phone_isle" + time));
    EXPECT_EQ(files.begin()->second, "data");

    run(module, module.PostDataByFtp(writable + "/missing.zip"));
    EXPECT_THAT(logged("[GamePerformTestModule] data upload failed, "), SizeIs(1));
}

TEST_F(PerformanceTest, SendsAFileInTheUsualForm) {
    make_file(writable + "/a.bin", "bytes");
    studio.answer("/here", {.body = "thanks"});
    HttpParams fields;
    fields.set("a", "1");
    std::string reply;
    const auto send = [&](const char* path) {
        return GamePerformTestModule::HttpUploadFile(studio.url(path), writable + "/a.bin", "file",
                                                     "image/png", fields, reply);
    };
    EXPECT_TRUE(send("/here"));
    EXPECT_EQ(reply, "thanks");
    EXPECT_THAT(studio.requests()[0].body,
                HasSubstr("\r\nContent-Disposition: form-data; name=\"file\"; filename=\"" +
                          writable + "/a.bin\"\r\nContent-Type: image/png\r\n\r\nbytes\r\n--"));
    EXPECT_FALSE(send("/nowhere"));
    EXPECT_EQ(reply, "Not Found");
    studio.answer("/cut", {.body = "thanks", .cut_after = 1});
    EXPECT_THROW(send("/cut"), std::runtime_error);
}

}  // namespace
}  // namespace client
