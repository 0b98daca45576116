// A picture on the graphics card.
#pragma once

#include "platform/engine/object/geometry.h"
#include "platform/engine/object/ref.h"

#include <cstddef>
#include <string>

namespace vestra {

class Image;

// The order counts: TextureCache::getDescription() uses the value as an index into its table of
// bits. A new format needs an entry there and a case in layoutOf(), which takes anything unknown
// for RGBA.
enum class PixelFormat { RGBA8888, RGB888, A8, AI88 };

// Filled by position in texture.cpp, so the order of the fields must stay.
struct TexParameters {
    uint32_t min, mag, wrapS, wrapT; // OpenGL's own constants
};

class Texture2D : public Ref {
public:
    ~Texture2D() override;

    bool load(const Image& image);
    bool load(const void* data, size_t length, PixelFormat format, int width, int height);
    bool updateWithData(const void* data, int x, int y, int width, int height); // in place

    uint32_t getName() const { return name; }
    int getPixelWidth() const { return width; }
    int getPixelHeight() const { return height; }
    Size getContentSize() const { return { static_cast<float>(width), static_cast<float>(height) }; }
    PixelFormat getFormat() const { return format; }
    bool isPremultiplied() const { return premultiplied; }
    void setPremultiplied(bool on) { premultiplied = on; }
    const std::string& getPath() const { return path; } // the file it came from, empty if none
    // TextureCache::addTexture() files the texture under this path, so it has to be set before
    // that call.
    void setPath(const std::string& file) { path = file; }

    void setNearest();
    void setTexParameters(const TexParameters& parameters);
    void generateMipmap();

private:
    // OpenGL's name for the texture; 0 until the first load that is accepted.
    uint32_t name = 0;
    int width = 0, height = 0;
    PixelFormat format = PixelFormat::RGBA8888;
    bool premultiplied = false;
    std::string path;
};

}
