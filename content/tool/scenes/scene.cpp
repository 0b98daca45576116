/*
 * Builds one scene from its composed source and answers the questions that its steps raise while
 * it is written. The constructor settles the text tables and then has nodes and timelines made;
 * `write` puts out the owned embedded scenes, then the scripts, then the file itself. Node names,
 * functions, timelines and texts are resolved here against what the scene holds, and a name that
 * cannot be found fails at the entry that used it. Nodes that were dropped on purpose are the
 * exception: they resolve to an empty target.
 */
#include "content/tool/scenes/scene.h"

#include <algorithm>

namespace content {

Scene::Scene(const Lookup& lookup, std::string name, SceneSource written, Scene* around, Extent container)
    : lookup(lookup)
    , style(lookup.style)
    , name(std::move(name))
    , source(std::move(written))
    , around(around)
{
    // The order is the precedence that `textOf` follows: the scene's own tables as listed, then
    // the common one. They are filled before the nodes are written, so lookups made from there on
    // find them complete.
    for (const Entry& table : source.entries.all("texts"))
        textTables.push_back(lookup.textTable(table, table.value));
    if (!style.commonTexts.empty())
        textTables.push_back(lookup.textTable(source.entries, style.commonTexts));
    writeNodes(*this, container);
    writeTimelines(*this);
}

// Pieces come first: only then is it known which variables they need of this scene.
void Scene::write(Package& package)
{
    // An animation has its ending cut off, so "hero.anim" is written as "hero.kivanim". It returns
    // before any embedded scene or script is written.
    if (constexpr std::string_view animation = ".anim"; name.ends_with(animation)) {
        package.write(name.substr(0, name.size() - animation.size()) + ".kivanim", file.bytes());
        return;
    }
    for (const auto& [key, node] : nodes) {
        if (!node.ownsEmbedded)
            continue;
        node.embedded->write(package);
        writeSamples(*node.embedded, false, package);
        // Hands the variable on to the piece: for "hp" read by the piece at "bar", the step is
        // "set hp {hp} in bar". It must be in `bindings` before `writeScripts` runs.
        for (const std::string& variable : node.embedded->variablesRead)
            bindings.push_back(node.written.scalar("", "set " + variable + " {" + variable + "} in " + key));
    }
    writeScripts(*this, package);
    package.write(name + ".quendo", file.bytes());
}

// Follows one name per slash and lets the embedded scene resolve the rest. "A/B/C" ends with the
// key "C", the path "A::B" and the innermost scene as owner.
Scene::Target Scene::target(const Entry& entry, const std::string& written) const
{
    const size_t slash = written.find('/');
    const std::string key = written.substr(0, slash);
    const auto found = nodes.find(key);
    if (found == nodes.end()) {
        // With "ok" dropped, "ok_label" counts as dropped too. A key without an underscore is just
        // compared whole a second time.
        if (source.dropped.contains(key) || source.dropped.contains(key.substr(0, key.rfind('_'))))
            return {}; // The parts of a button go with it.
        entry.fail("no such node: " + key);
    }
    if (slash == std::string::npos)
        return { &found->second, this, "", key };
    if (!found->second.embedded)
        entry.fail(key + " is no embedded scene");
    Target inner = found->second.embedded->target(entry, written.substr(slash + 1));
    inner.path = inner.path.empty() ? key : key + "::" + inner.path;
    return inner;
}

bool Scene::hasFunction(const std::string& function) const
{
    // A function may be written with its parameters, as in "hit(damage)"; the part before the
    // bracket is compared. One that has nothing but reports exists as well.
    return reports.contains(function) || std::ranges::any_of(source.entries.all("does"), [&](const Entry& written) {
        return written.key.substr(0, written.key.find('(')) == function;
    });
}

// The id is the position in `timelines`, so reordering that list changes the ids.
int Scene::timelineId(const Entry& entry, const std::string& timeline) const
{
    const auto found = std::ranges::find(timelines, timeline);
    if (found == timelines.end())
        entry.fail("no such timeline: " + timeline);
    return static_cast<int>(found - timelines.begin());
}

Scene::Text Scene::textOf(const Entry& entry, const std::string& written, bool quoted, const std::string& otherwise) const
{
    const size_t variable = written.find('{');
    // An underscore right before the brace marks a family of keys: "item_{id}" is looked up as a
    // key, even in quotes, while "{id}" or "HP {hp}" stands as written and takes the table
    // `otherwise`.
    const bool isFamily = variable != std::string::npos && variable > 0 && written[variable - 1] == '_';
    if (!isFamily && (quoted || variable != std::string::npos || isPlainNumber(written)))
        return { otherwise, written };

    // A slash is sought before the first brace, so one inside a variable does not split off a
    // table. "Menu/item_{id}" gives "Menu" and the key "item_{id}".
    const size_t slash = written.substr(0, variable).find('/');
    const std::string key = written.substr(slash + 1);
    const std::vector<std::string> tables = lookup.tablesWith(key);
    if (slash != std::string::npos) {
        const std::string table = lookup.textTable(entry, written.substr(0, slash));
        // A family cannot be checked like this, as its full key is known only when the variable
        // has its value.
        if (!isFamily && std::ranges::count(tables, table) == 0)
            entry.fail("no such text: " + written);
        return { table, key };
    }
    if (tables.empty() && isFamily)
        return { otherwise, written };
    if (tables.empty())
        entry.fail("no such text: " + written + " (a text that is shown as it stands is written in quotes)");
    // Takes the first of this scene's tables that has the key. If none has it, the first table
    // found anywhere is used.
    const auto preferred = std::ranges::find_first_of(textTables, tables);
    return { preferred != textTables.end() ? *preferred : tables.front(), key };
}

void Scene::report(const std::string& function, Entry step) { reports[function].push_back(std::move(step)); }

}
