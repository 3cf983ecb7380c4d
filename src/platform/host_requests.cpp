/*
 * Sends web requests through the host activity and brings the answers back to their callbacks. A
 * request that `fetch` doesn't take joins a queue, whose first entry alone is with the host: an
 * answer here names no request, so it counts for the first. `update` gives that entry up when its
 * time is over.
 */
#include "platform/host_requests.h"

#include <algorithm>
#include <deque>

#include "core/text/text.h"
#include "engine/application/time.h"
#include "engine/reset.h"
#include "platform/host_activity.h"
#include "platform/platform_sdk.h"

namespace client {
namespace {

constexpr float kLongest = 60;  // seconds

struct Request {
    std::string url;
    HostRequests::CallBack call_back;
};
std::deque<Request> requests;  // the first is the host's
float waited = 0;

const engine::Reset reset{requests, waited};

void hand_over_first() {
    waited = 0;
    // A copy: the host may answer at once.
    const std::string url = requests.front().url;
    PlatformSDK::Instance().CallPlatformFunc("DoGetRequest", url);
}

void answer(const HostRequests::CallBack& call, std::string_view text) {
    if (!call) return;
    if (text.empty() || text == "error") {
        call(-1, "", 0, true);
    } else {
        call(1, text, static_cast<int>(utf16_length(text)), true);
    }
}

}  // namespace

void HostRequests::start(std::string url, CallBack call_back) {
    const auto answered = [call_back](const std::string& text) { answer(call_back, text); };
    if (HostActivity::current().fetch(url, answered)) return;
    requests.push_back({std::move(url), std::move(call_back)});
    // A size of 1 means that nothing was with the host. Otherwise `take_answer` sends this one in
    // its turn.
    if (requests.size() == 1) hand_over_first();
}

void HostRequests::take_answer(std::string_view text) {
    if (requests.empty()) return;
    const CallBack call = std::move(requests.front().call_back);
    requests.pop_front();
    // The next one goes out before the callback runs. A callback that starts a request on an empty
    // queue sends it itself; handing over after that would send it twice.
    if (!requests.empty()) hand_over_first();
    answer(call, text);
}

void HostRequests::update() {
    if (requests.empty()) return;
    // The host may have answered while the game slept, which says nothing of the next request.
    waited += std::min(engine::Time::unscaled_delta(), 1.0f);
    // A frame adds at most 1 second, so giving up takes at least 61 frames, however long one of
    // them was.
    if (waited > kLongest) take_answer("error");
}

}  // namespace client
