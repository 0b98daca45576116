// Connects a PrestartSystem with the game. There are two: one for the home page, and one for starts from inside a level.
#pragma once

#include "src/marbo_game/phases/phase_adapter.h"
#include "src/marbo_game/phases/prestart/prestart_system.h"
#include "src/marbo_game/phases/win_streak/winning_streak_control.h"

namespace z5 {

// Stands on both sides of a PrestartSystem: the game reaches its tasks and windows through the
// public methods, and the system calls back through the private overrides of PrestartDelegate.
// place decides where windows open and under which placement the coins for lives are booked. The
// flag for the lesson is kept in winStreak, which is held by reference and must outlive the
// adapter.
class z5GamePrestartAdapter : public PhaseAdapter<PrestartPhase, PrestartDelegate> {
public:
    enum class Place { home, level };

    z5GamePrestartAdapter(Place place, Imp_data_winstr& winStreak) : place(place), winStreak(winStreak) { }

    Task createLifeTask() override { return system.createLifeTask(); }
    // The first flag plays no part here; only afterFail decides whether boosters are offered.
    Task createWinStreakTask(bool, bool afterFail) override { return system.createWinStreakTask(afterFail); }
    void createContinueWindow() { system.createContinueWindow(); }
    void updateCoinUI() override { system.updateCoinUI(); }

    // Taken from doubleStar without comparing the three, so it is the last level only as long as
    // that booster unlocks last.
    int getLastUnlockPropLevel() { return getOnePropInfo(PrestartPropType::doubleStar).unlockLevel; }
    int getRewardFactorByClover() const { return host().isCloverDoubleRewardMode() ? 2 : 1; }
    int getTeachType() const { return params.isTeachOpen ? protocol().getOuterTeachType() : 0; }

private:
    // The windows need this parent, so none should be opened before the adapter is placed.
    void onPlaced() override { system.setNodes(windowParent()); }
    vestra::Node* windowParent() const { return place == Place::home ? nodes.outerPanelNode.get() : popupLayer(); }

    void startGame() override { protocol().loadingBeforeStartGame(LevelStart::behindTransition); }
    void restartGame() override { protocol().loadingBeforeStartGame(LevelStart::afresh); }

    void consumeCoin(int price) override;
    void addToMaxLife() override { host().addToMaxLife(); }
    void addLifeCounts(int count) override { host().addLifeCount(count, z5GameEventPlacement::beforeLevel); }
    void receiveLifeCounts(int count) override { host().receiveLifeCounts(count); }

    PrestartPropInfo getOnePropInfo(PrestartPropType type) override;
    void consumeCoinByWinstreak(int price) override { host().addCoin(-price, z5GameEventPlacement::beforeLevel); }
    void addOnePropCount(PrestartPropType type, int count) override;
    PrestartSelection getPrelevelItemSelectArr() override;
    void setPrelevelItemSelectArr(PrestartSelection selection) override;
    void setPrelevelItemByAd() override { protocol().setPrelevelItemByAd(); }
    void tryShowPropVideoAD(Done onReward) override;

    bool getIsTeachShowed() override { return winStreak.getIsWinStreakTeachShowed(); }
    void setIsTeachShowed(bool shown) override { winStreak.setIsWinStreakTeachShowed(shown); }

    const Place place;
    Imp_data_winstr& winStreak;
    // Declared last, so that place and winStreak are set before it is built and outlive it.
    PrestartSystem system { *this };
};

}
