// Keeps the count of revives in step with the level, and leads home when a level is lost for good.
#pragma once

#include "src/marbo_game/phases/fail/fail_system.h"
#include "src/marbo_game/phases/phase_adapter.h"

namespace z5 {

class z5GameFailAdapter : public PhaseAdapter<FailPhase, FailDelegate> {
public:
    void prepareData(z5GameDataCenter& data) override { data.setFailDat(&system.getDataInterface()); }
    void onStart(const z5GameStartParams& start) override;
    void onFail(const z5GameOverParams&) override { system.clearReliveCounts(); }
    void onSucceed(const z5GameOverParams&) override { system.clearReliveCounts(); }
    void onDidFail() override { protocol().loadingBeforeQuitGame(false); }
    void onQuit() override;

    void addReliveCounts() override { system.addReliveCounts(); }
    int getReliveCounts() const override { return system.getReliveCounts(); }
    void addRelivePopCounts(z5GameOverType type) override;

    void createWindow() { system.createWindow(); } // For a flow that shows the loss instead of leading home at once.

private:
    void onPlaced() override { system.setNodes(popupLayer()); }

    void onClickRetryButton() override;
    void onClickQuitButton() override { }
    void sendRelivePopCounts(FailSysReliveType type, int total) override;

    FailSystem system { *this };
};

}
