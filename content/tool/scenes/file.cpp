/*
 * Fills the message of a scene file and the properties of its nodes. Most names and texts go
 * through SceneFile::cached, which stores each text once and hands out its index. Properties adds
 * to the list of one node: add() makes a property with its name and type, and the other methods
 * fill in the value that belongs to that type. Lengths made of a share and points are turned into
 * the units that a stored size or position knows.
 */
#include "content/tool/scenes/file.h"

#include "src/quendo/timeline/positions.h"

#include <algorithm>
#include <cmath>

namespace content {

SceneFile::SceneFile()
{
    cached(""); // What is left out reads as the first text.
    // Timelines are numbered from 0, so -1 stands for none of them.
    file.set_autoplaysequenceid(-1);
}

int SceneFile::cached(const std::string& text)
{
    // The size of the cache is the index that the next text will get. For a known text emplace
    // changes nothing and gives the old index. Both containers must grow together, so texts may
    // only be added here.
    auto [entry, isNew] = indices.emplace(text, file.stringcache_size());
    if (isNew)
        file.add_stringcache(text);
    return entry->second;
}

QuendoInfo::Color3 color3(uint32_t color)
{
    QuendoInfo::Color3 value;
    // Red is in the high byte: 0xFF8000 gives 255, 128 and 0.
    value.set_r(color >> 16 & 0xFF);
    value.set_g(color >> 8 & 0xFF);
    value.set_b(color & 0xFF);
    return value;
}

QuendoInfo::Color4 color4(uint32_t color, float opacity)
{
    const QuendoInfo::Color3 opaque = color3(color);
    QuendoInfo::Color4 value;
    value.set_r(opaque.r());
    value.set_g(opaque.g());
    value.set_b(opaque.b());
    value.set_a(opacityByte(opacity));
    return value;
}

// Rounds to the nearest, so a half is 127.5 and becomes 128. The share must lie between 0 and 1
// for the result to fit a byte.
int opacityByte(float share) { return static_cast<int>(std::lround(share * 255)); }

// Adds without looking for a property of the same name; a caller that must not write one twice
// asks has() first.
QuendoInfo::Value& Properties::add(int type, const std::string& name)
{
    QuendoInfo::Property* property = list.Add();
    property->set_name(file.cached(name));
    property->set_type(type);
    return *property->mutable_value();
}

bool Properties::has(const std::string& name)
{
    // Equal texts have equal indices, so comparing numbers is enough. The name enters the cache
    // even if no property has it.
    const int index = file.cached(name);
    return std::any_of(list.begin(), list.end(), [&](const QuendoInfo::Property& property) { return property.name() == index; });
}

void Properties::point(const std::string& name, float x, float y, int type)
{
    QuendoInfo::Vec2* point = add(type, name).mutable_vec2();
    point->set_x(x);
    point->set_y(y);
}

void Properties::color(const std::string& name, uint32_t color)
{
    *add(PropertyType::Color3, name).mutable_color3() = color3(color);
}

void Properties::color(const std::string& name, uint32_t color, float opacity)
{
    *add(PropertyType::Color4, name).mutable_color4() = color4(color, opacity);
}

void Properties::opacity(const std::string& name, float share) { add(PropertyType::Byte, name).set_intvalue(opacityByte(share)); }

void Properties::frame(const std::string& name, const std::string& sheet, const std::string& frame)
{
    QuendoInfo::SpriteFrame* value = add(PropertyType::SpriteFrame, name).mutable_spriteframe();
    value->set_spritesheet(file.cached(sheet));
    value->set_spriteframename(file.cached(frame));
}

void Properties::table(const std::string& name, const std::string& table, const std::string& key)
{
    QuendoInfo::LocalizationModelV2* model = add(PropertyType::LocalizationV2, name).mutable_localizationv2();
    model->set_enabled(true);
    // The table and the key are stored as texts here, not as places in the cache.
    model->set_lanfile(table);
    model->set_lankey(key);
}

void Properties::size(const std::string& name, const Entry& written, Length width, Length height)
{
    using quendo::SizeUnit;
    // Only three forms can be stored: points alone, a share alone, and the full size with points.
    // The last is kept as an inset with its sign turned, so 100% less 20 points becomes an inset
    // of 20. A half plus 10 points is an error.
    auto stored = [&](Length side) -> std::pair<float, SizeUnit> {
        if (side.share == 0)
            return { side.points, SizeUnit::Points };
        if (side.points == 0)
            return { side.share * 100, SizeUnit::Percent };
        if (side.share != 1)
            written.fail("where the parent's size depends on the screen, points can only be added to 100%");
        return { -side.points, SizeUnit::InsetPoints };
    };
    QuendoInfo::Size* size = add(PropertyType::Size, name).mutable_size();
    size->set_width(stored(width).first);
    size->set_height(stored(height).first);
    size->set_widthunit(static_cast<int>(stored(width).second));
    size->set_heightunit(static_cast<int>(stored(height).second));
}

// A stored position is a share or points; with both, the points are added afterwards.
void Properties::position(Length x, Length y)
{
    using quendo::PositionUnit;
    auto unit = [](Length axis) { return static_cast<int>(axis.share == 0 ? PositionUnit::Points : PositionUnit::Percent); };
    // For 50% and 10 points, x is 50 in percent and the 10 go to "positionOffset". An axis without
    // a share is stored wholly in points and leaves no rest.
    auto first = [](Length axis) { return axis.share == 0 ? axis.points : axis.share * 100; };
    auto rest = [](Length axis) { return axis.share == 0 ? 0 : axis.points; };
    QuendoInfo::Position* position = add(PropertyType::Position, "position").mutable_position();
    position->set_x(first(x));
    position->set_y(first(y));
    position->set_xunit(unit(x));
    position->set_yunit(unit(y));
    // One axis with a rest is enough to write the offset, and the other then gets 0.
    if (rest(x) != 0 || rest(y) != 0)
        point("positionOffset", rest(x), rest(y));
}

}
