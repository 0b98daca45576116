/*
 * Turns XML into a Tree for one agent class and keeps it in memory by class and path. loadTree
 * asks that memory first, then checks the format and the metadata, reads the file and parses it.
 * Errors on this way are exceptions that end as a log line and null; nothing is stored for them,
 * so the next call tries again. Reader settles names, part counts and types in advance, and Step
 * relies on this when it indexes sources and takes values out without checking.
 */
#include "platform/behaviour/tree.h"

#include "platform/base/log.h"
#include "platform/behaviour/file_manager.h"
#include "platform/behaviour/workspace.h"

#include <pugixml.hpp>
#include <stdexcept>

namespace tressil {

namespace {

using std::string_literals::operator""s;

constexpr int deepest = 100; // reading and running are recursive

struct NodeName {
    std::string_view name;
    NodeKind kind;
    size_t least, most; // nodes or sources below it
};
constexpr NodeName nodeNames[] = {
    { "sequence", NodeKind::Sequence, 0, SIZE_MAX },
    { "selector", NodeKind::Selector, 0, SIZE_MAX },
    { "if", NodeKind::If, 2, 3 },
    { "call", NodeKind::Call, 1, 1 },
    { "check", NodeKind::Check, 1, 2 },
    { "set", NodeKind::Set, 1, 1 },
    { "true", NodeKind::True, 0, 0 },
    { "false", NodeKind::False, 0, 0 },
};

constexpr std::pair<std::string_view, Comparison> comparisonNames[] = {
    { "eq", Comparison::Equal },
    { "ne", Comparison::NotEqual },
    { "lt", Comparison::Less },
    { "le", Comparison::LessEqual },
    { "gt", Comparison::Greater },
    { "ge", Comparison::GreaterEqual },
};

[[noreturn]] void refuse(const std::string& what, const char* name) { throw std::runtime_error(what + " \"" + name + "\""); }

class Reader {
public:
    // Keeps only a reference, so the metadata must outlive the reader.
    explicit Reader(const AgentMeta& meta) : meta(meta) { }

    Tree read(std::string& text);

private:
    void readNode(const pugi::xml_node& xml, int depth);
    void readCheck(Node& node, const char* operation);
    Source readSource(const pugi::xml_node& xml, int depth);
    Source readCall(const pugi::xml_node& xml, int depth);
    Property propertyNamed(const char* name);

