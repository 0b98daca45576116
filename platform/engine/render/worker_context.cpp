#include "platform/engine/render/worker_context.h"

#include "platform/engine/render/gl.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES2/gl2.h>
#include <atomic>
#include <cstdlib>
#include <mutex>

namespace vestra::gl {

namespace {

// SDL makes a context current only together with a window, so this one comes from EGL directly.
std::atomic<EGLDisplay> workerDisplay;
std::atomic<EGLContext> workerContext;
std::mutex workerContextInUse;

}

void openWorkerContext()
{
    if (workerContext || !eglGetCurrentContext())
        return;
    const EGLint attributes[] = { EGL_CONTEXT_CLIENT_VERSION, 2, EGL_NONE };
    workerDisplay = eglGetCurrentDisplay();
    workerContext = eglCreateContext(workerDisplay, EGL_NO_CONFIG_KHR, eglGetCurrentContext(), attributes);
    // The window is still open when the program ends, and the driver must not be torn down under an upload.
    [[maybe_unused]] static const int closesAtExit = std::atexit(closeWorkerContext);
}

void closeWorkerContext()
{
    const std::lock_guard lock(workerContextInUse);
    if (const EGLContext context = workerContext.exchange(nullptr))
        eglDestroyContext(workerDisplay, context);
}

bool runInWorkerContext(const std::function<void()>& upload)
{
    const std::lock_guard lock(workerContextInUse);
    if (!workerContext || !eglMakeCurrent(workerDisplay, EGL_NO_SURFACE, EGL_NO_SURFACE, workerContext))
        return false;
    upload();
    bindTexture(0); // A texture that is bound in any context is not freed.
    glFinish();
    eglReleaseThread();
    return true;
}

}
