// The interface through which a board asks and informs the game around it.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/tullo/model/types.h"

#include <functional>
#include <string>
#include <unordered_map>

namespace tullo {

class TulloGameDelegate {
public:
    // How a player goes on after a lost level.
    enum FailChoice : int { GIVE_UP = 0, ADD_BOTTLE = 1, OPEN_AD_BOTTLE = 2 };
    enum FailOption : int { CAN_ADD_BOTTLE = 1, CAN_OPEN_AD_BOTTLE = 2 }; // flags

    virtual vestra::Node* getAnimNd() = 0; // The node in which flying things are drawn.
    virtual void onRewardsDistributed(const std::unordered_map<std::string, std::string>& rewards) = 0;
    virtual void onGameSuccessed(const int& levelId, const std::function<void()>& next) = 0;
    virtual void onGameFailed(const int& levelId, int options, const std::function<void(int)>& choose) = 0;
    virtual void onLevelUnreadable() { } // Called when the board could not start the next level by itself.

    // Calls one of the three functions.
    virtual void tryShowVideoAD(
        int place, std::function<void()> rewarded, std::function<void()> failed, std::function<void()> noVideo)
        = 0;
    virtual void showAddBottleWnd(std::function<void()> confirmed) = 0;

    virtual void addStar(int count) = 0;
    virtual void collectStar(const int& count, const vestra::Vec2& worldPos) = 0;
    virtual int getStarCount() = 0;

    // Props are UNDO, SWAP and ADD_BOTTLE.
    virtual void setPropLocked(ButtonClickEvent prop, bool locked) = 0;
    virtual void setPropBtnEnable(ButtonClickEvent prop, bool enabled) = 0;
    virtual vestra::Vec2 getPropTipWorldPos(ButtonClickEvent prop) = 0;
    virtual bool isHaveVideoAD() = 0;
    virtual void addPropCount(ButtonClickEvent prop, int count) = 0; // Refunds a prop that had no effect.
    virtual void rewardedAdOpportunity() = 0;

    virtual ~TulloGameDelegate() = default;
};

}
