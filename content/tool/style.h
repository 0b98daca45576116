// What style/ says: colours, text styles, sizes and motion by their names.
#pragma once

#include "content/tool/build.h"
#include "src/kiv_core/formats/yaml_tree.h"

namespace content {

// A file of the style; faults in it name file and line.
class StyleFile {
public:
    StyleFile(const Content& content, const std::string& name); // "colors.yaml"

    const Path& path() const { return file; }
    kivcore::YamlNode root() const { return tree.root; }
    kivcore::YamlNode at(const std::string& key) const; // must be there
    double number(const kivcore::YamlNode& node) const; // must be one
    void checkColor(const kivcore::YamlNode& node) const; // must be one, like "#FFF8EC"
    [[noreturn]] void fail(const kivcore::YamlNode& node, const std::string& message) const;

private:
    Path file;
    kivcore::YamlTree tree;
};

kivcore::YamlTree readYaml(const Path& file); // throws ContentError

// Classes for pictures: "panel" fills with the colour of that name, "line-panel" draws lines and "stop-panel" shades in it. The
// liquids have theirs by their names.
std::string styleSheet(const Content& content);

}
