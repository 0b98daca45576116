// What the game and the content tool must agree on about the level files of the dig game.
#pragma once

#include <cstdint>
#include <string>

namespace actlib {

// Column 0 is at the left, and row 0 at the top.
struct DigGrid {
    int column = 0, row = 0;

    auto operator<=>(const DigGrid&) const = default;
};

namespace DigGrids {
constexpr int gridToIndex(DigGrid grid) { return grid.column << 16 | (grid.row & 0xffff); }
constexpr DigGrid indexToGrid(int index) { return { index >> 16, static_cast<int16_t>(index) }; }
}

enum class DigItemType { plain = 1, brick = 2, buried = 3 };

// Level files are scrambled with the setting "levelKey" of this file.
inline constexpr const char* digSettingsFile = "dig_settings.json";

inline std::string scrambled(std::string bytes, const std::string& key) // Doing it twice gives the bytes back.
{
    for (size_t i = 0; i < bytes.size() && !key.empty(); i++)
        bytes[i] = static_cast<char>(bytes[i] ^ key[i % key.size()]);
    return bytes;
}

}
