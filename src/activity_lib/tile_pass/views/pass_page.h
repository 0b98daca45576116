// The page of the tile pass: the step that is being filled, and below it the track with the safe at its end.
//
// Keys that the page has not shown yet first run through the bar at the top and then down the rows. Only after that is the
// new position saved, and only then can anything be claimed.
#pragma once

#include "src/activity_lib/pages/base_detail_page.h"
#include "src/activity_lib/pages/prepared_list.h"
#include "src/activity_lib/tile_pass/views/pass_item.h"

namespace actlib {

class TPCtlDetailPage : public ALBaseDetailPage {
public:
    void showAt(vestra::Node* parent) override;
    void updateAfterActivated();
    void closed() override; // After the season, this settles it.

private:
    ScriptTable answers() override;
    void initZappetVars() override;
    void doAfterDisplayed() override;
    void pageClicked(bool isLeaving) override;
    void constructPassItems();
    void setProgressApplied(bool isApplied);

    // --- Catching up, in this order; `index` is one of `stretches` --------------------------------------------------------
    void showTopArea(TrackPosition position);
    void updateTopProgBarOnce(size_t index);
    void updateAllItems();
    void updateItem(size_t index);
    void allProgUpdated();

    void updateSteelSafe();
    void claimCoinsInSteelSafe();
    void showTutorial();

    TPCtlRuntime& pass() const { return static_cast<TPCtlRuntime&>(*runtime); }
    CtlPassItem* itemOf(int step) const
    {
        return step >= 1 && step <= std::ssize(passItems) ? passItems[step - 1].get() : nullptr;
    }

    PassTrack track;
    TrackPosition atOpen, target;
    std::vector<TrackStretch> stretches; // From the one to the other.
    bool isFirstShowing = false; // Of the season.
    bool progressApplied = true;
    int coinsShown = 0;

    PreparedList list;
    vestra::RefVector<CtlPassItem> passItems;
    ScriptScene safeLayer;
    KeyBar topBar, safeBar;
    vestra::Weak<vestra::Node> tableArea, levelLabel, levelMark, coinMark;
};

}
