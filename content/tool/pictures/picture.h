// Pictures on their way into the package.
#pragma once

#include "content/tool/build.h"

#include <cstdint>

namespace content {

struct Area {
    int x = 0, y = 0, width = 0, height = 0;
};

struct Picture {
    Picture() = default;
    Picture(int width, int height) : width(width), height(height), pixels(size_t(width) * height * 4) { }

    uint8_t* at(int x, int y) { return &pixels[(size_t(y) * width + x) * 4]; }
    const uint8_t* at(int x, int y) const { return &pixels[(size_t(y) * width + x) * 4]; }
    Area visible() const; // the smallest area with all that shows; empty when nothing does
    void paste(const Picture& other, const Area& from, int x, int y);
    void blend(const Picture& other, int x, int y); // laid over what is there
    void save(const Path& file) const;

    int width = 0, height = 0;
    std::vector<uint8_t> pixels; // red, green, blue, alpha; not premultiplied
};

// A drawing, or one of several that a file makes: "button_{warm,cold}.svg" is drawn once with "warm" in place of each "{}"
// in it, and once with "cold".
struct Drawing {
    Path file;
    std::string name; // "button_warm"
    std::string variant; // "warm"

    Picture draw(const std::string& styleSheet) const;
};
std::vector<Drawing> drawingsOf(const std::vector<Path>& files);

// Areas in rows on one picture, with gaps; the picture is about as wide as high.
struct Packing {
    int width = 0, height = 0;
    std::vector<Area> places; // in the order of the areas given
};
Packing pack(const std::vector<Area>& areas);

}
