/*
 * Interprets reward counts, merges rewards of one kind, and keeps the list of owed rewards in a
 * single entry of the user defaults. The functions in owed each read the whole list with readOwed,
 * and write it back whole with writeOwed if they change it. Counts stay text throughout, and only
 * merging turns them into numbers or minutes.
 */
#include "src/activity_lib/framework/rewards.h"

#include "src/activity_lib/framework/activity_utils.h"
#include "src/activity_lib/framework/saving/stored.h"
#include "src/kiv_core/text.h"
#include "src/kiv_core/value_lists.h"

#include <algorithm>

namespace actlib {

namespace {

Stored<std::string> owedText() { return Stored<std::string>("activity_owed_rewards"); }

RewardPairs readOwed()
{
    const std::string text = owedText();
    return text.empty() ? RewardPairs() : kivutils::parseAsPairStringList(text);
}

// Coins of 100 and a boost of "30m" become "coin:100,boost:30m", the form that readOwed parses. An
// empty list becomes an empty text, which readOwed takes as nothing owed.
void writeOwed(const RewardPairs& rewards)
{
    std::string text;
    for (const auto& [kind, count] : rewards)
        text += (text.empty() ? "" : ",") + kind + ':' + count;
    owedText().set(text);
}

}

RewardPairs ALRewardItem::parts() const { return content.empty() && !reward.empty() ? RewardPairs { { reward, cnt } } : content; }

bool isCoins(const std::string& kind) { return kind == "coin" || kind == "金币"; }

bool isDuration(const std::string& count) { return count.find_first_of("dhm") != std::string::npos; }

int minutesOf(const std::string& count) { return isDuration(count) ? kivutils::parseStringAsTime(count) / secondsPerMinute : 0; }

std::string durationText(int minutes)
{
    // 90 minutes give 0 days, 1 hour and 30 minutes, so "1h30m". For 0 minutes the text is empty.
    const std::pair<int, char> parts[] { { minutes / 60 / 24, 'd' }, { minutes / 60 % 24, 'h' }, { minutes % 60, 'm' } };
    std::string text;
    for (const auto& [value, unit] : parts) {
        if (value > 0)
            text += std::to_string(value) + unit;
    }
    return text;
}

void mergeRewards(PicturedRewards& items)
{
    for (size_t first = 0; first < items.size(); first++) {
        std::string& total = items[first].cnt;
        for (size_t other = first + 1; other < items.size();) {
            const std::string& count = items[other].cnt;
            if (items[other].reward != items[first].reward || isDuration(count) != isDuration(total)) {
                other++;
                continue;
            }
            // Durations add up in minutes: "30m" and "45m" make 75, written as "1h15m".
            total = isDuration(total) ? durationText(minutesOf(total) + minutesOf(count))
                                      : std::to_string(int64_t { kivcore::leadingInt(total) } + kivcore::leadingInt(count));
            // The last item fills the gap, so `other` must not advance before that item has been
            // compared too. This changes the order of the items behind `first`, but `total` stays
            // a valid reference.
            std::swap(items[other], items.back());
            items.pop_back();
        }
    }
}

void owed::add(const PicturedRewards& items)
{
    RewardPairs rewards = readOwed();
    for (const PicturedReward& item : items)
        rewards.emplace_back(item.reward, item.cnt);
    writeOwed(rewards);
}

void owed::remove(const PicturedRewards& items)
{
    RewardPairs rewards = readOwed();
    for (const PicturedReward& item : items) {
        // Kind and count must match the text given to add, so items merged in between are not
        // found. Each item erases one entry, and a second equal debt remains.
        if (const auto found = std::ranges::find(rewards, std::pair(item.reward, item.cnt)); found != rewards.end())
            rewards.erase(found);
    }
    writeOwed(rewards);
}

RewardPairs owed::takeAll()
{
    RewardPairs rewards = readOwed();
    // Once the list is cleared only the returned copy holds the rewards, so the caller has to pay
    // them.
    if (!rewards.empty())
        writeOwed({});
    return rewards;
}

}
