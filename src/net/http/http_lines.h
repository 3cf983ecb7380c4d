// The open connections of the HTTP client, each with its transfer state, kept per host. A request
// takes one for its time:
//
//     const HttpLines::Lease line = HttpLines::take(url, leaves_room, stop);
//     if (line) curl_easy_setopt(line->easy, ...);
//
// There are never more than 50 for a host, each with one connection at most. Any thread.
#pragma once

#include <curl/curl.h>

#include <chrono>
#include <memory>
#include <string_view>

#include "engine/threads/stop.h"

namespace client {

struct HttpLine {
    HttpLine();
    ~HttpLine();
    HttpLine(const HttpLine&) = delete;
    HttpLine& operator=(const HttpLine&) = delete;

    // Whether the connection is there for certain: its last answer has only just come, and the
    // server hasn't said goodbye since.
    bool is_surely_open() const;

    CURLM* const multi;
    CURL* const easy;
    bool needs_renewal = false;  // behind a balancer, it may lead to a broken machine
    bool hangs_up = false;       // a kept connection once brought no answer at all

    // Of the connection that is kept, and of its last answer.
    curl_socket_t socket = CURL_SOCKET_BAD;
    std::chrono::steady_clock::time_point answered;
};

class HttpLines {
public:
    struct Host;
    struct GiveBack {
        Host* host = nullptr;
        void operator()(HttpLine* line) const;
    };
    using Lease = std::unique_ptr<HttpLine, GiveBack>;

    // The line used last, or a new one. Waits while all are taken, or all but five for who leaves
    // room; none when `stop` is requested first.
    static Lease take(std::string_view url, bool leaves_room, engine::StopToken stop);

    // Those that are free now connect anew.
    static void distrust(std::string_view url);
};

}  // namespace client
