// A win lengthens the streak. A loss ends it, and so does a level that is broken off; a restart does not.
#pragma once

#include "src/marbo_game/phases/phase_adapter.h"
#include "src/marbo_game/phases/win_streak/winning_streak_control.h"

namespace z5 {

class z5WinStreakAdapter : public PhaseAdapter<WinStreakPhase, WinningStreakDelegate> {
public:
    Imp_data_winstr& record() { return control.getDataInterface(); }

    void prepareData(z5GameDataCenter& data) override { data.setWinStrDat(&record()); }
    void onSucceed(const z5GameOverParams&) override { control.addWinningCounts(); }
    void onFail(const z5GameOverParams&) override { control.resetWinningCounts(); }
    void onUserBreak(const z5GameOverParams&) override { control.resetWinningCounts(); }

    bool isWinsteakOpen() const override { return isWinStreakOpen(); }
    int getWinStreakCount() const override { return control.getWinningCounts(); }
    int getWinStreakCountMaxForHourglass() const override { return control.getCountForHourglass(); }
    int getWinStreakTime() const override { return control.getAddPrelevelTime(); }

private:
    WinningStreakControl control { *this };
};

}
