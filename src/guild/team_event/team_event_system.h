// The course of a team event, which team battle and team treasure share: the entry on the home page, the points of won
// levels, the way to the main page, claims and the settlement. Each adds its rules and its pages.
//
// It hears the server and keeps its time by itself, because the entry is not on the screen during a level.
#pragma once

#include "src/guild/core/result_listeners.h"
#include "src/guild/core/team_activity.h"
#include "src/guild/screen/overlays.h"
#include "src/guild/team_event/claim_ledger.h"
#include "src/guild/team_event/event_rules.h"
#include "src/guild/team_event/reward_table.h"
#include "src/guild/team_event/server_wait.h"

namespace guild {

class DataManager;
class NetWorkCenter;

class TeamEventSystem : public TeamActivity {
public:
    // What tells the two events apart without a function.
    struct Kind {
        const char* name; // By which the guild pages know the caller.
        const char* entryFile;
        const char* collectEnded; // What the entry tells after its collect animation.
        const char* sheet;
        const ResultEvent &statusEvent, &collectEvent;
        void (NetWorkCenter::*reportPoints)();
        void (GuildSystemDelegate::*onEntryVisibleChange)(bool);
        void (GuildSystemDelegate::*onGetReward)(GuildActivityReward&);
        void (GuildSystemDelegate::*startGame)();
    };

    ~TeamEventSystem() override;

    // --- For the guild system -------------------------------------------------------------------------------------------
    void setUp(const TeamActivityParams& given) override;
    void createEntryButton() override;
    void createOrFillEntryButton() override;
    bool isShowButton() override; // Tells the game of each change.
    void collect(int points) override;
    void runCollectAni() override;

    // --- For the pages --------------------------------------------------------------------------------------------------
    void createMainLayer(); // Asks the server first, unless a won level has just fetched all that the page shows.
    void destoryMainLayer(); // Settles an ended event.
    virtual void refreshStatus() = 0;
    virtual void settleOnClose() = 0;
    virtual void createStartLayer(const std::string& pageType, const std::string& textKey) = 0;
    void createGlobalTip(const std::string& key);
    void showTimeLeftOn(const ScriptScene& clock, const char* function); // And again every second.

    // The rewards are granted when the server answers, however late. The callbacks only show, and none comes after the wait.
    using OnPaid = std::function<void(int chestId, const ClaimAnswer&)>;
    void claim(const std::vector<Claim>& claims, OnPaid onPaid, std::function<void()> onFailed);
    bool isClaiming() const { return claimWait.isRunning(); }

    GuildSystemDelegate& game() const;
    vestra::Node* popupNode() const { return params.popupNode.get(); }
    std::string getDebugInfo();

    DataManager& data;
    NetWorkCenter& centre;
    GuildPages& guildPages;
    RewardTable rewardTable;

protected:
    // What the last finished level did, for the animation on the home page.
    struct CollectCache {
        int points = 0;
        bool confirmed = false; // The server has the points.
        bool openMainLayerFirst = false;
    };

    TeamEventSystem(const Kind& kind, DataManager& data, NetWorkCenter& centre, GuildPages& guildPages, TeamEventStore& store);

    virtual const TeamEventRules& eventRules() const = 0;
    virtual TeamEventMemory& eventMemory() = 0;
    virtual void listenToServer();
    virtual void takeConditions() = 0; // Offers the server's start conditions to the memory.
    virtual void updateLocalData() = 0; // Brings the memory up to the status.
    virtual void showDebugOnRoot() = 0;

    virtual void fillEntry() = 0;
    virtual void tickEntry() = 0;
    virtual void onEntryTapped() = 0;
    virtual void onLevelWon(int /*points*/) { } // Before the points are reported.
    virtual void playCollectAni() = 0;
    virtual void onCollectAniEnded() = 0;

    virtual std::set<std::string> refreshAll() = 0; // Returns the results without which the main page cannot open.
    virtual void openMainLayer() = 0;
    virtual Page& mainLayer() = 0;

    virtual void sendClaim(int chestId, ClaimCallback onAnswer) = 0;
    virtual bool hasServerPaid(int chestId) const = 0;

    void updateEntryButton();
    void grantUnansweredClaims();
    void hearForPage(const ResultEvent& event); // For each result that refreshAll() may name.
    void startPauseAfterSettling();
    std::string getCountdownText() const;

    // The start page explains the event and offers the next step. These are what its buttons do.
    void joinGuildFromStartLayer();
    void playFromStartLayer();
    void continueFromStartLayer();
    void closeStartLayer(); // Brings back the main page, if that has opened it.
    void destoryStartLayer();

    TeamActivityParams params;
    ResultListeners listeners;
    Page entryButton, startPage;
    CollectCache cache;
    vestra::Lifetime life;

private:
    bool isLevelValid();
    void tick();
    void onStatus();
    void onGuildMayHaveChanged();
    void askIfOverdue();

    bool hasUnreportedPoints() const;
    void notePointsAsSent(int total);
    void reportPoints();
    void onPointsAnswered(bool isSuccess);
    void preCreateMainLayer();

    void onClaimAnswered(int64_t eventId, int chestId, const ClaimAnswer& answer);
    bool grantIfDue(int64_t eventId, int chestId, const ClaimAnswer& answer);
    void grant(int chestId, const std::vector<Reward>& rewards);
    void releasePopupResources() const;

    // A total of the player's points. It counts only in its own event and guild.
    struct Report {
        int64_t eventId = 0;
        std::string guildId;
        int total = 0;
    };

    const Kind kind;
    TeamEventStore& store;
    Overlays overlays;
    std::optional<bool> lastShown;
    std::string knownGuildId;
    int secondsUntilAsking = 0;

    std::optional<Report> reportOut;
    Report confirmedReport;

    ServerWait pageWait, preparation, claimWait;
    int64_t preparedUntil = 0;
    ClaimLedger ledger;
    OnPaid showPayment;
};

}
