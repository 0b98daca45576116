// The bag table: how many colour bags a level has, and which of them a rewarded video unlocks.
#pragma once

#include "src/tullo/model/types.h"

#include <map>

namespace tullo {

struct PackageBagConfigProperty {
    int id = 0; // from 1
    PackageBagType type = PackageBagType::BAG_NORMAL;
};

class PackageBagConfigLoader {
public:
    static PackageBagConfigLoader& getInstance(); // reads the table of the player's group until it is playable

    int getPackageBagCount() const { return static_cast<int>(bags.size()); }
    bool isPlayable() const; // its bags are numbered from 1, fit on the screen, and one of them needs no video
    PackageBagConfigProperty getPackageBagConfigProperty(int idx) const; // from 0

private:
    void _load();

    std::map<int, PackageBagConfigProperty> bags;
};

}
