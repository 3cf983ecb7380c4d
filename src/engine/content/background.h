// Work for other threads, whose outcome comes back to the main thread.
//
//     run_in_background([path] {
//         BundleFile file = read_bundle(path);                  // on a worker
//         return [file = std::move(file)] { show(file); };      // as a frame begins
//     });
//
// Work begins in the order it was given. It takes and returns plain data: engine objects belong to
// the main thread, and so do these two functions. What the work has captured ends there too.
#pragma once

#include <functional>

namespace engine {

using Outcome = std::function<void()>;

void run_in_background(std::function<Outcome()> work);

// Waits for the work in hand, and drops its outcomes and all that hasn't begun. The threads end;
// new work starts others.
void end_background_work();

}  // namespace engine
