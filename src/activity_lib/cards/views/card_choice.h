// The list from which a wild card buys: the missing cards, or all of them, group by group.
#pragma once

#include "src/activity_lib/cards/parts/card_list.h"
#include "src/activity_lib/cards/views/premium_card.h"

namespace actlib {

class CardChoice : public CardScreen {
public:
    explicit CardChoice(const MergePremiumCard& flow) : CardScreen(flow.cards), flow(flow) { }

    void show();

private:
    // One group and those of its cards that the list offers.
    struct Row {
        const MergeCardGroup* group;
        std::vector<MergeCard> shown;
        // Three cards to a line, rounded up: 3 cards give 1 line, 7 give 3.
        size_t lines() const { return (shown.size() + 2) / 3; }
    };

    void toggleShowAll();
    void _constructChooseCardLists();
    void _createGroupCellContent(vestra::Node* middle, const Row& row);
    void offerCard(vestra::Node* place, const MergeCard& card);
    void choose(MergeSingleCard* view);
    void askToConfirm();
    void exchange(const MergeCard& card);

    // A copy, so the choice does not depend on how long the caller's object lives.
    const MergePremiumCard flow;
    bool showsAll = false, isAsking = false;
    // Kept apart from the view, which may show another card after scrolling.
    std::optional<MergeCard> chosen;
    vestra::Weak<MergeSingleCard> chosenView;
    // Index 0 is for rows of one line.
    std::array<vestra::Size, 3> sizeByLines;
    vestra::Weak<vestra::Node> area;
    CardList list { cards.cache };
};

}
