// The log's errors, on their way to the error window and to the studio.

#include <deque>
#include <mutex>
#include <unordered_set>

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/settings/common_proxy.h"
#include "core/text/local_time.h"
#include "core/text/text.h"
#include "diag/stats/stat_helper.h"
#include "engine/object/main_thread.h"
#include "engine/threads/inbox.h"
#include "net/game_server/protocal.h"
#include "net/http/http_accessor.h"
#include "platform/zdevice.h"

namespace client {
namespace {

// Once these wait, newer errors are dropped, so the window shows the earliest.
constexpr std::size_t kMostShown = 6;
// In a run: a script that fails in each frame may word it differently each time.
constexpr std::size_t kMostSent = 200;
// A text of 200 UTF-16 units is its own key, and one of 201 is cut to 199.
constexpr std::size_t kLongestKey = 200, kCutKey = 199;  // characters

struct Report {
    std::string type, text, id;
};

struct Errors {
    std::mutex mutex;                      // guards the next two
    std::deque<std::string> shown;         // wait for the window
    std::unordered_set<std::string> sent;  // the ids of all that were uploaded
    engine::Inbox<Report> waiting;         // other threads', to be posted
};
Errors& errors() {
    static auto* const kept = new Errors;  // threads may log until the very end
    return *kept;
}

// Forgetting the ids also starts the count of 200 again, so an error that was sent before may go
// out once more after a reset.
const engine::Reset reset{[] {
    Errors& all = errors();
    const std::lock_guard lock(all.mutex);
    all.shown.clear();
    all.sent.clear();
    all.waiting.take();
}};

// Long texts that agree in their first 199 units share a key, so a tail that varies doesn't make a
// new error.
std::string_view key_of(std::string_view text) {
    return utf16_length(text) <= kLongestKey ? text : utf16_first(text, kCutKey);
}

// The id is already in `sent` by now, so a report that ends here for want of an address isn't
// tried again when the same error comes back.
void post(const Report& report) {
    VLog::Log("start upload {0} error", report.type);
    HttpForm form;
    form.add_field("sys_type", ZDevice::Instance().getDeviceModel());
    form.add_field("res_ver", std::to_string(CommonConst::EngineVersion));
    form.add_field("code_type", report.type);
    form.add_field("error_id", report.id);
    if (Protocal::g_read_msg_type != 0) {
        VLog::Log("upload error NetId = {0}", Protocal::g_read_msg_type);
    }
    form.add_field("msg", report.text);
    form.add_field("cur_time", local_time("%Y-%m-%d %H:%M:%S"));
    form.add_field("code_ver", "0000");
    if (CommonProxy::error_url.empty()) {
        return VLog::Log("Have not get the CommonProxy.error_url, can't send wwwform");
    }
    constexpr int kTimeout = 15000, kTries = 3;
    HttpAccessor::Instance().StartRequestGetEx({.Url = CommonProxy::error_url,
                                                .Timeout = kTimeout,
                                                .PostForm = std::move(form),
                                                .RetryTime = kTries,
                                                .Callback = StatHelper::AsyncHttpResponse,
                                                .Line = HttpLine::kReports});
}

}  // namespace

// The window and the upload are decided apart: an engine error doesn't wait for the window but may
// still be uploaded.
void StatHelper::AlertWindow(std::string_view type, std::string_view text, bool isUpload) {
    if (mErrorPrint && type.find(VLog::kEngineErrorType) == type.npos) {
        Errors& all = errors();
        const std::lock_guard lock(all.mutex);
        if (all.shown.size() < kMostShown) all.shown.emplace_back(text);
    }
    // Outside the block above, since `upLoadError` locks the same mutex, and one thread can't lock
    // a `std::mutex` twice.
    if (m_upload_lua_error && isUpload) upLoadError(type, text);
}

void StatHelper::upLoadError(std::string_view type, std::string_view text) {
    std::string id = StrToMD5(key_of(text));
    Errors& all = errors();
    {
        const std::lock_guard lock(all.mutex);
        // The count is looked at first, so at 200 nothing more is added. `second` tells whether
        // the id is new. Check and insertion share one lock, so of two threads with the same error
        // just one goes on.
        if (all.sent.size() == kMostSent || !all.sent.insert(id).second) return;
    }
    Report report{std::string(type), std::string(text), std::move(id)};
    engine::on_main_thread() ? post(report) : all.waiting.put(std::move(report));
}

void StatHelper::post_waiting_errors() {
    for (const Report& report : errors().waiting.take()) post(report);
}

std::string StatHelper::StrToMD5(std::string_view text) {
    return CommonProxy::MD5Buffer(as_bytes(text));
}

void StatHelper::AsyncHttpResponse(const HttpRequestResult& result) {
    if (result.Status == 200) {
        VLog::Log("upload error log success, Http Status Code: {0}", result.Status);
    } else {
        VLog::Log("upload error log failed: {0}, Http Status Code: {1}", result.Error,
                  result.Status);
    }
}

bool StatHelper::NeedShowErrorWindow() {
    if (!mErrorPrint) return false;
    Errors& all = errors();
    const std::lock_guard lock(all.mutex);
    return !all.shown.empty();
}

// A copy, since the lock ends with the call. The error stays in its place until
// `RemoveFirstErrorInfo` takes it away and so makes room for a new one.
std::string StatHelper::GetFirstErrorInfo() {
    Errors& all = errors();
    const std::lock_guard lock(all.mutex);
    return all.shown.empty() ? std::string() : all.shown.front();
}

void StatHelper::RemoveFirstErrorInfo() {
    Errors& all = errors();
    const std::lock_guard lock(all.mutex);
    if (!all.shown.empty()) all.shown.pop_front();
}

}  // namespace client
