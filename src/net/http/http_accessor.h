// `HttpAccessor`: the client's engine for plain HTTP requests.
//
//     HttpAccessor::Instance().StartRequestGetEx(url, [](const HttpRequestResult& result) {
//         if (result.Error.empty()) read(result.Content());
//     }, 15000, 3);
//
// Requests wait in one queue and go out on `threadNum` workers. Each frame, `OnUpdate` hands at
// most one result to its callback, in the order in which they finished. A failed request goes back
// into the queue until its attempts are spent; only the last failure is heard. All of it belongs to
// the main thread.
//
// Reports to the studio have a line of their own, a queue with its workers: however long their
// service takes, the game's requests don't wait for it. So do the questions what to update, which
// don't wait for the game's requests.
//
// Addresses go into the log with their values masked.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "core/data/bytes.h"
#include "core/singleton.h"
#include "engine/reset.h"
#include "engine/threads/stop.h"
#include "engine/threads/worker_pool.h"
#include "net/http/http_form.h"

namespace client {

struct HttpRequestResult;
using HttpCallback = std::function<void(const HttpRequestResult&)>;

// A body that is enciphered already. Without data the request fails.
struct EncryptedForm {
    std::optional<Bytes> needSendOutData;
};

// Who waits for the answer: the game's scripts, nobody, or the whole game.
enum class HttpLine { kGame, kReports, kLaunch };

// Sent as a POST when it has a form; the enciphered one goes before the other.
struct HttpRequestData {
    int Id = 0;  // a new one for each attempt
    std::string Url = {};
    int Timeout = 0;  // milliseconds in which nothing moves; 0 for the client's normal limit
    std::optional<HttpForm> PostForm = {};
    int RetryTime = 0;  // attempts left; the first is always made
    HttpCallback Callback = {};
    std::optional<client::EncryptedForm> EncryptedForm = {};
    bool BecomesFile = false;  // so that the answer may be longer
    HttpLine Line = HttpLine::kGame;
};

struct HttpRequestResult {
    int Id = 0;
    std::string Url = {};  // empty after a failure
    int Status = 0;        // 404 for failures without an HTTP status
    Bytes Buffer = {};
    std::string Error = {};  // empty after a success
    HttpRequestData Request = {};

    std::string Content() const;  // the body as text, with U+FFFD for what isn't UTF-8
};

class HttpAccessor : public Singleton<HttpAccessor> {
public:
    HttpAccessor();
    ~HttpAccessor();

    // Set before `Start`.
    static inline int threadNum = 1;
    static inline int threadStackSize = 8'192'000;  // bytes; for uploads too

    void Start();
    void OnUpdate();  // each frame
    // Breaks off what is running; nobody hears of it. What was asked for or reported just before,
    // such as by the scripts' "Stop", first has a second to go out.
    void OnDestroy();
    // Gives that second, also to uploads, and goes on: the host may end the process when it
    // restarts the game.
    void finish_latest();

    // Returns the request's id.
    int StartRequestGetEx(std::string_view url, HttpCallback callback, int timeout, int retry,
                          std::optional<HttpForm> postForm = {},
                          std::optional<EncryptedForm> encryptedForm = {});
    int StartRequestGetEx(HttpRequestData request);

    // Posts a file behind the form's text fields, beside the queue and without further attempts.
    // Any other status than 200 is a failure.
    void HttpUploadFile(const std::string& url, const std::string& file,
                        const std::string& paramName, const std::string& contentType, HttpForm form,
                        HttpCallback callback);

    std::int64_t GetByteDownloaded(int /*id*/) const { return 0; }  // isn't counted

    void AddToFinishQueue(HttpRequestResult result);  // any thread

private:
    using Pool = engine::WorkerPool<HttpRequestData, HttpRequestResult>;

    int _requestId = 0;
    engine::StopSource stop_;
    Pool pool_{"http", [this](int i) { work(pool_, i); }};  // the game's, and all results
    Pool reports_{"report", [this](int i) { work(reports_, i); }};
    Pool launch_{"launch", [this](int i) { work(launch_, i); }};

    Pool& pool_of(HttpLine line);
    void work(Pool& pool, int worker);
    HttpRequestResult attempt(HttpRequestData request) const;
    static const engine::Reset reset_;
};

}  // namespace client
