/*
 * Looks up values in a parsed YAML tree and turns them into plain types, with a fallback in place
 * of an error. A path is walked from the given node through nested maps; the readers then test
 * what they found for kind and null before they convert it. Parse errors end here as a log entry
 * and an empty tree, whose root makes the readers return their fallbacks. Only assertNode lets a
 * bad path stop the caller.
 */
#include "src/kiv_core/formats/yaml_helper.h"

#include "src/kiv_core/log.h"
#include "src/kiv_core/text.h"

#include <charconv>
#include <optional>
#include <sstream>

namespace kivcore {

namespace {

constexpr char tag[] = "Yaml解析";

// Takes one map level per key, so "a:b" finds "a" and then "b" inside it. A sequence or scalar on
// the way ends the walk with no node, which means that list items can't be reached by path.
YamlNode walk(YamlNode node, const std::string& path)
{
    for (const std::string& key : split(path, ":")) {
        if (!node || node.kind() != YamlNode::Map)
            return {};
        node = node.find(key);
    }
    return node;
}

// The scalar under the path, unless it is null or something else; that is logged.
std::optional<std::string> scalarAt(const YamlNode& node, const std::string& path)
{
    YamlNode found = YamlHelper::getNode(node, path);
    // isNull is asked as well because getNode lets a member without a value through.
    if (YamlHelper::isLeaf(found) && !YamlHelper::isNull(node, path))
        return found.value();
    log(LogLevel::Error, tag, "[{}] 键为: {} 的节点读取失败", path);
    return std::nullopt;
}

void logConversion(const std::string& path, const char* type)
{
    log(LogLevel::Error, tag, "[{}] 键为: {} 的值转化{}失败", path, type);
}

template <typename Number> Number readNumber(const YamlNode& node, const std::string& path, Number fallback, const char* type)
{
    std::optional<std::string> text = scalarAt(node, path);
    if (!text)
        return fallback;
    Number number {};
    // The stream reads as far as the text fits: "12px" gives 12, and "3.7" read as an int gives 3.
    // Text without a number in front, or a number out of range, takes the fallback.
    if (std::istringstream(*text) >> number)
        return number;
    logConversion(path, type);
    return fallback;
}

std::optional<bool> toBool(std::string_view text)
{
    // std::from_chars does not accept a leading plus.
    if (text.starts_with('+'))
        text.remove_prefix(1);
    if (text == "true" || text == "True" || text == "TRUE")
        return true;
    if (text == "false" || text == "False" || text == "FALSE")
        return false;
    int number = 0;
    auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text has to be a number: "2" is true and "0" is false, while "1.5" and "yes" are
    // no bool.
    if (problem != std::errc() || end != text.data() + text.size())
        return std::nullopt;
    return number != 0;
}

}

YamlTree YamlHelper::loadYamlFromString(const std::string& text)
{
    try {
        return parseYaml(text);
    } catch (const YamlError& error) {
        log(LogLevel::Error, tag, "[{}] YAML解析错误:{}, line: {}, col: {}", error.what(), error.line, error.column);
        log(LogLevel::Error, tag, "[{}] YAML解析错误:YAML parsing error: {}", error.what());
        return {};
    }
}

YamlNode YamlHelper::getRoot(const YamlTree& tree)
{
    if (!tree.root)
        log(LogLevel::Error, tag, "[{}] YAML树为空，无法获取根节点");
    return tree.root;
}

bool YamlHelper::isReadable(const YamlNode& node, const std::string& path)
{
    YamlNode found = walk(node, path);
    if (!found)
        return false;
    if (found.kind() != YamlNode::Scalar)
        return found.size() > 0;
    // A null counts as readable only under a key: "a: ~" passes, a bare "~" in a list does not.
    return found.hasKey() || !found.isNullScalar();
}

// Maps, sequences and missing nodes count as null too, so false means that there is a scalar to
// read.
bool YamlHelper::isNull(const YamlNode& node, const std::string& path)
{
    YamlNode found = walk(node, path);
    return !found || found.kind() != YamlNode::Scalar || found.isNullScalar();
}

YamlNode YamlHelper::getNode(const YamlNode& node, const std::string& path, const YamlNode& fallback)
{
    if (isReadable(node, path))
        return walk(node, path);
    log(LogLevel::Error, tag, "[{}] 键为: {} 的节点读取失败", path);
    return fallback;
}

// The test is that of isReadable, so a member with a null value passes.
void YamlHelper::assertNode(const YamlNode& node, const std::string& path, const std::string& message)
{
    if (isReadable(node, path))
        return;
    log(LogLevel::Error, tag, "[{}] YAML Assertion Failed: {}", message);
    throw std::runtime_error(message);
}

std::string YamlHelper::readString(const YamlNode& node, const std::string& path, const std::string& fallback)
{
    std::optional<std::string> text = scalarAt(node, path);
    // A quoted empty text is replaced by the fallback like a missing one.
    return text && !text->empty() ? *text : fallback;
}

int YamlHelper::readInt(const YamlNode& node, const std::string& path, int fallback)
{
    return readNumber(node, path, fallback, "int");
}

double YamlHelper::readDouble(const YamlNode& node, const std::string& path, double fallback)
{
    return readNumber(node, path, fallback, "double");
}

bool YamlHelper::readBool(const YamlNode& node, const std::string& path, bool fallback)
{
    YamlNode found = getNode(node, path);
    // A member without a value takes the fallback with no log entry, unlike in the other scalar
    // readers, which go through scalarAt.
    if (!isLeaf(found) || isNull(node, path))
        return fallback;
    std::optional<bool> value = toBool(found.value());
    if (!value)
        logConversion(path, "bool");
    return value.value_or(fallback);
}

std::vector<YamlNode> YamlHelper::readVector(const YamlNode& node, const std::string& path)
{
    std::vector<YamlNode> items;
    YamlNode found = getNode(node, path);
    // A scalar under the path gives an empty list and, being readable, no log entry.
    if (!found || found.kind() != YamlNode::Sequence)
        return items;
    for (size_t i = 0; i < found.size(); ++i)
        items.push_back(found[i]);
    return items;
}

std::map<std::string, YamlNode> YamlHelper::readMap(const YamlNode& node, const std::string& path)
{
    std::map<std::string, YamlNode> members;
    YamlNode found = getNode(node, path);
    if (!found || found.kind() != YamlNode::Map)
        return members;
    // The result is sorted by key, not in document order. Of repeated keys the last one stays
    // here, while a path lookup finds the first.
    for (size_t i = 0; i < found.size(); ++i)
        members[found[i].key()] = found[i];
    return members;
}

int YamlHelper::getNodeType(const YamlNode& node)
{
    if (!node)
        return 0;
    if (node.kind() != YamlNode::Scalar)
        return node.kind() == YamlNode::Map ? 2 : 3;
    // The key is tested before null, so "a: ~" is 1 and only a null without a key is 5.
    if (node.hasKey())
        return 1;
    return node.isNullScalar() ? 5 : 4;
}

size_t YamlHelper::getChildrenSize(const YamlNode& node)
{
    if (!node)
        log(LogLevel::Error, tag, "[{}] 无效节点");
    return node ? node.size() : 0;
}

// An empty map or sequence is a leaf too, since only the number of children counts.
bool YamlHelper::isLeaf(const YamlNode& node)
{
    if (!node)
        log(LogLevel::Error, tag, "[{}] 无效节点");
    return node && node.size() == 0;
}

std::vector<std::string> YamlHelper::getChildrenKeys(const YamlNode& node)
{
    std::vector<std::string> keys;
    for (size_t i = 0, count = getChildrenSize(node); i < count; ++i) {
        // Items of a sequence have no key, so a sequence gives an empty list.
        if (node[i].hasKey())
            keys.push_back(node[i].key());
    }
    return keys;
}

std::string YamlHelper::getNodeKey(const YamlNode& node) { return node ? node.key() : ""; }

std::string YamlHelper::getNodeValue(const YamlNode& node, const std::string& fallback)
{
    // Null is not tested here: an unquoted "~" comes back as the text "~".
    return isLeaf(node) && !node.value().empty() ? node.value() : fallback;
}

}
