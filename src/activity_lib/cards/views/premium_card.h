// Spending wild cards, each for one card of the player's choice.
//
// The use screen leads to the choice, that to a confirmation, the new card and its page of the album; then, while wild cards
// are left, to the use screen again.
#pragma once

#include "src/activity_lib/cards/parts/card_context.h"

namespace actlib {

// A value: each screen of the flow keeps a copy, so the flow ends with its screens.
struct MergePremiumCard {
    void popupUsePremiumCardLayer() const;
    void _popupExchangeChooseLayer() const;
    void _popupExchangeConfirmLayer(const MergeCard& card, std::function<void(bool confirmed)> answered) const;
    void _popupExchangeCompletedLayer(const MergeCard& card, bool completesGroup) const;
    void showInAlbum(const MergeCard& card) const;

    CardContext& cards;
    vestra::Weak<vestra::Node> parent;
    Done viewDetailsCallback, premiumCardUsedCallback;
};

}
