/*
 * Loads and saves the player's profile as one JSON document. Reading and writing share
 * documentFields(), so a member listed there is both stored and restored.
 */
#include "src/guild/records/self_data.h"

namespace guild {

// Reading waits for the constructor's body, because the members' initial values would overwrite
// anything read earlier.
SelfData::SelfData(const std::string& key) : StoredDocument(key, Place::UserDefaults) { readData(); }

// Keeps preserves initial values for absent keys, such as the 1 of name_synced.
void SelfData::readData() { readFields(documentFields(), stored(), Missing::Keeps); }

void SelfData::addReward(const Reward& reward)
{
    // Adding in 64 bits avoids an int overflow in the sum; types outside 0 to 15 are not counted.
    if (reward.type >= 0 && reward.type < rewardTypeCount)
        reward_counts[reward.type] = static_cast<int>(int64_t { reward_counts[reward.type] } + reward.count);
}

Fields SelfData::documentFields()
{
    // By reward type. The counters of the types 5 and 6 are not stored.
    static constexpr const char* counterKeys[rewardTypeCount]
        = { "g", "h", "l", "j", "k", nullptr, nullptr, "t", "i", "u", "v", "w", "x", "y", "z", "A" };

    Fields all = fields();
    // These share one object with the keys of PlayerData, so a new key must be in neither list nor
    // in counterKeys.
    all.insert(all.end(),
        { { "b", &user_id }, { "c", &score_total }, { "d", &server_time_stamp }, { "e", &extra_time_stamp },
            { "f", &last_level_score }, { "n", &role }, { "r", &reserved1 }, { "s", &reserved2 }, { "C", &name_synced },
            { "D", &avatar_synced } });
    for (int type = 0; type < rewardTypeCount; ++type) {
        if (counterKeys[type])
            all.push_back({ counterKeys[type], &reward_counts[type] });
    }
    return all;
}

}
