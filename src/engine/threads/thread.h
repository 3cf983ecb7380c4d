// `Thread`: a thread with a name and a stack of a given size. Its end is waited for by the
// destructor; it is told to end by whoever gave it its work.
#pragma once

#include <pthread.h>

#include <cstddef>
#include <functional>
#include <string>
#include <utility>

namespace engine {

class Thread {
public:
    static constexpr std::size_t kUsualStack = 8 << 20;

    // A stack smaller than the system allows becomes the smallest. Throws std::system_error when
    // the system has no thread to give. What `run` throws ends the process.
    Thread(const std::string& name, std::size_t stack_size, std::function<void()> run);
    explicit Thread(std::function<void()> run) : Thread("worker", kUsualStack, std::move(run)) {}
    ~Thread();
    Thread(const Thread&) = delete;
    Thread& operator=(const Thread&) = delete;

private:
    pthread_t thread_;
};

}  // namespace engine
