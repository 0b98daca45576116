// The places of a scene at which the game puts its own things. The scene reports them when its function "设置程序节点" runs.
#pragma once

#include "src/kivutils/script_scene.h"

#include <map>
#include <string>

namespace kivutils {

class SceneAnchors {
public:
    ScriptRow row(); // for the scene's table; the anchors live as long as the table
    void set(const std::string& name, vestra::Node* node) { nodes[name] = node; }
    vestra::Node* get(const std::string& name) const; // null when the scene has none

    void removeAllChildren(); // what the scene has put there
    void hideAll();
    void showAll(); // as they were before the first hideAll()
    std::string childrenLeft() const; // a line for each: its anchor's name and its own

private:
    std::map<std::string, vestra::Weak<vestra::Node>> nodes;
    std::map<std::string, bool> wereVisible;
};

}
