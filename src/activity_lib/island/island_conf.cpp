/*
 * Turns a step of the endless track into the index of a configured one and reads that step's
 * rewards from the settings, one text per key.
 */
#include "src/activity_lib/island/island_conf.h"

#include "src/kiv_core/text.h"
#include "src/kiv_core/value_lists.h"

#include <algorithm>

namespace actlib {

int IslandConf::getRewardIndex(int trackStep) const
{
    constexpr int firstRepeatedStep = 18;
    const int total = getTotalSteps();
    if (trackStep < total)
        return trackStep;
    // With 30 configured steps, 30 gives 18, 41 gives 29 and 42 gives 18 again. With 18 or fewer
    // the last step repeats, which also keeps the divisor above zero.
    return total > firstRepeatedStep ? firstRepeatedStep + (trackStep - total) % (total - firstRepeatedStep) : total - 1;
}

std::vector<ALRewardItem> IslandConf::paraseRewardItemAt(int index) const
{
    constexpr int mostSingleRewards = 3;
    const int count = rewardCount(index);
    const bool isPacked = count > mostSingleRewards;
    std::vector<ALRewardItem> rewards;
    // A count of 5 reads reward_content_5 alone; a count of 2 reads 1 and 2; zero gives an empty
    // list.
    for (int64_t number = isPacked ? count : 1; number <= count; number++) {
        const auto value = [&](Text key) { return stepText(index, "reward_content_" + std::to_string(number) + ':' + key); };
        ALRewardItem& item = rewards.emplace_back(ALRewardItem { value("name"), value("style"), value("cnt"), {} });
        if (const std::string content = value("reward_content"); isPacked && item.reward == "box" && !content.empty())
            item.content = kivutils::parseAsPairStringList(content);
    }
    return rewards;
}

int IslandConf::rewardCount(int index) const { return kivcore::leadingInt(stepText(index, "reward_cnt")); }

}
