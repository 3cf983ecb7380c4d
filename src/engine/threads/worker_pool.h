// `WorkerPool`: threads that work off requests, and hand results back to the main thread's frame.
// The owner writes what one worker does, from its first line to its last:
//
//     WorkerPool<Request, Result> pool{"http", [this](int worker) {
//         std::vector<char> buffer(4096);
//         while (auto request = pool.next(worker)) pool.finish(fetch(*request, buffer));
//     }};
//     pool.start(2, 8'192'000);
//     pool.request(std::move(request));                    // any thread
//     pool.deliver(1, [](Result result) { ... });          // each frame
//     pool.stop();
//
// Requests and results have an order: the smallest comes first, equal ones as they arrived. The two
// queues have a lock each, which is never held while a request is worked on or a result delivered.
//
// `stop` lets every worker finish what it has in hand, and a worker may look at `running` to end
// sooner. What still waits stays there: `start` goes on with it. The destructor stops the workers
// and waits for them. `start`, `stop` and what waits for requests belong to the main thread.
#pragma once

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/threads/thread.h"

namespace engine {

template <typename Request, typename Result = Request>
class WorkerPool {
public:
    using Work = std::function<void(int worker)>;
    using Order = std::uint64_t;

    // An idle worker looks for a request again after `idle_wait` at the latest; without one it
    // sleeps until it is woken.
    static constexpr std::chrono::milliseconds kIdleWait{500};
    WorkerPool(std::string name, Work work,
               std::optional<std::chrono::milliseconds> idle_wait = kIdleWait)
        : name_(std::move(name)), work_(std::move(work)), idle_wait_(idle_wait) {}

    ~WorkerPool() {
        stop();
        for (Worker& worker : workers_) worker.thread.reset();
    }

    // Brings the workers up to `count`, numbered from 0. Those at work go on; those that have been
    // told to end are replaced.
    void start(int count, std::size_t stack_size) {
        std::vector<std::unique_ptr<Thread>> ending;
        {
            const std::lock_guard lock(request_lock_);
            running_ = true;
            workers_.resize(std::max(static_cast<int>(workers_.size()), count));
            for (Worker& worker : workers_) {
                if (std::exchange(worker.leaving, false))
                    ending.push_back(std::move(worker.thread));
            }
        }
        ending.clear();
        for (int i = 0; i < count; ++i) {
            if (workers_[i].thread) continue;
            workers_[i].thread = std::make_unique<Thread>(name_ + std::to_string(i), stack_size,
                                                          [this, i] { work_(i); });
        }
    }

    void stop() {
        {
            const std::lock_guard lock(request_lock_);
            running_ = false;
        }
        wake_.notify_all();
    }

    bool running() const { return running_; }

    // Until the workers have done all that was requested, but no longer than that. False when
    // something is left.
    bool wait(std::chrono::milliseconds longest) {
        std::unique_lock lock(request_lock_);
        return idle_.wait_for(lock, longest, [this] {
            return requests_.empty() && std::ranges::none_of(workers_, &Worker::busy);
        });
    }

    // Gives requests that came or were begun within the last `grace` the rest of that time, and all
    // of it to those that nobody has begun yet.
    void finish_latest(std::chrono::milliseconds grace) {
        const Clock::duration left = [&]() -> Clock::duration {
            const std::lock_guard lock(request_lock_);
            return requests_.empty() ? latest_ + grace - Clock::now() : grace;
        }();
        if (left > left.zero()) wait(std::chrono::ceil<std::chrono::milliseconds>(left));
    }

    void request(Request request, Order order = 0) {
        {
            const std::lock_guard lock(request_lock_);
            latest_ = Clock::now();
            requests_.emplace(order, std::move(request));
        }
        wake_.notify_one();
    }

    // For a worker: the next request, as soon as there is one; none when the worker is to end.
    std::optional<Request> next(int worker) {
        std::unique_lock lock(request_lock_);
        workers_[worker].busy = false;
        if (requests_.empty()) idle_.notify_all();
        while (running_ && requests_.empty()) {
            if (idle_wait_) {
                wake_.wait_for(lock, *idle_wait_);
            } else {
                wake_.wait(lock);
            }
        }
        if (!running_) {
            workers_[worker].leaving = true;
            return {};
        }
        workers_[worker].busy = true;
        latest_ = Clock::now();
        return std::move(requests_.extract(requests_.begin()).mapped());
    }

    // For a worker that does many in one go: all that wait behind its `next`.
    std::vector<Request> rest() {
        const std::lock_guard lock(request_lock_);
        std::vector<Request> all;
        for (auto& [order, request] : requests_) all.push_back(std::move(request));
        requests_.clear();
        return all;
    }

    // Queues a result for the main thread; any thread.
    void finish(Result result, Order order = 0) {
        const std::lock_guard lock(result_lock_);
        results_.emplace(order, std::move(result));
    }

    // Hands at most `limit` results to `use`, which may call anything here. Those that come in
    // meanwhile wait for the next call.
    template <typename Use>
    void deliver(int limit, Use use) {
        Queue<Result> taken;
        {
            const std::lock_guard lock(result_lock_);
            for (; limit > 0 && !results_.empty(); --limit) {
                taken.insert(taken.end(), results_.extract(results_.begin()));
            }
        }
        for (auto& [order, result] : taken) use(std::move(result));
    }

    void drop_requests() {
        const std::lock_guard lock(request_lock_);
        requests_.clear();
    }

    void drop_results() {
        const std::lock_guard lock(result_lock_);
        results_.clear();
    }

private:
    using Clock = std::chrono::steady_clock;
    template <typename T>
    using Queue = std::multimap<Order, T>;

    struct Worker {
        std::unique_ptr<Thread> thread;
        bool busy = false;     // has a request in hand
        bool leaving = false;  // has been told to end
    };

    const std::string name_;
    const Work work_;
    const std::optional<std::chrono::milliseconds> idle_wait_;

    std::mutex request_lock_;  // guards the requests, the workers' marks and changes of `running_`
    std::condition_variable wake_, idle_;
    std::atomic<bool> running_ = false;
    Queue<Request> requests_;
    Clock::time_point latest_;  // when one last came or was begun

    std::mutex result_lock_;
    Queue<Result> results_;

    std::vector<Worker> workers_;
};

}  // namespace engine
