/*
 * Starts a POSIX thread that runs a function object, and joins it in the destructor.
 */
#include "engine/threads/thread.h"

#include <unistd.h>

#include <algorithm>
#include <climits>
#include <memory>
#include <system_error>

namespace engine {

namespace {

std::size_t allowed_stack_size(std::size_t wanted) {
    const std::size_t page = sysconf(_SC_PAGESIZE);
    const std::size_t least = std::max<std::size_t>(wanted, PTHREAD_STACK_MIN);
    // Rounds up to whole pages: with pages of 4096, 20000 becomes 5 * 4096 = 20480.
    return (least + page - 1) / page * page;
}

void* run_thread(void* work) noexcept {
    const std::unique_ptr<std::function<void()>> run(static_cast<std::function<void()>*>(work));
    (*run)();
    return nullptr;
}

}  // namespace

Thread::Thread(const std::string& name, std::size_t stack_size, std::function<void()> run) {
    auto work = std::make_unique<std::function<void()>>(std::move(run));
    pthread_attr_t settings;
    pthread_attr_init(&settings);
    pthread_attr_setstacksize(&settings, allowed_stack_size(stack_size));
    const int error = pthread_create(&thread_, &settings, run_thread, work.get());
    pthread_attr_destroy(&settings);
    if (error) throw std::system_error(error, std::generic_category(), "thread " + name);
    // Once started, the thread owns the work and run_thread() deletes it; after a failed start the
    // throw above leaves that to `work`.
    work.release();

    constexpr std::size_t kLongestName = 15;
    // Linux allows 15 characters and the terminator; a longer name would be refused.
    pthread_setname_np(thread_, name.substr(0, kLongestName).c_str());
}

Thread::~Thread() { pthread_join(thread_, nullptr); }

}  // namespace engine
