// The two columns of entries on the home page. Each is sorted by order and fills its anchors from the first, without gaps.
#pragma once

#include "platform/engine/scene/node.h"

#include <map>

namespace z5 {

class EntrySlots {
public:
    using Anchors = std::vector<vestra::Weak<vestra::Node>>;

    void setAnchors(Anchors left, Anchors right);

    int retain(vestra::Node* node); // Ids count from 1.
    bool place(
        int id, bool leftColumn, int order, const std::string& name); // False for an unknown or placed id, or a full column.
    void remove(int id, bool leftColumn); // The node is kept, and may be placed again.

private:
    struct Column {
        Anchors anchors;
        std::multimap<int, vestra::RefPtr<vestra::Node>> byOrder;

        bool holds(const vestra::Node* node) const;
        void arrange() const;
    };

    vestra::Node* nodeOf(int id) const;

    vestra::RefVector<vestra::Node> kept;
    Column left, right;
};

}
