/*
 * Checks a pool of worker threads, and the stop signal and thread class that go with it. A test
 * puts in requests, workers take them with next() until it returns nothing, pass results to
 * finish(), and the testing thread collects these with deliver(). The tests wait on atomic
 * counters and latches for the workers to get somewhere, and sleep only where the passing of time
 * is itself under test.
 */
#include <gmock/gmock.h>

#include <latch>
#include <thread>

#include "engine/threads/stop.h"
#include "engine/threads/worker_pool.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr std::size_t kStackSize = 8'192'000;

// Doubles numbers, in a pool that counts what it does.
class Doubler {
public:
    explicit Doubler(std::optional<std::chrono::milliseconds> idle_wait = {})
        : pool(
              "double",
              [this](int worker) {
                  ++started;
                  while (const auto number = pool.next(worker)) {
                      // The second argument decides the order of delivery, here the number itself.
                      // The count goes up only after finish(), so a test that has waited for
                      // handled finds the results ready.
                      pool.finish(2 * *number, *number);
                      ++handled;
                  }
                  ++ended;
              },
              idle_wait) {}

    void wait_for(const std::atomic<int>& counter, int count) {
        while (counter < count) std::this_thread::yield();
    }

    std::vector<int> delivered(int limit) {
        std::vector<int> out;
        pool.deliver(limit, [&](int result) { out.push_back(result); });
        return out;
    }

    // Declared before the pool, the counters are set up before it and destroyed after it. The
    // workers write to them, so this order has to stay.
    std::atomic<int> started = 0, handled = 0, ended = 0;
    WorkerPool<int> pool;
};

TEST(WorkerPool, HandsResultsBackInOrderAndInPortions) {
    Doubler doubler;
    for (const int number : {3, 1, 2}) doubler.pool.request(number);
    doubler.pool.start(3, kStackSize);
    doubler.wait_for(doubler.handled, 3);
    // Requested as 3, 1, 2, the results come out as 2, 4 and then 6, whichever of the three
    // workers is quicker. The limit holds for one call and the rest waits for the next.
    EXPECT_THAT(doubler.delivered(2), ElementsAre(2, 4));
    EXPECT_THAT(doubler.delivered(2), ElementsAre(6));
    EXPECT_THAT(doubler.delivered(2), IsEmpty());
}

TEST(WorkerPool, TakesTheMostUrgentRequestFirst) {
    std::vector<int> taken;
    std::latch done(4);
    WorkerPool<int> pool("urgent", [&](int worker) {
        while (const auto number = pool.next(worker)) {
            taken.push_back(*number);
            done.count_down();
        }
    });
    // The smaller second number is served first, and equal ones in the order they came. The pool
    // starts only afterwards, so the worker has all four to choose from.
    pool.request(50, 5);
    pool.request(51, 5);
    pool.request(20, 2);
    pool.request(52, 5);
    // With one worker the vector needs no lock, and the latch makes its last entry visible to this
    // thread.
    pool.start(1, kStackSize);
    done.wait();
    EXPECT_THAT(taken, ElementsAre(20, 50, 51, 52));
}

TEST(WorkerPool, GoesOnAfterAStopWithWhatWaited) {
    Doubler doubler;
    doubler.pool.start(-1, kStackSize);  // scripts may say so; nobody comes
    doubler.pool.start(2, kStackSize);
    // The number is how many workers there should be, not how many to add, so the second call
    // starts nobody and started stays at 2.
    doubler.pool.start(2, kStackSize);
    doubler.pool.stop();
    doubler.wait_for(doubler.ended, 2);
    EXPECT_EQ(doubler.started, 2);
    EXPECT_FALSE(doubler.pool.running());

    // A request made while the pool is stopped waits for the next start. The three new workers
    // bring started to 5.
    doubler.pool.request(1);
    doubler.pool.start(3, kStackSize);
    doubler.wait_for(doubler.handled, 1);
    doubler.wait_for(doubler.started, 5);
    EXPECT_THAT(doubler.delivered(9), ElementsAre(2));

    // Whether a worker has already left or not, a restart keeps the full number at work.
    for (int turn = 0; turn < 50; ++turn) {
        doubler.pool.stop();
        doubler.pool.start(3, kStackSize);
    }
    while (doubler.started - doubler.ended != 3) std::this_thread::yield();
}

TEST(WorkerPool, GivesWhatHasJustBeenBegunTimeToEnd) {
    constexpr std::chrono::milliseconds kGrace(300);
    std::latch begun(1);
    std::atomic<bool> done = false;
    WorkerPool<int> pool("slow", [&](int worker) {
        while (pool.next(worker)) {
            begun.count_down();
            std::this_thread::sleep_for(kGrace / 10);
            done = true;
        }
    });
    pool.request(1);
    // The request is by now as old as the whole grace period. Time has to count from when a worker
    // began it, or finish_latest() would give up before the 30 milliseconds of work are over.
    std::this_thread::sleep_for(kGrace);
    pool.start(1, kStackSize);
    begun.wait();
    pool.finish_latest(kGrace);
    EXPECT_TRUE(done);
}

TEST(WorkerPool, LosesNothingBetweenManyThreads) {
    constexpr int kRequests = 2000;
    Doubler doubler(WorkerPool<int>::kIdleWait);
    doubler.pool.start(4, kStackSize);
    // Even numbers come from this thread and odd ones from the test's own, so requests, results
    // and deliveries overlap.
    const Thread other([&] {
        for (int i = 0; i < kRequests; i += 2) doubler.pool.request(i);
    });
    for (int i = 1; i < kRequests; i += 2) doubler.pool.request(i);
    long sum = 0;
    for (int count = 0; count < kRequests;) {
        doubler.pool.deliver(7, [&](int result) {
            sum += result;
            ++count;
        });
    }
    // The numbers from 0 to 1999 add up to 2000 * 1999 / 2, and doubling cancels the division:
    // 3998000. A result lost or handed out twice would change the sum.
    EXPECT_EQ(sum, long{kRequests} * (kRequests - 1));
}

TEST(Stop, WakesWhoSleepsOnceAndWhoComesLateAtOnce) {
    StopSource source;
    std::latch asleep(1), woken(1);
    int calls = 0;
    {
        // It is gone again before the stop is requested, so it must not be called.
        const StopCallback gone(source.get_token(), [&] { ++calls; });
    }
    const Thread sleeper([&, stop = source.get_token()] {
        const StopCallback wake(stop, [&] { woken.count_down(); });
        // Counted down after the callback is registered, so the request below finds the sleeper
        // ready to be woken.
        asleep.count_down();
        woken.wait();
        EXPECT_TRUE(stop.stop_requested());
    });
    asleep.wait();
    source.request_stop();
    // The stop has already been requested, so the callback runs while it is being constructed. The
    // second request calls nobody again, which leaves calls at 1.
    const StopCallback late(source.get_token(), [&] { ++calls; });
    source.request_stop();
    EXPECT_EQ(calls, 1);
}

TEST(Thread, HasTheStackItWasGiven) {
    std::size_t size = 0;
    {
        const Thread thread("stack", kStackSize, [&] {
            pthread_attr_t settings;
            pthread_getattr_np(pthread_self(), &settings);
            pthread_attr_getstacksize(&settings, &size);
            pthread_attr_destroy(&settings);
        });
        // Neither a name that is too long nor a stack size below the system's minimum may keep a
        // thread from running.
        const Thread tiny("a name longer than the system takes", 1, [] {});
    }
    // Reading size here relies on Thread waiting for its thread when it is destroyed at the end of
    // the block.
    EXPECT_GE(size, kStackSize);
}

}  // namespace
}  // namespace engine
