/*
 * Creates the data manager and the network centre on first use and holds the helpers shared by the
 * calls. The network centre binds references to the own player and guild records once, so those
 * records must stay in place for as long as it lives.
 */
#include "src/guild/network/net_work_center.h"

#include "platform/base/singleton.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/data/guild_data_manager.h"
#include "src/guild/network/reply_mappers.h"
#include "src/guild/records/sqlite_helper.h"
#include "src/zaroz/tools/call_back_node.h"

namespace guild {

// The stores and the network centre call each other, so both are made here.
DataManager* DataManager::getInstance()
{
    // The data manager gets a function instead of the network centre itself, because creating the
    // latter already requires the data manager.
    return os::singleton<DataManager>([] {
        return new DataManager(*SQLiteHelper::getInstance(), []() -> ServerCalls& { return *NetWorkCenter::getInstance(); });
    });
}

NetWorkCenter* NetWorkCenter::getInstance()
{
    return os::singleton<NetWorkCenter>([] { return new NetWorkCenter(*DataManager::getInstance()); });
}

NetWorkCenter::NetWorkCenter(DataManager& data)
    : data(data)
    , serverSelf(*data.getSelfData())
    , localSelf(*data.getSelfLocalData())
    , serverGuild(*data.guildMgr()->getGuildServerData())
    , localGuild(*data.guildMgr()->getGuildLocalData())
{
}

void NetWorkCenter::later(float seconds, const std::string& debugText, std::function<void()> function)
{
    zaroz::addCallBack(life.guard(std::move(function)), seconds)->setDebugLog(debugText);
}

// This only keeps count. The goods themselves are paid out by the pages.
void NetWorkCenter::getRewards(const kiv_service::RewardPack& pack, E_Player_GetRewardType source)
{
    const std::vector<Reward> rewards = rewardsOf(pack);
    localSelf.reward_packages.push_back({ rewards, source });
    // Both own records are credited and saved, while the package waiting for the pages is queued
    // in the local one only.
    for (SelfData* record : { &serverSelf, &localSelf }) {
        for (const Reward& reward : rewards)
            record->addReward(reward);
        record->saveData();
    }
}

}
