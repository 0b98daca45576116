// Textures whose every part can be told by its colour.
#pragma once

#include "platform/engine/texture/image.h"
#include "platform/engine/texture/texture.h"

#include <functional>
#include <ostream>

namespace vestra {

inline const Color3B red { 255, 0, 0 }, green { 0, 255, 0 }, blue { 0, 0, 255 }, yellow { 255, 255, 0 }, white { 255, 255, 255 },
    black {};

// GoogleTest finds this through the argument's namespace, so it must stay beside Color3B. The int
// conversion is needed because a uint8_t would be written as a character.
inline void PrintTo(const Color3B& color, std::ostream* out)
{
    *out << int { color.r } << ' ' << int { color.g } << ' ' << int { color.b };
}

// Calls colorAt row by row from the top, so y = 0 is the upper edge, opposite to the scene, where
// y grows upwards.
inline RefPtr<Image> paint(int width, int height, const std::function<Color4B(int x, int y)>& colorAt)
{
    std::vector<Color4B> pixels;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x)
            pixels.push_back(colorAt(x, y));
    }
    auto image = makeRef<Image>();
    image->loadRaw(pixels.data(), pixels.size() * 4, width, height, 8, true);
    return image;
}

inline RefPtr<Texture2D> textureOf(const Image& image)
{
    auto texture = makeRef<Texture2D>();
    texture->load(image);
    // Without smoothing, colours do not mix where two quarters meet, and tests can compare pixels
    // exactly.
    texture->setNearest();
    return texture;
}

// Red and green above, blue and yellow below.
inline RefPtr<Texture2D> quarters(int width, int height)
{
    return textureOf(*paint(width, height, [=](int x, int y) {
        // The middle column and row belong to the right and lower parts: at width 40, x 19 is left
        // and x 20 right.
        const bool right = x >= width / 2, below = y >= height / 2;
        return Color4B(below ? (right ? yellow : blue) : (right ? green : red));
    }));
}

inline RefPtr<Texture2D> plain(const Color4B& color, int width = 4, int height = 4)
{
    return textureOf(*paint(width, height, [=](int, int) { return color; }));
}

}
