// The places of a scene at which the game puts its own things. The scene reports them when its function "设置程序节点" runs.
#pragma once

#include "src/kivutils/script_scene.h"

#include <map>
#include <string>

namespace kivutils {

class SceneAnchors {
public:
    ScriptRow row(); // Add this row to the scene's table; it keeps the anchors alive.
    void set(const std::string& name, vestra::Node* node) { nodes[name] = node; }
    vestra::Node* get(const std::string& name) const; // Returns null if the scene has no such anchor.

    void removeAllChildren(); // Empties every anchor.
    void hideAll();
    void showAll(); // Restores the visibility that the anchors had before the first hideAll().
    std::string childrenLeft() const; // Lists the remaining children, one a line, each with its anchor's name.

private:
    std::map<std::string, vestra::Weak<vestra::Node>> nodes;
    std::map<std::string, bool> wereVisible;
};

}
