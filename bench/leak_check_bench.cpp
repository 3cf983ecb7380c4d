#include <unistd.h>

#include <cstdlib>

#include "bench/ratio.h"
#include "diag/stats/performance_module.h"
#include "engine/scene/scene_object.h"

namespace {

void make_objects(int count) {
    for (int i = 0; i < count / 2; ++i) engine::SceneObject::create();  // each with its transform
}

void check_for_leaks() {
    client::PerformanceModule& module = client::PerformanceModule::Instance();
    module.BeginObjectLeakChecks();
    module.EndObjectLeakChecks();
}

// One process can't have both numbers of objects, so another one does the yardstick's work whenever
// it gets a byte, and answers with one.
const bench::Group leaks([] {
    int work[2], done[2];
    if (pipe(work) != 0 || pipe(done) != 0) return;
    char byte = 0;
    if (fork() == 0) {
        close(work[1]);
        make_objects(10'000);
        while (read(work[0], &byte, 1) == 1) {
            for (int i = 0; i < 10; ++i) check_for_leaks();
            if (write(done[1], &byte, 1) != 1) break;
        }
        _exit(0);
    }
    make_objects(100'000);
    bench::ratio("a leak check among 100,000 objects, to ten among 10,000", 2, check_for_leaks,
                 [&] {
                     if (write(work[1], &byte, 1) != 1 || read(done[0], &byte, 1) != 1)
                         std::abort();
                 });
});

}  // namespace
