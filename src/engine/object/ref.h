// `Ref<T>`: how anything holds on to an engine object.
//
// A reference never keeps its object alive. Once the object is destroyed the reference tests as
// absent and `get` gives null, wherever it is kept; but it stays equal to the other references to
// that object and keeps its `id`, so it still serves as a key of a map or a member of a list.
// For assets, references are also uses: an asset that has any is not unloaded as unused.
//
// Main thread only, which is asserted: workers take and return plain data.
#pragma once

#include <cassert>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <utility>

#include "engine/object/main_thread.h"
#include "engine/object/recycled.h"

namespace engine {

class Object;
namespace lua {
class ObjectTable;
}

// What all references to one object share. Lives as long as the object's memory or any reference.
struct ObjectCell : Recycled {
    Object* object;  // null once the object is destroyed
    std::uint32_t id;
    std::uint32_t uses;             // one for the object itself, one for each reference
    std::uint32_t script_slot = 0;  // one more than its slot while scripts hold it, else 0
    std::uint32_t twin = 0;         // one more than its copy's place while its tree is copied
};

class AnyRef {
public:
    AnyRef() = default;
    AnyRef(std::nullptr_t) {}
    AnyRef(const Object* object);
    AnyRef(const AnyRef& other) : cell_(other.cell_) {
        assert(!cell_ || on_main_thread());
        if (cell_) ++cell_->uses;
    }
    AnyRef(AnyRef&& other) noexcept : cell_(std::exchange(other.cell_, nullptr)) {}
    AnyRef& operator=(AnyRef other) noexcept {
        std::swap(cell_, other.cell_);
        return *this;
    }
    ~AnyRef() {
        assert(!cell_ || on_main_thread());
        if (cell_ && --cell_->uses == 0) delete cell_;
    }

    Object* object() const {
        assert(!cell_ || on_main_thread());
        return cell_ ? cell_->object : nullptr;
    }
    explicit operator bool() const { return object() != nullptr; }

    // The object's number, also after its end; 0 for a reference that never had one.
    std::uint32_t id() const { return cell_ ? cell_->id : 0; }

    friend bool operator==(const AnyRef& a, const AnyRef& b) { return a.cell_ == b.cell_; }
    friend bool operator==(const AnyRef& ref, std::nullptr_t) { return !ref; }

private:
    friend class lua::ObjectTable;
    friend class TreeCopy;

    ObjectCell* cell_ = nullptr;
};

template <typename T>
class Ref : public AnyRef {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : AnyRef(object) {}
    template <typename U>
    requires(std::is_convertible_v<U*, T*> && !std::is_same_v<U, T>) Ref(const Ref<U>& other)
        : AnyRef(other) {}

    T* get() const { return static_cast<T*>(object()); }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
};

}  // namespace engine

template <>
struct std::hash<engine::AnyRef> {
    std::size_t operator()(const engine::AnyRef& ref) const noexcept { return ref.id(); }
};
template <typename T>
struct std::hash<engine::Ref<T>> : std::hash<engine::AnyRef> {};
