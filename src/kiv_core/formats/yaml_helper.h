// Reads YAML configuration by colon paths ("布局:瓶子:宽"). What is missing or of another kind is logged and read as the
// fallback.
#pragma once

#include "src/kiv_core/formats/yaml_tree.h"

#include <map>
#include <string>
#include <vector>

namespace kivcore {

class YamlHelper {
public:
    static YamlTree loadYamlFromString(const std::string& text); // empty when it does not parse
    static YamlNode getRoot(const YamlTree& tree);

    // An empty map or sequence is not readable; a member without a value is, and is null.
    static bool isReadable(const YamlNode& node, const std::string& path);
    static bool isNull(const YamlNode& node, const std::string& path);
    static YamlNode getNode(const YamlNode& node, const std::string& path, const YamlNode& fallback = {});
    static void assertNode(const YamlNode& node, const std::string& path, const std::string& message); // throws

    static std::string readString(const YamlNode& node, const std::string& path, const std::string& fallback);
    static int readInt(const YamlNode& node, const std::string& path, int fallback);
    static double readDouble(const YamlNode& node, const std::string& path, double fallback);
    static bool readBool(const YamlNode& node, const std::string& path, bool fallback);
    static std::vector<YamlNode> readVector(const YamlNode& node, const std::string& path);
    static std::map<std::string, YamlNode> readMap(const YamlNode& node, const std::string& path);

    // 0 none, 1 member with a scalar, 2 map, 3 sequence, 4 scalar in a list, 5 null in a list.
    static int getNodeType(const YamlNode& node);
    static size_t getChildrenSize(const YamlNode& node);
    static bool isLeaf(const YamlNode& node);
    static std::vector<std::string> getChildrenKeys(const YamlNode& node);
    static std::string getNodeKey(const YamlNode& node);
    static std::string getNodeValue(const YamlNode& node, const std::string& fallback);
};

}
