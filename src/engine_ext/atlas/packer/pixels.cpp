/*
 * Decodes, turns, scales and encodes pictures held as one array of four-byte pixels, row after
 * row. Turning and scaling return a new picture, while drawing and dividing out the alpha work in
 * place. Coordinates are not checked, so callers must keep them inside.
 */
#include "src/engine_ext/atlas/packer/pixels.h"

#include "platform/engine/file/file_utils.h"
#include "platform/engine/texture/image.h"

#include <algorithm>
#include <cstring>
#include <stb/stb_image_resize.h>
#include <webp/encode.h>

namespace pkr {

std::optional<Pixels> Pixels::load(const std::string& path)
{
    const auto image = vestra::makeRef<vestra::Image>();
    if (path.empty() || !image->loadFile(path))
        return {};
    Pixels pixels(image->getWidth(), image->getHeight());
    const bool hasAlpha = image->hasAlpha();
    const uint8_t* bytes = image->getData();
    for (Pixel& pixel : pixels.data) {
        pixel = { bytes[0], bytes[1], bytes[2], hasAlpha ? bytes[3] : uint8_t { 255 } };
        bytes += hasAlpha ? 4 : 3;
    }
    return pixels;
}

Pixels Pixels::turnedClockwise() const
{
    Pixels turned(height, width);
    for (int y = 0; y < height; ++y) {
        // Rows become columns, starting from the right: in a picture 3 wide and 2 high, (0, 0)
        // goes to (1, 0) and (0, 1) goes to (0, 0).
        for (int x = 0; x < width; ++x)
            turned.at(height - 1 - y, x) = at(x, y);
    }
    return turned;
}

Pixels Pixels::rotate270() const
{
    Pixels turned = turnedClockwise();
    std::ranges::reverse(turned.data); // half a turn more
    return turned;
}

Pixels Pixels::scaled(float factor) const
{
    // A side of 3 at a factor of 0.25 gives 0.75, which is cut to 0 and raised to 1.
    Pixels result(std::max(static_cast<int>(width * factor), 1), std::max(static_cast<int>(height * factor), 1));
    stbir_resize_uint8(&data.front().r, width, height, 0, &result.data.front().r, result.width, result.height, 0, sizeof(Pixel));
    return result;
}

void Pixels::draw(const Pixels& block, int x, int y)
{
    for (int row = 0; row < block.height; ++row)
        std::copy_n(&block.at(0, row), block.width, &at(x, y + row));
}

void Pixels::unpremultiplyAlpha()
{
    for (Pixel& pixel : data) {
        if (pixel.a == 0 || pixel.a == 255)
            continue;
        // With an alpha of 127, a channel of 64 becomes 64 * 256 / 128 = 128. The cap is for a
        // channel greater than its alpha, which would pass 255.
        for (uint8_t* channel : { &pixel.r, &pixel.g, &pixel.b })
            *channel = static_cast<uint8_t>(std::min(*channel * 256 / (pixel.a + 1), 255));
    }
}

bool Pixels::savePng(const std::string& path) const
{
    const auto image = vestra::makeRef<vestra::Image>();
    return image->loadRaw(data.data(), data.size() * sizeof(Pixel), width, height, 8, true) && image->savePng(path, true);
}

bool Pixels::save2WebpFile(const std::string& path) const
{
    constexpr float quality = 100;
    uint8_t* encoded = nullptr;
    // A length of 0 means that encoding failed, and then no file is written.
    const size_t length = WebPEncodeRGBA(&data.front().r, width, height, width * sizeof(Pixel), quality, &encoded);
    const bool written = length && vestra::FileUtils::getInstance()->writeDataToFile(vestra::Data(encoded, length), path);
    WebPFree(encoded);
    return written;
}

}
