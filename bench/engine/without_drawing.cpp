// These benchmarks measure the engine's own work. On a machine without graphics card Mesa would draw on the same
// processor, so the costly calls end here.

#include <GLES2/gl2.h>

void GL_APIENTRY glBufferData(GLenum, GLsizeiptr, const void*, GLenum) { }
void GL_APIENTRY glDrawElements(GLenum, GLsizei, GLenum, const void*) { }
void GL_APIENTRY glDrawArrays(GLenum, GLint, GLsizei) { }
