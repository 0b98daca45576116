// A parsed YAML document. Every node keeps the whole of it alive; nothing in it changes.
#pragma once

#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace kivcore {

struct YamlError : std::runtime_error {
    YamlError(const std::string& message, size_t line, size_t column)
        : std::runtime_error(message)
        , line(line)
        , column(column) { }
    size_t line; // from 1
    size_t column;
};

class YamlNode {
public:
    enum Kind { Scalar, Sequence, Map };

    YamlNode() = default; // no node: reads as an empty text
    explicit operator bool() const { return document != nullptr; }

    Kind kind() const { return entry().kind; }
    bool hasKey() const { return entry().hasKey; }
    const std::string& key() const { return entry().key; } // empty without one
    const std::string& value() const { return entry().value; } // empty for a map or sequence
    bool isQuoted() const { return entry().quoted; }
    size_t line() const { return entry().line; } // from 1
    bool isNullScalar() const; // unquoted, and nothing, "~", "null", "Null" or "NULL"

    size_t size() const { return entry().children.size(); }
    YamlNode operator[](size_t index) const { return { document, entry().children[index] }; }
    YamlNode find(std::string_view key) const; // the first member with that key, or no node

    struct Entry {
        Kind kind = Scalar;
        bool hasKey = false;
        bool quoted = false;
        size_t line = 0;
        std::string key {};
        std::string value {};
        std::vector<size_t> children {};
    };
    using Document = std::vector<Entry>; // the root comes first

    YamlNode(std::shared_ptr<const Document> document, size_t id) : document(std::move(document)), id(id) { }

private:
    const Entry& entry() const
    {
        static const Entry none;
        return document ? (*document)[id] : none;
    }

    std::shared_ptr<const Document> document;
    size_t id = 0;
};

struct YamlTree {
    YamlNode root; // none for an empty text
};

YamlTree parseYaml(std::string_view text); // throws YamlError

}
