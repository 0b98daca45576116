// A ranking whose row of the player stays pinned at the foot of the list while its own place is further down.
#pragma once

#include "src/guild/screen/row_list.h"

namespace guild {

class PinnedList : private RowList {
public:
    struct Rows {
        size_t count = 0;
        int ownRow = -1; // With an index outside the list nothing is pinned.
        std::function<vestra::Size(size_t index)> size;
        std::function<void(vestra::Node* cell, size_t index, bool isPinned)> fill; // The cell is empty.
        vestra::Weak<vestra::Node> inset {}; // The top of a bar that covers the foot of the list.
        bool reusesCells = false; // If set, a cell comes to `fill` with the nodes of the row that it showed before.
        std::function<void(bool isAtTop, bool isAtBottom)> onScroll {};
        std::function<void(bool isInPlace)> onOwnRowInPlace {}; // Follows onScroll, if the list has an own row.
    };

    // Where a bubble points at a row.
    struct Spot {
        bool isAbove = false;
        vestra::Vec2 worldPoint;

        const char* side() const { return isAbove ? "上" : "下"; }
    };

    void show(Rows given); // Builds the list on the area, or reloads it at the same scroll position.
    void scrollTo(int index, float seconds = 0.5F) const;
    // Each takes a row's two markers, and prefers one of them if the list has that much room beyond it.
    Spot spotBelow(vestra::Node* upper, vestra::Node* lower, float room) const;
    Spot spotAbove(vestra::Node* upper, vestra::Node* lower, float room) const;

    using RowList::area;
    using RowList::bottom;
    using RowList::slideIn;
    using RowList::table;
    using RowList::top;

private:
    void build();
    void pinOwnRow();
    void showOwnRowInPlace(bool isInPlace) const;

    Rows rows;
    vestra::Weak<vestra::Node> pinned;
};

}
