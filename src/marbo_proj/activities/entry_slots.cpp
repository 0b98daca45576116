/*
 * Keeps nodes under ids and shows them in two columns of anchors. place() and remove() change a
 * column's sorted map, and arrange() then brings each node to the anchor of its rank. setAnchors()
 * hangs the same entries on new anchors.
 */
#include "src/marbo_proj/activities/entry_slots.h"

#include <algorithm>

using vestra::Node;

namespace z5 {

void EntrySlots::setAnchors(Anchors leftAnchors, Anchors rightAnchors)
{
    const auto take = [](Column& column, Anchors& anchors) {
        // Anchors that are gone are dropped, or place() would count them as room.
        std::erase_if(anchors, [](const auto& anchor) { return !anchor; });
        column.anchors = std::move(anchors);
        column.arrange();
    };
    take(left, leftAnchors);
    take(right, rightAnchors);
}

int EntrySlots::retain(Node* node)
{
    kept.push_back(node);
    return static_cast<int>(kept.size());
}

bool EntrySlots::place(int id, bool leftColumn, int order, const std::string& name)
{
    Node* node = nodeOf(id);
    Column& column = leftColumn ? left : right;
    if (!node || left.holds(node) || right.holds(node) || column.byOrder.size() >= column.anchors.size())
        return false;
    node->setName(name);
    // With orders 10 and 30 in place, a new 20 takes the second anchor and 30 moves to the third.
    // Equal orders stand in the sequence of their placing.
    column.byOrder.emplace(order, node);
    column.arrange();
    return true;
}

void EntrySlots::remove(int id, bool leftColumn)
{
    Node* node = nodeOf(id);
    Column& column = leftColumn ? left : right;
    // An unknown id gives a null node, which matches no entry.
    if (std::erase_if(column.byOrder, [node](const auto& placed) { return placed.second == node; }) == 0)
        return;
    node->removeFromParentAndCleanup(false);
    column.arrange();
}

Node* EntrySlots::nodeOf(int id) const { return id >= 1 && id <= std::ssize(kept) ? kept[id - 1].get() : nullptr; }

bool EntrySlots::Column::holds(const Node* node) const
{
    return std::ranges::any_of(byOrder, [node](const auto& placed) { return placed.second == node; });
}

// A node that comes on stage may remove an entry, so the column is looked at afresh after every move.
void EntrySlots::Column::arrange() const
{
    for (size_t i = 0; i < std::min(byOrder.size(), anchors.size()); i++) {
        // Looked up by rank in each pass, as an iterator kept across addChild() could have been
        // erased. The RefPtr holds the node while it has no parent.
        const vestra::RefPtr<Node> node = std::next(byOrder.begin(), static_cast<ptrdiff_t>(i))->second;
        Node* anchor = anchors[i].get();
        if (!anchor || node->getParent() == anchor)
            continue;
        node->removeFromParentAndCleanup(false);
        node->setPosition(anchor->getContentSize().width / 2, anchor->getContentSize().height / 2);
        anchor->addChild(node);
    }
}

}
