// "Samples/NAME.json": a scene's samples, and where each of its nodes is written. The checks and the viewer read it.
#include "content/tool/scenes/scene.h"
#include "platform/base/json.h"

#include <algorithm>

namespace content {

using json11::Json;

namespace {

Json notesOf(const Scene& scene, const SceneNode& node)
{
    // A copy, since the variables that `enabled` reads are added to those the node follows. Those
    // that `shown` reads are kept apart as conditions.
    std::vector<std::string> variables = node.variables, conditions;
    if (const Entry* enabled = node.written.find("enabled"))
        std::ranges::copy(variablesIn(*enabled), std::back_inserter(variables));
    if (const Entry* shown = node.written.find("shown"))
        conditions = variablesIn(*shown);
    // The class of an embedding node is that of the scene in it, read from that scene's own
    // entries, while "where" stays the place at which the node itself is written.
    return Json::object {
        { "where", node.written.where() },
        { "class", (node.embedded ? node.embedded->source.entries : node.written).text("class") },
        { "conditions", conditions },
        { "givenToGame", scene.toldNodes.contains(node.written.key) || node.written.find("outlet") },
        { "kind", node.kind },
        { "variables", variables },
        { "panel", node.written.says("panel") },
        { "overhangs", node.written.says("overhangs") },
        { "scene", node.embedded ? node.embedded->name : "" },
    };
}

// The members that the lines of all lists share. Callers add "path", "parameters" or "class" to
// the result.
Json::object lineOf(const Entry& entry, const std::string& name, const std::string& value = "")
{
    return { { "where", entry.where() }, { "name", name }, { "value", value } };
}

// "NODE/VARIABLE" is a variable of an embedded scene.
Json variableOf(const Scene& scene, const Entry& variable)
{
    // The last slash counts, so "A/B/hp" is the variable "hp" of the scene at "A/B", and its path
    // becomes "A::B". Without a slash, npos + 1 wraps to 0 and the whole key is the name.
    const size_t slash = variable.key.rfind('/');
    Json::object line = lineOf(variable, variable.key.substr(slash + 1), variable.value);
    if (slash != std::string::npos)
        line["path"] = scene.target(variable, variable.key.substr(0, slash)).fullPath();
    return line;
}

Json runOf(const Scene& scene, const Entry& run)
{
    // A run is either a bare function name as its value, or a first child whose key is the
    // function and whose children are the parameters.
    const Entry& call = run.children.empty() ? run : run.children.front();
    const std::string name = run.children.empty() ? run.value : call.key;
    if (!scene.hasFunction(name))
        run.fail("no such function: " + name);
    Json::object line = lineOf(run, name), parameters;
    for (const Entry& parameter : call.children)
        parameters[parameter.key] = parameter.value;
    line["parameters"] = parameters;
    return line;
}

Json playOf(const Scene& scene, const Entry& timeline)
{
    // Called for its check alone: it fails on an unknown timeline, and the index is not needed
    // here.
    scene.timelineId(timeline, timeline.value);
    return lineOf(timeline, timeline.value);
}

// Gives null for a node that was dropped, which `sampleOf` takes as a sign to leave the line out.
// An unknown name still fails in `target`.
Json nodeLineOf(const Scene& scene, const Entry& entry, const std::string& name, const std::string& value)
{
    const Scene::Target node = scene.target(entry, name);
    if (!node.node)
        return {};
    Json::object line = lineOf(entry, node.key, value);
    line["path"] = node.path;
    return line;
}

// "NAME [VALUE] [as CLASS]"
Json tellOf(const Scene&, const Entry& told)
{
    std::vector<std::string> words = splitOutside(told.value, ' ');
    std::string nodeClass;
    // At least three words, so that a name is left once "as CLASS" is cut off. "hp 5 as Label"
    // gives the name "hp", the value "5" and the class "Label"; "as Label" alone is a name and a
    // value.
    if (words.size() >= 3 && words[words.size() - 2] == "as") {
        nodeClass = words.back();
        words.resize(words.size() - 2);
    }
    if (words.empty() || words.size() > 2)
        told.fail("what is told is written NAME [VALUE] [as CLASS]");
    Json::object line = lineOf(told, words[0], words.size() > 1 ? words[1] : "");
    line["class"] = nodeClass;
    return line;
}

// Starts from an empty sample with the same key and lays "all" and then the sample itself over it.
// What the sample sets thus wins over "all", and its steps follow the shared ones.
Json sampleOf(const Scene& scene, const Entry& own)
{
    using Line = Json (*)(const Scene&, const Entry&);
    static constexpr std::pair<const char*, Line> lists[] = {
        { "set", variableOf },
        { "run", runOf },
        { "play", playOf },
        { "tells", tellOf },
        { "press", [](const Scene& s, const Entry& e) { return nodeLineOf(s, e, e.value, ""); } },
        { "write", [](const Scene& s, const Entry& e) { return nodeLineOf(s, e, e.key, e.value); } },
        { "outlets", [](const Scene&, const Entry& e) { return Json(lineOf(e, e.key, e.value)); } },
    };
    Entry sample = own.map(own.key, {});
    // "all" can be the sample that is being built, when it is the sole one. Comparing addresses
    // keeps its steps from being added twice.
    if (const Entry* all = scene.source.entries.find("samples")->find("all"); all && all != &own)
        mergeSample(sample, *all);
    // Comes last also because `mergeSample` takes over file and line: "where" then points to the
    // sample and not to "all".
    mergeSample(sample, own);

    Json::object json = lineOf(sample, sample.key);
    json["blank"] = sample.says("blank");
    if (const Entry* after = sample.find("after"))
        json["after"] = scene.style.number(*after, after->value);
    // Each key is written even when its list is empty, so a reader finds the same members in each
    // sample built here.
    for (const auto& [key, lineFor] : lists) {
        Json::array lines;
        for (const Entry& item : sample.all(key)) {
            if (Json line = lineFor(scene, item); !line.is_null())
                lines.push_back(std::move(line));
        }
        json[key] = lines;
    }
    return json;
}

// A scene without samples is only loaded.
Json::array samplesOf(const Scene& scene)
{
    const std::span<const Entry> written = scene.source.entries.all("samples");
    Json::array samples;
    for (const Entry& sample : written) {
        // "all" is a common part of the others and gives no sample of its own, unless nothing else
        // is written.
        if (sample.key != "all" || written.size() == 1)
            samples.push_back(sampleOf(scene, sample));
    }
    if (samples.empty())
        samples.push_back(Json::object { { "where", scene.source.entries.where() }, { "name", "" } });
    return samples;
}

}

// Call it once the scene is built, as it reads the finished nodes, extent and `toldNodes`.
// `isChecked` decides between "Samples/" and "Samples/parts/".
void writeSamples(const Scene& scene, bool isChecked, Package& package)
{
    Json::object nodes;
    for (const auto& [name, node] : scene.nodes)
        nodes[name] = notesOf(scene, node);
    // A side without a known value counts as filling the screen. A piece, which has a
    // `keyInAround`, gets its nodes listed but no samples.
    const Json notes = Json::object {
        { "source", scene.source.entries.file->shown },
        { "class", scene.source.entries.text("class") },
        { "fillsScreen", !scene.extent.width || !scene.extent.height },
        { "nodes", nodes },
        { "samples", scene.keyInAround.empty() ? samplesOf(scene) : Json::array() },
    };
    package.write((isChecked ? "Samples/" : "Samples/parts/") + scene.name + ".json", notes.dump());
}

}
