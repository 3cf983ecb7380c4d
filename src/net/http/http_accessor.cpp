/*
 * Runs HTTP requests on worker threads and brings their results back to the main thread. A request
 * goes into the pool that its line names; `work` takes it out there, `attempt` makes one exchange
 * of it, and the result goes to `pool_`, whichever pool the request came from. `OnUpdate` takes
 * results from there and either calls back or sends a failed request round again through
 * `StartRequestGetEx`. Uploads run in `WebRequests` and join the others at the same finish queue.
 */
#include "net/http/http_accessor.h"

#include <algorithm>

#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "core/text/text.h"
#include "net/http/http_address.h"
#include "net/http/post_file.h"
#include "net/http/web_requests.h"

namespace client {

namespace {

// That go out side by side as the game ends.
constexpr int kLastReports = 8;

// An answer that broke off has a good status, but is no answer.
int status_of(const HttpResponse& answer) {
    constexpr int kNoStatus = 404;
    // With an error, 503 stays 503, while 200 and 0 both become 404; without one the status passes
    // unchanged.
    return answer.error.empty() || answer.status > 200 ? answer.status : kNoStatus;
}

HttpBody enciphered_body(const Bytes& data) {
    return {"application/x-www-form-urlencoded", std::string(as_text(data))};
}

}  // namespace

const engine::Reset HttpAccessor::reset_{threadNum, threadStackSize};

std::string HttpRequestResult::Content() const { return valid_utf8(as_text(Buffer)); }

HttpAccessor::HttpAccessor() = default;
HttpAccessor::~HttpAccessor() = default;

void HttpAccessor::Start() {
    pool_.start(threadNum, threadStackSize);
    reports_.start(1, threadStackSize);
    launch_.start(2, threadStackSize);  // the service has two addresses
    VLog::Log("key-path>>>>HttpRequest Start With {0} Thread", threadNum);
}

// The order matters: `finish_latest` needs workers and a token that isn't stopped yet, since
// `attempt` gives that token to each exchange. Stopping it then breaks off the exchanges that
// still run, before the pools are stopped.
void HttpAccessor::OnDestroy() {
    VLog::Log("HttpAccessor OnDestroy");
    finish_latest();
    stop_.request_stop();
    pool_.stop();
    reports_.stop();
    launch_.stop();
    WebRequests::Instance().shut_down();
}

// With `threadNum` at 1 this asks for two workers. `launch_` gets neither more workers nor time
// here.
void HttpAccessor::finish_latest() {
    pool_.start(threadNum + 1, threadStackSize);  // one that no slow answer holds up
    reports_.start(kLastReports, threadStackSize);
    pool_.finish_latest(WebRequests::kGrace);
    reports_.finish_latest(WebRequests::kGrace);
    WebRequests::Instance().finish_latest();
}

// `Line` and `BecomesFile` keep their defaults, so a request made this way goes to `pool_`.
int HttpAccessor::StartRequestGetEx(std::string_view url, HttpCallback callback, int timeout,
                                    int retry, std::optional<HttpForm> postForm,
                                    std::optional<EncryptedForm> encryptedForm) {
    return StartRequestGetEx({.Url = std::string(url),
                              .Timeout = timeout,
                              .PostForm = std::move(postForm),
                              .RetryTime = retry,
                              .Callback = std::move(callback),
                              .EncryptedForm = std::move(encryptedForm)});
}

int HttpAccessor::StartRequestGetEx(HttpRequestData request) {
    // Kept apart because the request is moved away before the return. The counter has no lock, so
    // this must stay on the main thread.
    const int id = request.Id = _requestId++;
    VLog::Log("[KeyPath]Http Request Enqueue {0}", mask_address(request.Url));
    pool_of(request.Line).request(std::move(request));
    return id;
}

HttpAccessor::Pool& HttpAccessor::pool_of(HttpLine line) {
    if (line == HttpLine::kReports) return reports_;
    return line == HttpLine::kLaunch ? launch_ : pool_;
}

// Takes results from the workers of all three pools, so `pool_` alone sets the order of delivery.
// A failed attempt leaves `Url` empty, so its log line shows no address.
void HttpAccessor::AddToFinishQueue(HttpRequestResult result) {
    VLog::Log("Http Response, status = {0}, url = {1} ", result.Status, mask_address(result.Url));
    pool_.finish(std::move(result));
}

void HttpAccessor::OnUpdate() {
    if (stop_.stop_requested()) return;  // the frame that ends the game comes here once more
    WebRequests::Instance().update();
    pool_.deliver(1, [this](HttpRequestResult result) {
        // `attempt` has already counted the failure: with `RetryTime` 3 the failures leave 2, 1
        // and 0, so two go round again and the third reaches the callback.
        if (result.Error.empty() || result.Request.RetryTime < 1) {
            // Moved out first, so the result that the callback sees no longer carries it; an empty
            // callback is skipped.
            if (const HttpCallback callback = std::move(result.Request.Callback)) callback(result);
            return;
        }
        VLog::Log("[KeyPath]HttpAccessor Retry Request :{0}", mask_address(result.Request.Url));
        StartRequestGetEx(std::move(result.Request));
    });
}

void HttpAccessor::HttpUploadFile(const std::string& url, const std::string& file,
                                  const std::string& paramName, const std::string& contentType,
                                  HttpForm form, HttpCallback callback) {
    VLog::Log("Uploading {0} to {1}", file, mask_address(url));
    WebRequests::Instance().start(
        [=](engine::StopToken stop) {
            HttpResponse answer = post_file(url, form, paramName, file, contentType, stop);
            if (answer.error.empty() && answer.status != 200) {
                answer.error =
                    "the upload was answered with status " + std::to_string(answer.status);
            }
            return answer;
        },
        [url, callback = std::move(callback)](HttpResponse answer) {
            if (!answer.error.empty()) {
                VLog::LogWarningOrError("Error uploading file :{0}", answer.error);
            }
            HttpAccessor& engine = Instance();
            // `Request` has `RetryTime` 0, so `OnUpdate` passes even a failure straight to the
            // callback.
            engine.AddToFinishQueue({.Id = engine._requestId++,
                                     .Url = url,
                                     .Status = status_of(answer),
                                     .Buffer = std::move(answer.body),
                                     .Error = std::move(answer.error),
                                     .Request = {.Callback = callback}});
        });
}

void HttpAccessor::work(Pool& pool, int worker) {
    VLog::Log("HttpRequest Thread {0} Start", worker);
    while (std::optional<HttpRequestData> request = pool.next(worker)) {
        AddToFinishQueue(attempt(std::move(*request)));
    }
}

// Takes the request whole and returns it inside the result, so that `OnUpdate` can send it again.
HttpRequestResult HttpAccessor::attempt(HttpRequestData request) const {
    HttpRequest http{.url = request.Url,
                     .goes_once = true,  // or one attempt may be two
                     .unpack = true,
                     .stop = stop_.get_token()};
    if (request.BecomesFile) http.longest = HttpRequest::kLongestFile;
    if (request.Timeout > 0) http.time_limit = std::chrono::milliseconds(request.Timeout);

    HttpResponse answer;
    // Nothing is sent here, yet it counts as a failed attempt and is tried again while attempts
    // remain.
    if (request.EncryptedForm && !request.EncryptedForm->needSendOutData) {
        answer.error = "the request couldn't be enciphered";
        VLog::Log("http request Exception {0} error {1}", mask_address(request.Url), answer.error);
    } else {
        if (request.EncryptedForm) {
            http.headers.push_back("Accept-EnVersion: " + std::string(ClientInfo::EnVersion));
            http.post = enciphered_body(*request.EncryptedForm->needSendOutData);
        } else if (request.PostForm) {
            http.post = request.PostForm->encode();
        }
        answer = http_fetch(http);
        if (!answer.error.empty()) {
            VLog::Log("http request WebException {0} error {1}", mask_address(request.Url),
                      answer.error);
        }
    }

    HttpRequestResult result{.Id = request.Id, .Status = status_of(answer), .Error = answer.error};
    if (answer.error.empty()) {
        result.Url = request.Url;
        result.Buffer = std::move(answer.body);
    } else {
        // A negative count is treated as 0, which gives -1 here; like a count of 1, which gives 0,
        // it means a single attempt.
        request.RetryTime = std::max(request.RetryTime, 0) - 1;
    }
    result.Request = std::move(request);
    return result;
}

}  // namespace client
