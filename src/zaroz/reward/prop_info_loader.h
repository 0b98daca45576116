// The pictures of all props, and in which order they fly.
#pragma once

#include "src/zaroz/reward/reward_records.h"

#include <map>
#include <utility>

namespace kivcomps {

struct PropInfo {
    std::string plistName, pictureName;
    int plainCount = 0; // 1: without an "x" before the number
};

class PropInfoLoader {
public:
    static PropInfoLoader* getInstance();

    bool loadData(const std::string& path); // once; false when nothing was loaded
    std::map<std::string, PropInfo>& getAllPropInfos() { return props; }
    const PropInfo& getPropInfo(const std::string& name) const; // empty for an unknown prop
    std::pair<int, int> getPropCollectPriority(const std::string& name) const; // batch, and the order in it

    // The priorities are renumbered from 1 in their order, either as one batch or for each batch.
    static RewardItems sortAndAdjustPriorities(RewardItems items);
    static RewardItems groupSortAndAdjustPriorities(RewardItems items);

private:
    std::map<std::string, PropInfo> props;
    std::map<std::string, std::pair<int, int>> priorities;
};

}
