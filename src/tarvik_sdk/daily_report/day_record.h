// One local day of the daily user report, and the line of text in which it is stored and sent.
#pragma once

#include <map>
#include <string>
#include <vector>

namespace gtuser2 {

struct GTDataDay {
    struct Level {
        int level = 0;
        int finishState = 0; // 0 until it ends; then 1 won, 2 failed, 3 replayed, 4 quit
        int seconds = 0;
    };
    struct Placement {
        int shouldDisplay = 0;
        int netShouldDisplay = 0; // the same, while the network was available
        int displayed = 0;
        int clicked = 0;
        int houseAdDisplayed = 0;
    };

    static GTDataDay create(const std::string& text); // inactive and empty when the text is not a day
    std::string toJsonString() const; // not JSON, in spite of the name; "" while inactive

    Placement& placement(std::string name); // the name loses the characters that separate the fields of the text

    bool active = false;
    int gameSeconds = 0;
    int useCount = 0;
    int startCount = 0;
    int winCount = 0;
    int failCount = 0;
    int replayCount = 0;
    int quitCount = 0;
    float paySum = 0;
    int payCount = 0;
    int costGems = 0;
    std::vector<Level> levelList;
    std::map<std::string, Placement> placementMap;
    std::vector<Level> interruptedLevel; // for each use, the level that was started last before it; without seconds
};

}
