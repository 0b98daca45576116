// The counters of the ad and analytics front. Every change is stored at once.
#pragma once

#include <map>

namespace z5 {

class z5TarvikToolData {
public:
    void readData();

    int getCustomInt(int index) const { return customInts.contains(index) ? customInts.at(index) : 0; }
    void setCustomInt(int index, int value);
    int triggerVideoADCount(); // Counts a rewarded video and returns the total.

private:
    void saveData() const;

    std::map<int, int> customInts;
    int videoADCount = 0;
};

}
