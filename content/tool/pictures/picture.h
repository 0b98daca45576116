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
    static Picture fromPremultiplied(const uint8_t* rows, int width, int height, int stride); // Blue, green, red, alpha.

    uint8_t* at(int x, int y) { return &pixels[(size_t(y) * width + x) * 4]; }
    const uint8_t* at(int x, int y) const { return &pixels[(size_t(y) * width + x) * 4]; }
    Area visible() const; // the smallest area with all that shows; empty when nothing does
    void paste(const Picture& other, const Area& from, int x, int y);
    void blend(const Picture& other, int x, int y); // laid over what is there
    std::string png() const;
    void save(const Path& file) const;

    int width = 0, height = 0;
    std::vector<uint8_t> pixels; // red, green, blue, alpha; not premultiplied
};

// One picture of the package, as SVG.
struct Drawing {
    Path file; // Errors name this file.
    std::string name; // "button_warm"
    std::string frame; // The name by which the game asks for it: "button_warm.png".
    std::string sheet; // "ui.plist"; empty for a picture by itself.
    std::string source;
    float border = 0; // The edge that must not stretch, from "Borders 52." in the drawing's comment.

    Picture draw(const std::string& styleSheet) const;
};

// Areas in rows on one picture, with gaps; the picture is about as wide as high.
struct Packing {
    int width = 0, height = 0;
    std::vector<Area> places; // in the order of the areas given
};
Packing pack(const std::vector<Area>& areas);
void refuseOversized(const Packing& packing, const std::string& name); // Not every phone has textures above 4096.

}
