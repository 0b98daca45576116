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
    auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (fault != std::errc() || end != text.data() + text.size())
        fail(node, "\"" + text + "\" is no number");
    return number;
}

void StyleFile::checkColor(const YamlNode& node) const
{
    const std::string& color = node.value();
    if (color.size() != 7 || color[0] != '#' || color.find_first_not_of("0123456789abcdefABCDEF", 1) != color.npos)
        fail(node, "\"" + color + "\" is no colour like \"#FFF8EC\"");
}

void StyleFile::fail(const YamlNode& node, const std::string& message) const { throw ContentError(file, node.line(), message); }

std::string styleSheet(const StyleFile& colors)
{
    std::string sheet;
    YamlNode all = colors.root();
    for (size_t i = 0; i < all.size(); i++) {
        const std::string &name = all[i].key(), &color = all[i].value();
        colors.checkColor(all[i]);
        sheet += "." + name + "{fill:" + color + "} .line-" + name + "{stroke:" + color + "} .stop-" + name
            + "{stop-color:" + color + "}\n";
    }
    return sheet;
}

}
