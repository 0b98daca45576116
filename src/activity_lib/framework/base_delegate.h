// What an activity needs of the game around it. An activity's own delegate has this one as a virtual base.
#pragma once

#include "platform/engine/object/geometry.h"
#include "platform/engine/object/ref.h"
#include "src/activity_lib/framework/activity_utils.h"

namespace actlib {

// The kinds of behavStat() that the framework reports. Activities add their own.
struct BehavStat {
    enum : int { cycleOpened = 1, roundStarted = 2, tokensCollected = 8 };
};

class ALBaseDelegate : public vestra::Ref {
public:
    // --- The entry on the home page, and the pages --------------------------------------------------------------------
    virtual bool addEntry(vestra::Node* entry) = 0; // False when there is no room; the activity then stays inactive.
    virtual void entryRemoved(vestra::Node* entry) = 0;
    virtual void onTimeLabelShowStart() { }
    virtual void onReleaseEntryRes() { }
    virtual vestra::Node* getActivityScene() { return nullptr; } // The parent of all pages.
    virtual vestra::Size getDesignResolutionSize() = 0;
    virtual void onReleaseWindowRes() { }

    // --- Cycles and rounds --------------------------------------------------------------------------------------------
    virtual int getMaxLvId() = 0;
    virtual bool canBeginNewCircle() = 0;
    virtual void roundStarted() = 0;
    virtual void roundEnded() = 0;
    virtual void beforeCycleEnded() = 0;
    virtual void cycleEnded() = 0;
    virtual void behavStat(const std::string& name, int kind, int value) = 0;

    // --- The activity has work for one of its system's updates --------------------------------------------------------
    virtual void needUpdate(bool) = 0;
    virtual void needUpdateForCollect(bool hasTokens) = 0;
    virtual void needUpdateForPopUp(bool) = 0;

    // --- Rewards. Each is booked and stored before the call returns ---------------------------------------------------
    virtual void giveReward2MetaGame(const std::string& kind, int count, int minutes) = 0;
    virtual void giveReward2Coin(const vestra::Vec2& fromInWorld, int count, Done landed) = 0;
    virtual void giveReward2Life(int minutes) = 0;
    virtual void giveReward2RewardDouble(int minutes) = 0;
    virtual void giveRewardSilently(const std::string& kind, const std::string& count) = 0;
    virtual vestra::Node* getNd4MetaGame() = 0; // Where rewards fly to.
    virtual vestra::Node* getNd4Life() = 0;
    virtual void userWantToBuy(const std::string& productId, const std::string& price, int, int, Done bought, Done failed) = 0;

    virtual void playMetaGame() = 0; // Starts a level.

    // --- People in rankings. The picture id -1 is the player's own ----------------------------------------------------
    virtual std::string getUserName() = 0;
    virtual int getUserPictureId() = 0;
    virtual int getUserPictureSize() = 0;
    virtual void fetchPictureIds(std::vector<int>& ids) = 0;
    virtual std::string getPictureName(int id) = 0;
    virtual std::string getPicturesPlist() = 0;
};

}
