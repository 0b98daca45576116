// The boosters that the player holds, and the periods in which some of them can be used without limit.
#pragma once

#include "src/marbo_game/common/booster_table.h"
#include "src/marbo_game/common/game_data_center.h"

#include <functional>

namespace z5 {

class z5_data_props : public SavedRecord {
public:
    static constexpr int startingCount = 2;

    explicit z5_data_props(std::function<void()> save) : save(std::move(save)) { }

    int getCount(ItemType type) const { return entry(type).count; }
    void setCount(ItemType type, int count);
    void addCount(ItemType type, int count); // nothing is taken while a period runs

    // In seconds from now. Only the boosters that are chosen before a level have periods.
    int getTime(ItemType type) const;
    void setTime(ItemType type, int seconds);
    void addTime(ItemType type, int seconds);
    bool isInfinity(ItemType type) const { return getTime(type) > 0; }
    bool canUseProp(ItemType type) const { return getCount(type) > 0 || isInfinity(type); }

    // A booster that was taken along works until its level is won: over a restart, a kill and a loss.
    void takeAlong(ItemType type, int level);
    bool isTakenAlong(ItemType type, int level) const { return entry(type).level == level; }

    // The starting stock is shown as free until its first use.
    bool isShowFree(ItemType type) const { return entry(type).isFree && canUseProp(type); }
    void setShowFreeFinish(ItemType type); // saved with the next change

    bool isSendGiftPropEvent() const { return isGiftReported; }
    void setSendGiftPropEventTrue();

    std::string dumpString() const override;
    void initByString(const std::string& text) override;

private:
    struct Entry {
        int count = startingCount;
        int64_t periodEnd = 0; // in seconds since 1970
        bool isFree = false;
        int level = 0; // to which it was last taken along
    };

    const Entry& entry(ItemType type) const { return entries.at(indexOf(type)); }
    Entry& entry(ItemType type) { return entries.at(indexOf(type)); }
    void setSecondsLeft(ItemType type, int64_t seconds);

    const std::function<void()> save;
    std::array<Entry, boosterTable.size()> entries;
    bool isGiftReported = false;
};

}
