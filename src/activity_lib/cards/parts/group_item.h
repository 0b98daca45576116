// A group in small: its picture, its name and how much of it is collected. Its origin is its middle.
#pragma once

#include "src/activity_lib/cards/parts/places.h"

namespace actlib {

class MergerCardListItem : public vestra::Node {
public:
    // Without `onTap` it is only a picture, and wears no tag.
    static MergerCardListItem* create(CardContext& cards, const MergeCardGroup& group, Done onTap);
    MergerCardListItem(CardContext& cards, const MergeCardGroup& group) : cards(cards), group(group) { }

    void refreshCardList();

private:
    CardContext& cards;
    const MergeCardGroup& group;
    bool takesTaps = false;
    ScriptScene scene;
    vestra::Weak<vestra::Control> button;
    GroupProgress progress;
};

}
