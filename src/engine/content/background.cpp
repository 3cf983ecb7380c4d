/*
 * Runs work on two threads and calls each outcome on the main thread as a frame begins. A job goes
 * from the request to a worker and back through the pool, until the frame's listener delivers it.
 * Pool and listener are made by the first request and last until `end_background_work`; a later
 * request makes new ones.
 */
#include "engine/content/background.h"

#include <limits>

#include "engine/reset.h"
#include "engine/scene/frame.h"
#include "engine/threads/worker_pool.h"

namespace engine {
namespace {

constexpr int kWorkers = 2;

// Comes back whole, so that what the work has captured ends on the main thread.
struct Job {
    std::function<Outcome()> work;
    Outcome outcome = {};
};

struct Background {
    // The threads start in the body, when all members are constructed, because `work` uses the
    // pool at once.
    Background() { pool.start(kWorkers, Thread::kUsualStack); }
    ~Background() { Frame::events.remove(listener); }

    void work(int worker) {
        while (auto next = pool.next(worker)) {
            std::unique_ptr<Job> job = std::move(*next);
            job->outcome = job->work();
            pool.finish(std::move(job));
        }
    }
    void deliver() {
        // Without a limit: whatever has finished by now is delivered in this one frame.
        pool.deliver(std::numeric_limits<int>::max(), [](auto job) { job->outcome(); });
    }

    const int listener = Frame::events.add([this] { deliver(); });
    WorkerPool<std::unique_ptr<Job>> pool{"content", [this](int worker) { work(worker); },
                                          std::nullopt};
};

std::optional<Background>& background() {
    static std::optional<Background> running;
    return running;
}

const Reset reset{[] { end_background_work(); }};

}  // namespace

void run_in_background(std::function<Outcome()> work) {
    if (!background()) background().emplace();
    background()->pool.request(std::make_unique<Job>(Job{std::move(work)}));
}

void end_background_work() { background().reset(); }

}  // namespace engine
