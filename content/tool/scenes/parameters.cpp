/*
 * Replaces the $parameters in a tree of entries by their values, in place. The children of each
 * entry are taken out and handed one by one to add, which puts back none, one or several: it
 * repeats what stands under "each", leaves out what "when" or "unless" rules out, and fills in
 * keys and values. Every lookup goes through useAt, which finds a parameter in a text and follows
 * its fields. The parameters are only read; names of nodes that are left out gather in a set that
 * the caller owns.
 */
#include "content/tool/scenes/parameters.h"

#include <algorithm>
#include <optional>

namespace content {

namespace {

// The word "no" counts as not given, just like an entry with neither value nor children.
bool isGiven(const Entry& value) { return (!value.value.empty() || !value.children.empty()) && value.value != "no"; }

// Holds references only, so both the parameters and the set have to outlive it. Each turn of a
// loop gets a Filler with parameters of its own, but with the same set.
class Filler {
public:
    Filler(const Parameters& parameters, std::set<std::string>& dropped) : parameters(parameters), dropped(dropped) { }

    void fillChildren(Entry& entry) const
    {
        // The children are moved out first, because add appends to the same vector that would
        // otherwise be looped over.
        for (Entry& child : std::exchange(entry.children, {}))
            add(std::move(child), entry);
    }

private:
    struct Use {
        Entry value;
        size_t end; // Behind its name in the text.
    };

    // Loops come before conditions, so that "when" and "unless" can ask for $item and $index. The
    // result goes to the end of the parent, which keeps the order.
    void add(Entry child, Entry& parent) const
    {
        if (parent.isList && addSteps(child, parent))
            return;
        if (constexpr std::string_view each = "each "; child.key.starts_with(each))
            return addForEach(valueOf(child, child.key.substr(each.size())), child.children, parent);
        if (const Entry* each = child.find("each")) {
            const Entry items = valueOf(*each, each->value);
            // The child is its own pattern; if "each" stayed in it, add would start the loop again
            // for every item.
            child.remove("each");
            return addForEach(items, { child }, parent);
        }
        const bool isWanted = holds(child, "when", true) && holds(child, "unless", false);
        // The key is filled in even if the child is left out, since noteDropped needs the real
        // names.
        child.key = filledKey(child);
        if (!isWanted && parent.key == "nodes")
            noteDropped(filledLoosely(child), dropped);
        // An empty key means that all its parameters were empty, so the entry goes. Items of a
        // list have no key anyway.
        if (!isWanted || (child.key.empty() && !parent.isList))
            return;
        child.remove("when");
        child.remove("unless");
        if (child.children.empty())
            return addScalar(std::move(child), parent);

        // A map in a list goes if filling it in leaves nothing of it. Lists, and entries with a
        // key, stay even when empty.
        const bool isBlock = parent.isList && !child.isList;
        fillChildren(child);
        if (!isBlock || !child.children.empty())
            parent.children.push_back(std::move(child));
    }

    // "- when $title: steps" and "- each $buttons: steps" give their steps to the list that they stand in.
    bool addSteps(const Entry& step, Entry& parent) const
    {
        if (step.isList || step.children.size() != 1)
            return false;
        const Entry& block = step.children.front();
        const size_t blank = block.key.find(' ');
        if (blank == std::string::npos)
            return false;
        const std::string verb = block.key.substr(0, blank), rest = block.key.substr(blank + 1);
        // Steps stand below the block, or a single one stands behind the colon, and that loses the
        // block's key.
        const std::vector<Entry> steps = block.value.empty() ? block.children : std::vector { block.renamed("") };
        if (verb == "each") {
            addForEach(valueOf(block, rest), steps, parent);
        } else if (verb != "when" && verb != "unless") {
            // Other keys with a blank belong to ordinary steps, which add then treats like any
            // entry. A condition that fails still gives true: the block is dealt with, and adds
            // nothing.
            return false;
        } else if (isTrue(block, rest) == (verb == "when")) {
            for (const Entry& inner : steps)
                add(inner, parent);
        }
        return true;
    }

    // Index counts from 1. Both names are set in a copy of the parameters, so an inner loop hides
    // the item of an outer one only while it runs.
    void addForEach(const Entry& items, const std::vector<Entry>& patterns, Entry& parent) const
    {
        Parameters withItem = parameters;
        int index = 0;
        for (const Entry& item : items.items()) {
            withItem["item"] = item;
            withItem["index"] = item.scalar("", std::to_string(++index));
            for (const Entry& pattern : patterns)
                Filler(withItem, dropped).add(pattern, parent);
        }
    }

    void addScalar(Entry child, Entry& parent) const
    {
        // A value that is nothing but one parameter keeps its structure, be it a map or a list. In
        // a list, the items of a list join the others: [a, $b] with b = [x, y] gives [a, x, y]. An
        // empty parameter takes the entry with it.
        if (std::optional<Use> use = useAt(child, child.value, 0); use && use->end == child.value.size()) {
            if (parent.isList && use->value.isList)
                std::ranges::move(use->value.children, std::back_inserter(parent.children));
            else if (!use->value.isEmpty())
                parent.children.push_back(use->value.renamed(child.key));
        } else if (std::optional<std::string> text = filled(child, child.value, false)) {
            child.value = std::move(*text);
            parent.children.push_back(std::move(child));
        }
    }

