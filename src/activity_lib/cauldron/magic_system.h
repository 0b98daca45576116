// The Magic Cauldron, a guessing game in the middle of the week. Won levels bring tokens, tokens put potions on a shelf, and
// each order of potions that the player finds pays a reward. The rules are in potion_puzzle.h.
#pragma once

#include "src/activity_lib/cauldron/magic_data.h"
#include "src/activity_lib/framework/base_system.h"
#include "src/activity_lib/framework/days_runtime.h"

namespace actlib {

class MagicCauldronDelegate : public DaysDelegate { };

class MagicCtlRuntime : public DaysRuntime {
public:
    void endRound(Stamp ignored) override;

    ALBaseEntry* createEntry() override;
    void showDetailPage(Done closed) override;
    void showCooldown4Failure(const Done& closed); // Tells the player to wait for the next round.

    bool isTrackFinished() const override { return saved().getStepIndex() > magicConf().getTotalSteps(); }
    MagicConf& magicConf() const { return static_cast<MagicConf&>(*conf); }
    MagicUserData& saved() const { return static_cast<MagicUserData&>(*userData); }
};

class MagicCauldronSystem : public ALBaseSystem {
public:
    static MagicCauldronSystem* create(const char* path); // Null, with a line in the log, when the file is of no use.

    bool isWithoutEntry() const { return !runtime->entry; }
    void addMagicCount(int count);
    void claimReward(const RewardPairs& bought, Done done);

    MagicCtlRuntime& magic() const { return static_cast<MagicCtlRuntime&>(*runtime); }
};

}
