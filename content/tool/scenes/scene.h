// One scene file while it is built. Its nodes and timelines come first, so that its steps can be checked against them.
#pragma once

#include "content/tool/scenes/file.h"
#include "content/tool/scenes/source.h"

namespace content {

struct Scene;

// Sides in points; unknown where they depend on the screen or on a picture.
struct Extent {
    std::optional<float> width, height;
};

struct SceneNode {
    Entry written; // Without the nodes in it.
    std::string kind; // "picture", "text" …; empty for a plain node.
    QuendoInfo::Node* message = nullptr;
    Extent extent = { 0, 0 };
    bool hasFixedPlace = true; // It is known in points, and no row decides it.
    std::string textTable; // In which keys are looked for that come in variables.
    std::vector<std::string> variables; // That it follows.
    std::shared_ptr<Scene> embedded;
    bool ownsEmbedded = false; // A piece, or a scene written in place.
};

struct Scene {
    // `around` is the scene that embeds this one, and `container` the size of the node that it stands in.
    Scene(const Lookup& lookup, std::string name, SceneSource source, Scene* around = nullptr, Extent container = {});
    void write(Package& package);

    // A node that a step names: "NODE", or "NODE/INNER" for one of an embedded scene. Without a node when it was dropped.
    struct Target {
        const SceneNode* node = nullptr;
        const Scene* owner = nullptr;
        std::string path, key; // As the scripts name them.
        std::string fullPath() const { return path.empty() ? key : path + "::" + key; }
    };
    Target target(const Entry& entry, const std::string& written) const;
    bool hasFunction(const std::string& function) const;
    int timelineId(const Entry& entry, const std::string& timeline) const;

    struct Text {
        std::string table, text;
    };
    // A key finds its table; for a text with variables it is the table in which the result is looked up.
    Text textOf(const Entry& entry, const std::string& written, bool quoted, const std::string& otherwise) const;

    void report(const std::string& function, Entry step); // The function begins with this step.
    static std::string reportsOf(const std::string& function) { return function + "~reports"; }
    Properties properties(const SceneNode& node) { return { file, *node.message->mutable_properties() }; }

    const Lookup& lookup;
    const SceneStyle& style;
    const std::string name;
    SceneSource source;
    Scene* const around;
    std::string keyInAround; // Of a piece; empty for a scene that has a file of its own.

    SceneFile file;
    Extent extent;
    std::vector<std::string> textTables;
    std::map<std::string, SceneNode> nodes;
    std::map<std::string, std::shared_ptr<Scene>> otherFiles; // Embedded ones, by name.
    std::vector<std::string> timelines;
    std::map<std::string, std::vector<Entry>> reports; // By function.
    std::vector<Entry> bindings; // Lists of steps that run whenever one of their variables is set.
    std::vector<Entry> taps; // Each has a button's path as its key.
    std::set<std::string> variablesRead;
    std::set<std::string> toldNodes; // Those that the game is given.
};

void writeNodes(Scene& scene, Extent container);
void writeTimelines(Scene& scene);
void writeScripts(Scene& scene, Package& package);
void writeSamples(const Scene& scene, bool isChecked, Package& package);

}
