// A web service on this machine that plays the studio's servers: for tests, benchmarks and the
// sample game. It listens on 127.0.0.1 from its construction to its end, on a free port unless one
// is named, and answers each connection on a thread of its own.
//
//     service::HttpService studio;
//     studio.answer("/config.php", {.body = "status=0"});
//     studio.serve_folder("/res", content);                      // with ranges, at full speed
//     studio.serve_folder("/backup", content, {.pace = 100'000});
//     studio.answer_in_turn("/res//a.kessab", {{.status = 500}, {.cut_after = 1000}, {}});
//     client.start(studio.url("/res"));
//     ...
//     EXPECT_EQ(studio.requests("/res//a.kessab").size(), 3u);
//
// A path is matched exactly as it was sent, escapes and "//" included, without the query. Scripted
// answers go before folders, and where a script leaves the body out, the folder's file is sent.
// Answers in turn are given one for each request, the last for ever.
//
// Everything may be called at any time on any thread.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "native/socket.h"
#include "tools/studio_service/certificates.h"

namespace service {

struct Request {
    std::string method;
    std::string target;                          // path and query, as sent
    std::map<std::string, std::string> headers;  // names in lower case
    std::string body;
    int connection = 0;     // which one it came through, from 1
    int status = 0;         // what it was answered with; 0 before that and for no answer
    std::int64_t sent = 0;  // bytes of the answer's body so far

    std::string path() const { return target.substr(0, target.find('?')); }
    std::string header(const std::string& name) const {
        const auto found = headers.find(name);
        return found == headers.end() ? std::string() : found->second;
    }
    // The fields of a form without files, in their order.
    std::vector<std::pair<std::string, std::string>> form() const;
};

enum class Ranges { kServed, kIgnored, kRefused /* status 416 */ };
enum class Packing { kNone, kGzip, kDeflate };
enum class Fate {
    kAnswered,
    kSilent,   // the request is read, and nothing ever comes
    kRefused,  // the connection is reset at once
};

struct Answer {
    int status = 200;
    std::vector<std::string> headers = {};  // further ones, each "Name: value"
    std::optional<std::string> body = {};
    Packing packing = Packing::kNone;
    Ranges ranges = Ranges::kServed;
    std::chrono::milliseconds delay{0};       // before the answer begins
    std::int64_t pace = 0;                    // bytes of the body a second; 0 for full speed
    std::optional<std::int64_t> cut_after{};  // so many bytes of the body, then it hangs up
    Fate fate = Fate::kAnswered;
    bool ends_connection = false;  // behind the answer, without having said so
};

class HttpService {
public:
    explicit HttpService(int port = 0);
    // Speaks https, with the given certificate.
    explicit HttpService(const Identity& identity, int port = 0);
    ~HttpService();  // hangs up on everybody

    int port() const;
    std::string url(std::string_view path = "") const;  // "http://127.0.0.1:PORT" and the path

    using Script = std::function<Answer(const Request&)>;
    void answer(const std::string& path, Answer answer);
    void answer_in_turn(const std::string& path, std::vector<Answer> answers);
    void answer(const std::string& path, Script script);

    // Sends the files below `folder` for the paths that begin with `prefix`; `manner` says how. Of
    // several prefixes that fit, the longest holds. Paths can't leave the folder.
    void serve_folder(const std::string& prefix, const std::string& folder, Answer manner = {});

    // Every request so far, in the order in which they came; with a path, only those for it.
    std::vector<Request> requests(std::string_view path = "") const;
    void forget_requests();

    // The greatest number of connections that were open at one time.
    int most_connections() const;

private:
    struct Impl;
    const std::unique_ptr<Impl> impl_;
};

// An address on this machine where nobody listens for as long as this object lives: connections to
// it are refused.
class ClosedPort {
public:
    ClosedPort();

    std::string url(std::string_view path = "") const;

private:
    native::Socket socket_;
};

}  // namespace service
