/*
 * Defines GL functions under their real names, so the game's calls arrive here first. Each looks
 * up the next definition of its name, calls it and adds the processor time to the calling thread's
 * sum. Calls that only serve drawing are dropped while drawing is off.
 */
#include "bench/app/graphics_card.h"

#include "bench/frame_time.h"

#include <GLES2/gl2.h>
#include <dlfcn.h>

namespace {

bool isDrawing = true;
// One sum for each thread, so a reading covers only the calls of the thread that asks.
thread_local double spent = 0;

// The function itself is a template argument, so each gets its own `real`. Types alone would not
// do: glCompileShader and glLinkProgram take the same ones and would share a pointer. The name
// must be the exact GL name, which __func__ supplies.
template <auto standIn, typename... Arguments> void passOn(const char* name, Arguments... arguments)
{
    static const auto real = reinterpret_cast<decltype(standIn)>(dlsym(RTLD_NEXT, name));
    const double began = threadMilliseconds();
    real(arguments...);
    spent += threadMilliseconds() - began;
}

template <auto standIn, typename... Arguments> void draw(const char* name, Arguments... arguments)
{
    // A dropped call adds nothing to the time.
    if (isDrawing)
        passOn<standIn>(name, arguments...);
}

}

void graphics_card::setDrawing(bool draws) { isDrawing = draws; }

// Goes straight to the library, so its time is not counted.
void graphics_card::finish() { reinterpret_cast<PFNGLFINISHPROC>(dlsym(RTLD_NEXT, "glFinish"))(); }

double graphics_card::milliseconds() { return spent; }

void glClear(GLbitfield mask) { draw<glClear>(__func__, mask); }
void glDrawArrays(GLenum mode, GLint first, GLsizei count) { draw<glDrawArrays>(__func__, mode, first, count); }
void glCompileShader(GLuint shader) { passOn<glCompileShader>(__func__, shader); }
void glLinkProgram(GLuint program) { passOn<glLinkProgram>(__func__, program); }
void glGenerateMipmap(GLenum target) { passOn<glGenerateMipmap>(__func__, target); }

void glBufferData(GLenum target, GLsizeiptr size, const void* data, GLenum usage)
{
    draw<glBufferData>(__func__, target, size, data, usage);
}

void glDrawElements(GLenum mode, GLsizei count, GLenum type, const void* indices)
{
    draw<glDrawElements>(__func__, mode, count, type, indices);
}

void glTexImage2D(GLenum target, GLint level, GLint inner, GLsizei width, GLsizei height, GLint border, GLenum format,
    GLenum type, const void* pixels)
{
    passOn<glTexImage2D>(__func__, target, level, inner, width, height, border, format, type, pixels);
}

void glTexSubImage2D(
    GLenum target, GLint level, GLint x, GLint y, GLsizei width, GLsizei height, GLenum format, GLenum type, const void* pixels)
{
    passOn<glTexSubImage2D>(__func__, target, level, x, y, width, height, format, type, pixels);
}
