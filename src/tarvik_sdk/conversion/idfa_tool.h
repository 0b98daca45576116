// Two values that the application layer provides some time after the start: the advertising id, and the highest level that
// the install referrer carries. Engine thread only.
#pragma once

#include "src/tarvik_sdk/core/timer.h"

#include <vector>

class IDFATool {
public:
    static IDFATool* getInstance();

    static std::string getIDFAForUnity(); // "" while there is none
    static int getReferrerMaxLevelSync(); // negative while there is none

    // At once when the value is there. Otherwise it is looked for once a second, a limited number of times in each run.
    void getIdfa(std::function<void(const std::string&)> callback); // never called without an id
    void getReferrerMaxLevel(std::function<void(int)> callback); // called with -1 in the end

private:
    void check();
    void checkReferrer();

    std::vector<std::function<void(const std::string&)>> idCallbacks;
    std::vector<std::function<void(int)>> levelCallbacks;
    int idPolls = 0;
    int levelPolls = 0;
    tarvik::Timer idTimer { "advertising id" }, levelTimer { "referrer level" };
};
