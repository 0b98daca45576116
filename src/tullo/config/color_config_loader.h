// The colour table: what a colour id looks like, and its name.
#pragma once

#include "platform/engine/object/geometry.h"
#include "src/tullo/model/types.h"

#include <map>
#include <string>
#include <string_view>

namespace tullo {

class ColorConfigLoader {
public:
    static ColorConfigLoader& getInstance(); // loads the table of the player's group on first use

    bool loadFromFile(const std::string& path);

    bool hasColor(ColorId id) const { return colors.contains(id); }

    // Opaque black for an unknown id.
    vestra::Color4F getColor(ColorId id) const;
    vestra::Color4B getColor4B(ColorId id) const { return find(id).color; }
    vestra::Color4F getSurfaceColor(ColorId id) const;
    vestra::Color4B getSurfaceColor4B(ColorId id) const { return find(id).surfaceColor; }

    const std::string& getColorName(ColorId id) const { return find(id).name; }
    ColorId getColorId(std::string_view name) const;

    // "#RRGGBB" or "#RRGGBBAA", the sign may be missing; opaque black for anything else.
    static vestra::Color4B parseColorString(std::string_view text);

private:
    struct Entry {
        vestra::Color4B color { 0, 0, 0, 255 };
        vestra::Color4B surfaceColor { 0, 0, 0, 255 };
        std::string name {};
    };
    const Entry& find(ColorId id) const;

    std::map<ColorId, Entry> colors;
};

}
