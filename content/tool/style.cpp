#include "content/tool/style.h"

#include <charconv>

namespace content {

using kivcore::YamlNode;

kivcore::YamlTree readYaml(const Path& file)
{
    try {
        return kivcore::parseYaml(readFile(file));
    } catch (const kivcore::YamlError& error) {
        throw ContentError(file, error.line, error.what());
    }
}

// The class must declare file before tree, since members are set up in that order and tree is read
// from file.
StyleFile::StyleFile(const Content& content, const std::string& name)
    : file(content.folder / "style" / name)
    , tree(readYaml(file))
{
    if (!tree.root)
        throw ContentError(file, 0, "is missing or empty");
}

YamlNode StyleFile::at(const std::string& key) const
{
    if (YamlNode node = tree.root.find(key))
        return node;
    throw ContentError(file, 0, "lacks \"" + key + "\"");
}

double StyleFile::number(const YamlNode& node) const
{
    double number = 0;
    const std::string& text = node.value();
    // The number must use up the whole text: "12px" fails because end stops at the "p".
    auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (fault != std::errc() || end != text.data() + text.size())
        fail(node, "\"" + text + "\" is no number");
    return number;
}

void StyleFile::checkColor(const YamlNode& node) const
{
    // The size is tested first, so an empty value fails before its first character is looked at.
    const std::string& color = node.value();
    if (color.size() != 7 || color[0] != '#' || color.find_first_not_of("0123456789abcdefABCDEF", 1) != color.npos)
        fail(node, "\"" + color + "\" is no colour like \"#FFF8EC\"");
}

void StyleFile::fail(const YamlNode& node, const std::string& message) const { throw ContentError(file, node.line(), message); }

std::string styleSheet(const Content& content)
{
    std::string sheet;
    auto add = [&](const StyleFile& file, const std::string& name, const YamlNode& color) {
        file.checkColor(color);
        sheet += "." + name + "{fill:" + color.value() + "} .line-" + name + "{stroke:" + color.value() + "} .stop-" + name
            + "{stop-color:" + color.value() + "}\n";
    };
    const StyleFile colors(content, "colors.yaml"), liquids(content, "liquids.yaml");
    for (size_t i = 0; i < colors.root().size(); i++)
        add(colors, colors.root()[i].key(), colors.root()[i]);
    // Liquids carry name and colour as fields, where colors.yaml has the name as the key. Their
    // rules come later in the sheet, so for an equal class name theirs win.
    for (size_t i = 0; i < liquids.root().size(); i++)
        add(liquids, liquids.root()[i].find("name").value(), liquids.root()[i].find("color"));
    return sheet;
}

}
