// `Recycled`: gives a class's objects the memory of earlier ones of their size. Those of a window
// or an effect come and go by the hundred, and this way they cost the system's heap nothing.
//
//     class Object : public Recycled { ... };                 // `new` and `delete` as usual
//     std::vector<Component*, RecycledAllocator<Component*>> components;
//
// What lies idle is limited; more goes back to the heap. Under a sanitizer all of it does, at once,
// so that a use after the end is found. Main thread only.
#pragma once

#include <cstddef>

namespace engine {

struct Recycled {
    static void* operator new(std::size_t size);
    static void operator delete(void* memory, std::size_t size) noexcept;
};

// The same for what such an object keeps in a container.
template <typename T>
struct RecycledAllocator {
    using value_type = T;

    RecycledAllocator() = default;
    template <typename U>
    RecycledAllocator(const RecycledAllocator<U>&) {}

    T* allocate(std::size_t count) {
        return static_cast<T*>(Recycled::operator new(count * sizeof(T)));
    }
    void deallocate(T* memory, std::size_t count) noexcept {
        Recycled::operator delete(memory, count * sizeof(T));
    }
    bool operator==(const RecycledAllocator&) const = default;
};

}  // namespace engine
