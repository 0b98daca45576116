// The group that the project reports for the player, and an older, stored group number of the project's own.
#pragma once

#include "src/marbo_proj/services/data_center.h"

namespace z5 {

struct z5ProjGroupFlag {
    int id;
    bool isThisGroup = false;
};
extern z5ProjGroupFlag _z5ProjGroup1, _z5ProjGroup2, _z5ProjGroup3, _z5ProjGroup4, _z5ProjGroup5;

using Inf_data_group = DataSection;

class z5ProjGroups : public Inf_data_group {
public:
    static z5ProjGroups* getInstance();

    int getGroupID() const; // The player's first test group, not the stored number.

    // --- The stored number: in the data centre after prepareData(), otherwise under a key of its own --------------------
    void prepareData();
    void initBySelf();
    int allocGroupID(); // Draws one unless one has been read, and sets the flags above.
    void setGroupID(int group);
    void clearDataAndSetGroup(int group); // Also closes the game.

    void initWithData(const std::string& text) override;
    std::string dumpData() override;

private:
    void saveData();

    int groupID = 0;
};

}
