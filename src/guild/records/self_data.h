// The player's own profile. There are two: what the server last confirmed, and what was edited on the device.
#pragma once

#include "src/guild/records/player_data.h"
#include "src/guild/records/stored_document.h"

#include <array>

namespace guild {

class SelfData : public PlayerData, public StoredDocument {
public:
    explicit SelfData(const std::string& key);

    void readData();
    void addReward(const Reward& reward); // only counts it; the pages pay the goods out

    int score_total = 0;
    int last_level_score = 0;
    uint64_t server_time_stamp = 0;
    uint64_t extra_time_stamp = 0;
    std::array<int, rewardTypeCount> reward_counts {};
    int reserved1 = 0;
    int reserved2 = 0;
    int name_synced = 1; // 0 from an update's request until the server confirms it
    int avatar_synced = 1;
    std::vector<RewardPackage> reward_packages; // of this run

private:
    Fields documentFields();
    Json::object contents() override { return writeFields(documentFields()); }
};

}
