// Counts the levels won in a row, from an opening level on. It has no screen; the other phases show the count.
#pragma once

#include "src/marbo_game/phases/phase_delegate.h"
#include "src/marbo_game/phases/phase_record.h"

namespace z5 {

class Imp_data_winstr : public PhaseRecord {
public:
    Imp_data_winstr()
        : PhaseRecord("2025_1_7_11_15_WinstrModuleData", { { "winstrCounts", &count }, { "winstrTeachShowed", &teachShown } })
    {
    }

    int getWinStreakCounts() const { return count; }
    void setWinstrCounts(int wins) { change(count, wins); }
    bool getIsWinStreakTeachShowed() const { return teachShown; }
    void setIsWinStreakTeachShowed(bool shown) { change(teachShown, shown); }

private:
    int count = 0;
    bool teachShown = false;
};

using WinningStreakDelegate = PhaseDelegate;

class WinningStreakControl {
public:
    explicit WinningStreakControl(WinningStreakDelegate& delegate) : delegate(delegate) { record.setDelegate(&delegate); }

    Imp_data_winstr& getDataInterface() { return record; }

    // Below the opening level these two change nothing.
    void addWinningCounts() { setCount(getWinningCounts() + 1); }
    void resetWinningCounts() { setCount(0); }

    int getWinningCounts() const { return record.getWinStreakCounts(); }
    static constexpr int getWinningCountsMaxForHourglass() { return 3; }
    int getCountForHourglass() const;
    int getAddPrelevelTime() const; // The seconds that the streak adds to the next level.

private:
    void setCount(int wins);

    WinningStreakDelegate& delegate;
    Imp_data_winstr record;
};

}
