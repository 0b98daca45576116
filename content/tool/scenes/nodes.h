// Nodes as a scene lists them, by short forms for the common ones.
#pragma once

#include "content/tool/scenes/file.h"
#include "content/tool/scenes/source.h"

namespace content {

// What the nodes ask of the scene's scripts.
struct NodeWishes {
    std::vector<std::pair<std::string, Entry>> taps; // button and what a tap does
    std::vector<Entry> beginning; // steps: texts with variables, nodes that the game is told
};

class NodeWriter {
public:
    static constexpr const char* disabledLook = "_停用"; // after a button's name: what hides it while it is disabled

    NodeWriter(const SceneStyle& style, SceneFile& scene, NodeWishes& wishes) : style(style), scene(scene), wishes(wishes) { }

    void writeChildren(const Entry& nodes, QuendoInfo::Node& parent);
    void writeTimelines(const Entry& timelines, QuendoInfo::Node& root);
    int timelineId(const Entry& entry, const std::string& name) const;

private:
    using Node = QuendoInfo::Node;

    void writeNode(const Entry& entry, Node& node);
    void writeCommon(const Entry& entry, Node& node);
    void writeRaw(const Entry& properties, Node& node);

    void writePicture(const Entry& entry, Node& node);
    void writeStretched(const Entry& entry, Node& node);
    void writeBar(const Entry& entry, Node& node);
    void writeColor(const Entry& entry, Node& node);
    void writeGradient(const Entry& entry, Node& node);
    void writeText(const Entry& entry, Node& node);
    void writeButton(const Entry& entry, Node& node);
    void writeScene(const Entry& entry, Node& node);
    void writeSkeleton(const Entry& entry, Node& node);
    void writeBaked(const Entry& entry, Node& node);
    void writeShield(const Entry& entry, Node& node);

    void setClass(Node& node, const std::string& name) { node.set_classname(scene.cached(name)); }
    void setPicture(const Entry& entry, Node& node, const std::string& property, const std::string& picture);
    void setSize(const Entry& list, Node& node, const std::string& property);
    void setPosition(const Entry& list, Node& node);
    void writeTrack(const Entry& track, int timeline, Node& node);

    const SceneStyle& style;
    SceneFile& scene;
    NodeWishes& wishes;
    std::map<std::string, Node*> named;
    std::map<std::string, int> timelineIds;
};

}
