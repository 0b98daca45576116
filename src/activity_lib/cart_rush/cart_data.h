// The configuration and the saved state of the cart race.
#pragma once

#include "src/activity_lib/framework/base_conf.h"
#include "src/activity_lib/framework/base_user_data.h"

namespace actlib {

class ShoppingCartConf : public ALBaseConf {
public:
    using ALBaseConf::ALBaseConf;

    int getTotalProgress() const { return getStagesCnt(); } // The wins that take the player over the line.
    int getPlayerCountsToFinish() const { return number("resStrategy", "rocket:playerCountsToFinish"); } // They end the race.
    ALRewardItem getRewardAtRank(int rank) const { return rewardAt("rank", std::to_string(rank) + ":rewards"); }

    ALRewardItem getRewardAtStage(int stage) const { return rewardAt("stages", std::to_string(stage) + ":rewards"); }
    int getPlayersAtStage(int stage) const { return number("stages", std::to_string(stage) + ":playersCnt"); }
    int getTotalProgressAtStep(int stage) const { return number("stages", std::to_string(stage) + ":progTotal"); }
    Text getDetailPageResNameAtStage(int stage) const { return text("stages", std::to_string(stage) + ":detailPage"); }
};

class ShoppingCartUserData : public ALBaseUserData {
public:
    using ALBaseUserData::ALBaseUserData;

    void reset() override
    {
        constexpr int lanesCleared = 10;
        for (int number = 0; number < lanesCleared; number++)
            setProgressDisplayedInTrack(number, 0);
        ALBaseUserData::reset();
    }

    int getStageIdx() const { return stage; } // Every race that is won in a cycle makes the next one harder.
    void setStageIdx(int value) { stage.set(value); }
    bool getPlayerEntered() const { return playerEntered; }
    void setPlayerEntered(bool value) { playerEntered.set(value); }
    bool isCompetitionFinished() const { return isDecided; }
    void setCompetitionFinished() { isDecided.set(true); }
    int getUserRank() const { return userRank; }
    void setUserRank(int value) { userRank.set(value); }

    // Where a cart stood when the page last showed it. The player's has the number 1.
    int getProgressDisplayedInTrack(int number) const { return laneField(".progDisplayedInTrack.", number); }
    void setProgressDisplayedInTrack(int number, int value) { laneField(".progDisplayedInTrack.", number).set(value); }

    // The rank with which a cart has crossed the line, or 0. Here the player's lane is 0.
    int getWonTrackRank(int lane) const { return laneField(".isComplete_Track", lane); }
    void setWonTrackRank(int lane, int value) { laneField(".isComplete_Track", lane).set(value); }

private:
    Stored<int> laneField(const std::string& suffix, int number) const
    {
        return keptField(suffix + std::to_string(number), 0).within(0);
    }

    Stored<int> stage = keptField(".competeStageIdx", 1).within(1, mostSavedCount);
    Stored<int> userRank = keptField(".UserRank", 0);
    Stored<bool> playerEntered = keptField(".isUserEntered", false);
    Stored<bool> isDecided = roundField(".competitionFinished", false);
};

}
