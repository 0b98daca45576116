// The nodes that a scene file publishes by name. They live in the scene, not here.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/quendo/script/scene_notes.h"

#include <map>
#include <string>
#include <vector>

namespace zaroz {

class Outlets {
public:
    void add(const std::string& name, vestra::Node* node) { nodes[name].push_back(node); }
    bool has(const std::string& name) const { return nodes.contains(name); }

    // Both give null for an unknown name, and report it as a fault of the scene.
    vestra::Node* first(const std::string& name) const { return demand(name) ? nodes.at(name).front().get() : nullptr; }
    vestra::Node* last(const std::string& name) const { return demand(name) ? nodes.at(name).back().get() : nullptr; }
    vestra::RefVector<vestra::Node> all(const std::string& name) const // in the order of the file
    {
        vestra::RefVector<vestra::Node> result;
        for (const auto& node : has(name) ? nodes.at(name) : std::vector<vestra::Weak<vestra::Node>>()) {
            if (node)
                result.push_back(node.get());
        }
        return result;
    }

private:
    bool demand(const std::string& name) const
    {
        if (!has(name))
            quendo::sceneFaults().emit("the scene has no outlet " + name);
        return has(name);
    }

    std::map<std::string, std::vector<vestra::Weak<vestra::Node>>> nodes;
};

}
