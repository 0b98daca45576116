// The page of a race for the most tokens. It shows the ranking, confirms the player's rank when the round is over, and hands
// out the prize when it closes.
#pragma once

#include "src/activity_lib/pages/base_detail_page.h"
#include "src/activity_lib/race/race_prizes.h"
#include "src/activity_lib/race/race_runtime.h"
#include "src/activity_lib/race/ranking_list.h"

#include <optional>

namespace actlib {

class PPCtlDetailPage : public ALBaseDetailPage {
public:
    void botsUpdated(bool isUpdated) override;
    void closed() override;
    virtual void dismiss() { ALBaseDetailPage::closed(); } // At once, without a claim page.

protected:
    ScriptTable answers() override;
    void initZappetVars() override { updateZappetVars(); }
    void doAfterDisplayed() override;
    void pageClicked(bool isClosing) override;

    virtual void showAllPlayers();
    virtual void tableViewClicked() { }
    virtual void checkAndShowRank();
    virtual void onPrizeTaken() { }
    virtual void claimRewards(Done done);
    virtual void btnClaimClicked(); // "Collect" ends the round.

    vestra::Weak<vestra::Node> scrollArea;
    std::optional<CtlListView4Bots> botsList;
    bool awaitingRank = false; // The page was opened after the round, and the network has not answered yet.

private:
    void updateZappetVars();
    void takePrize();
    bool isRankDue() const { return runtime->isRoundTimeout() && !runtime->userData->isRankConfirmed(); }
    PPCtlRuntime& race() const { return static_cast<PPCtlRuntime&>(*runtime); }

    vestra::Weak<vestra::Node> loadingAnim;
    HeldRewards prize;
};

}
