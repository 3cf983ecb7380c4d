#include "engine/content/background.h"

#include <limits>

#include "engine/scene/frame.h"
#include "engine/threads/worker_pool.h"

namespace engine {
namespace {

constexpr int kWorkers = 2;

struct Background {
    Background() { pool.start(kWorkers, Thread::kUsualStack); }
    ~Background() { Frame::events.remove(listener); }

    void work(int worker) {
        while (const auto job = pool.next(worker)) pool.finish((*job)());
    }
    void deliver() {
        pool.deliver(std::numeric_limits<int>::max(), [](const Outcome& outcome) { outcome(); });
    }

    const int listener = Frame::events.add([this] { deliver(); });
    WorkerPool<std::function<Outcome()>, Outcome> pool{
        "content", [this](int worker) { work(worker); }, std::nullopt};
};

std::optional<Background>& background() {
    static std::optional<Background> running;
    return running;
}

}  // namespace

void run_in_background(std::function<Outcome()> work) {
    if (!background()) background().emplace();
    background()->pool.request(std::move(work));
}

void end_background_work() { background().reset(); }

}  // namespace engine
