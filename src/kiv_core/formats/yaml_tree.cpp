/*
 * Parses YAML text with libyaml into one flat vector of entries, in which maps and sequences refer
 * to their children by index. The builder pulls events one by one, holds a key back until its
 * value arrives and hangs each new entry under the innermost open map or sequence. The finished
 * vector is shared as constant data, and a node is just a pointer to it with an index. Errors
 * leave as YamlError with a position counted from 1.
 */
#include "src/kiv_core/formats/yaml_tree.h"

#include <utility>
#include <yaml.h>

namespace kivcore {

namespace {

std::string textOf(const yaml_char_t* text, size_t length) { return { reinterpret_cast<const char*>(text), length }; }

// Turns the parser's events into entries. Aliases stay texts ("*name"): a document can't blow up or run in a circle.
class Builder {
public:
    // The parser reads from the caller's text without a copy, so the text must outlive the
    // builder.
    explicit Builder(std::string_view text)
    {
        if (!yaml_parser_initialize(&parser))
            throw std::bad_alloc();
        // The encoding is set below rather than detected, so the mark in front is taken off by
        // hand.
        if (constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF"; text.starts_with(byteOrderMark))
            text.remove_prefix(byteOrderMark.size());
        yaml_parser_set_input_string(&parser, reinterpret_cast<const unsigned char*>(text.data()), text.size());
        yaml_parser_set_encoding(&parser, YAML_UTF8_ENCODING);
    }
    ~Builder() { yaml_parser_delete(&parser); }
    // A copy would delete the same parser twice.
    Builder(const Builder&) = delete;

    YamlNode::Document build()
    {
        while (take()) { }
        // Only the first document is kept. Taking its entries out also lets the indexes of a
        // following document start at 0 again.
        YamlNode::Document first = std::exchange(entries, {});
        while (!streamEnded) // a mistake may stand behind the root node
            take();
        return first;
    }

private:
    // False at the end of a document.
    bool take()
    {
        yaml_event_t event;
        if (!yaml_parser_parse(&parser, &event))
            fail(parser.problem ? parser.problem : "unreadable", parser.problem_mark);
        if (!hasKey)
            line = event.start_mark.line + 1;
        // Frees the event on every way out, also when open or take throws.
        std::unique_ptr<yaml_event_t, decltype(&yaml_event_delete)> release(&event, &yaml_event_delete);

        switch (event.type) {
        case YAML_MAPPING_START_EVENT: open(YamlNode::Map, event.start_mark); break;
        case YAML_SEQUENCE_START_EVENT: open(YamlNode::Sequence, event.start_mark); break;
        case YAML_MAPPING_END_EVENT:
        case YAML_SEQUENCE_END_EVENT: parents.pop_back(); break;
        case YAML_SCALAR_EVENT: {
            const auto& scalar = event.data.scalar;
            // Block texts count as quoted as well, so a "null" written in one stays a text.
            take(textOf(scalar.value, scalar.length), scalar.style != YAML_PLAIN_SCALAR_STYLE);
            break;
        }
        case YAML_ALIAS_EVENT: {
            const std::string name = reinterpret_cast<const char*>(event.data.alias.anchor);
            take("*" + name, false);
            break;
        }
        case YAML_DOCUMENT_END_EVENT: return false;
        case YAML_STREAM_END_EVENT: streamEnded = true; return false;
        default: break;
        }
        return true;
    }

    void take(std::string text, bool quoted)
    {
        // In a map, texts alternate between key and value: of "a: 1" the "a" is only remembered,
        // and the "1" becomes the entry.
        if (expectsKey()) {
            key = std::move(text);
            hasKey = true;
            return;
        }
        YamlNode::Entry& entry = entries[add(YamlNode::Scalar)];
        entry.value = std::move(text);
        entry.quoted = quoted;
    }

    void open(YamlNode::Kind kind, const yaml_mark_t& mark)
    {
        if (expectsKey())
            fail("a key must be a text", mark);
        // The new entry goes under its parent first and only then becomes the innermost open one
        // itself.
        parents.push_back(add(kind));
    }

    size_t add(YamlNode::Kind kind)
    {
        size_t id = entries.size();
        entries.push_back({ .kind = kind, .hasKey = hasKey, .line = line, .key = std::move(key) });
        // A moved-from string has no certain content, and the next entry may have no key.
        key.clear();
        hasKey = false;
        // The parent is found by index because push_back may have moved the entries.
        if (!parents.empty())
            entries[parents.back()].children.push_back(id);
        return id;
    }

    bool expectsKey() const { return !parents.empty() && entries[parents.back()].kind == YamlNode::Map && !hasKey; }

    [[noreturn]] static void fail(const char* problem, const yaml_mark_t& mark)
    {
        throw YamlError(problem, mark.line + 1, mark.column + 1);
    }

    yaml_parser_t parser;
    YamlNode::Document entries;
    std::vector<size_t> parents; // the open maps and sequences, outermost first
    std::string key; // waits for its value
    bool hasKey = false;
    bool streamEnded = false;
    size_t line = 0; // of the next entry, its key included
};

}

bool YamlNode::isNullScalar() const
{
    // Quotes turn "~" or an empty value into ordinary text.
    if (kind() != Scalar || isQuoted())
        return false;
    const std::string& text = value();
    return text.empty() || text == "~" || text == "null" || text == "Null" || text == "NULL";
}

YamlNode YamlNode::find(std::string_view wanted) const
{
    // Without a document there are no children, so the pointer is not touched inside the loop.
    for (size_t child : entry().children) {
        if ((*document)[child].hasKey && (*document)[child].key == wanted)
            return { document, child };
    }
    return {};
}

YamlTree parseYaml(std::string_view text)
{
    YamlNode::Document entries = Builder(text).build();
    // Text of nothing but blanks or comments has no root.
    if (entries.empty())
        return {};
    return { YamlNode(std::make_shared<const YamlNode::Document>(std::move(entries)), 0) };
}

}
