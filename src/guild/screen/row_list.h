// A scrolling list of rows of one size, on an area that a scene has reported.
#pragma once

#include "platform/engine/scene/node.h"

#include <functional>

namespace zaroz {
class CompoTable;
}

namespace guild {

class RowList {
public:
    struct Rows {
        vestra::Size size;
        std::function<size_t()> count;
        std::function<void(vestra::Node* cell, size_t index)> fill; // The cell is empty, and the index is below the count.
    };

    void show(Rows rows); // Builds the list on the area. If the area has one already, that is reloaded.
    void reload() const;
    void slideIn() const; // The rows in view spring in from the right, the lower ones from further away.
    zaroz::CompoTable* table() const; // Null until the list is shown.

    vestra::Weak<vestra::Node> area;
    vestra::Weak<vestra::Node> top, bottom; // Markers to which the area's edges move; either may be null.
};

}
