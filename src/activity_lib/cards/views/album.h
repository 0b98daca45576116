// The book of all groups, a page for each. Turning to a page counts as having seen its cards.
#pragma once

#include "platform/engine/widget/paged_view.h"
#include "src/activity_lib/cards/views/album_page.h"

namespace actlib {

class MergeCardAlbum : public CardScreen {
public:
    using CardScreen::CardScreen;

    void show(vestra::Node* parent, int groupId, Done closeCallback = {});
    void obtainPremiumCardView(const MergeCard& card); // Plays the arrival of a new card on its page.

private:
    int groupCount() const { return static_cast<int>(cards.model.getAllCardGroup().size()); }
    void createPageView();
    void _createPageView(int groupId);
    void _startGradualPageCreation();
    void markCardsAsSeen();
    void turnBy(int steps);
    void _onPageTurning();
    void _refreshBelowNum();
    void _refreshBackground();

    vestra::Weak<vestra::Node> parentNode, contentFrame;
    vestra::Weak<vestra::PagedView> pagedView;
    vestra::RefVector<vestra::Widget> frames; // One for each group; a page is made in it when the player comes near.
    std::map<int, vestra::RefPtr<MergeCardAlbumPage>> pages;
    Places<2> pageLabels;
    int current = 1;
};

}
