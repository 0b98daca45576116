// Joins the hidden temple to the dig game, and gives pickaxes for won levels.
#pragma once

#include "src/activity_lib/dig/dig_system.h"
#include "src/activity_lib/temple/temple_system.h"
#include "src/marbo_proj/activities/framework_adapter.h"

namespace z5 {

// Stands between two systems that do not call each other: the temple is made and held by the base
// class, the dig is a member here. The dig's delegate is inherited privately, so the constructor
// has to be the one to pass this object to it.
class HiddenTempleAdapter : public AdapterOf<actlib::HiddenTempleSystem>, public actlib::HTempleDelegate, actlib::DigDelegate {
public:
    HiddenTempleAdapter(const ActivityRow& row, ActivityContext& context);

    void settle(const ActivitySettleParam& result) override;
    void collect(Done done) override;
    void addActivityCoin(int count) override;
    // Once the temple is dug up, settle() gives no more pickaxes and quitWhileTimeOut() no longer
    // ends the round.
    bool hasRunningRound() override { return AdapterOf::hasRunningRound() && !system().isDugUp(); } // One that needs pickaxes.

private:
    // After the days are over, check() keeps the entry of a valid round only if this is true, and
    // otherwise removes it.
    bool keepsRoundOffItsDays() const override { return system().runtime->userData->isClicked(); } // Not one that was refused.

    // --- HTempleDelegate ----------------------------------------------------------------------------------------------
    int getLeftTime() override { return secondsLeftOfDays(); }
    void onStartANewCycle() override;
    // Answers before it returns, with true only if it has just ended a round.
    void quitWhileTimeOut(const std::function<void(bool)>& done) override;
    void createStage(const std::string& levelFile, bool firstLoad, vestra::Node* parent) override;
    void onGameEnter() override { }
    void onGameStart() override { dig.gameStart(); }
    void onGameExit() override { dig.parentNodeRemoved(); }
    bool isObjectCollected(int instanceId) override { return dig.isDigObjectCollected(system().getLevelFile(), instanceId); }
    int getPickaxesCount() override { return dig.getPickaxesCount(); }
    bool isQuickPassGame() override;
    void quickPassGame() override;
    void onCustomEvent(const std::string& name) override;

    // --- DigDelegate --------------------------------------------------------------------------------------------------
    vestra::Node* getTopEffectNode() override { return system().getTopEffectNode(); }
    actlib::DigTargetInfo getTargetInfo(int objectId) override;
    void onCollected(int objectId) override { system().onCollected(objectId); }
    void onPickaxesCountChanged(int) override;
    void onPickaxesNotEough() override { }
    void onAlreadyCleared() override { }

    void updateEntryDot();

    // The pickaxe count lives in here, and the temple reads it through getPickaxesCount().
    actlib::DigSystem dig;
    // These are already part of the dig's count, so losing this number costs an animation and no
    // pickaxes.
    int pickaxesToShow = 0; // Won since the last collect.
};

}
