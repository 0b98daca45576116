/*
 * Walks through the nodes under a touched point, marks the one picked and keeps it at an
 * adjustable position and scale. A pick notes the visibility of the node and its ancestors before
 * showing them, and restoreAllState() puts it back before the next pick. The steps from outside
 * change only targetPosition and targetScale; update() writes these to the node.
 */
#include "src/debug/overlay/node_inspector.h"

#include "platform/engine/scene/director.h"
#include "platform/engine/text/label.h"
#include "src/debug/overlay/compo_data.h"
#include "src/debug/overlay/compo_draw.h"
#include "src/debug/overlay/placing.h"

#include <algorithm>
#include <cxxabi.h>

namespace zaroz::libdebug {

using namespace vestra;

namespace {

constexpr char outlineName[] = "LibDebug_key_DrawNode";
constexpr char oldVisibleState[] = "oldVisibleState";

// Gathers the nodes before anything is done to them, so callers can remove children without
// disturbing the enumeration.
RefVector<Node> nodesOfVisualScene()
{
    RefVector<Node> nodes;
    if (const Scene* scene = getVisualScene()) {
        scene->enumerateChildren("//.*", [&](Node* node) {
            nodes.push_back(node);
            return false;
        });
    }
    return nodes;
}

std::string classNameOf(const Node& node)
{
    // The demangled name is allocated with malloc and must be freed here. On failure it is null:
    // the raw type name is used instead, and free() does nothing.
    char* readable = abi::__cxa_demangle(typeid(node).name(), nullptr, nullptr, nullptr);
    const std::string name = readable ? readable : typeid(node).name();
    std::free(readable);
    return name;
}

}

void NodeInspector::touchAt(Vec2 worldPoint)
{
    touchPoint = worldPoint;
    visited.clear();
    onChangeNodeToDraw();
}

void NodeInspector::onChangeNodeToDraw()
{
    // Must come before the pick, which records the visibility it finds: a hidden parent still
    // shown from the last pick would be recorded as visible.
    restoreAllState();
    if (selecting && touchPoint && getVisualScene())
        getLeaf(getVisualScene(), [this](Node* node, int) { return pick(node); });
}

void NodeInspector::endSelecting()
{
    selecting = false;
    touchPoint.reset();
    visited.clear();
    setTarget(getVisualScene());
    // Reads the noted visibility, so it has to run before cleanAllState() drops the notes.
    restoreAllState();
    cleanAllState();
}

void NodeInspector::update()
{
    if (!target)
        return setTarget(getVisualScene());
    // Written every frame, so a position or scale that the game sets on the target in between is
    // overridden.
    target->setScale(targetScale.x, targetScale.y);
    target->setPosition(targetPosition);
}

bool NodeInspector::pick(Node* node)
{
    // Repeated picks at one point thus move on to nodes not yet taken. Once all are visited
    // nothing is picked, until a touch or endSelecting() clears the list.
    if (std::ranges::count(visited, node, &RefPtr<Node>::get) || !isTouchInNode(node, *touchPoint))
        return false;
    setTarget(node);
    // The outline and its label count as visited too, or the next pick at this point could take
    // the marks themselves.
    std::ranges::copy(drawNodeBox(node, markColor, outlineName), std::back_inserter(visited));
    visited.push_back(node);
    // Hidden nodes can be picked as well, and one shows only if its whole chain of parents does.
    for (Node* shown : getNodePath(node)) {
        CompoData::GetOrCreateFrom(shown)->setValue(oldVisibleState, shown->isVisible() ? "1" : "0");
        shown->setVisible(true);
    }
    return true;
}

void NodeInspector::setTarget(Node* node)
{
    target = node;
    if (!node)
        return;
    // Starts from the node's own values, so a new target stays where it is until a step is added.
    targetPosition = node->getPosition();
    targetScale = { node->getScaleX(), node->getScaleY() };
}

void NodeInspector::restoreAllState()
{
    for (Node* node : nodesOfVisualScene()) {
        if (Node* outline = node->getChildByName(outlineName))
            outline->setVisible(false);
        if (const CompoData* data = CompoData::GetFrom(node)) {
            node->setVisible(data->getValue(oldVisibleState) == "1");
            CompoData::RemoveFrom(node);
        }
    }
}

void NodeInspector::cleanAllState()
{
    for (Node* node : nodesOfVisualScene()) {
        CompoData::RemoveFrom(node);
        if (node->getName() == outlineName)
            node->removeFromParent();
    }
}

// Collects the levels downwards until one is empty, then offers them in reverse; the root itself
// is not offered. With one child and one grandchild there are three levels, the last empty: the
// grandchild comes first at depth 1, then the child at depth 0.
void getLeaf(Node* root, const std::function<bool(Node*, int)>& take)
{
    std::vector<RefVector<Node>> levels { root->getChildren() };
    while (!levels.back().empty()) {
        RefVector<Node> deeper;
        for (const Node* parent : levels.back())
            std::ranges::copy(parent->getChildren(), std::back_inserter(deeper));
        levels.push_back(std::move(deeper));
    }
    for (int depth = static_cast<int>(levels.size()) - 1; depth >= 0; --depth) {
        if (std::ranges::any_of(levels[depth], [&](Node* node) { return take(node, depth); }))
            return;
    }
}

std::vector<Node*> getNodePath(Node* node)
{
    std::vector<Node*> path;
    for (; node; node = node->getParent())
        path.push_back(node);
    return path;
}

std::vector<Node*> drawNodeBox(Node* node, const Color4F& color, const std::string& name)
{
    constexpr char labelName[] = "类型标签";
    const Size size = node->getContentSize(), window = Director::getInstance()->getWindowSize();
    node->setCascadeOpacityEnabled(true);
    auto* outline = node->getChildByName<DrawNode>(name);
    if (!outline) {
        outline = DrawNode::create();
        node->addChild(outline, 0, name);
        Label* label = Label::create();
        label->setSystemFontSize(30);
        label->setTextColor({ 255, 0, 0, 255 });
        label->setString(classNameOf(*node));
        label->setPosition(size.width / 2, size.height / 2);
        outline->addChild(label, 0, labelName);
    }
    // A reused outline still holds its old shapes, which are wiped so that the box fits the
    // present size.
    outline->clear();
    drawCrossedBox(outline, size, color);
    outline->dot(node->getAnchorPointInPoints(), 4, color);
    outline->line(node->getAnchorPointInPoints(), node->convertToNodeSpace({ window.width / 2, window.height / 2 }), color);

    const std::vector<Node*> drawn { outline, outline->getChildByName(labelName) };
    for (Node* part : drawn) {
        part->setGlobalZOrder(static_cast<float>(topmost));
        // An outline used before was hidden by restoreAllState(), so it has to be shown again.
        part->setVisible(true);
    }
    return drawn;
}

}
