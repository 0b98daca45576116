// Follows what the player owns from frame to frame, and fails when goods are lost or doubled:
//
// - A purchase or a grant must add exactly what it names.
// - Cards come only from grants and wild cards, and go only to the star store or with the album. Timed goods only run out.
// - After a kill, the game must come back with the goods of one of its last frames, all from the same one.
// - A booster that was taken along to a level works until it is won. Neither it nor the one that it makes free is taken there.
// - A payout must not be repeated by the second half of a double tap, nor by going the same way again after a kill on that day.
#pragma once

#include "app/monkey/diary.h"
#include "src/marbo_proj/features/events.h"
#include "src/marbo_proj/purchase/purchase_tool.h"

#include <deque>

namespace monkey {

class Ledger : private z5::IBillingService {
public:
    explicit Ledger(Diary& diary); // Before the launch.
    void open(); // Before the first frame.

    bool endFrame(); // Whether the goods have changed in it.
    void suspectRepeats() { isSuspicious = true, lastPayout.clear(); }
    void trustRepeats() { isSuspicious = false; }
    void forgetKill() { payoutBeforeKill.clear(); } // The player may have earned the same again.
    void expectWindfall() { isWindfall = true; } // This frame's payout is the monkey's own doing.

    void closeAtKill();
    void closeSaved(); // The game has been given the time to save.

    bool declinesPurchases = false;
    std::string lastButton; // Tells equal payouts of two activities apart.

private:
    using Reward = z5::UserDataEvent::RewardGotSliently;

    void purchase(const std::string& productId, std::function<void(bool paid)> done) override;
    void confirmDelivery(const std::string& productId) override;
    void beforeGrant(const Reward& reward);
    void afterGrant(const Reward& reward);
    void checkNone(Goods surplus, const std::string& occasion);
    void checkUngranted(Goods change);
    void checkInUse(const Goods& before, Goods change);
    void checkRepeat(const Goods& change);

    Diary& diary;
    vestra::Connection grantBegins, grantEnds;
    std::deque<Goods> lastFrames; // The latest first.
    Goods granted; // The sum of this frame's grants.
    AlbumRound albumRound; // At the end of the last frame.
    std::vector<Goods> notGrantedBefore; // One for each grant that is under way.
    std::string placements; // Of this frame's grants.
    std::string lastPayout, payoutBeforeKill;
    int framesSincePayout = 0;
    bool isSuspicious = false, isWindfall = false;
    bool maySpendCards = false; // The album has paid in this frame, as it does for a chest of the star store.
};

}
