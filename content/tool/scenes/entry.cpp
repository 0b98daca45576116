/*
 * Reads YAML into a tree of entries that can be changed, and works on that tree. Parsing turns
 * each node into an Entry with its line and a shared pointer to its source file, which fail()
 * needs to name the place of an error. Entries made from others take over their file and line for
 * the same reason. Ranges are written out by copying whole subtrees, one copy for each number. The
 * helpers at the end split texts, collect variables and read numbers.
 */
#include "content/tool/scenes/entry.h"

#include "src/kiv_core/formats/yaml_tree.h"
#include "src/kiv_core/text.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <optional>

namespace content {

// --- Members ----------------------------------------------------------------------------------------------------------

const Entry* Entry::find(std::string_view name) const
{
    // Members are kept in the order of the file and searched one by one; of two with the same key,
    // the first is found.
    const auto found = std::ranges::find(children, name, &Entry::key);
    return found == children.end() ? nullptr : &*found;
}

Entry* Entry::find(std::string_view name) { return const_cast<Entry*>(std::as_const(*this).find(name)); }

Entry& Entry::member(const std::string& name)
{
    Entry* found = find(name);
    // The reference points into the vector of children. Adding another member may move them all,
    // so it must not be used after that.
    return found ? *found : children.emplace_back(scalar(name, ""));
}

void Entry::remove(std::string_view name)
{
    std::erase_if(children, [&](const Entry& child) { return child.key == name; });
}

std::string Entry::text(std::string_view name, const std::string& otherwise) const
{
    const Entry* found = find(name);
    return found ? found->value : otherwise;
}

bool Entry::says(std::string_view name) const
{
    const std::string word = text(name);
    // A switch that is there without a value counts as off, and any other word is an error at the
    // switch itself.
    if (!word.empty() && word != "yes" && word != "no")
        find(name)->fail(std::string(name) + " is yes or no");
    return word == "yes";
}

std::span<const Entry> Entry::all(std::string_view name) const
{
    const Entry* found = find(name);
    return found ? found->items() : std::span<const Entry>();
}

// Lets "file: a" and "file: [a, b]" be read by the same loop. The span borrows from this entry and
// must not outlive it or a change of its children.
std::span<const Entry> Entry::items() const { return value.empty() ? std::span(children) : std::span(this, 1); }

const std::string& Entry::item(size_t index) const
{
    if (index >= children.size())
        fail(key + " needs " + std::to_string(index + 1) + " values");
    return children[index].value;
}

Entry Entry::scalar(std::string newKey, std::string newValue) const
{
    return { .key = std::move(newKey), .value = std::move(newValue), .file = file, .line = line };
}

Entry Entry::list(std::string newKey, std::vector<Entry> newItems) const
{
    return { .key = std::move(newKey), .isList = true, .children = std::move(newItems), .file = file, .line = line };
}

Entry Entry::pair(std::string newKey, const std::string& first, const std::string& second) const
{
    return list(std::move(newKey), { scalar("", first), scalar("", second) });
}

Entry Entry::map(std::string newKey, std::vector<Entry> members) const
{
    return { .key = std::move(newKey), .children = std::move(members), .file = file, .line = line };
}

Entry Entry::renamed(std::string newKey) const
{
    Entry copy = *this;
    copy.key = std::move(newKey);
    return copy;
}

void Entry::allowOnly(std::string_view keys, std::string_view further) const
{
    if (isList || !value.empty())
        fail(key + " takes keys with their values");
    // With blanks around each key, "at" is not found inside "rotation". A key that has a blank
    // itself is refused first, as "at size" could otherwise match two neighbours in the list.
    const std::string known = " " + std::string(keys) + " " + std::string(further) + " ";
    for (const Entry& child : children) {
        if (child.key.find(' ') != std::string::npos || known.find(" " + child.key + " ") == std::string::npos)
            child.fail("unknown key: " + child.key);
        // find() gives the first entry of that key, so a different address means that this one is
        // a repetition.
        if (find(child.key) != &child)
            child.fail(child.key + " is given twice");
    }
}

void Entry::fail(const std::string& message) const { throw ContentError(file->path, line, message); }

// --- Reading ----------------------------------------------------------------------------------------------------------

static Entry entryOf(const kivcore::YamlNode& node, const std::shared_ptr<const SourceFile>& file)
{
    Entry entry { .key = node.key(), .file = file, .line = node.line() };
    if (node.kind() == kivcore::YamlNode::Scalar) {
        // A null and an empty text in quotes both give an empty value; the quoted flag keeps them
        // apart, and isEmpty() relies on it.
        entry.value = node.isNullScalar() ? "" : node.value();
        entry.quoted = node.isQuoted();
        return entry;
    }
    entry.isList = node.kind() == kivcore::YamlNode::Sequence;
    entry.children.reserve(node.size());
    for (size_t i = 0; i < node.size(); ++i)
        entry.children.push_back(entryOf(node[i], file));
    return entry;
}

Entry readEntries(const Content& content, const Path& path) { return parseEntries(content, path, readFile(path)); }

Entry parseEntries(const Content& content, const Path& path, std::string_view text)
{
    const auto file = std::make_shared<const SourceFile>(SourceFile { path, content.shown(path) });
    try {
        const kivcore::YamlTree tree = kivcore::parseYaml(text);
        // An empty text gives an entry without children that still has its file, so that fail()
        // works on it.
        return tree.root ? entryOf(tree.root, file) : Entry { .file = file };
    } catch (const kivcore::YamlError& error) {
        throw ContentError(path, error.line, error.what());
    }
}

// --- Ranges -----------------------------------------------------------------------------------------------------------

namespace {

struct Range {
    std::string text;
    int first = 0, last = 0;
};

std::optional<Range> rangeIn(const std::string& text)
{
    for (size_t at = text.find('['); at != std::string::npos; at = text.find('[', at + 1)) {
        Range range;
        int length = 0;
        // sscanf returns 2 as soon as both numbers are read, even if the closing bracket is
        // missing. The length is only set once that bracket has matched, so it must be checked
        // too. Brackets that hold no range are passed over.
        if (std::sscanf(text.c_str() + at, "[%d..%d]%n", &range.first, &range.last, &length) == 2 && length > 0) {
            range.text = text.substr(at, length);
            return range;
        }
    }
    return {};
}

void replaceEverywhere(Entry& entry, const std::string& what, const std::string& with)
{
    for (std::string* text : { &entry.key, &entry.value }) {
        // The number put in has no bracket, so the search may go on at the same place without
        // finding it again.
        for (size_t at = text->find(what); at != std::string::npos; at = text->find(what, at))
            text->replace(at, what.size(), with);
    }
    for (Entry& child : entry.children)
        replaceEverywhere(child, what, with);
}

// Replaces one range at a time and calls itself for the rest: "a_[1..2]_[1..3]" gives six entries,
// with the last number changing fastest. The same range further down in the entry gets the same
// number; a different one there is written out on its own. A range that runs backwards gives no
// entries.
void addWrittenOut(Entry child, bool inList, std::vector<Entry>& children)
{
    const bool isBlock = inList && !child.isList && !child.children.empty(); // "if …:" with its steps.
    // The first member of a block carries its condition, so a range in it repeats the whole block
    // with its steps.
    const Entry& named = isBlock ? child.children.front() : child;
    const std::optional<Range> range = rangeIn(named.key + " " + named.value);
    if (!range) {
        writeOutRanges(child);
        children.push_back(std::move(child));
        return;
    }
    for (int i = range->first; i <= range->last; ++i) {
        Entry numbered = child;
        replaceEverywhere(numbered, range->text, std::to_string(i));
        addWrittenOut(std::move(numbered), inList, children);
    }
}

// Goes down the tree from the top, keys before values, so names come in the order of their first
// use.
void collectVariables(const Entry& entry, std::vector<std::string>& names)
{
    for (const std::string* text : { &entry.key, &entry.value }) {
        for (size_t open = text->find('{'); open != std::string::npos; open = text->find('{', open + 1)) {
            std::string name = text->substr(open + 1, text->find('}', open) - open - 1);
            if (std::ranges::count(names, name) == 0)
                names.push_back(std::move(name));
        }
    }
    for (const Entry& child : entry.children)
        collectVariables(child, names);
}

}

void writeOutRanges(Entry& entry)
{
    // The children are taken out first, because the results are added to the same vector while the
    // old ones are gone through.
    for (Entry& child : std::exchange(entry.children, {}))
        addWrittenOut(std::move(child), entry.isList, entry.children);
}

// --- Texts ------------------------------------------------------------------------------------------------------------

std::vector<std::string> splitOutside(std::string_view text, char separator)
{
    std::vector<std::string> parts;
    int depth = 0;
    bool quoted = false;
    // Runs one step past the text, so that the end closes the last part as a separator would.
    for (size_t start = 0, at = 0; at <= text.size(); ++at) {
        if (at == text.size() || (text[at] == separator && depth == 0 && !quoted)) {
            if (const std::string_view part = kivcore::trim(text.substr(start, at - start)); !part.empty())
                parts.emplace_back(part);
            start = at + 1;
            continue;
        }
        const char c = text[at];
        quoted ^= c == '"';
        // Brackets inside quotes don't count. "a, f(b, c)" split at commas gives "a" and "f(b,
        // c)".
        depth += quoted ? 0 : (c == '(' || c == '{') - (c == ')' || c == '}');
    }
    return parts;
}

std::vector<std::string> variablesIn(const Entry& entry)
{
    std::vector<std::string> names;
    collectVariables(entry, names);
    return names;
}

bool isPlainNumber(const std::string& word)
{
    char* end = nullptr;
    std::strtof(word.c_str(), &end);
    // strtof also takes words such as "inf", hence the demand for a digit. After the number there
    // may be nothing or a single percent sign, so "12%" passes and "12px" doesn't.
    return word.find_first_of("0123456789") != std::string::npos && end != word.c_str()
        && (!*end || std::string_view(end) == "%");
}

float plainNumber(const Entry& entry, const std::string& word)
{
    if (!isPlainNumber(word))
        entry.fail("not a number: " + word);
    return std::strtof(word.c_str(), nullptr) / (word.ends_with('%') ? 100.f : 1.f);
}

}
