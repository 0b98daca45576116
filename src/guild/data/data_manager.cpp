/*
 * Owns the guild's stores and the player's two own records, and keeps them in step when the
 * membership changes. Some stores are made in the constructor, the others on their first use. A
 * change of guild runs through switchGuild(), which empties the chat, rewrites both records and
 * then tells the other stores. The engine's scheduler calls update() once a frame, which drives
 * the energy store and saves the chat.
 */
#include "src/guild/data/data_manager.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "src/guild/data/chat_data_manager.h"
#include "src/guild/data/energy_manager.h"
#include "src/guild/data/gift_offer_config.h"
#include "src/guild/data/guild_data_manager.h"
#include "src/guild/data/main_data.h"
#include "src/guild/data/players_manager.h"
#include "src/guild/data/rank_data_manager.h"
#include "src/guild/data/team_battle_manager.h"
#include "src/guild/data/team_treasure_manager.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"

namespace guild {

namespace {

constexpr float countryRetrySeconds = 10;

vestra::Scheduler& engineScheduler() { return *vestra::Director::getInstance()->getScheduler(); }

template <typename Store, typename... Tools> Store* madeOnFirstUse(std::unique_ptr<Store>& store, const Tools&... tools)
{
    // Later calls return the same store and ignore the tools.
    if (!store)
        store = std::make_unique<Store>(tools...);
    return store.get();
}

}

DataManager::DataManager(SQLiteHelper& database, ServerAccess server)
    : server(std::move(server))
    , _mainData(std::make_unique<MainData>("guild_main_data_20240514", this->server))
    , _playersMgr(std::make_unique<PlayersManager>("guild_players_data_20240507", database, this->server))
    , _chatMgr(std::make_unique<ChatDataManager>("guild_chat_data_20240507", *this, *_playersMgr, database, this->server))
    , _rankMgr(std::make_unique<RankDataManager>())
    , _giftOfferConfig(std::make_unique<GiftOfferConfig>(*_mainData))
{
    // Registers update() for each frame, with priority 0 and not paused.
    engineScheduler().schedulePerFrame(this, 0, false);
}

// Also stops the country timers, whose callbacks hold this object's address.
DataManager::~DataManager() { engineScheduler().unscheduleAll(this); }

// --- The player's own records -----------------------------------------------------------------------------------------

SelfData* DataManager::getSelfData()
{
    if (!_selfData)
        _selfData = loadOwnRecord("guild_self_data_20240430", "SelfServerData_getCountryCode");
    return _selfData;
}

SelfData* DataManager::getSelfLocalData()
{
    // Both country timers have this object as their target, so each record needs a timer name of
    // its own.
    if (!_selfLocalData)
        _selfLocalData = loadOwnRecord("guild_self_local_data_20240430", "getSelfLocalData_getCountryCode");
    return _selfLocalData;
}

vestra::RefPtr<SelfData> DataManager::loadOwnRecord(const std::string& key, const std::string& countryTimer)
{
    // The record is returned at once, even without a country, so callers must cope with an empty
    // one until a timer has filled it.
    const auto record = vestra::makeRef<SelfData>(key);
    if (record->country.empty())
        record->country = TarvikPlatform::getCountryCode();
    if (!record->country.empty())
        return record;

    // The callback holds its own reference to the record. It runs every 10 seconds until the
    // platform names a country, then saves the record and removes its own timer.
    const auto askAgain = [this, record, countryTimer](float) {
        record->country = TarvikPlatform::getCountryCode();
        if (record->country.empty())
            return;
        record->saveData();
        engineScheduler().unschedule(countryTimer, this);
    };
    engineScheduler().schedule(askAgain, this, countryRetrySeconds, false, countryTimer);
    return record;
}

void DataManager::finishOneLevel(int level, int score)
{
    // Only the local record changes, not the one from getSelfData(). A total of 900 and a score of
    // 120 give 1020, and 120 becomes the last score.
    SelfData* local = getSelfLocalData();
    local->level = level;
    local->score_total += score;
    local->last_level_score = score;
}

// --- The stores -------------------------------------------------------------------------------------------------------

GuildDataManager* DataManager::guildMgr()
{
    // When the guild's file was lost, the player's own record still names the guild, and the server tells the rest.
    if (!_guildMgr && !madeOnFirstUse(_guildMgr)->isJoinedGuild() && !getSelfData()->guild_id.empty())
        _guildMgr->switchGuild(getSelfData()->guild_id);
    // The repair above can run only on the call that makes the store, since its first test fails
    // from then on.
    return _guildMgr.get();
}

EnergyManager* DataManager::energyMgr() { return madeOnFirstUse(_energyMgr, server); }

TeamBattleManager* DataManager::teamBattleMgr() { return madeOnFirstUse(_teamBattleMgr, server); }

TeamTreasureManager* DataManager::teamTreasureMgr() { return madeOnFirstUse(_teamTreasureMgr, server); }

// --- Membership -------------------------------------------------------------------------------------------------------

void DataManager::switchGuild(const std::string& guildId)
{
    // The chat goes first, so no message of the old guild remains once the records name the new
    // one.
    _chatMgr->quitGuild();
    for (SelfData* record : { getSelfData(), getSelfLocalData() }) {
        record->guild_id = guildId;
        record->saveData();
    }
    // The records must be written before this. If guildMgr() makes its store only now, it reads
    // the guild id from them, and an old id would bring back the guild just left.
    guildMgr()->switchGuild(guildId);
    teamTreasureMgr()->quitCurrentGuild();
    teamBattleMgr()->quitCurrentGuild();
}

void DataManager::quitCurrentGuild()
{
    // An empty id stands for no guild. The gift offers are reset only here, not on a switch to
    // another guild.
    switchGuild({});
    _giftOfferConfig->quitCurrentGuild();
}

void DataManager::update(float seconds)
{
    energyMgr()->update(seconds);
    // However many messages a frame brought, the chat document is written at most once here.
    _chatMgr->saveIfMessagesCame();
}

}
