// How a list component is set up.
#pragma once

#include "platform/engine/widget/table_view.h"

#include <functional>

namespace zaroz {

struct CompoTableParams {
    int zOrder = 0; // of the table in its owner; the component's touch nodes come above it
    int watchedCellIndex = -1; // below 0: none
    bool bounceable = false;
    bool cascadeOpacity = false;
    bool prebuildCells = false; // every cell is built once and held

    // Markers: where the owner's edges come to lie, and how far the blank space above and below the list reaches.
    vestra::RefPtr<vestra::Node> topEdgeNode, bottomEdgeNode, topInsetNode, bottomInsetNode;
    int direction = vestra::ScrollArea::Vertical;
    int fillOrder = vestra::TableView::TopDown;

    std::function<void(vestra::ScrollView*)> onScroll;
    std::function<void(float distance, bool atTop)> onScrollToTop;
    std::function<void(float distance, bool atBottom)> onScrollToBottom;
    std::function<void(bool isInView)> onWatchedCell;

    // All three are needed.
    std::function<int64_t(vestra::TableView*)> numberOfCells;
    std::function<vestra::Size(vestra::TableView*, int64_t index)> cellSizeForIndex;
    std::function<vestra::TableViewCell*(vestra::TableView*, vestra::TableViewCell*, int64_t index)> cellAtIndex;
};

// A cell that changes its size under an action, which runs on an invisible holder.
struct CompoTableModelRunAniParams {
    int64_t index = vestra::TableViewCell::invalidIndex;
    vestra::RefPtr<vestra::Node> holder;
    vestra::Vec2 shiftAnchor; // where a narrower cell stands in its place: 0 left, 1 right
    vestra::Vec2 offsetFactor; // share of the animated size by which the content moves
    vestra::Vec2 startOffset;
};

}
