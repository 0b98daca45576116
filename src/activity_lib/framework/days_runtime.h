// The runtime of a game that is played with tokens on some days of the week. The host tells how long these days last. When the
// round ends its state is cleared, and the tokens that are left may become boosters.
#pragma once

#include "src/activity_lib/framework/base_runtime.h"

namespace actlib {

class DaysDelegate : public virtual ALBaseDelegate {
public:
    virtual int getLeftTime() = 0; // Seconds until the activity's days end; negative afterwards.
};

class DaysRuntime : public ALBaseRuntime {
public:
    int getLeftTime() const;
    bool isRoundTimeout() override { return ALBaseRuntime::isRoundTimeout() || getLeftTime() < 0; }
    void endRound(Stamp ignored) override;
    void endRoundAndLeave(); // Also removes the entry.

    void showStartupPage(Outcome done) override;
    void showSetlePage(); // Ends the round, and shows the boosters that its last tokens have become.

    virtual bool isTrackFinished() const = 0; // Its tokens can buy nothing more.

private:
    RewardPairs exchangeTokens();
};

}
