// What the races share in showing and keeping their prizes.
#pragma once

#include "src/activity_lib/framework/base_conf.h"
#include "src/activity_lib/pages/activity_page.h"

namespace actlib {

// The scenes of one prize know the types "金币", "卡包", "道具" and "生命". Each race has its own words for the rarer kinds.
struct PrizeWords {
    const char* typeOfLives;
    const char* typeOfUnknown;
    const char* gradeOfWildCard;
    const char* gradeOfOthers = ""; // Of everything but card packs.

    std::string typeOf(const std::string& kind) const;
    std::string gradeOf(const std::string& kind) const;
    void describe(const ScriptScene& scene, const ALBaseConf& conf, const std::string& kind, const std::string& count) const;

    // Puts the scene of one prize in the middle of the slot, in place of what stood there.
    ScriptScene fill(vestra::Node* slot, const std::string& file, const ALBaseConf& conf, const RewardPairs::value_type&) const;
};

// Rewards that are noted as taken, but whose claim page comes later. After a kill the next launch pays them.
class HeldRewards {
public:
    void add(const RewardPairs& more);
    RewardPairs take(); // Pay them, or open their claim page, in the same batch.

private:
    PicturedRewards rewards;
};

}
