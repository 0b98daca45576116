// Connects the StatusSystem with the level control and the host.
#pragma once

#include "src/marbo_game/phases/phase_adapter.h"
#include "src/marbo_game/phases/status/status_system.h"

namespace z5 {

// Calls from the level control pass down to the StatusSystem and its timer, and what the system
// asks as its delegate comes back through the private overrides to host() and protocol(). The
// adapter itself keeps just the state of the current run.
class z5GameStatusAdapter : public PhaseAdapter<StatusPhase, StatusDelegate> {
public:
    explicit z5GameStatusAdapter(Done createContinueWindow) : createContinueWindow(std::move(createContinueWindow)) { }

    // The pointer leads into system, so it is valid only as long as this adapter lives.
    void prepareData(z5GameDataCenter& data) override { data.setStatusDat(&system.getDataInterface()); }
    void onStart(const z5GameStartParams& start) override;
    void onDidStart(const z5GameStartParams&) override { }
    void onFail(const z5GameOverParams&) override;
    void onUserBreak(const z5GameOverParams& over) override;
    void onSucceed(const z5GameOverParams& over) override;
    // After a win of level 7, getLevelID() gives 8 from here on. Code that needs the level that
    // was won must read it earlier.
    void onDidSucceed() override { setLevelID(getLevelID() + 1); }
    void onQuit() override { system.onGameQuit(); }
    void updateCoinUI() override { system.createOrRefreshCoinBar(); }

    int getLevelID() const override { return system.getLevelID(); }
    void setLevelID(int level) override { system.setLevelID(level); }
    int getFirstPlaySucceedCount() const override { return system.getFirstPlaySucceedCount(); }
    bool getIsRestart() const override { return isRestart; }
    void setIsRestart(bool restart) override { isRestart = restart; }
    bool isGamming() const override { return isPlaying; }

    void showButtonView() override { system.showButtonView(); }
    void updateMainButton() override { system.updateMainButton(); }
    void destoryButtonView() override { system.destoryButtonView(); }
    void showContinueWindow() override;
    void playCollectAni() override { system.playCollectAni(); }

    void refreshTimerLabel(int seconds) override { system.timer().createOrUpdateTimerLabel(seconds); }
    void flyAddTimeAni(int seconds, Done done) override { system.timer().flyAddTimeAni(seconds, std::move(done)); }
    void playTimerReact() override { system.timer().playTimerReact(); }
    void beginFreeze(float seconds) override { system.timer().freezeBegin(seconds); }
    void endFreeze() { system.timer().freezeEnd(); }
    vestra::Vec2 getTimerLabelPos() const override { return system.timer().getTimeLabelPos(); }
    void onMusicSwitch() override { system.onMusicSwitch(); }

    void tryShowVideoAD(vestra::Node*, z5GameADType type, Done onReward, Done onFailed, Done onNoVideo) override;
    // Counts the videos that brought a reward since the last onStart(), which sets it back to
    // zero.
    int getVideoShowCount() const override { return videoShowCount; }

private:
    void onSetUp() override { system.setUp(); }
    void onPlaced() override;

    void onClickEntry() override;
    // offerNoAds() asks for true before its window opens and for false when it closes, so the two
    // calls must stay paired.
    void setGamePause(bool paused) override { paused ? protocol().pauseGame() : protocol().resumeGame(); }
    bool getIsDouble() override { return host().isCloverDoubleRewardMode(); }
    bool isNoAD() override { return host().isNoADs(); }
    void showRemoveADWindow(Done onClosed) override { host().showRemoveADWindow(std::move(onClosed)); }
    bool getMusicEnable() override;

    Done createContinueWindow;
    // The system gets its delegate while this adapter is still being built, so the work that asks
    // the delegate waits for onSetUp().
    StatusSystem system { *this };
    bool isRestart = true, isPlaying = false;
    int videoShowCount = 0;
    // Guards the reward callback of tryShowVideoAD(), which writes to this object and may come
    // late. As the last member it is destroyed first.
    vestra::Lifetime lifetime;
};

}
