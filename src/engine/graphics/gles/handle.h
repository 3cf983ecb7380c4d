// `Handle`: owns one object of OpenGL, and deletes it unless its context has ended before.
#pragma once

#include <GLES3/gl3.h>

#include <utility>

namespace engine::gles {

// The number of the device in use; 0 when there is none. Objects of others mean nothing any more.
int& current_device();

using Create = void (*)(GLuint*);
using Delete = void (*)(GLuint);

// Both functions are part of the type, so a handle stores just a name and a device, and a buffer
// can't be passed for a texture. Handles move but can't be copied, which leaves one owner for each
// name.
template <Create kCreate, Delete kDelete>
class Handle {
public:
    Handle() = default;
    Handle(Handle&& other) noexcept
        : name_(std::exchange(other.name_, 0)), device_(other.device_) {}
    // Swaps, so the old object is deleted when `other` goes: at once for a temporary, later for a
    // variable that lives on.
    Handle& operator=(Handle&& other) noexcept {
        std::swap(name_, other.name_);
        std::swap(device_, other.device_);
        return *this;
    }
    ~Handle() {
        // A new device may give the same number to another object. A name from an earlier device
        // is therefore dropped, not deleted.
        if (name_ && device_ == current_device()) kDelete(name_);
    }

    // Needs a current context, and ties the object to the device in use at that moment.
    static Handle make() {
        Handle made;
        kCreate(&made.name_);
        made.device_ = current_device();
        return made;
    }

    GLuint get() const { return name_; }
    explicit operator bool() const { return name_ != 0; }

private:
    GLuint name_ = 0;
    int device_ = 0;
};

namespace detail {

inline void make_texture(GLuint* name) { glGenTextures(1, name); }
inline void delete_texture(GLuint name) { glDeleteTextures(1, &name); }
inline void make_buffer(GLuint* name) { glGenBuffers(1, name); }
inline void delete_buffer(GLuint name) { glDeleteBuffers(1, &name); }
inline void make_layout(GLuint* name) { glGenVertexArrays(1, name); }
inline void delete_layout(GLuint name) { glDeleteVertexArrays(1, &name); }
inline void make_frame(GLuint* name) { glGenFramebuffers(1, name); }
inline void delete_frame(GLuint name) { glDeleteFramebuffers(1, &name); }
inline void make_store(GLuint* name) { glGenRenderbuffers(1, name); }
inline void delete_store(GLuint name) { glDeleteRenderbuffers(1, &name); }
// Programs are created one at a time and come as a return value, so this fits them to the form of
// `Create`.
inline void make_program(GLuint* name) { *name = glCreateProgram(); }
inline void delete_program(GLuint name) { glDeleteProgram(name); }

}  // namespace detail

using TextureHandle = Handle<detail::make_texture, detail::delete_texture>;
using BufferHandle = Handle<detail::make_buffer, detail::delete_buffer>;
using VertexArrayHandle = Handle<detail::make_layout, detail::delete_layout>;
using FramebufferHandle = Handle<detail::make_frame, detail::delete_frame>;
using RenderbufferHandle = Handle<detail::make_store, detail::delete_store>;
using ProgramHandle = Handle<detail::make_program, detail::delete_program>;

}  // namespace engine::gles
