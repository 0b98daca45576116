// Hosts the lava race, which needs nothing beyond what all activities get.
#pragma once

#include "src/activity_lib/lava/lava_system.h"
#include "src/marbo_proj/activities/framework_adapter.h"

namespace z5 {

class LavaTreasureAdapter : public AdapterOf<actlib::LavaSystem>, public actlib::LavaDelegate {
public:
    using AdapterOf::AdapterOf;
};

}
