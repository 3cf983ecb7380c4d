// The client's HTTP: every request, download and upload goes out through here.
//
//     HttpRequest request{.url = "https://host/res//a.kessab?v=12"};
//     const HttpResponse answer = http_fetch(request);
//     if (answer.error.empty()) use(answer.body);
//
// A call blocks until its answer is there, and may be made on any thread. Connections stay open
// for later requests to the same host, until an answer fails. But a POST, which must never be
// carried out twice, takes such a one only right behind its last answer. There are never more than
// 50 to one host. Further requests wait for a free one, and that wait isn't the server's silence.
//
// Servers must prove who they are: a certificate that doesn't reach a trusted root, has expired or
// names another host fails the request. System proxies aren't used. Redirects are followed. An
// answer that goes on for ever fails.
//
// Nothing here is logged. Whoever logs an address masks it (`net/http/http_address.h`).
#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/threads/stop.h"

namespace client {

// A file may follow the content, and a text the file. It is read as it goes out, so its length
// takes no memory.
struct HttpBody {
    std::string content_type;
    std::string content = {};
    std::string file = {};
    std::string content_behind = {};
};

struct HttpRequest {
    static constexpr std::size_t kFilePiece = 1 << 20;

    // Goes out as written, except for bytes that no request line can hold.
    std::string url = {};

    // With a body the request is a POST, otherwise a GET.
    std::optional<HttpBody> post = {};
    std::vector<std::string> headers = {};  // further ones, each "Name: value"

    // How long nothing may move: while connecting, until the answer begins, and between two pieces
    // of it. A body that keeps coming may take any time. All addresses of a host together have 20
    // seconds at most to take the connection.
    std::chrono::milliseconds time_limit = std::chrono::seconds(15);

    // Asked before connecting, and then each second while nothing moves: a shorter limit that holds
    // by now.
    std::function<std::chrono::milliseconds()> patience = {};

    // Otherwise the connection ends with the answer.
    bool keep_alive = true;

    // As a POST always does. Otherwise, what gets no answer over a connection that was kept goes
    // out again by itself.
    bool goes_once = false;

    // For what comes in crowds: the last five connections to the host stay free for others.
    bool leaves_room = false;

    // Bytes of the body that are here already: only the rest is asked for, and comes. Where a
    // server sends everything all the same, they are passed over.
    std::int64_t held = 0;

    // Offers the server to pack the body. What it then names "gzip" or "deflate" arrives unpacked,
    // any other encoding as it came.
    bool unpack = false;

    // The most bytes of a 2xx answer's body, unpacked and with those that are held already. A
    // longer one fails there.
    static constexpr std::int64_t kLongestInMemory = 64 << 20, kLongestFile = 512 << 20;
    std::int64_t longest = kLongestInMemory;

    // Whether a redirect may lead from https to http: for what is checked in another way.
    bool may_leave_https = false;

    // The most bytes that are taken from the connection at once.
    int buffer_size = 128 * 1024;

    // Ends the request early, from any thread.
    engine::StopToken stop = {};

    // Hears the length of each piece of the body once it is taken, on the thread of the call.
    std::function<void(std::size_t)> received = {};

    // Likewise of each piece of the posted file, just before it goes out; all but the last are
    // `kFilePiece` long.
    std::function<void(std::size_t)> sending = {};
};

struct HttpResponse {
    int status = 0;           // also of a failure; 0 when no answer came
    std::string status_text;  // as the server put it: "Not Found"
    std::string error;        // empty when a 2xx answer came whole
    bool is_too_long = false;
    bool was_cut_off = false;  // the connection failed or stood still, or the request was stopped
    bool timed_out = false;    // it stood still for the time limit
    std::chrono::milliseconds longest_wait{0};  // in which nothing moved; the last if it timed out
    std::vector<std::uint8_t> body;
};

// Fetches into `body`. Bodies of other answers than 2xx are dropped.
HttpResponse http_fetch(const HttpRequest& request);

// Hands each piece of such a body to `take` instead. What that throws ends the request, as its
// error.
HttpResponse http_fetch(const HttpRequest& request,
                        const std::function<void(std::span<const std::uint8_t>)>& take);

// Fetches into a file what that doesn't hold already; where the server has nothing behind that, the
// file starts again. Each piece is in the file before the next is read, and a failure leaves what
// has come, for a later call to go on with. The file is touched only by a 2xx answer; its folder
// must exist.
HttpResponse http_fetch_to_file(const HttpRequest& request, const std::string& path);

// For content that is wrong though its answer was good: connections to the host that are free now
// aren't used again. Behind a balancer, they may lead to a machine that is old or broken.
void http_distrust(const std::string& url);

// The file of trusted roots (PEM) that certificates are checked against from now on, in place of
// the system's.
void set_http_trusted_roots(const std::string& path);

}  // namespace client
