// Rewards as the configurations write them: a kind and a count. A count is a number, or a duration such as "30m".
#pragma once

#include <string>
#include <utility>
#include <vector>

namespace actlib {

using RewardPairs = std::vector<std::pair<std::string, std::string>>; // Kind and count.

struct ALRewardItem {
    std::string reward; // The kind.
    std::string style; // "box" for one that holds several rewards.
    std::string cnt;
    RewardPairs content;

    RewardPairs parts() const; // What the player gets: the content, or else the reward itself.
    bool operator==(const ALRewardItem&) const = default;
};

// One reward with its picture, as claim pages and tips show it.
struct PicturedReward {
    std::string reward, png, plist, cnt;

    bool operator==(const PicturedReward&) const = default;
};
using PicturedRewards = std::vector<PicturedReward>;
using BoxItemInTips = PicturedReward;

bool isCoins(const std::string& kind);
bool isDuration(const std::string& count);
int minutesOf(const std::string& count); // 0 for a plain count.
std::string durationText(int minutes); // "1d2h15m", without the parts that are 0.
void mergeRewards(PicturedRewards& items); // Adds up the counts of a kind; numbers and durations stay apart.

// Rewards that an activity has noted as taken and the player has not received yet, since a claim page is showing them.
// They are stored, so that the next launch can pay what a kill has left.
namespace owed {
void add(const PicturedRewards& items);
void remove(const PicturedRewards& items);
RewardPairs takeAll();
}

}
