/*
 * Reads XML property lists into Value trees and writes them back, with pugixml handling the XML
 * itself. Reading starts at the `dict` under `plist`, from where readMap and readValue call each
 * other to descend; writeValue does the reverse by calling itself for each list item and map
 * member.
 */
#include "platform/engine/file/property_list.h"

#include <pugixml.hpp>
#include <sstream>

namespace vestra {

namespace {

constexpr int deepest = 200; // a hostile file must not exhaust the stack

Value readValue(const pugi::xml_node& node, int depth);

ValueMap readMap(const pugi::xml_node& node, int depth)
{
    ValueMap map;
    for (const auto& key : node.children("key")) {
        // A key directly followed by another key, or by nothing, is skipped, so that the next key
        // is not taken for its value. When a key occurs twice, the later value wins.
        pugi::xml_node value = key.next_sibling();
        if (value && std::string_view(value.name()) != "key")
            map[key.child_value()] = readValue(value, depth);
    }
    return map;
}

Value readValue(const pugi::xml_node& node, int depth)
{
    const std::string_view kind = node.name();
    const Value text(node.child_value());
    if (kind == "integer")
        return Value(text.asInt());
    if (kind == "real")
        return Value(text.asDouble());
    if (kind == "true" || kind == "false")
        return Value(kind == "true");
    if (kind == "dict" || kind == "array") {
        // A list or map nested too deeply becomes a default Value, while the rest of the file is
        // still read.
        if (depth >= deepest)
            return {};
        if (kind == "dict")
            return Value(readMap(node, depth + 1));
        ValueVector list;
        for (const auto& item : node.children())
            list.push_back(readValue(item, depth + 1));
        return Value(std::move(list));
    }
    // Strings end here, and so does an element of any other name.
    return text;
}

void writeValue(pugi::xml_node parent, const Value& value)
{
    switch (value.getType()) {
    case Value::Type::Bool: parent.append_child(value.asBool() ? "true" : "false"); break;
    case Value::Type::Int: parent.append_child("integer").text().set(value.asInt()); break;
    case Value::Type::Float: parent.append_child("real").text().set(value.asString().c_str()); break;
    case Value::Type::List: {
        pugi::xml_node list = parent.append_child("array");
        for (const Value& item : value.asValueVector())
            writeValue(list, item);
        break;
    }
    case Value::Type::Map: {
        pugi::xml_node map = parent.append_child("dict");
        for (const auto& [key, member] : value.asValueMap()) {
            map.append_child("key").text().set(key.c_str());
            writeValue(map, member);
        }
        break;
    }
    default: parent.append_child("string").text().set(value.asString().c_str());
    }
}

}

std::optional<ValueMap> parsePropertyList(std::string_view text)
{
    pugi::xml_document document;
    // The extra flag keeps whitespace that is an element's only content; without it, a string of
    // spaces would be read as empty. Indentation between sibling elements is still dropped.
    if (!document.load_buffer(text.data(), text.size(), pugi::parse_default | pugi::parse_ws_pcdata_single))
        return {};
    pugi::xml_node map = document.child("plist").child("dict");
    // The root must hold a map; a list there counts as malformed.
    if (!map)
        return {};
    return readMap(map, 1);
}

std::string writePropertyList(const ValueMap& map)
{
    pugi::xml_document document;
    pugi::xml_node root = document.append_child("plist");
    root.append_attribute("version") = "1.0";
    writeValue(root, Value(map));

    std::ostringstream text;
    document.save(text, "\t", pugi::format_default, pugi::encoding_utf8);
    return text.str();
}

}
