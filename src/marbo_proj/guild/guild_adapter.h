// The game's side of the guild: it tells the guild where the player is and what levels have earned, and answers its questions.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/guild/core/guild_system_delegate.h"
#include "src/marbo_game/common/life_price.h"
#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/features/module.h"

namespace guild {
// Declared by name only, since facade() merely returns a reference and users of this header need
// no more.
class GuildSystemManager;
}

namespace z5 {

// Serves two sides at once: as a module it receives the steps of the application, as a delegate it
// is called by the guild. setPosNodes() passes this object to the guild as a plain pointer, so it
// must live as long as the guild may call back.
class z5GuildAdapter : public z5Module, public guild::GuildSystemDelegate {
public:
    std::vector<std::string> getPreloadRes() override;
    void setPosNodes(const z5PosNodes& nodes) override;
    void onTabChange(z5NavTabType from, z5NavTabType to) override;
    // hardType counts only for a won level, since a lost one earns nothing.
    void onGameOver(bool isWon, int hardType);
    Task createGuildTask();

    // These need no adapter object, because they work on the guild's shared manager alone.
    static void applicationWillEnterForeground();
    static void refreshRankView();
    static void runCollectAni();
    static void collectWithoutAni(int hardType);
    static void openFreeLifeView();
    static std::string getDebugLog() { return "\n公会模块:\n"; }

    // --- GuildSystemDelegate ------------------------------------------------------------------------------------------
    void jumpToRankTab() override { navigator().jumpToTab(z5NavTabType::rank); }
    void jumpToGuildTab() override { navigator().jumpToTab(z5NavTabType::guild); }
    void jumpToGuildTabForRefresh() override;
    void jumpToMainTab() override { navigator().jumpToTab(z5NavTabType::home); }
    // The guild names green first, the navigator takes red first, so the two counts swap places
    // here.
    void refreshMainPageIcon(int green, int red) override { navigator().refreshTipCount(z5NavTabType::guild, red, green); }

    int getLevelID() override { return gamePlay().getMaxLevelID(); }
    int getUserOnceClearLevel() override { return gamePlay().getFirstPlaySucceedCount(); }

    int addLife(int count, guild::GuildPlacementType) override;
    int getLife() override { return lives().getLifeCount(); }
    int getMaxLife() override { return lives().getMaxLifeCount(); }
    int getMissingLives() override { return lives().getLifeInfo().missingLives; }
    int getRefillPrice() override { return lifeRefillPrice; }
    // Returns the unlimited seconds left after the change. A call with 0 only asks for them.
    double addFreeLifeInfinityStamp(double seconds) override;
    // Like addLife(), it returns the new total, so the guild can show it without a second call.
    int addCoins(int count, guild::GuildPlacementType placement) override;
    int getCoins() override;

    int getTemplateType() override;
    // Battle and treasure start a level in the same way. The guild hears of the result through
    // onGameOver().
    void startGameFromBattle() override { gamePlay().tryEnterGame(); }
    void onGetBattleReward(guild::GuildActivityReward& reward) override;
    void onBattleEntryVisibleChange(bool visible) override { battleEntry.setVisible(visible); }
    void startGameFromTreasure() override { gamePlay().tryEnterGame(); }
    void onGetTreasureReward(guild::GuildActivityReward& reward) override;
    void onTreasureEntryVisibleChange(bool visible) override { treasureEntry.setVisible(visible); }
    void startPurchase(std::string productId) override;
    void onGetTeamGiftReward(guild::E_Reward_Resource_Type resource, int count) override;
    void onGiftEntryVisibleChange(bool visible) override { giftEntry.setVisible(visible); }

private:
    // The place of a team event among the entries of the home page.
    struct Entry {
        // Must run before the first setVisible(), which needs the slot taken here.
        vestra::Node* makeNode();
        void setVisible(bool visible);

        // These three have no defaults and are given where the entries are declared below. The
        // remaining fields are filled in by makeNode() and setVisible().
        const char* name;
        bool isLeft;
        int order;
        vestra::RefPtr<vestra::Node> node {};
        int slotId = 0;
        // The last state asked for, kept so that an entry that was never shown is not removed.
        bool isShown = false;
    };

    // Fetches the manager on each call instead of keeping a pointer, so the static methods can use
    // it too.
    static guild::GuildSystemManager& facade();
    static void collect(int points);
    static INavigatorFeature& navigator() { return feature<INavigatorFeature>(); }
    static IGamePlayFeature& gamePlay() { return feature<IGamePlayFeature>(); }
    static ILifeFeature& lives() { return feature<ILifeFeature>(); }

    // Battle and treasure stand on the left with orders 9 and 10, the gift on the right with 11.
    Entry battleEntry { .name = "BattleEntry", .isLeft = true, .order = 9 };
    Entry treasureEntry { .name = "Treasure", .isLeft = true, .order = 10 };
    Entry giftEntry { .name = "Gift", .isLeft = false, .order = 11 };
    // True from the start, so that the first visit to the rank tab refreshes the list.
    // onTabChange() clears it for good.
    bool isRankRefreshPending = true;
    // Guards the level report that onGameOver() defers to the next frame. As the last member it is
    // destroyed first, before the entries.
    vestra::Lifetime life;
};

}
