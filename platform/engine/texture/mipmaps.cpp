#include "platform/engine/texture/mipmaps.h"

#include "platform/engine/texture/image.h"
#include "platform/engine/texture/texture.h"

#include <GLES2/gl2.h>
#include <algorithm>
#include <vector>

namespace vestra {

namespace {

// Where a pixel of the smaller level lies in the larger one: between `first` and `second`, which has `weight` of 256.
struct MipSample {
    int first, second, weight;
};

// With an odd length the samples drift from pair to pair, so that the picture keeps its proportions.
std::vector<MipSample> mipSamples(int length)
{
    const int half = std::max(1, length / 2);
    std::vector<MipSample> samples;
    for (int64_t i = 0; i < half; ++i) {
        const auto place = static_cast<int>((2 * i + 1) * length * 128 / half - 128);
        samples.push_back({ place / 256, std::min(place / 256 + 1, length - 1), place % 256 });
    }
    return samples;
}

// Its rows are padded to four bytes, as the driver expects them by default.
struct MipLevel {
    int width, height, rowBytes;
    const uint8_t* pixels;
};

template <int channels> MipLevel halved(const MipLevel& from, std::vector<uint8_t>& storage)
{
    const std::vector<MipSample> columns = mipSamples(from.width), rows = mipSamples(from.height);
    const auto width = static_cast<int>(columns.size());
    const int rowBytes = (width * channels + 3) / 4 * 4;
    storage.resize(rows.size() * rowBytes);
    for (size_t y = 0; y < rows.size(); ++y) {
        const uint8_t* upper = from.pixels + static_cast<size_t>(rows[y].first) * from.rowBytes;
        const uint8_t* lower = from.pixels + static_cast<size_t>(rows[y].second) * from.rowBytes;
        const int down = rows[y].weight;
        uint8_t* out = &storage[y * rowBytes];
        for (const auto [left, right, across] : columns) {
            for (int c = 0; c < channels; ++c) {
                const auto mixed = [&](const uint8_t* row) {
                    return row[left * channels + c] * (256 - across) + row[right * channels + c] * across;
                };
                *out++ = static_cast<uint8_t>((mixed(upper) * (256 - down) + mixed(lower) * down + 0x8000) >> 16);
            }
        }
    }
    return { width, static_cast<int>(rows.size()), rowBytes, storage.data() };
}

}

bool loadWithMipmaps(Texture2D& texture, const Image& image, Mipmaps levels)
{
    if (levels == Mipmaps::None) {
        if (!texture.load(image))
            return false;
        texture.setTexParameters({ GL_LINEAR, GL_LINEAR, GL_CLAMP_TO_EDGE, GL_CLAMP_TO_EDGE }); // It may have had levels.
        return true;
    }

    constexpr int smallSheet = 512 * 512; // Its few pictures, such as particles, are often scaled up, and it costs little.
    const bool dropsLargest = levels == Mipmaps::FromHalfSize && image.getWidth() * image.getHeight() > smallSheet;

    // A driver that knows of the levels beforehand makes room for all of them at once.
    constexpr TexParameters withLevels { GL_LINEAR_MIPMAP_NEAREST, GL_LINEAR, GL_CLAMP_TO_EDGE, GL_CLAMP_TO_EDGE };
    texture.load(nullptr, 0, image.getFormat(), 1, 1);
    if (!dropsLargest)
        texture.setTexParameters(withLevels);
    if (!texture.load(image)) // From this the texture has its size, also when the level is replaced below.
        return false;
    texture.setTexParameters(withLevels);

    const GLenum format = image.hasAlpha() ? GL_RGBA : GL_RGB;
    MipLevel level { image.getWidth(), image.getHeight(), image.getWidth() * (image.hasAlpha() ? 4 : 3), image.getData() };
    std::vector<uint8_t> storage[2];
    GLint alignment = 4;
    glGetIntegerv(GL_UNPACK_ALIGNMENT, &alignment);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    for (int number = dropsLargest ? 0 : 1; level.width > 1 || level.height > 1; ++number) {
        level = image.hasAlpha() ? halved<4>(level, storage[number % 2]) : halved<3>(level, storage[number % 2]);
        glTexImage2D(GL_TEXTURE_2D, number, static_cast<GLint>(format), level.width, level.height, 0, format, GL_UNSIGNED_BYTE,
            level.pixels);
    }
    glPixelStorei(GL_UNPACK_ALIGNMENT, alignment);
    return true;
}

}
