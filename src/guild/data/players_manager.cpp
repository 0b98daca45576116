/*
 * Keeps player records in a map in front of an SQLite table. addPlayer writes to both, and
 * getPlayer fills the map from the table when it lacks an id. ifNilGetFromServer looks in the map,
 * then in the table, and at last asks the server, accepting only records that have a name and an
 * avatar. The column order of the table, the two member lists, valuesOf, playerOf and the SQL
 * placeholders must agree.
 */
#include "src/guild/data/players_manager.h"

#include "src/guild/records/sqlite_helper.h"

using vestra::RefPtr;

namespace guild {

namespace {

// The columns b1 to b6 are spare.
constexpr char createPlayers[] = R"(CREATE TABLE players (
    user_id TEXT PRIMARY KEY UNIQUE ON CONFLICT ROLLBACK NOT NULL ON CONFLICT ROLLBACK,
    nickname TEXT, country TEXT, guild_name TEXT, guild_id TEXT,
    level INTEGER, avatar_id INTEGER, avatar_frame_id INTEGER, first_try_win INTEGER, change_name_times_left INTEGER,
    helps_made INTEGER, helps_received INTEGER, theme_id INTEGER, guild_avatar_id INTEGER,
    join_game_timestamp INTEGER, role INTEGER,
    b1 INTEGER, b2 INTEGER, b3 INTEGER, b4 TEXT, b5 TEXT, b6 TEXT))";

// In the order of the columns, which go on with the time stamp and the role.
constexpr std::string PlayerData::*playerTexts[]
    = { &PlayerData::user_id, &PlayerData::nickname, &PlayerData::country, &PlayerData::guild_name, &PlayerData::guild_id };
constexpr int PlayerData::*playerNumbers[] = { &PlayerData::level, &PlayerData::avatar_id, &PlayerData::avatar_frame_id,
    &PlayerData::first_try_win, &PlayerData::change_name_times_left, &PlayerData::helps_made, &PlayerData::helps_received,
    &PlayerData::theme_id, &PlayerData::guild_avatar_id };

// The place in the list is the placeholder's number: the five texts are ?1 to ?5, the nine numbers
// ?6 to ?14, then come the time stamp as ?15 and the role as ?16.
SQLiteHelper::Values valuesOf(const PlayerData& player)
{
    SQLiteHelper::Values values;
    for (const auto member : playerTexts)
        values.emplace_back(player.*member);
    for (const auto member : playerNumbers)
        values.emplace_back(int64_t { player.*member });
    values.emplace_back(static_cast<int64_t>(player.join_game_timestamp));
    values.emplace_back(int64_t { player.role });
    return values;
}

RefPtr<PlayerData> playerOf(SQLiteHelper::Row row)
{
    const auto player = vestra::makeRef<PlayerData>();
    // Columns count from 0 here, so the time stamp is 14 and the role 15. The spare columns after
    // them are not read.
    int column = 0;
    for (const auto member : playerTexts)
        *player.*member = row.text(column++);
    for (const auto member : playerNumbers)
        *player.*member = static_cast<int>(row.number(column++));
    player->join_game_timestamp = row.number(column++);
    player->role = static_cast<int>(row.number(column));
    return player;
}

bool isComplete(const PlayerData* player) { return player && !player->nickname.empty() && player->avatar_id > 0; }

}

PlayersManager::PlayersManager(const std::string& key, SQLiteHelper& database, ServerAccess server)
    : StoredDocument(key, Place::File)
    , database(database)
    , server(std::move(server))
{
    if (!database.tableIsExist("players"))
        database.createTable(createPlayers, "players");
}

void PlayersManager::addPlayer(RefPtr<PlayerData> player, bool keepKnown)
{
    // A new id gets an empty slot here, so there is nothing to copy from. The copy must come
    // before the slot is overwritten, as it reads the old record.
    RefPtr<PlayerData>& cached = playerMap[player->user_id];
    if (cached && keepKnown)
        player->copyNoDefaultProperty(cached);
    cached = player;
    updateOrInsertPlayer(player);
}

PlayerData* PlayersManager::getPlayer(const std::string& userId)
{
    RefPtr<PlayerData>& cached = playerMap[userId];
    if (!cached) {
        // The table is read only while the map lacks the player. A blank record for an unknown one
        // stays in the map but is not written to the table.
        cached = selectPlayer(userId);
        cached->user_id = userId;
    }
    return cached;
}

RefPtr<PlayerData> PlayersManager::ifNilGetFromServer(const std::string& userId)
{
    // find is used instead of [], which would leave an empty entry. A blank record left by
    // getPlayer is not complete, so the search goes on in the table.
    if (const auto cached = playerMap.find(userId); cached != playerMap.end() && isComplete(cached->second))
        return cached->second;
    if (const auto kept = selectPlayerIfNotThenNil(userId); isComplete(kept))
        return kept;
    server().getPlayerInfoUnlessAsked(userId);
    return nullptr;
}

int PlayersManager::removePlayer(const std::string& userId)
{
    const int deleted = deletePlayer(userId); // first, since the id may be that of the cached record
    if (const auto cached = playerMap.find(userId); cached != playerMap.end())
        playerMap.erase(cached);
    return deleted;
}

// --- The table --------------------------------------------------------------------------------------------------------

RefPtr<PlayerData> PlayersManager::selectPlayer(const std::string& userId)
{
    const auto player = selectPlayerIfNotThenNil(userId);
    return player ? player : vestra::makeRef<PlayerData>();
}

RefPtr<PlayerData> PlayersManager::selectPlayerIfNotThenNil(const std::string& userId)
{
    RefPtr<PlayerData> player;
    // user_id is the primary key, so the row visitor runs once at most; without a row player stays
    // null.
    database.forEachRow("SELECT * FROM players WHERE user_id = ?", { userId }, [&](auto row) { player = playerOf(row); });
    return player;
}

void PlayersManager::updateOrInsertPlayer(const PlayerData* player)
{
    // SQLite counts a matched row as changed even if its values stay the same, so 0 means that
    // there is no row yet.
    if (updatePlayer(player) == 0)
        insertPlayer(player);
}

int PlayersManager::insertPlayer(const PlayerData* player)
{
    return database.changeRows(
        "INSERT INTO players VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, 0, 0, 0, '', '', '')", valuesOf(*player));
}

int PlayersManager::updatePlayer(const PlayerData* player)
{
    // The placeholders are numbered because user_id comes first in the values but last in the
    // statement.
    constexpr char statement[] = R"(UPDATE players SET nickname = ?2, country = ?3, guild_name = ?4, guild_id = ?5, level = ?6,
        avatar_id = ?7, avatar_frame_id = ?8, first_try_win = ?9, change_name_times_left = ?10, helps_made = ?11,
        helps_received = ?12, theme_id = ?13, guild_avatar_id = ?14, join_game_timestamp = ?15, role = ?16,
        b1 = 0, b2 = 0, b3 = 0, b4 = '', b5 = '', b6 = '' WHERE user_id = ?1)";
    return database.changeRows(statement, valuesOf(*player));
}

int PlayersManager::deletePlayer(const std::string& userId)
{
    return database.changeRows("DELETE FROM players WHERE user_id = ?", { userId });
}

}
