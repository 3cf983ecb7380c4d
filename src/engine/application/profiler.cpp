#include "engine/application/profiler.h"

#include <malloc.h>

#include "engine/object/describe.h"

namespace engine {

Profiler::Memory Profiler::memory() {
    const auto heap = mallinfo2();
    return {heap.uordblks + heap.hblkhd, heap.arena + heap.hblkhd};
}

void Profiler::describe(Describe<Profiler>& c) {
    c.property<[] { return double(memory().in_use); }>("memory_in_use")
        .property<[] { return double(memory().reserved); }>("memory_reserved")
        .function<&Profiler::record>("record")
        .function<&Profiler::stop_recording>("stop_recording");
}

}  // namespace engine
