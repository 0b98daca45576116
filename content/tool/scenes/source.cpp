#include "content/tool/scenes/source.h"

#include "content/tool/pictures/catalogue.h"
#include "content/tool/style.h"

#include <algorithm>
#include <cstdlib>
#include <regex>
#include <sstream>

namespace content {

// --- Entries ----------------------------------------------------------------------------------------------------------

const Entry* Entry::find(const std::string& name) const
{
    for (const Entry& child : children) {
        if (child.key == name)
            return &child;
    }
    return nullptr;
}

Entry& Entry::member(const std::string& name)
{
    for (Entry& child : children) {
        if (child.key == name)
            return child;
    }
    children.push_back({ .key = name, .file = file, .line = line });
    return children.back();
}

std::string Entry::text(const std::string& name, const std::string& otherwise) const
{
    const Entry* found = find(name);
    return found ? found->value : otherwise;
}

void Entry::fail(const std::string& message) const { throw ContentError(file, line, message); }

static Entry entryOf(const kivcore::YamlNode& node, const Path& file)
{
    Entry entry { .key = node.key(), .file = file, .line = node.line() };
    if (node.kind() == kivcore::YamlNode::Scalar) {
        entry.value = node.isNullScalar() ? "" : node.value();
        entry.quoted = node.isQuoted();
        return entry;
    }
    entry.isList = node.kind() == kivcore::YamlNode::Sequence;
    for (size_t i = 0; i < node.size(); ++i)
        entry.children.push_back(entryOf(node[i], file));
    return entry;
}

static void replaceAll(Entry& entry, const std::string& what, const std::string& with)
{
    for (std::string* text : { &entry.key, &entry.value }) {
        for (size_t at = text->find(what); at != std::string::npos; at = text->find(what, at))
            text->replace(at, what.size(), with);
    }
    for (Entry& child : entry.children)
        replaceAll(child, what, with);
}

// A node or step that names "coin_[1..8]" stands for eight, each with its number in all such places.
static void writeOutRanges(Entry& entry)
{
    std::vector<Entry> children;
    for (const Entry& child : entry.children) {
        static const std::regex range(R"(\[(\d+)\.\.(\d+)\])");
        std::smatch found;
        const bool isBlock = entry.isList && !child.isList && !child.children.empty(); // "if ...:" with its steps
        const Entry& named = isBlock ? child.children.front() : child;
        if (!std::regex_search(named.key, found, range) && !std::regex_search(named.value, found, range)) {
            children.push_back(child);
            continue;
        }
        for (int i = std::stoi(found[1]); i <= std::stoi(found[2]); ++i) {
            children.push_back(child);
            replaceAll(children.back(), found[0], std::to_string(i));
        }
    }
    entry.children = std::move(children);
    for (Entry& child : entry.children)
        writeOutRanges(child);
}

static Entry readEntries(const Path& file)
{
    const kivcore::YamlTree tree = readYaml(file);
    Entry entries = tree.root ? entryOf(tree.root, file) : Entry { .file = file };
    writeOutRanges(entries);
    return entries;
}

float plainNumber(const Entry& entry, const std::string& word)
{
    char* end = nullptr;
    const float number = std::strtof(word.c_str(), &end);
    if (end == word.c_str() || (*end && std::string_view(end) != "%"))
        entry.fail("not a number: " + word);
    return *end ? number / 100 : number;
}

// --- Style ------------------------------------------------------------------------------------------------------------

static uint32_t hexColor(const Entry& entry, const std::string& word)
{
    if (word.size() != 7 || word[0] != '#')
        entry.fail("not a colour: " + word);
    return static_cast<uint32_t>(std::strtoul(word.c_str() + 1, nullptr, 16));
}

// "Pour_{from}_{to}" is "Pour_{}_{}".
static std::string withoutVariables(const std::string& name)
{
    return std::regex_replace(name, std::regex(R"(\{[^}]*\})"), "{}");
}

SceneStyle::SceneStyle(const Content& content)
{
    auto read = [&](const Path& file) {
        sources.push_back(file);
        return readEntries(file);
    };
    const Path style = content.folder / "style";
    for (const Entry& color : read(style / "colors.yaml").children)
        colors[color.key] = hexColor(color, color.value);
    for (const Entry& size : read(style / "sizes.yaml").children) {
        if (size.children.empty())
            numbers[size.key] = plainNumber(size, size.value);
        for (const Entry& choice : size.children)
            numbers[size.key + "." + choice.key] = plainNumber(choice, choice.value);
    }

    const Entry motion = read(style / "motion.yaml");
    for (const Entry& duration : motion.find("durations")->children)
        numbers[duration.key] = plainNumber(duration, duration.value);
    for (const Entry& ease : motion.find("eases")->children)
        eases[ease.key] = ease.value;
    if (const Entry* tables = motion.find("functions"))
        functions = *tables;

    const Entry texts = read(style / "texts.yaml");
    std::map<std::string, int> sizes;
    for (const Entry& size : texts.find("sizes")->children)
        sizes[size.key] = static_cast<int>(plainNumber(size, size.value));
    for (const Entry& entry : texts.find("styles")->children) {
        textStyles[entry.key] = { sizes.at(entry.text("size")), color(entry, entry.text("color")),
            plainNumber(entry, entry.text("opacity", "1")), plainNumber(entry, entry.text("shadow", "0")) };
    }

    for (const Drawing& drawing : allDrawings(content)) {
        sheets.emplace(drawing.name, drawing.sheet);
        borders.emplace(drawing.name, drawing.border);
    }
    for (const Path& table : content.files("languages", ".yaml")) {
        for (const Entry& text : read(table).children)
            textTables.emplace(text.key, table.stem().string());
    }
    for (const Path& bank : content.files("sounds", ".yaml")) {
        const Entry events = read(bank);
        const Entry* list = events.find("events");
        for (const Entry& event : (list ? *list : events).children) {
            std::istringstream names(withoutVariables(event.key)); // "A, B": the same sound
            for (std::string name; std::getline(names >> std::ws, name, ',');)
                banks.emplace(name, bank.stem().string() + ".bnk");
        }
    }
}

float SceneStyle::number(const Entry& entry, const std::string& word) const
{
    if (const size_t plus = word.find('+'); plus != std::string::npos)
        return number(entry, word.substr(0, plus)) + number(entry, word.substr(plus + 1));
    auto found = numbers.find(word);
    return found != numbers.end() ? found->second : plainNumber(entry, word);
}

uint32_t SceneStyle::color(const Entry& entry, const std::string& word) const
{
    auto found = colors.find(word);
    return found != colors.end() ? found->second : hexColor(entry, word);
}

std::string SceneStyle::ease(const Entry& entry, const std::string& word) const
{
    auto found = eases.find(word);
    if (found == eases.end())
        entry.fail("no such ease: " + word);
    return found->second;
}

const Entry* SceneStyle::function(const std::string& name) const { return functions.find(name); }

const SceneStyle::TextStyle& SceneStyle::textStyle(const Entry& entry, const std::string& name) const
{
    auto found = textStyles.find(name);
    if (found == textStyles.end())
        entry.fail("no such text style: " + name);
    return found->second;
}

std::string SceneStyle::sheetOf(const Entry& entry, const std::string& picture) const
{
    const size_t variable = picture.find('{'); // the pictures of a family lie on one sheet
    auto found = variable == std::string::npos ? sheets.find(picture) : sheets.lower_bound(picture.substr(0, variable));
    if (found == sheets.end() || !found->first.starts_with(picture.substr(0, variable)))
        entry.fail("no such picture: " + picture);
    return found->second;
}

float SceneStyle::borderOf(const std::string& picture) const
{
    auto found = borders.find(picture);
    return found != borders.end() ? found->second : 0;
}

std::string SceneStyle::textTableOf(const std::string& key) const
{
    auto found = textTables.find(key);
    return found != textTables.end() ? found->second : "";
}

std::string SceneStyle::bankOf(const Entry& entry, const std::string& soundEvent) const
{
    auto found = banks.find(withoutVariables(soundEvent));
    if (found == banks.end())
        entry.fail("no such sound: " + soundEvent);
    return found->second;
}

// --- Base scenes ------------------------------------------------------------------------------------------------------

using Parameters = std::map<std::string, std::string>;

// "$height" becomes what the scene gives for it; the longest name that fits counts.
static void fillIn(Entry& entry, const Parameters& parameters)
{
    for (std::string* text : { &entry.key, &entry.value }) {
        for (size_t at = text->find('$'); at != std::string::npos; at = text->find('$', at)) {
            const Parameters::value_type* best = nullptr;
            for (const auto& parameter : parameters) {
                if (text->compare(at + 1, parameter.first.size(), parameter.first) == 0
                    && (!best || parameter.first.size() > best->first.size()))
                    best = &parameter;
            }
            if (!best)
                entry.fail("unknown parameter in " + *text);
            text->replace(at, best->first.size() + 1, best->second);
            at += best->second.size();
        }
    }
    for (Entry& child : entry.children)
        fillIn(child, parameters);
}

static void dropEmptyParts(Entry& entry)
{
    for (Entry& child : entry.children)
        dropEmptyParts(child);
    // A part of the base that needs a parameter ("when: $closed") goes when the scene gives none.
    std::erase_if(entry.children, [](const Entry& child) { return child.find("when") && child.text("when").empty(); });
}

// The node of the base scene that takes the scene's own.
static Entry* slotOf(Entry& nodes)
{
    for (Entry& node : nodes.children) {
        if (node.text("holds") == "scene")
            return &node.member("nodes");
        if (node.find("nodes")) {
            if (Entry* inner = slotOf(node.member("nodes")))
                return inner;
        }
    }
    return nullptr;
}

Entry readScene(const Content& content, const Path& file, std::vector<Path>& sources)
{
    sources.push_back(file);
    Entry scene = readEntries(file);
    const Entry* extends = scene.find("extends");
    if (!extends)
        return scene;

    const Path baseFile = content.folder / "style/scenes" / (extends->value + ".yaml");
    if (!exists(baseFile))
        extends->fail("no such base scene: " + extends->value);
    Entry base = readScene(content, baseFile, sources);

    Parameters parameters;
    for (const Entry& parameter : base.member("parameters").children)
        parameters[parameter.key] = parameter.value;
    for (const Entry& given : scene.member("with").children) {
        if (!parameters.contains(given.key))
            given.fail(extends->value + " has no parameter " + given.key);
        parameters[given.key] = given.value;
    }
    fillIn(base, parameters);
    dropEmptyParts(base);

    Entry* slot = slotOf(base.member("nodes"));
    Entry& inside = slot ? *slot : base.member("nodes");
    for (const Entry& node : scene.member("nodes").children)
        inside.children.push_back(node);
    for (const Entry& timeline : scene.member("timelines").children)
        base.member("timelines").children.push_back(timeline);
    for (const Entry& function : scene.member("does").children) { // the base's steps first
        Entry& steps = base.member("does").member(function.key);
        steps.isList = true;
        steps.children.insert(steps.children.end(), function.children.begin(), function.children.end());
    }
    for (const char* own : { "file", "size" }) {
        if (const Entry* given = scene.find(own))
            base.member(own) = *given;
    }
    return base;
}

}
