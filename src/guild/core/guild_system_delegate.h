// How the guild and its team events reach back into the game. The bodies here stand for a game that is not there.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "platform/engine/object/geometry.h"

#include <map>
#include <string>

namespace guild {

// The numbers are those of the server. The unlimited kinds are counted in minutes.
enum class E_Reward_Resource_Type : int {
    Coin = 0,
    Life = 1,
    Box = 2,
    Clock = 3,
    Refresh = 4,
    MagicHat = 5,
    Basket = 6,
    MagicWand = 7,
    Hammer = 8,
    UnlimitedLife = 12,
    UnlimitedBasket = 13,
    UnlimitedMagicHat = 14,
    UnlimitedBox = 15,
};

enum class E_Change_Resource_Reasion : int { GiveLife = 1, CreateGuild, Refill, CollectLife, ClaimGift, CollectLives };
enum class GuildPlacementType : int { Gained = 0, Spent = 1 };

struct GuildActivityReward {
    std::map<std::string, int> rewards; // By their names in the reward table.
    bool countsForDailyTask = false;
};

class GuildSystemDelegate : public vestra::Watchable {
public:
    virtual ~GuildSystemDelegate() = default;

    // --- Tabs ---------------------------------------------------------------------------------------------------------
    virtual void jumpToRankTab() { }
    virtual void jumpToGuildTab() { }
    virtual void jumpToGuildTabForRefresh() { } // Shows the guild tab's page anew.
    virtual void jumpToMainTab() { }
    virtual void refreshMainPageIcon(int /*green*/, int /*red*/) { }

    // --- The player's progress ------------------------------------------------------------------------------------------
    virtual int getLevelID() { return 1; }
    virtual int getUserOnceClearLevel() { return 0; }
    virtual int getGuildSystemAvtiveLevel() { return 1; } // The level from which the guild is open.
    virtual int getStars() { return 0; }

    // --- Lives and coins; those that add return the new amount -----------------------------------------------------------
    virtual int addLife(int /*count*/, GuildPlacementType) { return 0; }
    virtual int getLife() { return 0; }
    virtual int getMaxLife() { return 0; }
    virtual int getMissingLives() { return 0; } // What a refill would give now: none while the lives are full or unlimited.
    virtual int getRefillPrice() { return 0; }
    virtual int64_t getLifeReadyStamp() { return 0; }
    virtual double addFreeLifeInfinityStamp(double /*seconds*/) { return 0; } // Returns the seconds that remain.
    virtual void setFreeLifeCounts(int) { } // The lives that members gave and the player has not collected.
    virtual int addCoins(int /*count*/, GuildPlacementType) { return 0; }
    virtual int getCoins() { return 0; }
    virtual void OnGuildChangeDataWithPlacement(E_Reward_Resource_Type, E_Change_Resource_Reasion, int /*amount*/) { }
    virtual void collectCoinInPos(vestra::Vec2 /*from*/, vestra::Vec2 /*to*/) { }
    virtual void collectLifeInPos(vestra::Vec2 /*from*/, vestra::Vec2 /*to*/) { }

    // --- Team battle, team treasure and team gifts -------------------------------------------------------------------------
    virtual int getTemplateType() { return 0; } // Only the full layout, 0, has a guild tab, team events and gifts.
    virtual void startGameFromBattle() { }
    virtual void onGetBattleReward(GuildActivityReward&) { }
    virtual void onBattleEntryVisibleChange(bool /*visible*/) { }
    virtual void startGameFromTreasure() { }
    virtual void onGetTreasureReward(GuildActivityReward&) { }
    virtual void onTreasureEntryVisibleChange(bool /*visible*/) { }
    virtual void startPurchase(std::string /*productId*/) { } // A purchase comes back through onSuccessPurchase().
    virtual void onGetTeamGiftReward(E_Reward_Resource_Type, int /*amount*/) { }
    virtual void onGiftEntryVisibleChange(bool /*visible*/) { }
};

}
