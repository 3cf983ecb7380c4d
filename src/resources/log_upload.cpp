/*
 * Posts the last client log and the last logcat to a report address as HTTP forms. Each start
 * method checks its own flag, the switch and the address, then builds the form and gives it to
 * `PostData`, which attaches the file and sends it. A flag is set once the request is started,
 * whatever becomes of it, so each log is posted at most once while its flag stays set. A return
 * because of the switch or an empty address leaves the flag clear, and a later call can still
 * post.
 */
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "net/http/http_form.h"
#include "net/http/web_requests.h"
#include "platform/platform_msg_handler.h"
#include "platform/zdevice.h"

namespace client {
namespace {

struct Log {
    std::string_view type;
    std::string file;
    bool names_engine;
};

HttpForm form_of(const Log& log, std::string_view player) {
    const ZDevice& device = ZDevice::Instance();
    HttpForm form;
    form.add_field("appName", "Kestrova");
    form.add_field("appVersion", std::to_string(device.GetLocalResVersion()));
    if (log.names_engine) {
        form.add_field("engineVersion", std::to_string(CommonConst::EngineVersion));
    }
    form.add_field("client_uid", device.getDeviceId());
    form.add_field("deviceInfo", device.getDeviceModel());
    form.add_field("ditch_name", ClientInfo::DitchName);
    form.add_field("fileType", log.type);
    form.add_field("game", "zyngame");
    form.add_field("netType", PlatformMsgHandler::GetNetType());
    form.add_field("problemMsg", "log upload");
    form.add_field("platUserName", player);
    return form;
}

}  // namespace

void PlatformMsgHandler::PostData(const std::string& url, HttpForm form, std::string_view part,
                                  const std::string& file) {
    // The work owns copies of the address, the path and the part name, so it doesn't depend on the
    // caller's arguments living on. It is mutable because the file is added to its form.
    WebRequests::Instance().start(
        [=, part = std::string(part), form = std::move(form)](engine::StopToken stop) mutable {
            // A missing file doesn't stop the post: the form then goes out with its fields alone.
            if (file_exists(file)) {
                form.add_file_at(file, part, part + ".dat", "application/octet-stream");
            }
            return http_fetch({.url = url, .post = form.encode(), .stop = stop});
        },
        [](const HttpResponse&) {});
}

void PlatformMsgHandler::StartPostUpload(std::string_view platUserName) {
    if (is_upload_last_log) return;
    std::string url = log_report_url;
    // For "78" neither the switch nor the configured address counts, and `log_report_url` is used.
    // For all others the switch must be on, and the configured address replaces that one.
    if (ClientInfo::DitchName != "78") {
        if (!ClientInfo::upLoad_last_clientLog_flag) {
            return VLog::Log("upload log ===> False Open");
        }
        url = ClientInfo::upLoad_clientLog_url;
    }
    if (url.empty()) {
        return VLog::LogWarning("StartPostUpload error, request_url is null or empty");
    }
    const Log log{"log", Util::GetWritablePath("last_log.log"), false};
    VLog::Log(" last log Report-last_log.log path[{0}]", log.file);
    PostData(url, form_of(log, platUserName), "clientLog", log.file);
    is_upload_last_log = true;
    VLog::Log("upload log ===> StartPostUpload");
}

void PlatformMsgHandler::StartPostLogcat(std::string_view platUserName) {
    if (is_upload_logcat) return;
    VLog::Log("upload logcat ===> StartPostLogcat");
    // Here the switch counts for every `DitchName`, "78" included.
    if (!ClientInfo::upLoad_last_clientLog_flag) return VLog::Log("upload logc ===> False Open");
    const std::string& url = ClientInfo::upLoad_clientLog_url;
    if (url.empty()) {
        return VLog::LogWarning("StartPostLogcat error, upLoad_logcat_url is null or empty");
    }
    const Log log{"logcat", Util::GetWritablePath("Documents/last_logcat.log"), true};
    VLog::Log(" last logcat Report-last_log.log path[{0}]", log.file);
    PostData(url, form_of(log, platUserName), "clientLog", log.file);
    is_upload_logcat = true;
    VLog::Log("upload logcat ===> StartPostUpload");
}

}  // namespace client
