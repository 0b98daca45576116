// How many spare slots a board has, and how many of them are open.
#pragma once

namespace tullo {

class SpareCountManager {
public:
    static SpareCountManager& getInstance();

    int getSpareCount() const { return spareCount; }
    void setSpareCount(int value) { spareCount = value; }
    int getUnlockSpareSlot() const;
    void addUnlockSpareSlot(int count); // for seven days from now

private:
    int spareCount = 6;
};

}
