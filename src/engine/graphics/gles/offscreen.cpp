#include <EGL/egl.h>
#include <EGL/eglext.h>

#include <stdexcept>
#include <string>

#include "engine/graphics/gles/context.h"

namespace engine::gles {
namespace {

void check(bool done, const char* what) {
    if (done) return;
    throw std::runtime_error(std::string(what) + " failed, EGL error " +
                             std::to_string(eglGetError()));
}

EGLDisplay open_display() {
    const auto open = reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(
        eglGetProcAddress("eglGetPlatformDisplayEXT"));
    for (const EGLenum platform : {EGLenum(EGL_PLATFORM_SURFACELESS_MESA), EGLenum(0)}) {
        const EGLDisplay display = platform && open ? open(platform, EGL_DEFAULT_DISPLAY, nullptr)
                                                    : eglGetDisplay(EGL_DEFAULT_DISPLAY);
        if (display != EGL_NO_DISPLAY && eglInitialize(display, nullptr, nullptr)) return display;
    }
    check(false, "opening a display");
    return EGL_NO_DISPLAY;
}

// One for the process, never closed: drivers free little of what they took, and keep the rest in
// mind as long as the display is open.
void make_current() {
    static EGLDisplay display = EGL_NO_DISPLAY;
    static EGLContext context = EGL_NO_CONTEXT;
    if (context == EGL_NO_CONTEXT) {
        display = open_display();
        const EGLint wanted[]{EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE,
                              EGL_OPENGL_ES3_BIT, EGL_NONE};
        EGLConfig config;
        EGLint found = 0;
        check(eglChooseConfig(display, wanted, &config, 1, &found) && found, "choosing a format");
        check(eglBindAPI(EGL_OPENGL_ES_API), "choosing OpenGL ES");
        const EGLint version[]{EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
        context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
        check(context != EGL_NO_CONTEXT, "making a context");
    }
    check(eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context), "using the context");
}

}  // namespace

std::unique_ptr<Context> open_offscreen() {
    make_current();
    return std::make_unique<Context>();
}

}  // namespace engine::gles

// Read by the leak check of builds that have one. The software driver now and then loses a shader
// of its own. Ours can't hide behind this: what we forget to delete, the open context still holds.
extern "C" const char* __lsan_default_suppressions() { return "leak:swrast_dri.so"; }
