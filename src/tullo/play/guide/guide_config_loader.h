// The steps of the tutorial levels.
#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

namespace tullo {

struct GuideStep {
    // What a touch does. Clickable bottles always let it through to the board.
    enum Type : int {
        SHOW_ONLY = 0, // a touch changes nothing
        FORCED = 1, // a touch on a clickable bottle leads to the next step; any other is blocked
        ANY_TOUCH = 2, // every touch leads to the next step
        OPTIONAL = 3, // a touch on a clickable bottle leads to the next step; any other ends the guide
    };

    int type = SHOW_ONLY;
    std::string fileName {}; // the guide's scene; empty for the one that is there
    std::string timeline {}; // the function of it that shows the step
    std::vector<std::pair<std::string, std::string>> params {}; // its variables
    std::vector<int> clickable {}; // ids of bottles
    int action = 0; // for the guide delegate; 0 for none
};

class GuideConfigLoader {
public:
    static GuideConfigLoader& getInstance(); // reads the file of the player's group for as long as it has no levels

    void load();
    void clear() { levels.clear(); }
    bool hasLevel(int level) const { return levels.contains(level); }
    const std::vector<GuideStep>* getStepsForLevel(int level) const; // null when there are none

private:
    std::map<int, std::vector<GuideStep>> levels;
};

}
