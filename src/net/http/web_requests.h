// `WebRequests`: single transfers beside the HTTP engine, for uploads and pictures. Each has a
// thread of its own, so that a long one holds up nobody.
//
//     WebRequests::Instance().start(
//         [request](engine::StopToken stop) { ... return http_fetch(request); },      // its thread
//         [callback](HttpResponse answer) { callback(answer.error.empty()); });     // main thread
//
// `transfer` works on what it captured by value and on nothing else; it passes `stop` on to what
// takes long, and what it throws becomes the answer's error. `done` hears its result in the next
// `update`, and is also destroyed on the main thread, so it may hold scripts' functions. After
// `shut_down` nobody hears anything.
#pragma once

#include <chrono>
#include <functional>

#include "core/singleton.h"
#include "engine/threads/stop.h"
#include "engine/threads/worker_pool.h"
#include "net/http/http_client.h"

namespace client {

class WebRequests : public Singleton<WebRequests> {
public:
    WebRequests();
    ~WebRequests();

    using Transfer = std::function<HttpResponse(engine::StopToken stop)>;
    using Done = std::function<void(HttpResponse answer)>;

    static constexpr std::chrono::milliseconds kGrace{1000};

    // Main thread, all of them.
    void start(Transfer transfer, Done done);
    void update();         // each frame
    void finish_latest();  // gives what was started just before a moment to go out
    void shut_down();

private:
    struct Job {
        Transfer transfer;
        Done done;
    };
    struct Finished {
        HttpResponse answer;
        Done done;
    };

    engine::StopSource stop_;
    int running_ = 0;
    engine::WorkerPool<Job, Finished> pool_{"web", [this](int worker) { work(worker); },
                                            std::nullopt};

    void work(int worker);
};

}  // namespace client
