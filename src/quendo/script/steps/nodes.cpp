// Script steps that show, place and switch nodes.

#include "platform/engine/draw/progress_timer.h"
#include "platform/engine/widget/control.h"
#include "src/quendo/script/kiv_tressil_tree.h"

using vestra::Vec2;

namespace kiv {

namespace {

// A node's position is relative to its parent, so the parent does the conversion. With a parent
// whose origin lies at world (100, 50), unscaled and unrotated, a node at (10, 5) gives (110, 55).
Vec2 worldPosition(const Node* node, ZappetErrorInfo& error)
{
    // The search has already failed here, so error is left as it is and the result is the zero
    // point.
    if (!node)
        return {};
    if (const Node* parent = node->getParent())
        return parent->convertToWorldSpace(node->getPosition());
    error = { ZappetErrorInfo::NotFound, "没有找到父节点无法转化为世界坐标" };
    return {};
}

}

// --- Visibility -------------------------------------------------------------------------------------------------------

void KivTressilTree::showNode(const Text& blockId, const File& file, const Text& key)
{
    stepOn(blockId, file, key, [](Node* node) { node->setVisible(true); });
}

void KivTressilTree::hiddenNode(const Text& blockId, const File& file, const Text& key)
{
    stepOn(blockId, file, key, [](Node* node) { node->setVisible(false); });
}

bool KivTressilTree::isHiddenNode(const File& file, const Text& key)
{
    return ask([&](auto& error) {
        const Node* node = find(file, key, error);
        // A node that is not found gives false, so false does not prove that the node is visible.
        return node && !node->isVisible();
    });
}

void KivTressilTree::showSelf(const Text& blockId)
{
    onTreeStepStart(blockId);
    // The root comes straight from the manager, without a search by file and key. If there is no
    // root, nothing changes and nothing is reported here.
    if (Node* root = manager->getRootNode())
        root->setVisible(true);
}

void KivTressilTree::hiddenSelf(const Text& blockId)
{
    onTreeStepStart(blockId);
    if (Node* root = manager->getRootNode())
        root->setVisible(false);
}

// --- Position, rotation, scale ----------------------------------------------------------------------------------------

float KivTressilTree::nodeGetPosX(const File& file, const Text& key)
{
    return ask([&](auto& error) {
        const Node* node = find(file, key, error);
        // The position is relative to the parent. A missing node gives 0, which a caller cannot
        // tell from a node that really lies at 0.
        return node ? node->getPositionX() : 0;
    });
}

float KivTressilTree::nodeGetPosY(const File& file, const Text& key)
{
    return ask([&](auto& error) {
        const Node* node = find(file, key, error);
        return node ? node->getPositionY() : 0;
    });
}

float KivTressilTree::nodeGetGlobalPosX(const File& file, const Text& key)
{
    // The whole point is converted and one coordinate kept, so a script that needs both converts
    // twice. On failure worldPosition gives the zero point, hence 0.
    return ask([&](auto& error) { return worldPosition(find(file, key, error), error).x; });
}

float KivTressilTree::nodeGetGlobalPosY(const File& file, const Text& key)
{
    return ask([&](auto& error) { return worldPosition(find(file, key, error), error).y; });
}

void KivTressilTree::nodeSetPos(const Text& blockId, const File& file, const Text& key, const Text& xVar, const Text& yVar)
{
    // The lambda uses the node unchecked and relies on stepOn calling it with a real one. The
    // braces make x be read before y.
    stepOn(blockId, file, key, [&](Node* node) { node->setPosition(Vec2 { getLocalTreeFloat(xVar), getLocalTreeFloat(yVar) }); });
}

void KivTressilTree::nodeSetGlobalPos(const Text& blockId, const File& file, const Text& key, const Text& xVar, const Text& yVar)
{
    stepOn(blockId, file, key, [&](Node* node) {
        const Vec2 point { getLocalTreeFloat(xVar), getLocalTreeFloat(yVar) };
        // The reverse of worldPosition: with the parent's origin at world (100, 50), unscaled and
        // unrotated, the point (110, 55) becomes (10, 5). A node without a parent takes the point
        // as it is, where the getters report an error.
        node->setPosition(node->getParent() ? node->getParent()->convertToNodeSpace(point) : point);
    });
}

void KivTressilTree::setNodeRotation(const Text& blockId, const File& file, const Text& key, float degrees)
{
    stepOn(blockId, file, key, [&](Node* node) { node->setRotation(degrees); });
}

void KivTressilTree::setNodeScale(const Text& blockId, const File& file, const Text& key, const Text& xVar, const Text& yVar)
{
    stepOn(blockId, file, key, [&](Node* node) {
        // Reading both factors into a braced Vec2 fixes the order, x then y; as arguments of
        // setScale they could be read in either order.
        const Vec2 scale { getLocalTreeFloat(xVar), getLocalTreeFloat(yVar) };
        node->setScale(scale.x, scale.y);
    });
}

// --- Buttons and bars -------------------------------------------------------------------------------------------------

void KivTressilTree::setButtonEnable(const Text& blockId, const File& file, const Text& key, bool on)
{
    stepOnPart<vestra::Control>(blockId, file, key, [&](vestra::Control* button) { button->setEnabled(on); });
}

void KivTressilTree::kivProgressBar(const Text& blockId, const File& file, const Text& key, float percentage)
{
    // The bar jumps to the value at once; progressBarUpdate is the step that moves it over time.
    stepOn<vestra::ProgressTimer>(blockId, file, key, [&](vestra::ProgressTimer* bar) { bar->setPercentage(percentage); });
}

}
