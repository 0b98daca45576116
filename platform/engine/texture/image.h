// A picture in memory: reads PNG, JPEG and WebP, writes PNG. Any thread.
#pragma once

#include "platform/engine/texture/texture.h"

#include <cstdint>
#include <vector>

namespace vestra {

class Image : public Ref {
public:
    bool loadFile(const std::string& path); // through the file utilities; the kind is told by the content
    bool loadData(const void* bytes, size_t length);
    bool loadRaw(const void* rgba, size_t length, int width, int height, int bitsPerComponent, bool premultiplied);

    uint8_t* getData() { return pixels.data(); } // first row on top; writable in place
    const uint8_t* getData() const { return pixels.data(); }
    size_t getLength() const { return pixels.size(); }
    int getWidth() const { return width; }
    int getHeight() const { return height; }
    PixelFormat getFormat() const { return format; } // RGBA8888 or RGB888
    bool hasAlpha() const { return format == PixelFormat::RGBA8888; }
    bool isPremultiplied() const { return premultiplied; }
    const std::string& getPath() const { return path; }
    void setPath(const std::string& file) { path = file; }

    bool savePng(const std::string& path, bool keepAlpha = true) const; // the bytes as they stand

private:
    std::vector<uint8_t> pixels;
    int width = 0, height = 0;
    PixelFormat format = PixelFormat::RGBA8888;
    bool premultiplied = false;
    std::string path;
};

}
