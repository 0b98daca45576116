// What the lives ask of the game around them.
#pragma once

#include "platform/engine/object/callbacks.h"

#include <string>
#include <vector>

namespace vestra {
class Node;
}

namespace z5 {

class LifeDelegate : public vestra::Watchable {
public:
    virtual vestra::Node* getPopupNode() = 0;
    virtual void showFullScreenWarningBanner(const std::string& notice) = 0;

    // --- Buying lives -------------------------------------------------------------------------------------------------
    virtual int getGameCoins() = 0;
    virtual void addGameCoins(int count) = 0;
    virtual int moreLifeCostCoin() = 0;
    virtual bool isHavePurchaseLayer() = 0;
    virtual void showPurchaseLayer() = 0;
    virtual void showPurchaseBanner(vestra::Node* parent, const std::vector<std::string>& offers) = 0;

    // --- Free lives, which the host may keep elsewhere ----------------------------------------------------------------
    virtual int friendGiftLifeCounts() = 0;
    virtual void getFriendGiftLifeCounts(int count) = 0; // The player takes so many.

    // --- Reports and storage ------------------------------------------------------------------------------------------
    virtual void lifeRecoveryNotify(int count) = 0;
    virtual void lifeDonateNotify(int count) = 0; // Called once, with the lives that a new player starts with.
    virtual void lifePurchaseNotify(int count) = 0;
    virtual void saveData() = 0;

protected:
    ~LifeDelegate() = default;
};

}
