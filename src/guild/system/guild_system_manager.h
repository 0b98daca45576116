// The game's one entry into the guild, the team events and the leaderboards. Most of it is passed on.
#pragma once

#include "src/guild/system/guild_system.h"
#include "src/guild/team_gift/team_gift_controller.h"

namespace guild {

// All nodes belong to the game.
struct GuildSystemManagerParams {
    bool isDebug = false;
    vestra::Watched<GuildSystemDelegate> delegate;
    vestra::Weak<vestra::Node> teamGiftNode, battleNode, treasureNode; // These hold the entries on the home page.
    vestra::Weak<vestra::Node> debugNode, rankNode, pageParentNode, popupNode;
    vestra::Weak<vestra::Node> listBottomNode;
};

// Most calls are passed straight on to guildSystem, to one of the three shared systems below or to
// teamGifts, so a change in behaviour usually belongs there and not here. The manager holds
// references to the four objects given to its constructor, so they must outlive it.
class GuildSystemManager {
public:
    static GuildSystemManager* getInstance();
    GuildSystemManager(DataManager& data, NetWorkCenter& centre, PersonalSystem& personalSystem, GuildDirector& director);

    // --- The application ----------------------------------------------------------------------------------------------
    void setUp(const GuildSystemManagerParams& given);
    std::set<std::string> getPreloadImages();
    void applicationStart();
    static void applicationWillEnterForeground();
    static std::map<std::string, std::string> getStatisticsAndClear();

    // --- Tabs ---------------------------------------------------------------------------------------------------------
    bool onEnterMainView(); // Returns true if it has shown a tutorial.
    void onExitMainView();
    // All three nodes have the same type, so their order must follow RankViewNodes: parent, popup,
    // list bottom. A swap would still compile. They are read from params at the time of the call,
    // so params must be filled by then.
    void onEnterRankView() { rankSystem->addRankView({ params.rankNode, params.popupNode, params.listBottomNode }); }
    void refreshRankView() { rankSystem->updateRankInfo(); }
    void onExitRankView() { removeGeneralNotify(); }
    void onEnterChatView();
    void onExitChatView();
    void onLeaveGuildChat();
    void onExitProjScene(); // A level begins.
    void removeGeneralNotify();

    // --- The player and the guild ---------------------------------------------------------------------------------------
    void updateLevelInfo();
    void showChangeNamePopup(vestra::Node* node);
    bool canChangeName() const;
    bool isInGuild() const { return guildSystem.isInGuild(); }
    // This and changeChatMode() are static, so the chat switch can be read and flipped without a
    // manager.
    static bool isChatOn() { return GuildSystem::isChatOn(); }
    static void changeChatMode() { GuildSystem::changeChatMode(); }
    void showSearchPopup() { guildSystem.showSearchPopup(); }
    void showLeaveGuildPopup() { guildSystem.showLeaveGuildPopup(); }
    void showRefillEnergyListPopup() { guildSystem.showRefillEnergyListPopup(); }
    void showCollectCoinAni() { guildSystem.showCollectCoinAni(); }
    void showCollectLifeAni() { guildSystem.showCollectLifeAni(); }
    int helpReceiveCounts() { return guildSystem.helpReceiveCounts(); }
    void receiveHelpCounts(int count) { guildSystem.receiveHelpCounts(count); }

    // --- Team battle and team treasure ----------------------------------------------------------------------------------
    void initBattleNode(vestra::Node* node) { setUpActivity(*battleSystem, node); }
    void initTeamTreasureNode(vestra::Node* node) { setUpActivity(*treasureSystem, node); }
    void refreshTreasureAndBattleView();
    bool isShowBattleEntryButton() { return battleSystem->isShowButton(); }
    bool isShowTreasureEntryButton() { return treasureSystem->isShowButton(); }
    void onBattleActivityCollect(int points) { battleSystem->collect(points); }
    void onTreasureActivityCollect(int points) { treasureSystem->collect(points); }
    void runBattleCollectAni() { battleSystem->runCollectAni(); }
    void runTreasureCollectAni() { treasureSystem->runCollectAni(); }

    // --- Team gifts ---------------------------------------------------------------------------------------------------
    void setTeamGiftDelegate(GuildSystemDelegate* delegate) { teamGifts.setDelegate(delegate); }
    // The popup node is looked up in params on each call and not kept here, so params must be
    // filled first.
    void initTeamGiftNode(vestra::Node* node) { teamGifts.showTeamGiftIcon(node, params.popupNode.get()); }
    bool isShowGiftEntryButton() { return teamGifts.isShowButton(); }
    void onSuccessPurchase(const std::string& productId) { teamGifts.onSuccessPurchase(productId); }

    // A test may replace these before setUp().
    std::shared_ptr<TeamActivity> battleSystem, treasureSystem;
    std::shared_ptr<Leaderboards> rankSystem;

private:
    void setUpActivity(TeamActivity& activity, vestra::Node* entryNode);
    bool isGuildTutorialDue();
    void onOpenGuildTutorialView();
    void resendUnconfirmedProfile();
    void showDebugButtons();

    DataManager& data;
    NetWorkCenter& centre;
    PersonalSystem& personalSystem;
    GuildDirector& director;
    // It is built from director and so has to stay below it, because members are initialised in
    // the order of their declaration.
    GuildSystem guildSystem { director };
    // This is the shared controller, not a part of the manager. A delegate set through
    // setTeamGiftDelegate() therefore holds for everyone who uses that instance.
    TeamGiftController& teamGifts = *TeamGiftController::getInstance();
    GuildSystemManagerParams params;
    // As the last member it is destroyed first, while the systems and params above still exist.
    vestra::Lifetime life;
};

}
