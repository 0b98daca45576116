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
    static PackageBagConfigLoader& getInstance(); // reads the table of the player's group for as long as it has no bags

    int getPackageBagCount() const { return static_cast<int>(bags.size()); }
    PackageBagConfigProperty getPackageBagConfigProperty(int idx) const; // from 0

private:
    void _load();

    std::map<int, PackageBagConfigProperty> bags;
};

}