    // Of a key with several names, only those go that have an empty parameter.
    std::string filledKey(const Entry& entry) const
    {
        if (entry.key.find('$') == std::string::npos)
            return entry.key;
        std::string key;
        for (const std::string& name : splitOutside(entry.key, ',')) {
            // A list gives several names here: "$names" with [a, b] becomes "a, b".
            if (const std::optional<std::string> text = filled(entry, name, true))
                key += (key.empty() ? "" : ", ") + *text;
        }
        return key;
    }

    // Only the names of a node that is left out matter. Those that count through a list stay unknown.
    Entry filledLoosely(Entry node) const
    {
        for (Entry& inner : node.member("nodes").children) {
            if (inner.find("each"))
                continue;
            // Values keep their parameters, as noteDropped reads nothing but keys.
            inner.key = filledKey(inner);
            inner = filledLoosely(inner);
        }
        return node;
    }

    // Nothing when the text names an empty parameter. A list gives all its items, or else its first.
    std::optional<std::string> filled(const Entry& entry, std::string text, bool allItems) const
    {
        for (size_t at = text.find('$'); at != std::string::npos; at = text.find('$', at)) {
            const std::optional<Use> use = useAt(entry, text, at);
            if (!use) {
                // This dollar sign stays in the text; the search has to go past it or it would
                // find it again.
                ++at;
                continue;
            }
            if (use->value.isEmpty())
                return {};
            std::string words;
            for (const Entry& item : use->value.items()) {
                if (words.empty() || allItems)
                    words += (words.empty() ? "" : ", ") + item.value;
            }
            text.replace(at, use->end - at, words);
            // Goes on behind the inserted words, so a dollar sign in them is not filled in.
            at += words.size();
        }
        return text;
    }

    // The longest name that fits counts. A dollar sign before anything but a letter stands for itself.
    std::optional<Use> useAt(const Entry& entry, const std::string& text, size_t at) const
    {
        if (text[at] != '$')
            return {};
        // Braces mark where the name ends: "${a}b" is the parameter a followed by "b".
        if (const size_t close = text.find('}', at); text[at + 1] == '{' && close != std::string::npos)
            return Use { valueOf(entry, '$' + text.substr(at + 2, close - at - 2)), close + 1 };
        const Parameters::value_type* best = nullptr;
        for (const auto& parameter : parameters) {
            if (text.compare(at + 1, parameter.first.size(), parameter.first) == 0)
                best = &parameter; // A longer name comes later in the map.
        }
        if (!best && std::isalpha(static_cast<unsigned char>(text[at + 1])))
            entry.fail("unknown parameter in " + text);
        if (!best)
            return {};

        // "$title" at 0 ends at 6. Each turn below follows one field. A member of the value goes
        // before the built-in "given" and "count", and an unknown field of something without a
        // text gives an empty value. With a text it ends the name: if name is "coin", "$name.png"
        // gives "coin.png".
        Use use { best->second, at + 1 + best->first.size() };
        while (text[use.end] == '.') {
            const size_t end = std::min(text.find_first_not_of("abcdefghijklmnopqrstuvwxyz_", use.end + 1), text.size());
            const std::string field = text.substr(use.end + 1, end - use.end - 1);
            if (const Entry* member = use.value.find(field))
                use = { *member, end };
            else if (field == "given")
                use = { entry.scalar("", isGiven(use.value) ? "1" : "0"), end };
            else if (field == "count" && (use.value.isList || use.value.children.empty()))
                use = { entry.scalar("", std::to_string(use.value.items().size())), end };
            else if (use.value.value.empty())
                use = { entry.scalar("", ""), end };
            else
                break;
        }
        return use;
    }

    // An empty word stands for the entry itself, which lets "each" have its list written right
    // below it. A text that names an empty parameter gives an empty value.
    Entry valueOf(const Entry& entry, const std::string& word) const
    {
        if (std::optional<Use> use = useAt(entry, word, 0); use && use->end == word.size())
            return std::move(use->value);
        return word.empty() ? entry : entry.scalar("", filled(entry, word, false).value_or(""));
    }

    // A condition that is not there holds, whichever result is wanted.
    bool holds(const Entry& entry, const char* key, bool wanted) const
    {
        const Entry* condition = entry.find(key);
        return !condition || isTrue(*condition, condition->value) == wanted;
    }

    bool isTrue(const Entry& entry, const std::string& condition) const
    {
        const std::vector<std::string> words = splitOutside(condition, ' ');
        const Entry value = valueOf(entry, words.empty() ? "" : words.front());
        if (words.size() <= 1)
            return isGiven(value);
        // "$a is b" has three words and "$a is not b" four, hence the sum below. Both sides are
        // looked up, so the last word may be a parameter too.
        const bool negated = words.size() == 4 && words[2] == "not";
        if (words[1] != "is" || words.size() != 3u + negated)
            entry.fail("when $PARAMETER, or $PARAMETER is [not] WORD");
        return (value.value == valueOf(entry, words.back()).value) != negated;
    }

    const Parameters& parameters;
    std::set<std::string>& dropped;
};

}

// The key and value of the entry itself stay as they are; filling begins with its children.
void fillIn(Entry& entry, const Parameters& parameters, std::set<std::string>& dropped)
{
    Filler(parameters, dropped).fillChildren(entry);
}

void noteDropped(const Entry& node, std::set<std::string>& dropped)
{
    // The node gets a parent without a name, so that a key which writeOutRanges turns into several
    // nodes has room for them. Each one is noted together with the nodes inside it.
    Entry names = node.map("", { node });
    writeOutRanges(names);
    for (const Entry& one : names.children) {
        dropped.insert(one.key);
        for (const Entry& inner : one.all("nodes"))
            noteDropped(inner, dropped);
    }
}

}
