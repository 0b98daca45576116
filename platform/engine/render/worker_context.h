// A second OpenGL context that shares the window's textures. With it a worker uploads large pictures, which would cost the
// engine thread several frames.
#pragma once

#include <functional>

namespace vestra::gl {

void openWorkerContext(); // Called on the engine thread; does nothing when the context is open already.
void closeWorkerContext(); // Waits for a worker that is using it.

// Runs `upload` on the calling worker and waits until the driver has finished. False, without running it, when no context is
// open.
bool runInWorkerContext(const std::function<void()>& upload);

}
