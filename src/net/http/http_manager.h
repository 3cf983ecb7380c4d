// `HttpManager`: the request that scripts make to the studio's web services.
//
//     request:SetUrl(url); request:SetParams("id", "7"); request:SetCallBackFunc(answered)
//     request:AsyncHttpRequest()
//
// One object can serve several requests; its parameters and callback stay, and the callback that is
// set when an answer comes is the one that hears it. While the client's link switches are on,
// requests to addresses with "api" in them go out enciphered (`ConfuseParamUtil`).
//
// A running request keeps its object alive: make it with `std::make_shared`. Main thread.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "net/http/http_params.h"

namespace engine {
template <typename T>
class Describe;
}

namespace client {

struct HttpRequestResult;

class HttpManager : public std::enable_shared_from_this<HttpManager> {
public:
    // The code is 1 for success and -1 for failure; `length` is that of the text in UTF-16 units.
    // `flag` is false only for a file that couldn't be fetched or written.
    using CallBack = std::function<void(int code, std::string_view text, int length, bool flag)>;

    void SetConnectTimeOut(int seconds);
    const std::string& GetUrl() const { return url_; }
    void SetUrl(std::string_view url) { url_ = url; }
    void SetRetryCount(int attempts) { retry_count_ = attempts; }  // in total
    bool GetIsPost() const { return is_post_; }
    void SetIsPost(bool post) { is_post_ = post; }
    void SetCallBackFunc(CallBack call_back) { call_back_ = std::move(call_back); }
    void SetLoadPriority(int priority) { load_priority_ = priority; }  // kept only
    void SetParams(std::string_view key, std::string_view value) { params_.set(key, value); }

    // Parameters of a GET go out as scripts wrote them, unless this is set.
    void escape_params(bool escape) { escape_params_ = escape; }
    // Goes out on the reports' line (`http_accessor.h`).
    void is_report(bool report) { is_report_ = report; }

    // Saves the answer under the last part of the address, in a folder below the writable one; the
    // text is then the file's name.
    void SetWriteFileMode(bool write) { is_write_file_mode_ = write; }
    void SetDownloadPath(std::string_view path) { download_path_ = path; }

    void SetContentType(std::string_view type) { content_type_ = type; }
    void SetUpLoadPath(std::string_view param_name, std::string_view path);
    // Paths that scripts leave here for themselves.
    void SetUploadFilePath(std::string_view key, std::string_view path);
    std::string GetUploadFilePathByKey(std::string_view key) const;

    void AsyncHttpRequest();
    // A GET that the host activity carries out, never enciphered.
    void AsyncHttpGetRequest();
    void StartToUploadFile();

    static void describe(engine::Describe<HttpManager>& c);

private:
    int connect_time_out_ = 0;
    std::string url_;
    bool is_post_ = false;
    CallBack call_back_;
    int load_priority_ = 0;
    bool is_write_file_mode_ = false;
    std::string download_path_;
    int retry_count_ = 1;
    std::string upload_path_;
    HttpParams params_;
    HttpParams upload_file_paths_;
    std::string content_type_;
    std::string param_name_;
    bool escape_params_ = false;
    bool is_report_ = false;

    bool is_enciphered(std::string_view url) const;
    void request_enciphered(const std::string& url);
    void take_answer(const HttpRequestResult& result, bool enciphered);
    void take_file(const HttpRequestResult& result, const std::string& path);
    void call_back(int code, std::string_view text, bool flag = true) const;
};

}  // namespace client
