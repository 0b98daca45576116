/*
 * Keeps weak references to a scene's nodes under the names the scene reports, and clears, hides or
 * shows them together. An anchor whose node has gone stays in the map as an empty entry, so the
 * loops test for that before use.
 */
#include "src/kivutils/scene_anchors.h"

#include "platform/engine/object/log.h"
#include "platform/engine/scene/node.h"

using vestra::Node;

namespace kivutils {

ScriptRow SceneAnchors::row()
{
    return { "设置程序节点", [this](const ScriptCall& call) { set(call.value, call.node); } };
}

Node* SceneAnchors::get(const std::string& name) const
{
    const auto found = nodes.find(name);
    return found == nodes.end() ? nullptr : found->second.get();
}

void SceneAnchors::removeAllChildren()
{
    for (const auto& [name, node] : nodes) {
        if (node)
            node->removeAllChildren();
    }
}

void SceneAnchors::hideAll()
{
    // Only the first hide records visibility. A second one would find a visible anchor already
    // hidden and overwrite its true with false, and showAll() would then leave it hidden.
    const bool first = wereVisible.empty();
    for (const auto& [name, node] : nodes) {
        if (!node)
            continue;
        if (first)
            wereVisible[name] = node->isVisible();
        node->setVisible(false);
    }
}

void SceneAnchors::showAll()
{
    for (const auto& [name, node] : nodes) {
        if (node)
            node->setVisible(wereVisible[name]);
    }
    wereVisible.clear();
}

std::string SceneAnchors::childrenLeft() const
{
    std::string lines;
    for (const auto& [name, node] : nodes) {
        if (!node)
            continue;
        for (const auto& child : node->getChildren())
            lines += vestra::format("%s : %s \n", name.c_str(), child->getName().empty() ? "<无名>" : child->getName().c_str());
    }
    return lines;
}

}
