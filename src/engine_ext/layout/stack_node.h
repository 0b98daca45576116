// Places its visible children side by side in rows: one row, one column or a grid. It follows when they are shown or hidden.
#pragma once

#include "platform/engine/scene/node.h"

#include <map>

class StackNode : public vestra::Node {
public:
    enum class Alignment { Start, Centre, End };
    static constexpr int oneRow = 0, oneColumn = 1;

    static StackNode* create() { return vestra::createWith<StackNode>(&StackNode::init); }

    void setColumns(int count) { columns = count; }
    void setGap(float points) { gap = points; }
    void setCell(const vestra::Size& size) { cell = size; } // The room of every child, in place of its own size.
    void setAlignment(int value) { alignment = static_cast<Alignment>(value); }

    // Children are only moved when their places have changed, so that animations can move them meanwhile.
    void arrange();

    using Node::addChild;
    void addChild(Node* child) override;
    using Node::visit;
    void visit(vestra::Renderer* renderer, const vestra::Mat4& parentTransform, uint32_t parentFlags) override;

private:
    struct Row {
        std::vector<Node*> members;
        vestra::Size size;
    };

    std::vector<Row> rows();
    vestra::Size extentOf(const std::vector<Row>& all) const;
    vestra::Size sizeOf(Node* child);
    vestra::Size roomOf(Node* child) { return cell.width > 0 || cell.height > 0 ? cell : sizeOf(child); }

    int columns = oneRow;
    float gap = 0;
    vestra::Size cell;
    Alignment alignment = Alignment::Centre;
    std::map<const Node*, vestra::Vec2> firstScales; // A child that pulses or is pressed keeps its room.
    std::vector<std::pair<Node*, vestra::Vec2>> places; // Of the last arrangement, only to compare with.
};
