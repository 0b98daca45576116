// How many spare slots a board has, and how many of them are open.
#pragma once

#include "src/tullo/model/types.h"

namespace tullo {

class SpareCountManager {
public:
    static SpareCountManager& getInstance();

    int getSpareCount() const { return spareCount; }
    void setSpareCount(int value) { spareCount = value; }
    bool isSpareId(int id) const { return id >= firstSpareSlotId && id < firstSpareSlotId + spareCount; }
    int getUnlockSpareSlot() const;
    void addUnlockSpareSlot(int count); // for seven days from now

private:
    int spareCount = 6;
};

}
