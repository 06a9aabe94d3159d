/*
 * Opens an EGL display without a window system, shared by the whole process, and makes one context
 * on it for each Offscreen. The constructor picks the API, a configuration and a context, adds a
 * pbuffer if a size is given, and makes the context current. The destructor undoes this in
 * reverse.
 */
#include "platform/opengl/Offscreen.h"

#include <cstdlib>
#include <epoxy/egl.h>
#include <stdexcept>

namespace OpenGl {

namespace {

// The display is never closed: the driver would unload itself, and tools would report the memory that it does
// not free as a leak without a name.
EGLDisplay Display() {
    // Runs once. If it throws, the next call tries again.
    static const EGLDisplay display = [] {
        // Has to be set before EGL loads the driver, which reads it then.
        setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
        const EGLDisplay opened =
            eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        if (!eglInitialize(opened, nullptr, nullptr))
            throw std::runtime_error("Pictures cannot be drawn here: there is no OpenGL in software");
        return opened;
    }();
    return display;
}

}  // namespace

Offscreen::Offscreen(Kind kind, int width, int height) {
    const bool isPhone = kind == Kind::Phone;
    // eglCreateContext makes a context for the API that is bound on this thread, so this comes
    // first.
    eglBindAPI(isPhone ? EGL_OPENGL_ES_API : EGL_OPENGL_API);
    // Windows have eight bits for each colour too.
    const EGLint wishes[] = {EGL_SURFACE_TYPE,
                             EGL_PBUFFER_BIT,
                             EGL_RENDERABLE_TYPE,
                             isPhone ? EGL_OPENGL_ES3_BIT : EGL_OPENGL_BIT,
                             EGL_ALPHA_SIZE,
                             8,
                             EGL_DEPTH_SIZE,
                             24,
                             EGL_NONE};
    EGLConfig config{};
    EGLint count = 0;
    eglChooseConfig(Display(), wishes, &config, 1, &count);
    const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, isPhone ? 0 : 3,
                              EGL_NONE};
    context_ = eglCreateContext(Display(), config, EGL_NO_CONTEXT, version);
    // Without a width screen_ stays null, which is EGL_NO_SURFACE, and the context becomes current
    // without any surface.
    if (width > 0) {
        const EGLint size[] = {EGL_WIDTH, width, EGL_HEIGHT, height, EGL_NONE};
        screen_ = eglCreatePbufferSurface(Display(), config, size);
    }
    if (context_ == EGL_NO_CONTEXT || !eglMakeCurrent(Display(), screen_, screen_, context_))
        throw std::runtime_error("The OpenGL in software is too old");
}

Offscreen::~Offscreen() {
    // EGL puts off destroying a context while it is current, so it is released first.
    eglMakeCurrent(Display(), EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroyContext(Display(), context_);
    if (screen_) eglDestroySurface(Display(), screen_);
}

}  // namespace OpenGl
