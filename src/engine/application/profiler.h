// `Profiler`: what the running game uses.
//
//     const Profiler::Memory heap = Profiler::memory();
//     VLog::Log("{0} of {1} MB", heap.in_use >> 20, heap.reserved >> 20);
//
// It reads the heap of the whole process, which takes some microseconds: ask a few times a second.
#pragma once

#include <cstddef>

namespace engine {

template <typename T>
class Describe;

class Profiler {
public:
    struct Memory {
        std::size_t in_use = 0, reserved = 0;  // bytes
    };
    static Memory memory();

    static void describe(Describe<Profiler>& c);
};

}  // namespace engine
