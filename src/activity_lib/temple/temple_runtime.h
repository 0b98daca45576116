// The rounds of the hidden temple, and what it needs of the host, which runs the dig game for it.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/activity_lib/framework/base_runtime.h"
#include "src/activity_lib/temple/temple_conf.h"
#include "src/activity_lib/temple/temple_user_data.h"

namespace actlib {

class HTempleGameLayer;

class HTempleDelegate : public virtual ALBaseDelegate {
public:
    virtual int getLeftTime() = 0; // In seconds; negative when the temple's days are over.
    virtual void onStartANewCycle() = 0;
    virtual void quitWhileTimeOut(const std::function<void(bool hasQuit)>& done) = 0;

    virtual void createStage(const std::string& levelFile, bool firstLoad, vestra::Node* parent) = 0;
    virtual void onGameEnter() = 0;
    virtual void onGameStart() = 0;
    virtual void onGameExit() = 0;

    virtual bool isObjectCollected(int instanceId) = 0;
    virtual int getPickaxesCount() = 0;
    virtual bool isQuickPassGame() = 0;
    virtual void quickPassGame() = 0;
    virtual void onCustomEvent(const std::string& name) = 0; // The player has tapped one of the guide's bricks.

    static constexpr const char *firstGuideTap = "第一个方块被点击", *secondGuideTap = "第二个方块被点击";
};

class HTempleRunTime : public ALBaseRuntime {
public:
    bool startANewCycle() override;
    void endRound(Stamp stamp) override; // Gives what is in the boxes that wait.
    static Stamp createEndCycleTime(); // Saturday at 14:00, or now if that has passed; 0 on a Sunday.

    ALBaseEntry* createEntry() override;
    void showDetailPage(Done closed) override;
    void showInfoPage() override { } // The screen has its own.

    int secondsLeftToShow(); // Of the round, or else of the cool-down or the cycle.
    int waitingBoxes() const; // Those that are won and not claimed.

    const StageConf& currentStage() const { return stageConf.getStageConfig(saved().getStage() - 1); }
    HTempleConf& templeConf() const { return static_cast<HTempleConf&>(*conf); }
    HTempleUserData& saved() const { return static_cast<HTempleUserData&>(*userData); }
    HTempleDelegate* templeDelegate() const { return dynamic_cast<HTempleDelegate*>(delegate.get()); }

    const HTempleStageConf stageConf;
    vestra::Weak<vestra::Node> parentNode; // Where the screen was last placed.
    vestra::Weak<HTempleGameLayer> gameLayer; // While the screen is open.

private:
    int longestTimeAhead() const override { return 6 * secondsPerDay; } // A finished temple stays closed until Saturday.
    bool isStageDugUp() const;
    void giveWaitingBoxes();
};

}
