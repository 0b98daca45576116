// For activities in which a streak multiplies the tokens: every won level climbs one rung of the ladder "magRatios", and a
// lost one falls back to 1.
#pragma once

#include "src/activity_lib/framework/base_system.h"

#include <optional>

namespace actlib {

// The next higher rung, also for a ratio between two rungs. The top rung stays.
int nextRatio(const std::vector<int>& ladder, int ratio);

class RatioUserData : public ALBaseUserData {
public:
    using ALBaseUserData::ALBaseUserData;

    int getCurrentMagRatio() const { return magRatio; }
    void setCurrentMagRatio(int ratio) { magRatio.set(ratio); }
    bool needUpdateMagRatioDisplayed() const { return magRatioUpdating; }
    void setNeedUpdateMagRatioDisplayed(bool isNeeded) { magRatioUpdating.set(isNeeded); }

private:
    Stored<int> magRatio = roundField(".magRatio", 1).within(1, 1000);
    Stored<bool> magRatioUpdating = roundField(".magRatioUpdating", false);
};

struct RatioChange {
    int previous = 1, current = 1;
};

// Its user data must derive from RatioUserData.
class RatioSystem : public ALBaseSystem {
public:
    using ALBaseSystem::update;

    std::vector<int> getMagRatios() const;
    void levelFinished(int levelId, bool won, bool doubled, const Collected& collected) override;

    // After the work of the framework, these show how the ratio has changed over all levels since it was last shown.
    void update(Done done) override { ALBaseSystem::update(thenShowRatio(std::move(done))); }
    void updateForCollect(Done done) override { ALBaseSystem::updateForCollect(thenShowRatio(std::move(done))); }

protected:
    virtual bool movesLadder() { return runtime->roundIsValid() && isActive(); }
    virtual void levelWonOnLadder(bool /*doubled*/, const Collected& /*multiplied*/) { }
    virtual void showRatioChange(RatioChange change, Done done) = 0; // Called only while there is an entry.

private:
    RatioUserData& ratioData() const { return static_cast<RatioUserData&>(*runtime->userData); }
    Done thenShowRatio(Done done);

    std::optional<int> ratioLastShown; // Set while a change waits to be shown.
};

}
