// Without a graphics card, textures and triangles would cost a third of a long run, so they end here. The sanitizer build keeps
// them: it checks the buffers that are handed over, and a seed played there again leaves a true picture of its fault.
#ifndef __SANITIZE_ADDRESS__

#include "bench/engine/without_drawing.cpp"

#include <dlfcn.h>

void GL_APIENTRY glGenerateMipmap(GLenum) { }

// A texture without pixels is one that is drawn into, and its frame buffer needs it.
void GL_APIENTRY glTexImage2D(GLenum target, GLint level, GLint inner, GLsizei width, GLsizei height, GLint border, GLenum format,
    GLenum type, const void* pixels)
{
    static const auto real = reinterpret_cast<PFNGLTEXIMAGE2DPROC>(dlsym(RTLD_NEXT, "glTexImage2D"));
    if (!pixels)
        real(target, level, inner, width, height, border, format, type, pixels);
}

#endif
