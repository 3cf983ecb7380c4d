/*
 * Keeps freed blocks in linked lists, one for each rounded size, with the link written into the
 * idle block itself. `operator new` takes the first block of its list and `operator delete` puts
 * one back, so both must be told the same size.
 */
#include "engine/object/recycled.h"

#include <array>
#include <new>

namespace engine {
namespace {

#if defined(__has_feature)
#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
#define ENGINE_SANITIZED
#endif
#endif

#ifdef ENGINE_SANITIZED
// With no room for idle bytes, a block of any size above 0 goes straight back to the heap.
constexpr std::size_t kMostIdle = 0;
#else
constexpr std::size_t kMostIdle = 8 << 20;
#endif
constexpr std::size_t kStep = 16, kLargest = 4096;

struct Idle {
    Idle* next;
};
// By size in steps.
constinit std::array<Idle*, kLargest / kStep + 1> idle{};
constinit std::size_t idle_bytes = 0;

// 20 bytes become 32, which is list 2.
std::size_t whole_steps(std::size_t size) { return (size + kStep - 1) / kStep * kStep; }

}  // namespace

void* Recycled::operator new(std::size_t size) {
    size = whole_steps(size);
    Idle* const taken = size <= kLargest ? idle[size / kStep] : nullptr;
    // Asks for the rounded size, so that the block later fits every request of its list.
    if (!taken) return ::operator new(size);
    idle[size / kStep] = taken->next;
    idle_bytes -= size;
    return taken;
}

void Recycled::operator delete(void* memory, std::size_t size) noexcept {
    size = whole_steps(size);
    if (size > kLargest || idle_bytes + size > kMostIdle) return ::operator delete(memory);
    Idle*& first = idle[size / kStep];
    first = new (memory) Idle{first};
    idle_bytes += size;
}

}  // namespace engine
