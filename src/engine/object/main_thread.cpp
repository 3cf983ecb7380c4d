/*
 * Linux gives the first thread the process's id; each thread compares once and keeps the answer.
 */
#include "engine/object/main_thread.h"

#include <unistd.h>

namespace engine {

bool on_main_thread() {
    thread_local const bool main = gettid() == getpid();
    return main;
}

}  // namespace engine
