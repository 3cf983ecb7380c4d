// Work for other threads, whose outcome comes back to the main thread.
//
//     run_in_background([path] {
//         BundleFile file = read_bundle(path);                  // on a worker
//         return [file = std::move(file)] { show(file); };      // as a frame begins
//     });
//
// Work begins in the order it was given. It takes and returns plain data: engine objects belong to
// the main thread. What waits when the process ends is dropped.
#pragma once

#include <functional>

namespace engine {

using Outcome = std::function<void()>;

void run_in_background(std::function<Outcome()> work);

}  // namespace engine
