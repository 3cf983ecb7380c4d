/*
 * Tries to finish a connection on the caller's thread first: it sends the rest, ends the sending
 * side and discards input. If bytes are still unconfirmed, the connection moves to a detached
 * thread that looks again at intervals until it is over or patience runs out. A shared count of
 * these threads is what `finish_farewells` waits on.
 */
#include "native/farewell.h"

#include <array>
#include <cerrno>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <system_error>
#include <thread>
#include <utility>

namespace native {
namespace {

using Clock = std::chrono::steady_clock;

constexpr std::chrono::seconds kPatience(2);
constexpr std::chrono::milliseconds kBetweenLooks(20);

class Farewell {
public:
    Farewell(Socket socket, ByteQueue outgoing)
        : socket_(std::move(socket)), outgoing_(std::move(outgoing)) {}

    // Whether the peer's system has everything, or never will.
    bool is_over() {
        if (!flush(socket_, outgoing_)) return true;
        // Only once the queue is empty, since nothing can be sent after this.
        if (outgoing_.empty()) ::shutdown(socket_.descriptor(), SHUT_WR);
        return !drop_incoming() || left() == 0;
    }

    void see_through() {
        std::size_t last = left();
        for (Clock::time_point moved = Clock::now(); Clock::now() - moved < kPatience;) {
            // Sleeps first, because `say_farewell` has only just looked.
            std::this_thread::sleep_for(kBetweenLooks);
            if (is_over()) return;
            if (std::exchange(last, left()) != last) moved = Clock::now();
        }
    }

private:
    Socket socket_;
    ByteQueue outgoing_;

    // Bytes that the peer's system hasn't confirmed.
    std::size_t left() const { return outgoing_.bytes().size() + unconfirmed(socket_); }

    // False when the connection is broken.
    bool drop_incoming() const {
        constexpr int kMost = 16;  // at once: a flood mustn't hold up the caller
        std::array<char, 32768> dropped;
        ssize_t length = 1;
        for (int i = 0; i < kMost && length > 0; ++i) {
            length = ::recv(socket_.descriptor(), dropped.data(), dropped.size(), 0);
        }
        // At most 16 * 32768 = 524288 bytes go in one look. A length of 0 means that the peer has
        // ended its side, which is no break: confirmations may still come.
        return length >= 0 || would_wait(errno);
    }
};

// Never destroyed: a thread may still be at it when the process ends.
struct Running {
    std::mutex lock;
    std::condition_variable changed;
    int count = 0;

    static Running& get() {
        static auto* const running = new Running;
        return *running;
    }
    void change(int by) {
        // Changed under the lock, so that a waiter can't miss it between its check and its sleep.
        const std::lock_guard guard(lock);
        count += by;
        changed.notify_all();
    }
};

}  // namespace

void say_farewell(Socket socket, ByteQueue outgoing) {
    auto farewell = std::make_unique<Farewell>(std::move(socket), std::move(outgoing));
    if (farewell->is_over()) return;
    Running& running = Running::get();
    // Counted before the thread starts; otherwise `finish_farewells` could see 0 while one is
    // about to run.
    running.change(1);
    try {
        std::thread([&running, farewell = std::move(farewell)]() mutable {
            farewell->see_through();
            // Gone before the count falls, so whoever waits for 0 finds the connection already
            // released.
            farewell.reset();
            running.change(-1);
        }).detach();
    } catch (const std::system_error&) {  // no thread to be had
        // The thread never ran, so its count is taken back here; the farewell is destroyed along
        // with the lambda that held it.
        running.change(-1);
    }
}

void finish_farewells(std::chrono::milliseconds longest) {
    Running& running = Running::get();
    std::unique_lock guard(running.lock);
    running.changed.wait_for(guard, longest, [&running] { return running.count == 0; });
}

}  // namespace native
