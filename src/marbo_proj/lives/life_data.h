// The player's lives and all their rules: recovery over time, the floor, unlimited time and free lives.
//
// Nothing runs in the background. Whatever reads or changes the count first credits the lives that have become due.
#pragma once

#include "src/kiv_core/json/json11_utils.h"
#include "src/marbo_proj/lives/life_delegate.h"
#include "src/marbo_proj/services/data_center.h"

namespace z5 {

class Impl_data_life : public DataSection {
public:
    enum class ItemType {
        count = 1,
        maxCount,
        unlimitedSeconds, // The two times are read and set as the seconds that are left.
        secondsToNextLife,
        recoverySeconds,
        freeLives,
        sendFreeLifeDay,
    };

    void initWithData(const std::string& text) override;
    std::string dumpData() override;
    void initDataBySelf(); // Without a delegate the record is stored under a key of its own.

    int getLife(ItemType item);
    bool lifeIsFull();
    bool isInfinity() const;
    int missingLives(); // What a refill would give now: none while the lives are full or unlimited.
    bool atLeastOneLife() const { return leastLifeCounts > 0; }
    std::string getNextLifeTimeString(); // "Full" when no life is due.
    std::string getInfinityTimeString() { return convertSecondIntToMSString(getLife(ItemType::unlimitedSeconds)); }
    static std::string convertSecondIntToMSString(int seconds); // 5400 is "90:00".

    void setLife(ItemType item, int value);
    void addLife(ItemType item, int delta);
    void setLifeMaxCountsDefault() { setLife(ItemType::maxCount, defaultMaxLifeCounts); }
    void setLifeRecoverTimeDefault() { setLife(ItemType::recoverySeconds, defaultRecoverTime); }
    void setLeastLifeToZero() { leastLifeCounts = 1; } // Despite its name, the last life always stays.
    void checkDonateLife(); // Reports the lives of a new player, once.

    vestra::Watched<LifeDelegate> delegate;
    std::function<void()> onChange = [] {};
    std::function<void()> onFloorReached = [] {};
    std::function<bool()> isDateConfirmed = [] { return false; }; // By a time server.

private:
    static constexpr int defaultMaxLifeCounts = 5;
    static constexpr int defaultRecoverTime = 30 * 60;

    void forgetUnlimitedTimeIfOver();
    void checkNextLifeIsReady();
    void setLifeCounts(int64_t count);
    void addLifeCounts(int delta);
    void saveData();

    int currentCounts = defaultMaxLifeCounts;
    int maxLifeCounts = defaultMaxLifeCounts;
    int leastLifeCounts = 1;
    int recoverTime = defaultRecoverTime;
    int64_t infinityTime = 0; // These two are seconds since 1970, or 0 for none.
    int64_t nextLifeTime = 0;
    int donateLifeCounts = 0;
    int sendFreeLifeDay = 0;
    bool generateDonateLife = false;
    zaroz::Json11Utils stored; // Keeps the keys that this version does not know.
};

using Inf_data_life = Impl_data_life;

}
