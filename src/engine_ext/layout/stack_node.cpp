/*
 * Arranges visible children in rows whenever the stack is visited while visible, so showing,
 * hiding or resizing one needs no notice. rows splits them up and measures them through roomOf and
 * sizeOf, which descends into nested stacks; extentOf adds the rows up and arrange turns the
 * result into positions. Two memories last between passes: the first scale of each child and the
 * places last given.
 */
#include "src/engine_ext/layout/stack_node.h"

#include <algorithm>
#include <cmath>

using namespace vestra;

void StackNode::addChild(Node* child)
{
    Node::addChild(child);
    // A child added again, or a new one at an old address, is measured by its present scale.
    firstScales.erase(child);
    arrange();
}

void StackNode::visit(Renderer* renderer, const Mat4& parentTransform, uint32_t parentFlags)
{
    if (isVisible())
        arrange();
    Node::visit(renderer, parentTransform, parentFlags);
}

// A stack without a size of its own takes the room of its rows.
Size StackNode::sizeOf(Node* child)
{
    auto* stack = dynamic_cast<StackNode*>(child);
    const Size size = stack && child->getContentSize().width == 0 ? stack->extentOf(stack->rows()) : child->getContentSize();
    // A scale of 0 counts as 1, so a child that pops up from nothing has its full room from the
    // start.
    auto factor = [](float scale) { return scale == 0 ? 1 : std::abs(scale); };
    const Vec2 scale
        = firstScales.try_emplace(child, Vec2 { factor(child->getScaleX()), factor(child->getScaleY()) }).first->second;
    return { size.width * scale.x, size.height * scale.y };
}

Size StackNode::extentOf(const std::vector<Row>& all) const
{
    // Starting at -gap leaves one gap fewer than rows: heights 30 and 20 with a gap of 5 give -5 +
    // 35 + 25 = 55.
    Size extent { 0, all.empty() ? 0 : -gap };
    for (const Row& row : all)
        extent = { std::max(extent.width, row.size.width), extent.height + row.size.height + gap };
    return extent;
}

// A centred grid fills its rows evenly: five in four columns stand as three and two.
std::vector<StackNode::Row> StackNode::rows()
{
    std::vector<Node*> shown;
    for (const auto& child : getChildren()) {
        if (child->isVisible())
            shown.push_back(child);
    }
    if (shown.empty())
        return {};
    auto sharesOf = [&](size_t part) { return (shown.size() + part - 1) / part; };
    size_t inRow = columns > 0 ? static_cast<size_t>(columns) : shown.size();
    // The inner call gives the number of rows, the outer one the children per row: 5 in 4 columns
    // make 2 rows, then 3 a row.
    if (alignment == Alignment::Centre)
        inRow = sharesOf(sharesOf(inRow));

    std::vector<Row> all(sharesOf(inRow));
    for (size_t i = 0; i < shown.size(); ++i) {
        Row& row = all[i / inRow];
        const Size room = roomOf(shown[i]);
        row.size = { row.size.width + room.width + (row.members.empty() ? 0 : gap), std::max(row.size.height, room.height) };
        row.members.push_back(shown[i]);
    }
    return all;
}

void StackNode::arrange()
{
    const std::vector<Row> all = rows();
    // Start, Centre and End become 0, 0.5 and 1 of the free room; a single column or row is always
    // centred across its run.
    const float share = static_cast<float>(alignment) / 2;
    const float shareFromLeft = columns == oneColumn ? 0.5f : share, shareFromTop = columns == oneRow ? 0.5f : share;
    const float height = extentOf(all).height;

    const Size box = getContentSize();
    std::vector<std::pair<Node*, Vec2>> wanted;
    float top = box.height - (box.height - height) * shareFromTop;
    for (const Row& row : all) {
        float left = (box.width - row.size.width) * shareFromLeft;
        for (Node* child : row.members) {
            const Size size = sizeOf(child);
            const float width = roomOf(child).width;
            const Vec2 anchor = child->isIgnoreAnchorPointForPosition() ? Vec2() : child->getAnchorPoint();
            // The child's middle goes to the middle of its room; an anchor of 0.5 needs no shift.
            wanted.emplace_back(child,
                Vec2 { left + width / 2 + (anchor.x - 0.5f) * size.width,
                    top - row.size.height / 2 + (anchor.y - 0.5f) * size.height });
            left += width + gap;
        }
        top -= row.size.height + gap;
    }
    // Compared with the last computed places, not with present positions, which an animation may
    // have changed. One changed place sets all children again.
    if (wanted == places)
        return;
    places = std::move(wanted);
    for (const auto& [child, place] : places)
        child->setPosition(place);
}
