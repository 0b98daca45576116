// The trees of a scene: its functions, taps and messages, and what follows its variables.
#include "content/tool/scenes/steps/step_writer.h"

#include <algorithm>

namespace content {

// Turns what a scene does into script trees: a file per tree in the package, and a record of it in
// the scene's message. Bindings, "when" functions and starting values don't become trees directly;
// they collect by variable in the followers and are written together once everything that can add
// to them has run. Functions and taps become trees of their own. A tap in an embedded scene may be
// handed to a scene around it, so that scene must not have gone through its own taps yet, or the
// tap gets no tree.
void writeScripts(Scene& scene, Package& package) { StepWriter(scene, package).writeAll(); }

// The order matters: bindings and functions add to the followers, so the followers are written
// after both. The clock comes last because a wait in any step before may ask for it.
void StepWriter::writeAll()
{
    scene.file.message().mutable_zappet()->set_iszappetnode(true);
    writeBindings();
    writeFunctions();
    for (const Entry& tap : scene.taps)
        writeTap(tap);
    // The empty name stands for loading and gives the tree "load"; the others give a "var" tree
    // under the variable's name.
    for (const auto& [variable, steps] : followers)
        addTree(variable.empty() ? "load" : "var", variable.empty() ? "load" : variable, steps);

    if (!needsClock)
        return;
    QuendoInfo::Node* clock = scene.file.message().mutable_root()->add_children();
    clock->set_classname(scene.file.cached("QSNode"));
    clock->set_zappetname(scene.file.cached(clockNode));
    clock->set_zappetkey(scene.file.cached(clockNode));
}

// A binding runs once all of its variables are set, and from then on with each of them.
void StepWriter::writeBindings()
{
    for (const Entry& binding : scene.bindings) {
        const std::vector<std::string> variables = variablesIn(binding);
        // Written once and shared as text, since stepsOf also writes files for nested bodies and
        // would number them anew for each variable.
        const Xml steps = stepsOf(binding);
        if (variables.empty())
            followers[""] += steps;
        Xml allAreSet;
        for (const std::string& variable : variables)
            allAreSet += xml::call("hasVariable", { xml::value(variable) });
        // With A and B, both get the same steps behind a check that A and B are set. A lone
        // variable needs no check.
        for (const std::string& variable : variables)
            followers[variable] += variables.size() == 1 ? steps : xml::branch(xml::sequence(allAreSet), steps);
    }
    // Starting values are set while loading, behind the steps of bindings without variables. The
    // quotes keep a value with blanks in one piece.
    for (const Entry& variable : scene.source.entries.all("variables"))
        followers[""] += stepsOf(variable.scalar("", "set " + variable.key + " \"" + variable.value + '"'));
}

void StepWriter::writeFunctions()
{
    const std::span<const Entry> written = scene.source.entries.all("does");
    for (const Entry& function : written)
        writeFunction(function);
    // A function with reports but no steps of its own is still written, as an empty one, and
    // writeFunction puts the reports in. An embedded scene also gets the reports alone as a
    // separate tree.
    for (const auto& [name, steps] : scene.reports) {
        const Entry function = scene.source.entries.list(name, {});
        if (std::ranges::none_of(written, [&](const Entry& own) { return own.key.substr(0, own.key.find('(')) == name; }))
            writeFunction(function);
        if (!scene.keyInAround.empty())
            addTree("func", Scene::reportsOf(name), stepsOf(function.list("", steps)));
    }
}

void StepWriter::writeFunction(const Entry& function)
{
    if (function.key.starts_with("when ")) {
        const std::string variable = function.key == "when loaded" ? "" : function.key.substr(5);
        if (!variable.empty())
            scene.variablesRead.insert(variable);
        followers[variable] += stepsOf(function);
    } else if (function.key.starts_with("on ")) {
        parameters = { "消息参数" };
        addTree("msg", function.key.substr(3), stepsOf(function));
    } else {
        const size_t bracket = function.key.find('(');
        const std::string name = function.key.substr(0, bracket);
        // Lets run refuse a function that runs itself. It is cleared below, so that taps are not
        // taken for part of this function.
        currentFunction = name;
        // For "open(a, b)" the bracket is at 4 and the size is 10, so 4 characters from 5 on are
        // taken: "a, b". The closing bracket must be the last character.
        if (bracket != std::string::npos)
            parameters = splitOutside(function.key.substr(bracket + 1, function.key.size() - bracket - 2), ',');
        auto& declared = (*scene.file.message().mutable_zappet()->mutable_funcparamindexs())[name];
        for (const std::string& parameter : parameters)
            declared.add_stringkeys(parameter);
        const auto reports = scene.reports.find(name);
        const Xml beginning = reports == scene.reports.end() ? "" : stepsOf(function.list("", reports->second));
        addTree("func", name, beginning + stepsOf(function));
    }
    currentFunction.clear();
    parameters.clear();
}

// A piece's tap that names a function of a scene around it becomes a tap of that scene.
void StepWriter::writeTap(const Entry& tap)
{
    if (tap.value.empty())
        return addTree("btn", tap.key, stepsOf(tap));
    if (scene.hasFunction(tap.value))
        return addTree("btn", tap.key, stepsOf(tap.scalar("", "run " + tap.value)));
    std::string path = tap.key;
    // Goes outwards and puts each scene's key in front: the tap "buy" in "row" in "list" becomes
    // "row::buy", then "list::row::buy". The nearest scene with the function gets it; without one,
    // the game is told the name.
    for (const Scene* inner = &scene; !inner->keyInAround.empty(); inner = inner->around) {
        path = inner->keyInAround + "::" + path;
        if (inner->around->hasFunction(tap.value))
            return inner->around->taps.push_back(tap.renamed(path));
    }
    addTree("btn", tap.key, stepsOf(tap.scalar("", "tell " + tap.value)));
}

// Other scenes find a function's tree by its name; the other trees are numbered, since their names may hold any sign.
void StepWriter::addTree(const std::string& type, const std::string& name, const Xml& body)
{
    // The key of a function must stay as run builds it: scene name, underscore, function name.
    const std::string key = type == "func" ? scene.name + "_" + name : addBody(body);
    if (type == "func")
        package.write("Zappet_BT/" + key + ".xml", "<tree>" + xml::sequence(body) + "</tree>");
    auto& tree = (*scene.file.message().mutable_zappet()->mutable_zappettrees())[key];
    tree.set_treename(name);
    tree.set_treetype(type);
}

std::string StepWriter::addBody(const Xml& body)
{
    // Nested bodies are written before the tree that runs them, so they have the lower numbers.
    const std::string key = scene.name + "#" + std::to_string(++bodies);
    package.write("Zappet_BT/" + key + ".xml", "<tree>" + xml::sequence(body) + "</tree>");
    return key;
}

}
