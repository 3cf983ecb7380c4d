#include "net/http/http_lines.h"

#include <poll.h>

#include <condition_variable>
#include <map>
#include <mutex>
#include <new>
#include <string>
#include <vector>

#include "core/text/text.h"

namespace client {

namespace {

constexpr int kMostLinesPerHost = 50, kRoom = 5;
constexpr std::chrono::milliseconds kSurelyOpen(250), kForGoodbye(5);

std::string host_of(std::string_view url) {
    const std::size_t scheme = url.find("://");
    const std::size_t begin = scheme == url.npos ? 0 : scheme + 3;
    return in_lower_case(url.substr(0, url.find_first_of("/?#", begin)));
}

void start_curl() {
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (started != CURLE_OK) throw std::bad_alloc();
}

}  // namespace

struct HttpLines::Host {
    std::vector<std::unique_ptr<HttpLine>> idle;
    int taken = 0;
};

namespace {

struct Hosts {
    std::mutex lock;
    std::condition_variable line_came_back;
    std::map<std::string, HttpLines::Host> by_name;  // entries stay for good: leases point to them
};

// Never destroyed: a worker may still be in a request when the process ends.
Hosts& hosts() {
    static Hosts* const hosts = new Hosts;
    return *hosts;
}

}  // namespace

HttpLine::HttpLine()
    : multi((start_curl(), curl_multi_init())), easy(multi ? curl_easy_init() : nullptr) {
    if (!easy) {
        curl_multi_cleanup(multi);
        throw std::bad_alloc();
    }
    // A line is one connection, so that the count of lines is that of connections. A new one ends
    // the one that was kept.
    curl_multi_setopt(multi, CURLMOPT_MAXCONNECTS, 1L);
    curl_multi_setopt(multi, CURLMOPT_MAX_TOTAL_CONNECTIONS, 1L);
}

HttpLine::~HttpLine() {
    curl_easy_cleanup(easy);
    curl_multi_cleanup(multi);
}

bool HttpLine::is_surely_open() const {
    if (hangs_up || socket == CURL_SOCKET_BAD) return false;
    if (std::chrono::steady_clock::now() - answered > kSurelyOpen) return false;
    pollfd goodbye{.fd = socket, .events = POLLIN, .revents = 0};
    return ::poll(&goodbye, 1, kForGoodbye.count()) == 0;
}

HttpLines::Lease HttpLines::take(std::string_view url, bool leaves_room, engine::StopToken stop) {
    Hosts& all = hosts();
    const engine::StopCallback wake(stop, [&all] {
        const std::lock_guard guard(all.lock);
        all.line_came_back.notify_all();
    });
    std::unique_lock guard(all.lock);
    Host& host = all.by_name[host_of(url)];
    const int most = kMostLinesPerHost - (leaves_room ? kRoom : 0);
    const auto has_room = [&] { return host.taken < most; };
    all.line_came_back.wait(guard, [&] { return has_room() || stop.stop_requested(); });
    if (!has_room()) return Lease(nullptr, {&host});
    std::unique_ptr<HttpLine> line;
    if (host.idle.empty()) {
        line = std::make_unique<HttpLine>();
    } else {
        line = std::move(host.idle.back());
        host.idle.pop_back();
    }
    ++host.taken;
    return Lease(line.release(), {&host});
}

void HttpLines::distrust(std::string_view url) {
    Hosts& all = hosts();
    const std::lock_guard guard(all.lock);
    for (const auto& line : all.by_name[host_of(url)].idle) line->needs_renewal = true;
}

void HttpLines::GiveBack::operator()(HttpLine* line) const {
    Hosts& all = hosts();
    {
        const std::lock_guard guard(all.lock);
        host->idle.emplace_back(line);
        --host->taken;
    }
    all.line_came_back.notify_all();
}

}  // namespace client
