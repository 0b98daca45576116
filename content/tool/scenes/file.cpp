#include "content/tool/scenes/file.h"

#include "src/quendo/loaders/property_type.h"

#include <cmath>

using quendo::PropertyType;

namespace content {

SceneFile::SceneFile()
{
    cached(""); // what is left out reads as the first text
    file.set_autoplaysequenceid(-1);
}

int SceneFile::cached(const std::string& text)
{
    auto [entry, isNew] = indices.emplace(text, file.stringcache_size());
    if (isNew)
        file.add_stringcache(text);
    return entry->second;
}

QuendoInfo::Value& SceneFile::property(QuendoInfo::Node& node, int type, const std::string& name)
{
    QuendoInfo::Property* property = node.add_properties();
    property->set_name(cached(name));
    property->set_type(type);
    return *property->mutable_value();
}

void SceneFile::setText(QuendoInfo::Node& node, int type, const std::string& name, const std::string& text)
{
    property(node, type, name).set_intvalue(cached(text));
}

void SceneFile::setFrame(QuendoInfo::Node& node, const std::string& name, const std::string& sheet, const std::string& frame)
{
    QuendoInfo::SpriteFrame* value = property(node, PropertyType::SpriteFrame, name).mutable_spriteframe();
    value->set_spritesheet(cached(sheet));
    value->set_spriteframename(cached(frame));
}

QuendoInfo::Color3 color3(uint32_t color)
{
    QuendoInfo::Color3 value;
    value.set_r(color >> 16 & 0xFF);
    value.set_g(color >> 8 & 0xFF);
    value.set_b(color & 0xFF);
    return value;
}

void SceneFile::setColor(QuendoInfo::Node& node, const std::string& name, uint32_t color)
{
    *property(node, PropertyType::Color3, name).mutable_color3() = color3(color);
}

void SceneFile::setOpacity(QuendoInfo::Node& node, const std::string& name, float share)
{
    property(node, PropertyType::Byte, name).set_intvalue(static_cast<int>(std::lround(share * 255)));
}

void SceneFile::setSize(QuendoInfo::Node& node, const std::string& name, float width, float height)
{
    QuendoInfo::Size* size = property(node, PropertyType::Size, name).mutable_size();
    size->set_width(width);
    size->set_height(height);
}

}
