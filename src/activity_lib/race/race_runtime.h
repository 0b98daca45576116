// The runtime of a race for the most tokens: when the time of a round is up, the rank among the bots decides the prize.
#pragma once

#include "src/activity_lib/pages/runtime_pages.h"

namespace actlib {

class PPCtlRuntime : public ALBaseRuntime {
public:
    bool startANewRound() override;
    void roundTimeout() override;
    void showDetailPage(Done closed) override;
    void showInfoPage() override { showRules("初始化"); }

    void confirmRank(); // From the scores that the bots have at the end of the round.
    ALRewardItem prizeOfPlayer() const; // Empty until the rank is confirmed, and for a player who has not scored.

protected:
    void showRules(const std::string& openFunction);

private:
    void leaveForLevel();
};

}
