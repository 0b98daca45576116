// The adapter between one activity and the manager. It answers all that activities commonly ask, keeps the activity's place on
// the home page, and runs its steps as tasks. An activity's own adapter overrides the steps and adds its own delegate.
#pragma once

#include "src/activity_lib/framework/base_runtime.h"
#include "src/marbo_proj/activities/activity_table.h"

namespace z5 {

struct ActivitySettleParam {
    int levelId = 0;
    bool won = false;
    int hardType = 1; // 1 is normal, 2 hard, 3 very hard.
    int goldSheets = 0;
    int winStreak = 0;
    int stars = 0;
    bool isDoubleCollect = false;
    int multiplier = 1; // Of every gain.
};

class ActBaseDelegateImpl : public virtual actlib::ALBaseDelegate {
public:
    using Outcome = actlib::Outcome;
    using Bought = ActivityManagerDelegate::Bought;

    enum class Steps { collect = 1, popup = 2, both = 3 };

    ActBaseDelegateImpl(const ActivityRow& row, ActivityContext& context);

    // --- The steps ----------------------------------------------------------------------------------------------------
    virtual bool setUp() = 0; // Makes the system. False switches the activity off.
    virtual void onNodesSet() { }
    virtual void check() = 0; // Against clock and level; it shows or removes the entry. Not called while isBusy().
    virtual void settle(const ActivitySettleParam&) { } // Many may come before the next collect(): sum, never overwrite.
    virtual bool hasRewardUnlock(const ActivitySettleParam&) { return false; } // It must change nothing.
    virtual void collect(Done done) { done(); }
    virtual void popup(Outcome done) { done(actlib::CallBackType::nothingEntered); } // `entered` stops the chain.

    // --- What the manager and other adapters ask of some activities -------------------------------------------------------
    virtual bool isActive() { return isSlotPlaced; }
    virtual bool participated() { return false; }
    virtual bool hasRunningRound() { return false; }
    virtual bool isPurchased() { return false; }
    virtual void showPurchasePage(vestra::Node* /*parent*/, Done closed) { closed(); }
    virtual void addActivityCoin(int /*count*/) { }
    virtual bool showBanner(vestra::Node* /*parent*/) { return false; } // False when it has none to show.
    virtual void clearBanner() { }
    virtual void onEnterMainTab() { }
    virtual void onExitMainTab() { }

    // --- For the manager ----------------------------------------------------------------------------------------------
    void setNodes();
    Task makeTask(const std::string& nameSuffix, Steps steps);
    void loadPagesAfter(float seconds); // In the background. They are released when a level begins.
    bool isBusy() { return isTaskWaiting || hasOpenPage(); }
    bool isOnItsDays() const; // Always, for an activity without "days".
    int secondsLeftOfDays() const; // Until the midnight that ends them; -1 on other days.

    // --- ALBaseDelegate -----------------------------------------------------------------------------------------------
    bool addEntry(vestra::Node* entry) override;
    void entryRemoved(vestra::Node* entry) override;
    void onReleaseEntryRes() override { host().onReleaseEntryRes(row.type); }
    vestra::Node* getActivityScene() override { return pages; }
    vestra::Size getDesignResolutionSize() override;
    void onReleaseWindowRes() override { host().onReleaseWindowRes(row.type); }

    int getMaxLvId() override { return host().getMaxLevelID(); }
    bool canBeginNewCircle() override { return isOnItsDays(); }
    void roundStarted() override { }
    void roundEnded() override { }
    void beforeCycleEnded() override { }
    void cycleEnded() override { }
    void behavStat(const std::string&, int, int) override { }

    // Here an activity announces that it has something to show. The home page's tasks ask every activity anyway.
    void needUpdate(bool) override { }
    void needUpdateForCollect(bool) override { }
    void needUpdateForPopUp(bool) override { }

    void giveReward2MetaGame(const std::string& kind, int count, int minutes) override;
    void giveReward2Coin(const vestra::Vec2& from, int count, Done landed) override;
    void giveReward2Life(int minutes) override { host().giveRewardToLife(minutes, row.type); }
    void giveReward2RewardDouble(int minutes) override { host().giveRewardToDoubleReward(minutes, row.type); }
    void giveRewardSilently(const std::string& kind, const std::string& count) override;
    vestra::Node* getNd4MetaGame() override { return host().getPropsFlyEndPos(); }
    vestra::Node* getNd4Life() override { return host().getNodeForLife(); }
    void userWantToBuy(const std::string& productId, const std::string& price, int, int, Done bought, Done failed) override;
    void playMetaGame() override;

    std::string getUserName() override;
    int getUserPictureId() override { return -1; }
    int getUserPictureSize() override;
    void fetchPictureIds(std::vector<int>& ids) override;
    std::string getPictureName(int id) override;
    std::string getPicturesPlist() override { return context.appConf->getConf("avatars", "plist"); }

    const ActivityRow& row;

protected:
    ActivityManagerDelegate& host() const { return *context.host; }
    const std::string& setting(const std::string& key) const { return context.actConf->getConf(row.name, key); }
    int numberSetting(const std::string& key) const;
    std::string configFile() const; // The row's file for the present state of the card collection.
    std::optional<actlib::Stamp> startOfDays() const; // Nothing on other days, and without "days".
    virtual std::string taskName() const { return row.name; }
    virtual bool hasOpenPage(); // Knows every actlib::ActivityPage on getActivityScene().

    // The slot holds the entry. It stands in a column, or without a "side" at the place of the gold sheets' bar.
    bool isOnLeft() const { return setting("side") == "left"; }
    bool placeSlot();
    void removeSlot();

    void buy(const std::string& productId, Bought done); // Refused, without an answer, while another purchase is under way.
    virtual void purchase(const std::string& productId, Bought done) { host().startPurchase(productId, std::move(done)); }
    void purchaseLadderStep(const std::string& productId, Bought done); // The host knows it by the number at the end of the id.
    void giveWithFlyingCoins(const std::map<std::string, std::string>& rewards, vestra::Vec2 from, Done done);

    ActivityContext& context;
    const vestra::RefPtr<vestra::Node> slot = vestra::Node::create();

private:
    void runSteps(TaskPtr task, bool withCollect, bool withPopup);
    std::optional<std::pair<int, int>> days() const;
    std::vector<std::string> avatars() const;

    const vestra::RefPtr<vestra::Node> pages = vestra::Node::create();
    int slotId = 0;
    bool isSlotPlaced = false;
    bool isTaskWaiting = false;
    bool wasLevelAskedFor = false;
    bool isBuying = false;
};

}
