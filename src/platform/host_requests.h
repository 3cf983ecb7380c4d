// `HostRequests`: web requests that the host activity carries out for scripts.
//
//     HostRequests::start(url, [](int status, std::string_view text, int length, bool) { ... });
//
// They run side by side where the host can tell their answers apart (`HostActivity::fetch`).
// Otherwise each request goes out once the one before is answered, or given up after a minute. Each
// callback is called once. Main thread.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace client {

class HostRequests {
public:
    // The status is 1, or -1 for a request that failed; `length` is that of the text in UTF-16
    // units.
    using CallBack = std::function<void(int status, std::string_view text, int length, bool flag)>;

    static void start(std::string url, CallBack call_back);

    // By `PlatformMsgHandler`: the host's answer, and each frame.
    static void take_answer(std::string_view text);
    static void update();
};

}  // namespace client
