// The way to all that the guild side stores. The network centre fills the stores, and the pages read them.
// No getter answers null. Everything here runs on the engine thread.
#pragma once

#include "src/guild/data/server_calls.h"
#include "src/guild/records/self_data.h"

#include <memory>

class SQLiteHelper;

namespace guild {

class ChatDataManager;
class EnergyManager;
class GiftOfferConfig;
class GuildDataManager;
class MainData;
class PlayersManager;
class RankDataManager;
class TeamBattleManager;
class TeamTreasureManager;

// From when on the guild's features open.
struct ActivityConditions {
    int guildLevel = 21;
    int battleLevel = 63;
    int treasureLevel = 63;
    int otherLevel = 63;
    int battleMemberLimit = 10;
    bool isDefault = true; // the server has not answered in this run
};

class DataManager {
public:
    static DataManager* getInstance(); // defined in net_work_center.cpp, since the stores call the network centre
    DataManager(SQLiteHelper& database, ServerAccess server);
    ~DataManager();

    // --- The player's own records -----------------------------------------------------------------------------------
    SelfData* getSelfData(); // as the server last confirmed it
    SelfData* getSelfLocalData(); // as edited on the device; the update calls send this one
    void saveSelfData() { getSelfData()->saveData(); }
    void saveSelfLocalData() { getSelfLocalData()->saveData(); }
    void finishOneLevel(int level, int score);

    // --- The stores ---------------------------------------------------------------------------------------------------
    MainData* mainData() { return _mainData.get(); }
    PlayersManager* playersMgr() { return _playersMgr.get(); }
    ChatDataManager* chatMgr() { return _chatMgr.get(); }
    RankDataManager* rankMgr() { return _rankMgr.get(); }
    GiftOfferConfig* giftOfferConfig() { return _giftOfferConfig.get(); }
    GuildDataManager* guildMgr();
    EnergyManager* energyMgr();
    TeamBattleManager* teamBattleMgr();
    TeamTreasureManager* teamTreasureMgr();
    ActivityConditions* getActivityConditions() { return &_activityConditions; }

    // --- What the server has done with the player's membership --------------------------------------------------------
    void switchGuild(const std::string& guildId);
    void quitCurrentGuild();

    void update(float seconds); // each frame

private:
    vestra::RefPtr<SelfData> loadOwnRecord(const std::string& key, const std::string& countryTimer);

    const ServerAccess server;
    vestra::RefPtr<SelfData> _selfData;
    vestra::RefPtr<SelfData> _selfLocalData;
    const std::unique_ptr<MainData> _mainData;
    const std::unique_ptr<PlayersManager> _playersMgr;
    const std::unique_ptr<ChatDataManager> _chatMgr;
    const std::unique_ptr<RankDataManager> _rankMgr;
    const std::unique_ptr<GiftOfferConfig> _giftOfferConfig;
    std::unique_ptr<GuildDataManager> _guildMgr;
    std::unique_ptr<EnergyManager> _energyMgr;
    std::unique_ptr<TeamBattleManager> _teamBattleMgr;
    std::unique_ptr<TeamTreasureManager> _teamTreasureMgr;
    ActivityConditions _activityConditions;
};

}
