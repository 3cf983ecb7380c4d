/*
 * Keeps an exclusive `flock` on the home folder itself, through a descriptor that stays open as
 * long as the object.
 */
#include "app/desktop/home_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <stdexcept>
#include <thread>

namespace client {

HomeLock::HomeLock(const std::string& home) : folder_(::open(home.c_str(), O_RDONLY | O_CLOEXEC)) {
    // Fifty tries with pauses of 20 ms wait about one second in all. After that the constructor
    // closes the descriptor itself, because no destructor runs for an object whose constructor
    // throws.
    constexpr int kAttempts = 50;
    constexpr std::chrono::milliseconds kPause(20);
    for (int attempt = 0; attempt < kAttempts; ++attempt) {
        // A disk that has no locks is no reason not to play.
        if (::flock(folder_, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return;
        std::this_thread::sleep_for(kPause);
    }
    ::close(folder_);
    throw std::runtime_error("another client is running in " + home +
                             "; end it, or give this one a --home of its own");
}

HomeLock::~HomeLock() { ::close(folder_); }

}  // namespace client
