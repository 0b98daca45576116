// The rules of the cart race, and the way to its pages.
#pragma once

#include "src/activity_lib/cart_rush/cart_data.h"
#include "src/activity_lib/cart_rush/lane_ranks.h"
#include "src/activity_lib/pages/runtime_pages.h"

namespace actlib {

class ShoppingCartCtlRuntime : public ALBaseRuntime {
public:
    static ShoppingCartCtlRuntime& of(ALBaseRuntime& runtime) { return static_cast<ShoppingCartCtlRuntime&>(runtime); }

    void doAfterInit() override;
    bool startANewCycle() override;
    bool startANewRound() override;
    void endRound(Stamp stamp) override;
    int secondsSinceOpening() const; // Since 08:00 on the first day of the cycle.

    void checkBots(); // Moves them on while the race is open, and decides whether it is over.
    void calculatePlayerRank();
    std::vector<LaneRank> lanes() const; // The player's, then those of the bots in their order.
    std::vector<LaneRank> giveTrackRank(); // The same with their ranks, of which it saves the fixed ones and the player's.
    void playerWin();

    ALBaseEntry* createEntry() override;
    void showStartupPage(Outcome done) override;
    void setZappet4StartupPage(const ScriptScene& page) override { page.set("P-当前阶段", saved().getStageIdx()); }
    void showInfoPage() override;
    void showDetailPage(Done closed) override;

    ShoppingCartConf& raceConf() const { return static_cast<ShoppingCartConf&>(*conf); }
    ShoppingCartUserData& saved() const { return static_cast<ShoppingCartUserData&>(*userData); }

    // Neither is saved; they follow from the progress of the racers.
    bool raceOver = false, playerFinished = false;

private:
    void drawMissingTracks();
    void clearFixedRanks();
};

}
