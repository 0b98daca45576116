// The one entry for the start and the end of a level. It updates the SDK's counters, the daily user report, the ads and the
// table of attempts, and reports the event when the player is sampled for that. Engine thread only.
#pragma once

#include "platform/base/json.h"
#include "src/tarvik_sdk/statistics/level_action_statistics.h"

#include <array>

enum class REPLAY_STATE { Fail, Finish, Quit, Replay };

class TarvikLevelStatistics {
public:
    struct Event {
        int levelType = 0;
        int level = 0;
        LEVEL_STATE state = LEVEL_STATE::Start;
        std::array<int, 5> counters {}; // the game's own; the first of a finish is its number of moves
        std::string record; // of the attempt
        json11::Json::object values; // for the analytics event
        bool tellsMediation = false;
    };

    static TarvikLevelStatistics* getInstance();

    void levelStart_statistics(int levelType, int level, bool tellsMediation);
    void statistics_event_with_level(int levelType, int level); // a start that the table of attempts does not see
    void levelEvent(const Event& event); // a finish, fail, quit or replay, and also a start
    static void statistics_uploadReplay(
        int levelType, int level, REPLAY_STATE state, const std::string& record, std::array<int, 8> numbers);

    // Numbers of the game's choice, which every report carries. An index outside the list is ignored.
    void setLevelGameSpareForIndex(int index, int value);
    void setPlayerGameSpareForIndex(int index, int value);

    int getCurEnterLevelTimeSec() const { return enterSecond; } // -1 outside a level

private:
    void _levelInfoEvent(const Event& event);
    int bookTime(const Event& event); // gives the duration of an ended level
    void sendReport(const Event& event, int duration) const;
    json11::Json::array levelFigures(const Event& event, int duration) const;
    json11::Json::array playerFigures(const Event& event) const;

    std::array<int, 10> levelSpares {};
    std::array<int, 6> playerSpares {};
    int enterSecond = -1;
};
