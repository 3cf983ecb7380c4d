// `Object`: the base of everything that scripts, content and other objects can refer to: scene
// objects, components and assets.
//
// The layer owns its objects. They are made with `make<T>` (components with
// `SceneObject::add_component`), are referred to with `Ref<T>`, and end in one of two ways:
//
//     destroy(object);       // at the end of this frame; until then it is present and works
//     destroy_now(object);   // before the call returns
//
// Either way the object first takes itself apart (`dismantle`: a component is disabled and then
// told of its end, a scene object takes its children with it), then every reference to it tests
// as absent. Its memory stays until `Objects::end_frame`, since an object may be destroyed from
// within its own operation.
#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "engine/object/ref.h"

namespace engine {

class ClassInfo;
template <typename T>
class Describe;

namespace detail {
template <typename T>
const ClassInfo& describe_class();  // compiled with `T::describe`, see `describe.h`
}

// What the engine knows of a described class; see `class_info.h`.
template <typename T>
const ClassInfo& class_of() {
    static const ClassInfo& info = detail::describe_class<T>();
    return info;
}

class Object : public Recycled {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    // Unique for the life of the process and rising with creation; never 0.
    std::uint32_t id() const { return cell_->id; }

    const ClassInfo& class_info() const { return *class_; }
    bool is(const ClassInfo& wanted) const;

    virtual const std::string& name() const { return name_; }
    virtual void set_name(std::string_view name) { name_ = name; }

protected:
    Object();
    virtual ~Object();

    // Runs once, before references to the object test as absent.
    virtual void dismantle() {}

private:
    friend class AnyRef;
    friend class Objects;
    friend class lua::ObjectTable;
    friend class TreeCopy;

    ObjectCell* cell_;
    const ClassInfo* class_ = nullptr;
    Object *older_, *younger_ = nullptr;  // in the order of their making, ended ones too
    bool dismantling_ = false;
    std::string name_;
};

// The objects' keeper: numbers them, and frees those that have ended.
class Objects {
public:
    // Gives a new object its class. `make` does this; call it only from other factories.
    template <typename T>
    static T* adopt(T* object) {
        object->class_ = &class_of<T>();
        return object;
    }

    static void destroy(Object* object);
    static void destroy_now(Object* object);

    // Destroys what waits for the end of the frame, then frees the memory of all that has ended.
    static void end_frame();

    static std::size_t alive();

    // The next younger one, or the oldest after null. Null at the end.
    static Object* after(const Object* object);

    // How many references to it there are.
    static std::uint32_t references(const Object& object) { return object.cell_->uses - 1; }
};

template <typename T, typename... Args>
T* make(Args&&... args) {
    return Objects::adopt(new T(std::forward<Args>(args)...));
}

inline void destroy(Object* object) { Objects::destroy(object); }
inline void destroy_now(Object* object) { Objects::destroy_now(object); }

// The object as a T, or null when it is none.
template <std::derived_from<Object> T>
T* as(Object* object) {
    return object && object->is(class_of<T>()) ? static_cast<T*>(object) : nullptr;
}

}  // namespace engine
