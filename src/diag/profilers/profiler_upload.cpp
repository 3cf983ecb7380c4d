// How the profilers' reports leave the game.

#include <filesystem>

#include "core/files/files.h"
#include "core/files/zip_writer.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "diag/profilers/window_marker.h"
#include "net/http/http_form.h"
#include "platform/platform_msg_handler.h"
#include "platform/zdevice.h"

namespace client {

namespace fs = std::filesystem;

void PlatformMsgHandler::StartPostProfilerFile(const std::string& path, const std::string& url) {
    WindowMarker::AnalysisData();
    const ZDevice& device = ZDevice::Instance();
    HttpForm form;
    form.add_field("app_version", std::to_string(device.GetLocalResVersion()));
    form.add_field("client_uid", device.getDeviceId());
    form.add_field("device_name", device.getDeviceModel());
    form.add_field("device_system", device.GetPlatForm());
    form.add_field("game", "k26");
    if (!file_exists(path)) return VLog::Log("can't find profiler file!");
    PostData(url, std::move(form), "profilerData", path);
    VLog::Log("upload profiler file ok!");
}

void PlatformMsgHandler::StartPostUIProfilerFile(const std::string& url) {
    StartPostProfilerFile(Util::GetWritablePath("ProfilerReporter.json"), url);
}

void PlatformMsgHandler::StartPostNetProfilerFile() {
    if (net_profiler_url.empty()) {
        return VLog::LogWarning("StartPostNetProfilerFile: there is no \"net_profiler_server\"");
    }
    const std::string report = Util::GetWritablePath("RealTimeReporter.json");
    if (!file_exists(report)) {
        return VLog::Log("StartPostNetProfilerFile: No RealTimeReporter.json found.");
    }
    const std::string folder = Util::GetWritablePath("RealTimeReporter");
    const std::string archive = folder + ".zip";
    fs::create_directories(folder);
    fs::copy_file(report, folder + "/RealTimeReporter.json", fs::copy_options::overwrite_existing);
    zip_folder(folder, archive);
    StartPostProfilerFile(archive, net_profiler_url);
}

}  // namespace client
