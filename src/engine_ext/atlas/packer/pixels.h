// A picture in memory, as premultiplied RGBA with its first row on top. Any thread may work on it.
#pragma once

#include "src/engine_ext/atlas/packer/max_rects.h"

#include <cstdint>
#include <optional>
#include <string>

namespace pkr {

struct Pixel {
    uint8_t r = 0, g = 0, b = 0, a = 0;
    bool operator==(const Pixel&) const = default;
};

struct Pixels {
    Pixels() = default;
    Pixels(int width, int height) : width(width), height(height), data(static_cast<size_t>(width) * height) { }
    static std::optional<Pixels> load(const std::string& path); // a picture without alpha becomes opaque

    Pixel& at(int x, int y) { return data[static_cast<size_t>(y) * width + x]; }
    const Pixel& at(int x, int y) const { return data[static_cast<size_t>(y) * width + x]; }
    rbp::Rect bounds() const { return { 0, 0, width, height }; }

    Pixels turnedClockwise() const;
    Pixels rotate270() const; // counter-clockwise
    Pixels scaled(float factor) const;
    void draw(const Pixels& block, int x, int y); // the block must fit
    void unpremultiplyAlpha();

    // The bytes as they stand; true when the whole file was written.
    bool savePng(const std::string& path) const;
    bool save2WebpFile(const std::string& path) const;

    int width = 0, height = 0;
    std::vector<Pixel> data;
};

}
