/*
 * Adds up the heap figures of the C library's allocator and offers them to scripts along with the
 * recording.
 */
#include "engine/application/profiler.h"

#include <malloc.h>

#include "engine/object/describe.h"

namespace engine {

Profiler::Memory Profiler::memory() {
    const auto heap = mallinfo2();
    // Large blocks are mapped on their own and missing from the other two figures, so they count
    // in both sums.
    return {heap.uordblks + heap.hblkhd, heap.arena + heap.hblkhd};
}

void Profiler::describe(Describe<Profiler>& c) {
    c.property<[] { return double(memory().in_use); }>("memoryInUse")
        .property<[] { return double(memory().reserved); }>("memoryReserved")
        .function<&Profiler::record>("Record", "path")
        .function<&Profiler::stop_recording>("StopRecording");
}

}  // namespace engine
