// The page of the sock race. Above the ranking it shows the ladder of ratios and the box track, which takes the socks that were
// won since the last visit.
#pragma once

#include "src/activity_lib/race/race_page.h"
#include "src/activity_lib/socks/socks_runtime.h"

namespace actlib {

class SocksCtlDetailPage : public PPCtlDetailPage {
public:
    void closed() override;
    void dismiss() override;

private:
    ScriptTable answers() override;
    void initZappetVars() override;
    void doAfterDisplayed() override;
    void pageClicked(bool isClosing) override;
    void tableViewClicked() override { hideOwnTip(); }
    void checkAndShowRank() override;
    void claimRewards(Done done) override;
    void btnClaimClicked() override;

    void collectSocks();
    void showRatio();
    void hideOwnTip();
    void removeTrack();
    void giveCTRewards(Done done);
    SocksCtlRuntime& socks() const { return SocksCtlRuntime::of(*runtime); }

    vestra::Weak<vestra::Node> taskBarNode;
    HeldRewards ctRewards; // Of the track's completed steps, and of boxes that the player has not opened.
    bool tipShown = false;
    bool collecting = false, rankPending = false; // The result waits until the track has taken its socks.
};

}
