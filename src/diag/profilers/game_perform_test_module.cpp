#include "diag/profilers/game_perform_test_module.h"

#include <algorithm>
#include <concepts>
#include <filesystem>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string_view>

#include "core/files/zip_writer.h"
#include "core/host.h"
#include "core/log/vlog.h"
#include "core/text/local_time.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "engine/application/profiler.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "net/ftp_store.h"
#include "net/http/http_address.h"
#include "net/http/post_file.h"
#include "net/http/web_requests.h"
#include "platform/host_activity.h"
#include "platform/services/host_screen_capture.h"
#include "platform/zdevice.h"
#include "script/lua_script_mgr.h"
#include "script/table_value.h"

namespace client {
namespace {

namespace fs = std::filesystem;

std::string game_name(std::string_view otherwise) try {
    const LuaTable common = Singleton<LuaScriptMgr>::Instance().GetLuaTable("PlatformTable.common");
    const std::string name = TableValue(common, "profiler_game_name").only_a_text();
    return name.empty() ? std::string(otherwise) : name;
} catch (const ScriptError&) {
    return std::string(otherwise);
}

// Whatever the service has answered is a reply; a transfer that has failed throws.
bool read_reply(const HttpResponse& answer, std::string& reply) {
    if (answer.status == 0 || (answer.status == 200 && !answer.error.empty())) {
        throw std::runtime_error(answer.error);
    }
    reply = answer.status == 200 ? valid_utf8(as_text(answer.body)) : answer.status_text;
    return answer.status == 200;
}

// Only a function that has a name: like a condition (`engine::until`), one that is made within a
// `co_await` may end twice.
struct Work {
    template <std::invocable<const engine::StopToken&> Function>
    Work(Function& named) : run(named) {}

