/*
 * Manages one OpenGL texture from its first load to its deletion. The first successful load()
 * creates the texture name, and later loads refill the same one, so whoever uses the object sees
 * the new picture. The other methods work on that name and therefore need a load before them.
 * Uploads go through TightRows, which sets the row alignment and puts the former one back.
 */
#include "platform/engine/texture/texture.h"

#include "platform/engine/render/gl.h"
#include "platform/engine/render/renderer.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/image.h"

#include <GLES2/gl2.h>

namespace vestra {

namespace {

// One GL format serves as both the internal and the source format, because OpenGL ES 2 demands
// that they match.
struct Layout {
    GLenum format;
    int bytes; // a pixel
};

Layout layoutOf(PixelFormat format)
{
    switch (format) {
    case PixelFormat::RGB888: return { GL_RGB, 3 };
    case PixelFormat::A8: return { GL_ALPHA, 1 };
    case PixelFormat::AI88: return { GL_LUMINANCE_ALPHA, 2 };
    default: return { GL_RGBA, 4 };
    }
}

// Rows lie one behind the other. Others may have set another alignment and rely on it.
class TightRows {
public:
    // With an alignment of 4, OpenGL would take an RGB row of 3 pixels, 9 bytes, to fill 12, and
    // each following row would be read from the wrong place.
    TightRows()
    {
        glGetIntegerv(GL_UNPACK_ALIGNMENT, &before);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    }
    ~TightRows() { glPixelStorei(GL_UNPACK_ALIGNMENT, before); }

private:
    GLint before = 4;
};

}

Texture2D::~Texture2D()
{
    // A texture that was not loaded has no name and goes without touching OpenGL or the renderer.
    if (!name)
        return;
    gl::deleteTexture(name);
    Director::getInstance()->getRenderer()->dropCommandsOf(this); // between two frames there are none
}

bool Texture2D::load(const Image& image)
{
    // Raw pixels do not tell whether their colours are multiplied by alpha, so the flag is taken
    // from the image here; the other overload leaves it as it is.
    premultiplied = image.isPremultiplied();
    return load(image.getData(), image.getLength(), image.getFormat(), image.getWidth(), image.getHeight());
}

bool Texture2D::load(const void* data, size_t length, PixelFormat newFormat, int newWidth, int newHeight)
{
    const Layout layout = layoutOf(newFormat);
    // Checked before anything is changed, so a refused load leaves the old picture intact. Null
    // data passes and reserves storage with undefined contents, to be filled by updateWithData().
    // The cast makes the product a size_t and not an int: 100 x 50 in RGB888 needs 15000 bytes.
    if (newWidth <= 0 || newHeight <= 0 || (data && length < static_cast<size_t>(newWidth) * newHeight * layout.bytes))
        return false;
    format = newFormat;
    width = newWidth;
    height = newHeight;

    const bool isNew = name == 0;
    if (isNew)
        glGenTextures(1, &name);
    gl::bindTexture(name);
    // OpenGL's default filter expects mipmaps, and a texture without them would not be complete.
    // Done for a new name only, so filters chosen later survive a reload.
    if (isNew)
        setTexParameters({ GL_LINEAR, GL_LINEAR, GL_CLAMP_TO_EDGE, GL_CLAMP_TO_EDGE });
    const TightRows rows;
    glTexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(layout.format), width, height, 0, layout.format, GL_UNSIGNED_BYTE, data);
    return true;
}

// The data must hold partWidth * partHeight tightly packed pixels in the format of the last load;
// no length is passed to check that. The limits are subtracted, not added, so that a large x
// cannot overflow: for a width of 100 and a part of 30, x may be at most 70.
bool Texture2D::updateWithData(const void* data, int x, int y, int partWidth, int partHeight)
{
    if (!name || !data || x < 0 || y < 0 || partWidth <= 0 || partHeight <= 0 || x > width - partWidth || y > height - partHeight)
        return false;
    gl::bindTexture(name);
    const TightRows rows;
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, partWidth, partHeight, layoutOf(format).format, GL_UNSIGNED_BYTE, data);
    return true;
}

// GL_NEAREST for the smaller size reads the largest level alone, so mipmaps have no effect
// afterwards.
void Texture2D::setNearest()
{
    gl::bindTexture(name);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
}

void Texture2D::setTexParameters(const TexParameters& parameters)
{
    gl::bindTexture(name);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, static_cast<GLint>(parameters.min));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, static_cast<GLint>(parameters.mag));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, static_cast<GLint>(parameters.wrapS));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, static_cast<GLint>(parameters.wrapT));
}

// Builds the smaller levels from the largest. They are read only if the filter set by
// setTexParameters() uses mipmaps.
void Texture2D::generateMipmap()
{
    gl::bindTexture(name);
    glGenerateMipmap(GL_TEXTURE_2D);
}

}
