// The clockwork of a timed activity, and the way to its pages.
//
// A cycle opens when level, host and day allow it, lasts "durationCycle" and is followed by a cool-down. Within it rounds run
// one after another, each with a cool-down too. All of this is decided from stored stamps, so it survives a restart.
#pragma once

#include "src/activity_lib/bots/bots.h"
#include "src/activity_lib/framework/base_conf.h"
#include "src/activity_lib/framework/base_delegate.h"
#include "src/activity_lib/framework/base_user_data.h"

namespace kivutils {
class ScriptScene;
}

namespace actlib {

class ALBaseDetailPage;
class ALBaseEntry;
class ALBaseSystem;

// After `entered` the host shows no further popups.
enum class CallBackType { entered = 0, nothingEntered = 4 };
using Outcome = std::function<void(CallBackType)>;

class ALBaseRuntime : public vestra::Ref {
public:
    using SetUpScene = std::function<void(const kivutils::ScriptScene&)>;

    ALBaseRuntime();
    ~ALBaseRuntime() override;

    // --- Cycles and rounds. A stamp of 0 means now --------------------------------------------------------------------
    virtual void checkTime(); // Decides `active`, and closes or opens a cycle when that is due.
    virtual void doAfterInit(); // Takes up a round that was running before the launch.
    virtual bool startANewCycle();
    virtual bool startANewRound();
    virtual void endRound(Stamp stamp);
    virtual void endCycle(Stamp stamp);
    void startTimeoutChecking();
    virtual void roundTimeout() { } // Called once, when the time of the running round is over.
    void checkIfNeedPopupDetailPg(); // The detail page shows by itself once after that.

    bool isRoundRunning() const { return userData->getTSEndedLastTime() < userData->getTSActivated(); } // Also beyond its time.
    virtual bool roundIsValid() { return userData->getTSActivated() >= 1 && isRoundRunning(); }
    virtual bool isRoundTimeout() { return secondsLeftInRound() < 0; }
    virtual bool isInRoundCooldown() { return secondsLeftInCooldown() > 0; }
    virtual bool isCycleTimeOut() { return userData->getTSCycleEnded() > userData->getTSCycleStarted(); }

    // Each is negative when that time is over.
    int secondsLeftInRound() const;
    int secondsLeftInCooldown() const;
    int secondsLeftInCycle() const;

    // --- Bots ---------------------------------------------------------------------------------------------------------
    virtual int getBotsCnt() { return conf->getPlayersCnt() - 1; }
    void syncBotsWithNetworkTime(); // Without a network they stand still, and catch up later.
    int secondsOfBotsInRound() const; // From when they were made to the end of the round.

    // --- Pages (pages/runtime_pages.cpp). Every callback may be empty -------------------------------------------------
    virtual ALBaseEntry* createEntry(); // The system keeps the result in `entry`.
    virtual void showDetailPage(Done closed) = 0; // Usually: ALBaseDetailPage::show<MyPage>(this, closed).
    virtual std::string getDetailPageResName() { return conf->getDetailPageResName(); }
    virtual void showStartupPage(Outcome done);
    virtual void setZappet4StartupPage(const kivutils::ScriptScene&) { } // Called before the page's "初始化".
    virtual void showInfoPage();
    void refreshEntry();

    // --- Rewards. Note them as taken in the same frame; from then on they cannot be lost ------------------------------
    void showClaimPage(const std::string& file, const RewardPairs& rewards, Done finished, const SetUpScene& setUp = {});
    void giveSilently(const RewardPairs& rewards);
    virtual void giveEntryRewards(Done finished);

    virtual void updateCfg(const std::string& /*path*/) { }
    virtual void updateCfgInRound(const std::string& path) { conf->updateConfigInRound(ALBaseConf::load(path)); }

    void report(int kind, int value); // To the host's statistics.

    ALBaseSystem* system = nullptr; // The owner.
    vestra::RefPtr<ALBaseConf> conf;
    vestra::RefPtr<ALBaseUserData> userData;
    vestra::Weak<ALBaseDelegate> delegate;
    vestra::RefPtr<ALCtlBots> bots;
    vestra::RefPtr<ALBaseEntry> entry;
    vestra::Weak<ALBaseDetailPage> detailPage; // While one is open.

    bool active = false; // A round is running or may start.
    bool entryOnLeft = false;
    bool startupPageOpen = true; // The player has not started the round from that page yet.

    // Work for the system's next update.
    bool startupPageWanted = false;
    int pendingTokens = 0; // Before doubling.
    bool pendingDoubled = false;
    bool entryRewardsPending = false;
    bool detailPageWanted = false;

protected:
    virtual Stamp startOfNewRound();
    virtual int longestTimeAhead() const { return 0; } // How far ahead a stamp may rightly lie.

private:
    void mendStampsAhead();
    bool mayStartRound() const;
    Stamp startOfNewCycle(int windowOffset, Stamp now) const;
    int secondsSinceBotsWereMade() const;
};

}
