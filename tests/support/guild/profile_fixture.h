// The player's profile on the real guild stores, for tests that stand on GuildTest. It must go before the singletons do.
#pragma once

#include "src/guild/data/data_manager.h"
#include "src/guild/network/net_work_center.h"
#include "src/guild/profile/personal_server_link.h"
#include "src/guild/profile/personal_system.h"

// Also stands in for the game, whose values a test sets and reads directly.
struct TestProfile : guild::PersonalGameDelegate {
    explicit TestProfile(const guild::PersonalSystemParams& nodes = {})
    {
        system.setGameDelegate(this);
        system.setDataDelegate(&link);
        system.setUp(nodes);
    }

    int addLife(int count, guild::PersonalPlacementType) override { return lives += count; }
    int getLife() override { return lives; }
    int getMaxLife() override { return 5; }
    int addCoins(int count, guild::PersonalPlacementType) override { return coins += count; }
    int getCoins() override { return coins; }
    int getLevelID() override { return level; }
    int getUserOnceClearLevel() override { return level / 2; }

    int lives = 3, coins = 1000, level = 20;
    guild::PersonalSystem& system = *guild::PersonalSystem::getInstance();
    guild::PersonalServerLink link { *guild::DataManager::getInstance(), *guild::NetWorkCenter::getInstance(), system };
};
