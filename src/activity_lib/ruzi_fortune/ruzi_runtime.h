// The rules of Ruzi Fortune: its round, and what a spin costs and brings.
//
// A spin is booked as a whole in the frame in which it is paid for, and the page only acts it out. What it has won for the
// game outside is owed until the page hands it over, so a kill at any moment loses nothing.
#pragma once

#include "src/activity_lib/framework/days_runtime.h"
#include "src/activity_lib/ruzi_fortune/ruzi_data.h"

#include <optional>

namespace actlib {

inline constexpr const char* dogCoinKind = "dogCoin";

class RuziFortuneDelegate : public DaysDelegate { };

struct Spin : SpinResult {
    std::array<int, 3> bones {}; // By reel. Those of three alike lie on the middle one.
    int coins = 0, freeSpins = 0;
    int dogCoins = 0; // From the steps that the bones fill.

    int allBones() const { return bones[0] + bones[1] + bones[2]; }
};

class RuziCtlRuntime : public DaysRuntime {
public:
    RuziConf& ruziConf() const { return static_cast<RuziConf&>(*conf); }
    RuziUserData& saved() const { return static_cast<RuziUserData&>(*userData); }

    // --- The round ----------------------------------------------------------------------------------------------------
    bool startANewRound() override; // It begins with some dog coins.

    // --- Spinning -----------------------------------------------------------------------------------------------------
    void addDogCoins(int count);
    bool isTrackFinished() const override { return saved().getStepIndex() > ruziConf().getTotalSteps(); }
    // Empty if the spin cannot be paid for or the track is finished. With too few coins for the current stage, a lower one is
    // played. `fixed` replaces the draw.
    std::optional<Spin> spin(bool isFree, std::optional<SpinResult> fixed = {});
    void handOver(const std::string& kind, const std::string& count); // Something that a spin has won.

    // --- Pages --------------------------------------------------------------------------------------------------------
    ALBaseEntry* createEntry() override;
    void showDetailPage(Done closed) override;
    void showClaimPopup(const RewardPairs& rewards, const Done& done, bool thenSettle, bool thenEndRound);

private:
    bool payForSpin(bool isFree);
    Spin winningsOf(const SpinResult& result) const;
    int addBones(int count); // Gives the dog coins of the steps that they fill.
};

}
