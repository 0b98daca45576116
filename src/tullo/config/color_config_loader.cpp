/*
 * Reads the colour table from a CSV file and answers lookups by id or by name. getInstance() loads
 * it on first use with the file name that GameConfigLoader holds then, so the test group has to be
 * set before. The float getters convert the byte colours, and those come from find(), which has a
 * default entry for unknown ids.
 */
#include "src/tullo/config/color_config_loader.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/formats/csv_table.h"
#include "src/tullo/config/game_config_loader.h"

#include <algorithm>
#include <charconv>

namespace tullo {
namespace {

vestra::Color4F toFloats(vestra::Color4B color)
{
    const auto share = [](uint8_t value) { return static_cast<float>(value) / 255; };
    return { share(color.r), share(color.g), share(color.b), share(color.a) };
}

template <typename Number> bool readNumber(std::string_view text, Number& number, int base)
{
    const char* end = text.data() + text.size();
    auto [stop, error] = std::from_chars(text.data(), end, number, base);
    // The whole text must be a number: "12a" stops early and fails, and so do empty text and a
    // value too large for the type.
    return error == std::errc() && stop == end;
}

}

ColorConfigLoader& ColorConfigLoader::getInstance()
{
    return *os::singleton<ColorConfigLoader>([] {
        auto* loader = new ColorConfigLoader;
        loader->loadFromFile(GameConfigLoader::getInstance().getColorConfigFileName());
        return loader;
    });
}

bool ColorConfigLoader::loadFromFile(const std::string& path)
{
    colors.clear();
    const kivcore::CsvTable table(vestra::FileUtils::getInstance()->getStringFromFile(path));
    // Rows with fewer than four fields or without a numeric id, such as a heading, are skipped. A
    // repeated id replaces the earlier row.
    for (const auto& row : table.rows())
        if (ColorId id = 0; row.size() >= 4 && readNumber(row[0], id, 10))
            colors[id] = { parseColorString(row[1]), parseColorString(row[2]), row[3] };
    return true;
}

vestra::Color4F ColorConfigLoader::getColor(ColorId id) const { return toFloats(getColor4B(id)); }

vestra::Color4F ColorConfigLoader::getSurfaceColor(ColorId id) const { return toFloats(getSurfaceColor4B(id)); }

ColorId ColorConfigLoader::getColorId(std::string_view name) const
{
    // Searches in ascending order of id, so the lowest id wins when two colours share a name.
    auto found = std::ranges::find(colors, name, [](const auto& entry) { return std::string_view(entry.second.name); });
    return found == colors.end() ? noColor : found->first;
}

vestra::Color4B ColorConfigLoader::parseColorString(std::string_view text)
{
    if (text.starts_with('#'))
        text.remove_prefix(1);
    uint32_t rgba = 0;
    if ((text.size() != 6 && text.size() != 8) || !readNumber(text, rgba, 16))
        return { 0, 0, 0, 255 };
    // Six digits get full opacity: "FF8000" becomes 0xFF8000FF, which gives red 255, green 128,
    // blue 0 and alpha 255.
    if (text.size() == 6)
        rgba = rgba << 8 | 0xFF;
    const auto channel = [rgba](int shift) { return static_cast<uint8_t>(rgba >> shift); };
    return { channel(24), channel(16), channel(8), channel(0) };
}

const ColorConfigLoader::Entry& ColorConfigLoader::find(ColorId id) const
{
    // Static, because a reference to it is returned. A reference to a found entry lasts only until
    // loadFromFile() clears the table.
    static const Entry unknown;
    auto found = colors.find(id);
    return found == colors.end() ? unknown : found->second;
}

}
