#include "engine/content/background.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/scene/frame.h"

namespace engine {
namespace {

class Workers {
public:
    Workers() {
        for (std::thread& thread : threads_) thread = std::thread([this] { work(); });
        Frame::events.add([this] { deliver(); });
    }

    ~Workers() {
        {
            const std::lock_guard guard(lock_);
            ending_ = true;
        }
        wake_.notify_all();
        for (std::thread& thread : threads_) thread.join();
    }

    void add(std::function<Outcome()> work) {
        {
            const std::lock_guard guard(lock_);
            waiting_.push_back(std::move(work));
        }
        wake_.notify_one();
    }

private:
    void work() {
        std::unique_lock guard(lock_);
        while (true) {
            wake_.wait(guard, [this] { return ending_ || !waiting_.empty(); });
            if (ending_) return;
            const auto work = std::move(waiting_.front());
            waiting_.pop_front();
            guard.unlock();
            Outcome outcome = work();
            guard.lock();
            outcomes_.push_back(std::move(outcome));
        }
    }

    void deliver() {
        std::vector<Outcome> outcomes;
        {
            const std::lock_guard guard(lock_);
            outcomes.swap(outcomes_);
        }
        for (const Outcome& outcome : outcomes) outcome();
    }

    std::mutex lock_;
    std::condition_variable wake_;
    std::deque<std::function<Outcome()>> waiting_;
    std::vector<Outcome> outcomes_;
    bool ending_ = false;
    std::thread threads_[2];
};

}  // namespace

void run_in_background(std::function<Outcome()> work) {
    static Workers workers;
    workers.add(std::move(work));
}

}  // namespace engine
