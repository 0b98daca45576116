// Every player the game has met, in memory and in the table "players", so that names are known after a restart.
#pragma once

#include "src/guild/data/server_calls.h"
#include "src/guild/records/player_data.h"
#include "src/guild/records/stored_document.h"

class SQLiteHelper;

namespace guild {

class PlayersManager : public StoredDocument {
public:
    PlayersManager(const std::string& key, SQLiteHelper& database, ServerAccess server);

    // Replaces the record of that user id. With keepKnown, the old one fills in an empty guild id and country.
    void addPlayer(vestra::RefPtr<PlayerData> player, bool keepKnown);
    PlayerData* getPlayer(const std::string& userId); // never null: an unknown player's record holds only the id
    vestra::RefPtr<PlayerData> ifNilGetFromServer(const std::string& userId); // null, and a call, without name and avatar
    int removePlayer(const std::string& userId);

    // --- The table alone; the numbers are of changed rows -----------------------------------------------------------
    vestra::RefPtr<PlayerData> selectPlayer(const std::string& userId); // blank without a row
    vestra::RefPtr<PlayerData> selectPlayerIfNotThenNil(const std::string& userId);
    void updateOrInsertPlayer(const PlayerData* player);
    int insertPlayer(const PlayerData* player);
    int updatePlayer(const PlayerData* player);
    int deletePlayer(const std::string& userId);

    std::vector<std::string> guildMemberIds; // of the guild whose members were fetched last, which may be a foreign one
    std::string membersGuildId; // the id of that guild

private:
    SQLiteHelper& database;
    const ServerAccess server;
    vestra::RefMap<std::string, PlayerData> playerMap;
};

}
