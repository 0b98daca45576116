// A cache of OpenGL's state, which skips calls that would change nothing.
#pragma once

#include "platform/engine/render/vertex.h"

namespace vestra::gl {

void useProgram(uint32_t program);
void blendFunc(const BlendFunc& blend); // DISABLE turns blending off
void bindTexture(uint32_t texture, int unit = 0);
void enableAttributes(uint32_t mask); // bit 0 position, 1 colour, 2 texture coordinates

void deleteTexture(uint32_t texture);
void deleteProgram(uint32_t program);

// Call this after using OpenGL directly. The renderer calls it after every custom command.
void forgetState();

}
