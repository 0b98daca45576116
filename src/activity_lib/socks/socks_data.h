// The configuration and the saved state of the sock race.
#pragma once

#include "src/activity_lib/framework/ratio_ladder.h"

#include <array>

namespace actlib {

inline constexpr int sockBoxCount = 3; // They count from 1.

class SocksConf : public ALBaseConf {
public:
    using ALBaseConf::ALBaseConf;

    Text getCfgFN4CTreasure() const { return text("global", "ctConf"); } // The file of the box track.

    // From "any:anyFrom" on, all ranks share one row.
    ALRewardItem getRewardItemForRank(int rank) const override
    {
        return rewardAt("rank", rank < number("rank", "any:anyFrom") ? std::to_string(rank) : "any");
    }
};

class SocksUserData : public RatioUserData {
public:
    using RatioUserData::RatioUserData;

    void reset() override
    {
        RatioUserData::reset();
        setNeedUpdateMagRatioDisplayed(true);
    }

    // Socks that are won, and not yet in the box track.
    int getCnt2Collect() const { return toCollect; }
    void addCnt2Collect(int count) { toCollect.add(count); }

    int isBoxCanCollectCounts() const { return boxesReached; }
    void setBoxCanCollectCounts(int count) { boxesReached.set(count); }
    bool isCollectedBox(int box) const { return opened.at(box - 1); }
    void collectBox(int box) { opened.at(box - 1).set(true); }
    bool canCollectBox() const { return isCollectedBox(1) + isCollectedBox(2) + isCollectedBox(3) < boxesReached; }

private:
    Stored<int> toCollect = roundField(".cnt2collect", 0).within(0, mostSavedCount);
    Stored<int> boxesReached = roundField(".boxCanCollect", 0).within(0, sockBoxCount);
    std::array<Stored<bool>, sockBoxCount> opened { roundField(".collectBox1", false), roundField(".collectBox2", false),
        roundField(".collectBox3", false) };
};

}
