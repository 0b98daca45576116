// One row for each attempt at a level, in the table "level_action", and counts over those rows. Engine thread only.
//
// A row that cannot be written waits in the user defaults for the next start.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

enum class LEVEL_STATE { Interrupted = 0, Start = 1, Finish = 2, Fail = 3, Quit = 4, Replay = 5 };

struct LevelAction {
    int levelId = 0;
    int levelType = 0;
    int startTime = 0; // identifies the row
    int endTime = 0;
    LEVEL_STATE endState = LEVEL_STATE::Start;
    int playTime = 0;

    bool operator==(const LevelAction&) const = default;
};

class LevelActionStatistics {
public:
    static LevelActionStatistics* getInstance();
    LevelActionStatistics(); // creates or converts the table, and writes the rows that wait

    void levelActionHandle(int levelType, int levelId, LEVEL_STATE state); // an end counts only for the running attempt
    void onPause() const;

    std::vector<LevelAction> getLastLevelAction(int count) const; // of more than 20 seconds, the newest first
    std::vector<LevelAction> _queryLevelAction(int firstLevel, int lastLevel) const;
    int getTotalLevelPlayTime() const;
    int getTotalLevelPlayTime(int firstLevel, int lastLevel) const;

    // These four count the attempts that were won or failed.
    int getLevelCountInDay() const;
    int getLevelCountInDayUTC() const;
    int getLevelFinishedDays() const; // UTC days
    int getSessionLevelCount() const;

    // These three go by the start time, and include both ends.
    int getTotalLevelOpenNum(int64_t from, int64_t to) const;
    int getTotalLevelFinishNum(int64_t from, int64_t to) const;
    int getTotalLevelFinishDistinctNum(int64_t from, int64_t to) const;

    void testRecreateTable() const;

private:
    std::optional<LevelAction> running;
};
