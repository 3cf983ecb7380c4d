// Counts how often some work asks for memory, on any thread.
#pragma once

#include <atomic>
#include <cstddef>
#include <stdexcept>

// Of the address sanitizer, which tests are built with; g++ comes without the header.
extern "C" [[gnu::weak]] int __sanitizer_install_malloc_and_free_hooks(
    void (*on_allocation)(const volatile void*, std::size_t),
    void (*on_release)(const volatile void*));

// False in the build for the phone, which has no sanitizer.
inline bool allocations_are_counted() {
    return &__sanitizer_install_malloc_and_free_hooks != nullptr;
}

inline std::atomic<long>& allocations_so_far() {
    static std::atomic<long> count = 0;
    static const int installed = __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, std::size_t) { ++count; }, [](const volatile void*) {});
    if (!installed) throw std::runtime_error("allocations can't be counted");
    return count;
}

template <typename Work>
long allocations_of(Work work) {
    const long before = allocations_so_far();
    work();
    return allocations_so_far() - before;
}
