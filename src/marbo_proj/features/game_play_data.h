// How the last level ended.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/marbo_game/common/game_delegate.h"

namespace z5 {

// Events carry this by value, so each listener sees the level as it ended.
struct z5GamePlayData {
    // Weak, so the data may outlive the node.
    vestra::Weak<vestra::Node> protocolNode;
    int levelID = 0;
    int winStreakCount = 0;
    bool isSucceed = false;
    bool isFail = false;
    bool isBreak = false;
    int hardType = 1;
    CollectedElements collectElems;
    int rewardFactor = 1;
    int settleCoins = 0; // What the player took on the success page.
    bool isCoinsDoubled = false;
    bool isDoubleCollect = false;

    z5GameEventPlacement coinPlacement() const
    {
        return isCoinsDoubled ? z5GameEventPlacement::doubledWinCoins : z5GameEventPlacement::winCoins;
    }
    // An element that was not collected has no entry and counts as 0; the lookup adds none.
    int collected(StashElemType element) const { return collectElems.contains(element) ? collectElems.at(element) : 0; }
};

}