    std::function<void(const engine::StopToken& stop)> run;
};

// Ends with work that runs beside the game, and throws what that has thrown.
engine::Routine run_beside(Work work) {
    const auto answer = std::make_shared<std::optional<HttpResponse>>();
    WebRequests::Instance().start(
        [work](const engine::StopToken& stop) {
            work.run(stop);
            return HttpResponse();
        },
        [answer](HttpResponse it) { *answer = std::move(it); });
    const auto done = [answer] { return answer->has_value(); };
    co_await engine::until(done);
    if (!(*answer)->error.empty()) throw std::runtime_error((*answer)->error);
}

}  // namespace

const engine::Reset GamePerformTestModule::reset_{analysis_url, ftp_root};

GamePerformTestModule::GamePerformTestModule() : OverlayStep(this) {}
GamePerformTestModule::~GamePerformTestModule() = default;

void GamePerformTestModule::start() {
    profilerDataPath = Util::m_persistent_data_path + "/profilerData";
    profilerZipFile = profilerDataPath + ".zip";
    imagePath = profilerDataPath + "/pictures";
    fs::remove_all(profilerDataPath);
    fs::create_directories(imagePath);
    engine::Profiler::record(profilerDataPath + "/mylog.log");
    dexPath = host().streaming_assets_path() + "/" + dexPName;
    dexLoaded = LoadSsManager();
}

void GamePerformTestModule::end() { engine::Profiler::stop_recording(); }

void GamePerformTestModule::update() {
    ++frameId;
    screenCaptureTrackTimeSum += engine::Time::unscaled_delta();
    if (screenCaptureTrackTimeSum <= screenCaptureInterval) return;
    screenCaptureTrackTimeSum = 0;
    // At the end of the test the folder is being packed.
    if (!hasTriedUploaded) Shot(imagePath + "/" + std::to_string(frameId) + ".jpg");
}

void GamePerformTestModule::draw_overlay() {
    if (!uploadMsg.empty()) {
        engine::Overlay::label({10, 100, 1000, 500}, uploadMsg, {60, {1, 0, 0, 1}});
    }
}

bool GamePerformTestModule::LoadSsManager() {
    constexpr int kMode = 135;
    capture_ = HostActivity::current().load_screen_capture(dexPath);
    if (capture_) capture_->ScreenCaptureInit(kMode);
    return capture_ != nullptr;
}

bool GamePerformTestModule::Shot(const std::string& path) {
    constexpr int kFramesBetween = 25, kQuality = 70;
    if (!dexLoaded) {
        VLog::Log("[GamePerformTestModule] screen shot error: this.dexLoaded = false");
        return false;
    }
    if (!capture_->isReady() || frameId - lastframe <= kFramesBetween) return false;
    lastframe = frameId;
    try {
        return capture_->ScreenCapture(path, kQuality);
    } catch (const std::exception&) {
        return false;
    }
}

void GamePerformTestModule::OnGameExit() {
    if (!hasTriedUploaded) start_routine(upload());
}

engine::Routine GamePerformTestModule::upload() {
    hasTriedUploaded = true;
    uploadMsg = "性能数据正在压缩 ... ";
    engine::Profiler::stop_recording();
    co_await engine::next_frame();
    try {
        if (analysis_url.empty()) throw std::runtime_error("there is no \"analysis_server\"");
        co_await ZipFile();
        VLog::Log("[GamePerformTestModule] zip and post, frame count: {0}", frameId);
        uploadMsg = "性能数据正在上传 ... ";
        co_await engine::next_frame();
        co_await PostDataByHttp(analysis_url, profilerZipFile);
        VLog::Log("tarx heap after upload: {0}", engine::Profiler::memory().in_use);
    } catch (const std::exception& error) {
        uploadMsg = "上传数据失败：\n" + std::string(error.what()) + "\n\n请手动操作";
        VLog::Log("[GamePerformTestModule] post data failed, ex: {0}", error.what());
    }
}

engine::Routine GamePerformTestModule::ZipFile() {
    const auto pack = [folder = profilerDataPath, archive = profilerZipFile](const auto&) {
        zip_folder(folder, archive);
    };
    return run_beside(pack);
}

engine::Routine GamePerformTestModule::PostDataByHttp(std::string url, std::string file) {
    HttpParams fields;
    fields.set("game", game_name("K21Game"));
    fields.set("device_name", ZDevice::Instance().getDeviceModel());
    struct Outcome {
        bool ok = false;
        std::string reply;
    };
    const auto outcome = std::make_shared<Outcome>();
    const auto post = [=](const engine::StopToken& stop) {
        outcome->ok =
            UploadFileToRemoteUrl(url, file, "profiler_data", fields, outcome->reply, stop);
    };
    co_await run_beside(post);
    VLog::Log("PostDataByHttp response {0}", outcome->reply);
    uploadMsg = outcome->ok ? "response:\n" + outcome->reply + "\n\n上传完成，请到web页查看报告"
                            : "上传数据失败:\n" + outcome->reply + "\n\n请手动操作";
}

bool GamePerformTestModule::UploadFileToRemoteUrl(const std::string& url, const std::string& file,
                                                  const std::string& param,
                                                  const HttpParams& fields, std::string& reply,
                                                  const engine::StopToken& stop) {
    // The service knows this very form, with its empty first part.
    const std::string boundary = "----SomeRandomText", next_part = "\r\n--" + boundary + "\r\n";
    const fs::path path(file);
    HttpBody body{.content_type = "multipart/form-data; boundary=" + boundary,
                  .content = next_part,
                  .file = file,
                  .content_behind = "\r\n--" + boundary + "--\r\n"};
    for (const auto& [name, value] : fields) {
        body.content += next_part;
        body.content +=
            format("Content-Disposition: form-data; name=\"{0}\"\r\n\r\n{1}", name, value);
    }
    body.content += next_part;
    body.content += format(
        "Content-Disposition: form-data;name=\"{0}\"; filename=\"{1}\"\r\nContent-Type: "
        "{2}\r\n\r\n",
        param, path.filename().native(), path.extension().native());

    const auto log_heap = [](std::size_t) {
        VLog::Log("tarx heap when uploading: {0}", engine::Profiler::memory().in_use);
    };
    return read_reply(http_fetch({.url = url,
                                  .post = std::move(body),
                                  .time_limit = std::chrono::seconds(100),
                                  .keep_alive = false,
                                  .stop = stop,
                                  .sending = log_heap}),
                      reply);
}

bool GamePerformTestModule::HttpUploadFile(const std::string& url, const std::string& file,
                                           const std::string& param, const std::string& contentType,
                                           const HttpParams& fields, std::string& reply,
                                           const engine::StopToken& stop) {
    VLog::Log("Uploading {0} to {1}", file, mask_address(url));
    return read_reply(post_file(url, fields.to_form(), param, file, contentType, stop), reply);
}

engine::Routine GamePerformTestModule::PostDataByFtp(std::string file) {
    std::string name = ZDevice::Instance().getDeviceModel();
    std::ranges::replace(name, ' ', '_');
    name += "_" + game_name("K8Orvanthi") + "_" + local_time_for_names() + ".zip";
    const std::string url = ftp_root + percent_encode(name);
    const auto store = [=](const engine::StopToken& stop) { ftp_store(url, file, stop); };
    try {
        co_await run_beside(store);
    } catch (const std::exception& error) {
        VLog::Log("[GamePerformTestModule] data upload failed, {0}", error.what());
        throw;
    }
}

void GamePerformTestModule::describe(engine::Describe<GamePerformTestModule>& c) {
    c.base<engine::Component>().handler<&GamePerformTestModule::OnGameExit>("OnGameExit");
}

}  // namespace client
