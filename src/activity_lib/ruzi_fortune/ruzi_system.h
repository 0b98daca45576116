// Ruzi Fortune, the spinner of the weekend. Won levels bring dog coins, the more the longer the streak. Coins buy spins of
// three reels, the reels pay bones, and bones fill a track of rewards.
#pragma once

#include "src/activity_lib/ruzi_fortune/ruzi_runtime.h"

namespace actlib {

class RuziFortuneSystem : public RatioSystem {
public:
    static RuziFortuneSystem* create(const char* path); // Null, with a line in the log, when the file is of no use.

    bool isWithoutEntry() const { return !runtime->entry; }
    void addDogCoin(int count) { runtime->userData->someResourcesGot(count); }
    void claimReward(const RewardPairs& bought, Done done);

    RuziCtlRuntime& ruzi() const { return static_cast<RuziCtlRuntime&>(*runtime); }

private:
    void showRatioChange(RatioChange change, Done done) override;
};

}
