/*
 * Remembers, per thread, the program, blending, textures and vertex attributes last set, and calls
 * OpenGL only when a request differs. This holds only while changes to them go through these
 * functions. Deleting an object also removes its name from the record.
 */
#include "platform/engine/render/gl.h"

#include <GLES2/gl2.h>
#include <algorithm>
#include <array>

namespace vestra {

const BlendFunc BlendFunc::DISABLE { GL_ONE, GL_ZERO };
const BlendFunc BlendFunc::ALPHA_PREMULTIPLIED { GL_ONE, GL_ONE_MINUS_SRC_ALPHA };
const BlendFunc BlendFunc::ALPHA_NON_PREMULTIPLIED { GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA };
const BlendFunc BlendFunc::ADDITIVE { GL_SRC_ALPHA, GL_ONE };

namespace gl {

namespace {

// Stands for a setting that has to be sent whatever is asked for.
constexpr uint32_t unknown = ~0u;
constexpr int units = 8;
constexpr int attributes = 3;

struct State {
    uint32_t program = unknown;
    BlendFunc blend { unknown, unknown };
    std::array<uint32_t, units> textures;
    uint32_t enabledAttributes = unknown;

    State() { textures.fill(unknown); }
};

thread_local State state; // Each thread that calls OpenGL has a context of its own.

}

void useProgram(uint32_t program)
{
    if (state.program == program)
        return;
    state.program = program;
    glUseProgram(program);
}

void blendFunc(const BlendFunc& blend)
{
    if (state.blend == blend)
        return;
    state.blend = blend;
    // The comparison is by value, so any pair of GL_ONE and GL_ZERO turns blending off; the source
    // would replace the target anyway.
    if (blend == BlendFunc::DISABLE) {
        glDisable(GL_BLEND);
        return;
    }
    glEnable(GL_BLEND);
    glBlendFunc(blend.src, blend.dst);
}

void bindTexture(uint32_t texture, int unit)
{
    // Units from 8 on are not remembered and are bound every time.
    if (unit < units && state.textures[unit] == texture)
        return;
    if (unit < units)
        state.textures[unit] = texture;
    glActiveTexture(GL_TEXTURE0 + unit);
    glBindTexture(GL_TEXTURE_2D, texture);
    // Unit 0 stays the active one between calls, so texture calls that choose no unit act on it.
    if (unit != 0)
        glActiveTexture(GL_TEXTURE0);
}

void enableAttributes(uint32_t mask)
{
    for (int i = 0; i < attributes; ++i) {
        const uint32_t bit = 1u << i;
        // Going from mask 7 to 3 only disables attribute 2. The unknown mask has all bits set and
        // would pass for "all enabled", hence the separate test.
        if (state.enabledAttributes != unknown && (state.enabledAttributes & bit) == (mask & bit))
            continue;
        if (mask & bit)
            glEnableVertexAttribArray(i);
        else
            glDisableVertexAttribArray(i);
    }
    state.enabledAttributes = mask;
}

void deleteTexture(uint32_t texture)
{
    std::replace(state.textures.begin(), state.textures.end(), texture, unknown); // the name will be given out again
    glDeleteTextures(1, &texture);
}

void deleteProgram(uint32_t program)
{
    if (state.program == program)
        state.program = unknown;
    glDeleteProgram(program);
}

void forgetState() { state = {}; }

}

}
