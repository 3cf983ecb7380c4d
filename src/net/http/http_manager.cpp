#include "net/http/http_manager.h"

#include <algorithm>
#include <limits>

#include "core/files/file_helper_ex.h"
#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/lua/values.h"
#include "engine/object/describe.h"
#include "net/http/confuse_param_util.h"
#include "net/http/http_accessor.h"
#include "net/http/http_address.h"
#include "platform/host_requests.h"

namespace client {

namespace {

constexpr int kSuccess = 1, kFailure = -1;

}  // namespace

void HttpManager::SetUpLoadPath(std::string_view param_name, std::string_view path) {
    param_name_ = param_name;
    upload_path_ = path;
}

void HttpManager::SetUploadFilePath(std::string_view key, std::string_view path) {
    upload_file_paths_.set(key, path);
}

std::string HttpManager::GetUploadFilePathByKey(std::string_view key) const {
    for (const auto& [name, path] : upload_file_paths_) {
        if (name == key) return path;
    }
    return {};
}

void HttpManager::AsyncHttpRequest() {
    const std::string url = is_post_ ? url_ : params_.append_to(url_);
    if (!is_write_file_mode_ && is_enciphered(url)) return request_enciphered(url);

    HttpCallback answered;
    if (is_write_file_mode_) {
        const std::string name = url_.substr(url_.rfind('/') + 1);
        answered = [self = shared_from_this(),
                    path = Util::GetWritablePath(download_path_ + '/' + name)](const auto& result) {
            self->take_file(result, path);
        };
    } else {
        answered = [self = shared_from_this()](const auto& result) {
            self->take_answer(result, false);
        };
    }
    std::optional<HttpForm> form;
    if (is_post_) form = params_.to_form();
    HttpAccessor::Instance().StartRequestGetEx(
        {.Url = escape_params_ && !is_post_ ? params_.append_to(url_, true) : url,
         .Timeout = connect_time_out_,
         .PostForm = std::move(form),
         .RetryTime = retry_count_,
         .Callback = std::move(answered),
         .BecomesFile = is_write_file_mode_,
         .Line = is_report_ ? HttpLine::kReports : HttpLine::kGame});
}

void HttpManager::AsyncHttpGetRequest() {
    VLog::Log("call java DoGetRequest");
    HostRequests::start(params_.append_to(url_), call_back_);
}

bool HttpManager::is_enciphered(std::string_view url) const {
    return ClientInfo::IsPrivateCfuLink && ClientInfo::IsTimeCfuLink && url.find("api") != url.npos;
}

void HttpManager::request_enciphered(const std::string& url) {
    VLog::Log("HttpManager, before gameApiUrl or apiUrl confusing ---> " + mask_address(url));
    const std::string gateway =
        ConfuseParamUtil::ReplaceLinkInterfaceName(url.substr(0, url.find('?')));
    EncryptedForm form{
        ConfuseParamUtil::EncryptLinkParametersPost(url, is_post_ ? params_ : HttpParams())};
    VLog::Log("HttpManager, after gameApiUrl or apiUrl confusing ---> " + mask_address(gateway));
    HttpAccessor::Instance().StartRequestGetEx(
        gateway,
        [self = shared_from_this()](const auto& result) { self->take_answer(result, true); },
        connect_time_out_, retry_count_, {}, std::move(form));
}

void HttpManager::take_answer(const HttpRequestResult& result, bool enciphered) {
    if (result.Status != 200) {
        VLog::Log("AsyncHttpResponse {0} error: {1}", mask_address(url_), result.Error);
        return call_back(kFailure, result.Error);
    }
    if (!enciphered) return call_back(kSuccess, result.Content());

    const auto text = ConfuseParamUtil::GetResultFromBinaryEncryptData(result.Buffer);
    VLog::Log("ConfuseUrl decode data from returning ---> ***");
    call_back(text ? kSuccess : kFailure, text.value_or(""));
}

void HttpManager::take_file(const HttpRequestResult& result, const std::string& path) {
    if (result.Status != 200) return call_back(kFailure, result.Error, false);

    const std::string name = path.substr(path.rfind('/') + 1);
    if (!FileHelperEx::WriteFile(result.Buffer, path, false)) {
        return call_back(kFailure, "can't write " + name, false);
    }
    zClientProxy::UnloadUnusedAssets(1);
    call_back(kSuccess, name);
}

void HttpManager::StartToUploadFile() {
    if (url_.empty()) {
        VLog::LogError("url is null, please check your parament");
        return;
    }
    if (upload_path_.empty() && param_name_.empty()) {
        VLog::LogError("upload_path is null, please check your parament");
        return;
    }
    if (content_type_.empty()) {
        VLog::LogWarning(
            "Warning : content-type is null, it make causes a mistake,  please check your "
            "parament");
    }
    HttpAccessor::Instance().HttpUploadFile(
        url_, upload_path_, param_name_, content_type_, params_.to_form(),
        [self = shared_from_this()](const auto& result) { self->take_answer(result, false); });
}

void HttpManager::call_back(int code, std::string_view text, bool flag) const {
    // A copy: the script may set another from within.
    const CallBack call = call_back_;
    if (call) call(code, text, static_cast<int>(utf16_length(text)), flag);
}

void HttpManager::SetConnectTimeOut(int seconds) {
    constexpr int kMost = std::numeric_limits<int>::max() / 1000;
    connect_time_out_ = std::clamp(seconds, -kMost, kMost) * 1000;
}

void HttpManager::describe(engine::Describe<HttpManager>& c) {
    c.constructor<>()
        .function<&HttpManager::SetConnectTimeOut>("SetConnectTimeOut", "seconds")
        .function<&HttpManager::SetUrl>("SetUrl", "url")
        .function<&HttpManager::GetUrl>("GetUrl")
        .function<&HttpManager::SetRetryCount>("SetRetryCount", "attempts")
        .function<&HttpManager::SetIsPost>("SetIsPost", "post")
        .function<&HttpManager::GetIsPost>("GetIsPost")
        .function<&HttpManager::SetCallBackFunc>("SetCallBackFunc",
                                                 "callBack(code, text, length, flag)")
        .function<&HttpManager::SetLoadPriority>("SetLoadPriority", "priority")
        .function<&HttpManager::SetParams>("SetParams", "key, value")
        .function<&HttpManager::SetWriteFileMode>("SetWriteFileMode", "write")
        .function<&HttpManager::SetDownloadPath>("SetDownloadPath", "path")
        .function<&HttpManager::SetContentType>("SetContentType", "type")
        .function<&HttpManager::SetUpLoadPath>("SetUpLoadPath", "paramName, path")
        .function<&HttpManager::SetUploadFilePath>("SetUploadFilePath", "key, path")
        .function<&HttpManager::GetUploadFilePathByKey>("GetUploadFilePathByKey", "key")
        .function<&HttpManager::AsyncHttpRequest>("AsyncHttpRequest")
        .function<&HttpManager::AsyncHttpGetRequest>("AsyncHttpGetRequest")
        .function<&HttpManager::StartToUploadFile>("StartToUploadFile");
}

}  // namespace client