    const AgentMeta& meta;
    Tree tree;
};

size_t childCount(const pugi::xml_node& xml)
{
    // With the parse flags of read(), comments and pure whitespace make no nodes and don't count.
    // Other text does count, and is later refused as an unknown node or source.
    auto children = xml.children();
    return std::distance(children.begin(), children.end());
}

// Literals are converted here, once; what comes from the agent is converted whenever it is asked for.
Source wanted(Source source, ValueType type)
{
    // Without this, the missing result would quietly turn into 0, false or "0" in every step. A
    // call node doesn't pass its method through here, so there a method without a result is
    // allowed.
    if (source.type == NoValue)
        throw std::runtime_error("a method without a result is used as a value");
    if (auto literal = std::get_if<Value>(&source.origin))
        *literal = convert(std::move(*literal), type);
    // For a property or method this only records the type; Step::evaluate does the converting.
    source.type = type;
    return source;
}

Tree Reader::read(std::string& text)
{
    pugi::xml_document document;
    // Parses inside the buffer: the text is changed, and names and attributes point into it, so it
    // has to outlive the document. What goes into the tree is copied out.
    auto result = document.load_buffer_inplace(text.data(), text.size(), pugi::parse_escapes, pugi::encoding_utf8);
    if (!result)
        throw std::runtime_error(result.description());
    pugi::xml_node root = document.document_element();
    // The s suffix makes this a comparison of characters instead of pointers.
    if (root.name() != "tree"s || childCount(root) != 1)
        throw std::runtime_error("not a <tree> with one node");
    readNode(root.first_child(), 0);
    // Moves the nodes out, so a reader serves for one text.
    return std::move(tree);
}

void Reader::readNode(const pugi::xml_node& xml, int depth)
{
    if (depth > deepest)
        throw std::runtime_error("nested too deeply");
    auto name = std::find_if(std::begin(nodeNames), std::end(nodeNames), [&](auto& entry) { return entry.name == xml.name(); });
    if (name == std::end(nodeNames))
        refuse("unknown node", xml.name());
    size_t children = childCount(xml);
    if (children < name->least || children > name->most)
        refuse("wrong number of parts in", xml.name());

    // An index, not a reference, because reading the children appends to the same vector and can
    // move its elements. Appending the parent first puts its first child at index + 1, as Step
    // expects.
    size_t index = tree.nodes.size();
    tree.nodes.push_back({ name->kind });
    // Relies on the order of NodeKind: the kinds with nodes below them come first, up to If. A new
    // kind has to be placed accordingly.
    bool holdsNodes = name->kind <= NodeKind::If;
    std::vector<Source> sources;
    for (const pugi::xml_node& child : xml.children()) {
        if (holdsNodes)
            readNode(child, depth + 1);
        else
            sources.push_back(readSource(child, depth + 1));
    }

    Node& node = tree.nodes[index];
    // All that was appended since lies below this node. A sequence of two calls gets the indices
    // 0, 1 and 2 with the ends 3, 2 and 3, so the end of one child is the index of the next.
    node.end = static_cast<uint32_t>(tree.nodes.size());
    node.sources = std::move(sources);
    if (node.kind == NodeKind::Check)
        readCheck(node, xml.attribute("op").value());
    if (node.kind == NodeKind::Set) {
        node.target = propertyNamed(xml.attribute("to").value());
        // The setter takes exactly the property's type out of the value, so the source has to be
        // converted to it.
        node.sources[0] = wanted(std::move(node.sources[0]), node.target.type);
    }
}

void Reader::readCheck(Node& node, const char* operation)
{
    Source& left = node.sources[0];
    if (node.sources.size() == 1) {
        // A lone value is tested as a bool, and an operator without a second side is refused
        // instead of ignored.
        if (*operation)
            refuse("one value is not enough for", operation);
        left = wanted(std::move(left), BoolValue);
        return;
    }
    for (auto& [name, comparison] : comparisonNames) {
        if (name == operation)
            node.comparison = comparison;
    }
    // Also reached when the attribute is absent, since its value is then an empty text that
    // matches no name.
    if (node.comparison == Comparison::None)
        refuse("unknown comparison", operation);

    // A literal takes the type of the other side. Beside a whole number it keeps its own, since it may have a fraction.
    Source& right = node.sources[1];
    auto typeBeside = [](const Source& source, const Source& other) {
        // Beside a float property the literal "5" becomes 5.0 once, at reading. Beside an int
        // property "2.5" stays text and is compared as the number 2.5 instead of being cut to 2.
        // Two literals both stay text and compare as such.
        bool adapts = std::holds_alternative<Value>(source.origin) && (other.type == BoolValue || other.type == FloatValue);
        return adapts ? other.type : source.type;
    };
    ValueType leftType = typeBeside(left, right);
    // typeBeside may look at `right` after it was moved from; that works because a moved variant
    // keeps its alternative and the type is merely copied.
    right = wanted(std::move(right), typeBeside(right, left));
    left = wanted(std::move(left), leftType);
}

Source Reader::readSource(const pugi::xml_node& xml, int depth)
{
    if (depth > deepest)
        throw std::runtime_error("nested too deeply");
    // Every literal starts as text; wanted() gives it the type of the place where it is used.
    if (xml.name() == "value"s)
        return { Value(std::string(xml.attribute("v").value())), TextValue };
    if (xml.name() == "property"s) {
        // A copy, as with the method in readCall, so the tree doesn't point into the tables of the
        // metadata.
        Property property = propertyNamed(xml.attribute("name").value());
        return { property, property.type };
    }
    if (xml.name() == "method"s)
        return readCall(xml, depth);
    refuse("unknown source", xml.name());
}

Source Reader::readCall(const pugi::xml_node& xml, int depth)
{
    const char* name = xml.attribute("name").value();
    const Method* method = meta.findMethod(name);
    if (!method)
        refuse("unknown method", name);
    // Checked before the loop, which uses the number of arguments read so far as an index into the
    // parameters.
    if (childCount(xml) != method->parameters.size())
        refuse("wrong number of arguments for", name);
    Source::Call call { *method, {} };
    // For the first argument the size is still 0, which selects parameters[0]; push_back grows the
    // vector only afterwards.
    for (const pugi::xml_node& argument : xml.children())
        call.arguments.push_back(wanted(readSource(argument, depth + 1), method->parameters[call.arguments.size()]));
    return { std::move(call), method->result };
}

Property Reader::propertyNamed(const char* name)
{
    const Property* property = meta.findProperty(name);
    if (!property)
        refuse("unknown property", name);
    return *property;
}

std::string readFile(const std::string& path)
{
    FileManager* files = FileManager::installed();
    if (!files)
        throw std::runtime_error("no file manager");
    auto close = [&](File* file) { files->FileClose(file); };
    // Closes the file on every way out, also when an exception is thrown; a null file is not
    // passed to the deleter.
    std::unique_ptr<File, decltype(close)> file(files->FileOpen(path.c_str(), FileManager::ForReading), close);
    if (!file)
        throw std::runtime_error("no such file");
    std::string text(file->GetSize(), '\0');
    file->Read(text.data(), static_cast<uint32_t>(text.size()));
    return text;
}

// By class and path. Never destroyed, like all that agents need to the end.
auto& loadedTrees()
{
    static auto* trees = new std::unordered_map<std::string, std::unordered_map<std::string, std::shared_ptr<const Tree>>>;
    return *trees;
}

}

// The text comes by value because the parser writes into it.
Tree parseTree(std::string text, const AgentMeta& meta) { return Reader(meta).read(text); }

std::shared_ptr<const Tree> findTree(const std::string& className, const std::string& path)
{
    auto& trees = loadedTrees()[className];
    auto found = trees.find(path);
    return found == trees.end() ? nullptr : found->second;
}

std::shared_ptr<const Tree> loadTree(const std::string& className, const std::string& path)
{
    if (auto tree = findTree(className, path))
        return tree;
    // Made outside the try block, since the log line names it.
    std::string file = workspace::treeFile(path);
    try {
        if (workspace::fileFormat() != workspace::Xml)
            throw std::runtime_error("only XML can be read");
        // Finds the metadata only if it was stored under the stringId of this same class name.
        const AgentMeta* meta = findMeta(stringId(className));
        if (!meta)
            throw std::runtime_error("unknown agent class " + className);
        auto tree = std::make_shared<const Tree>(parseTree(readFile(file), *meta));
        // Kept for each class separately, because the nodes hold the accessors of that class: two
        // classes using one path get two trees.
        loadedTrees()[className][path] = tree;
        return tree;
    } catch (const std::exception& error) {
        os::log(os::LogError, "behaviour", file + ": " + error.what());
        return nullptr;
    }
}

// Drops only this memory; a tree lives on while an agent or a step still shares it.
void forgetTrees() { loadedTrees().clear(); }

}
