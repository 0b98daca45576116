/*
 * Turns the profile's edits into server requests and the server's answers into calls on the
 * profile. An edit is first written into the local record, because the network calls for edits
 * take no arguments, and send() then starts the request or fails it at once. Answers come back as
 * custom events, which the constructor subscribes to and report() passes on as onCallback or
 * onFail. A new name takes one more step: the last confirmed name is kept until the stored one
 * counts as synced, so that a refusal can be undone. Reads convert the stored records into
 * PersonalPlayerData.
 */
#include "src/guild/profile/personal_server_link.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/data/main_data.h"
#include "src/guild/data/players_manager.h"
#include "src/guild/model/guild_config.h"
#include "src/guild/network/net_work_center.h"
#include "src/guild/profile/personal_system.h"

namespace guild {

namespace {

using Kind = PersonalSystemDataCallback;

constexpr int lastPlainLevel = 30;
constexpr int hardLevelEvery = 6;
constexpr int veryHardLevelEvery = 12;

}

// The role is the one field that is translated, the others are copied as they stand. The
// initialisers have to follow the order of the fields in PersonalPlayerData, and a field added
// there keeps its default until it is listed here too.
PersonalPlayerData convInfoToDataCenter(const PlayerData& player)
{
    return {
        .nickname = player.nickname,
        .level = player.level,
        .avatarId = player.avatar_id,
        .joinGameTimestamp = player.join_game_timestamp,
        .avatarFrameId = player.avatar_frame_id,
        .firstTryWin = player.first_try_win,
        .changeNameTimesLeft = player.change_name_times_left,
        .helpsMade = player.helps_made,
        .helpsReceived = player.helps_received,
        .userId = player.user_id,
        .themeId = player.theme_id,
        .guildId = player.guild_id,
        .role = GuildConfig::convRoleToDataCenter(static_cast<GuildPlayerRole>(player.role)),
        .guildName = player.guild_name,
        .guildAvatarId = player.guild_avatar_id,
    };
}

// Level 40 is 10 beyond the plain ones and weighs 1, level 36 is 6 beyond and weighs 3, level 42
// is 12 beyond and weighs 5.
int levelWeight(int level)
{
    const int beyond = level - lastPlainLevel;
    // The first test is needed for level 30 itself: it is 0 beyond, which 6 and 12 both divide, so
    // it would weigh 5.
    if (beyond <= 0 || beyond % hardLevelEvery != 0)
        return 1;
    return beyond % veryHardLevelEvery == 0 ? 5 : 3;
}

int weightedLevel(int level)
{
    // Without the lower bound early levels would lose points, since level 18 gives -12 and both
    // quotients below would be negative.
    const int beyond = std::max(0, level - lastPlainLevel);
    return level + 4 * (beyond / veryHardLevelEvery) + 2 * (beyond / hardLevelEvery);
}

PersonalServerLink::PersonalServerLink(DataManager& stores, NetWorkCenter& centre, PersonalSystem& profile)
    : stores(stores)
    , centre(centre)
    , profile(profile)
{
    listen(kEventForRegisterAccount, [this](const NetWorkEndData& result) {
        if (result.isSuccess)
            this->profile.onAccountRegistered();
    });
    listen(kEventForUpdateUserName, [this](const NetWorkEndData& result) {
        // Code 0 is also what send() reports when it has no account to send for, so it leaves the
        // new name waiting. Another code is a refusal, and the old name has to be back in the
        // records before the profile hears of the failure.
        if (!result.isSuccess && result.errorCode != 0)
            forgetRefusedName();
        report({ Kind::UpdateName }, result);
    });
    listen(kEventForUpdateAvatar, [this](const NetWorkEndData& result) { report({ Kind::UpdateAvatar }, result); });
    listen(kEventFor_UpdatePlayerInfo, [this](const NetWorkEndData& result) { report({ Kind::UpdatePlayerInfo }, result); });
    listen(kEventForUpdateGameData, [this](const NetWorkEndData& result) { report({ Kind::UpdateGameData }, result); });
    // The cast relies on this event being sent with a PlayerInfoEndData. The id tells the profile
    // which of its queries is answered.
    listen(kEventForUgetPlayerInfo, [this](const NetWorkEndData& result) {
        report({ Kind::GetPlayerInfo, static_cast<const PlayerInfoEndData&>(result).userId }, result);
    });
}

// The listeners hold a pointer to this object, so none may stay registered after it is gone.
PersonalServerLink::~PersonalServerLink()
{
    for (vestra::CustomEventListener* listener : listeners)
        vestra::Director::getInstance()->getEventDispatcher()->removeEventListener(listener);
}

void PersonalServerLink::listen(const ResultEvent& event, std::function<void(const NetWorkEndData&)> listener)
{
    vestra::EventDispatcher& dispatcher = *vestra::Director::getInstance()->getEventDispatcher();
    // The handle is kept for the destructor. An event without user data is ignored, as there is no
    // result to pass on.
    listeners.push_back(dispatcher.addCustomEventListener(event.name, [listener](vestra::CustomEvent* heard) {
        if (const auto* result = static_cast<const NetWorkEndData*>(heard->getUserData()))
            listener(*result);
    }));
}

void PersonalServerLink::report(const PersonalSystemDataCallback& request, const NetWorkEndData& result)
{
    // Checked on answers of every kind, since once the name is synced there is nothing left to
    // undo. It comes before the profile is told, because a handler that starts another rename may
    // store a name here again.
    if (isUpdateNameSucceed())
        confirmedName.reset();
    if (result.isSuccess)
        profile.onCallback(request);
    else
        profile.onFail(request, result.errorCode);
}

// --- Requests ---------------------------------------------------------------------------------------------------------

void PersonalServerLink::updateUserName(const std::string& name)
{
    // Only a synced name is known to the server. If A is renamed to B and then to C while B is
    // still waiting, A stays the name to return to. This has to happen before send(), which may
    // answer at once.
    if (isUpdateNameSucceed())
        confirmedName = stores.getSelfData()->nickname;
    stores.getSelfLocalData()->nickname = name;
    send(Kind::UpdateName, &NetWorkCenter::updateUserName);
}

// A refused name is removed from both records, or it would be sent again on every visit of the home page.
void PersonalServerLink::forgetRefusedName()
{
    for (SelfData* record : { stores.getSelfData(), stores.getSelfLocalData() }) {
        // Without a kept name each record holds on to the one it has until the answer to the query
        // below arrives.
        record->nickname = confirmedName.value_or(record->nickname);
        record->name_synced = 1;
        record->saveData();
    }
    // Asked after both records are marked as synced and saved.
    if (!confirmedName) // The name was chosen in an earlier run, so only the server knows the old one.
        getPlayerInfo(getUserUID());
}

void PersonalServerLink::updateAvatar(const PersonalUpdateAvatar& looks)
{
    storeLooks(looks);
    send(Kind::UpdateAvatar, &NetWorkCenter::updateAvatar);
}

void PersonalServerLink::updatePlayerInfo(const std::string& name, const PersonalUpdateAvatar& looks)
{
    stores.getSelfLocalData()->nickname = name;
    storeLooks(looks);
    send(Kind::UpdatePlayerInfo, &NetWorkCenter::updatePlayerInfo);
}

void PersonalServerLink::storeLooks(const PersonalUpdateAvatar& looks)
{
    SelfData& local = *stores.getSelfLocalData();
    local.avatar_id = looks.avatarId;
    local.avatar_frame_id = looks.avatarFrameId;
    local.theme_id = looks.themeId;
}

void PersonalServerLink::updateGameData(const PersonalUpdateGameData& progress)
{
    SelfData& local = *stores.getSelfLocalData();
    local.change_name_times_left = progress.changeNameTimesLeft;
    local.join_game_timestamp = progress.joinGameTimestamp;
    local.server_time_stamp = progress.currentTime;
    local.level = progress.level;
    local.score_total = weightedLevel(progress.level);
    // Both scores are derived from the level here, so the caller hands over only the level.
    local.last_level_score = levelWeight(progress.level);
    local.first_try_win = progress.firstTryWin;
    send(Kind::UpdateGameData, &NetWorkCenter::updateGameData);
}

// Without an account the request fails as if the server were away. The edit is kept, and goes out after the registration.
void PersonalServerLink::send(int type, void (NetWorkCenter::*call)())
{
    if (getUserUID().empty()) {
        // No network call follows on this path, so the edit is saved here.
        stores.saveSelfLocalData();
        // The failure arrives while the caller is still inside its update call. Whatever waits for
        // the answer has to be in place before the request is made.
        profile.onFail({ type }, 0);
    } else {
        (centre.*call)();
    }
}

// Unlike the edits this does not pass through send(), so it needs no account and leaves the local
// record alone.
void PersonalServerLink::getPlayerInfo(const std::string& uid) { centre.getPlayerInfo(uid); }

// --- What is stored ---------------------------------------------------------------------------------------------------

std::string PersonalServerLink::getUserUID() { return stores.getSelfData()->user_id; }

PersonalPlayerData PersonalServerLink::getSelfData() { return convInfoToDataCenter(*stores.getSelfData()); }

PersonalPlayerData PersonalServerLink::getSelfLocalData() { return convInfoToDataCenter(*stores.getSelfLocalData()); }

PersonalPlayerData PersonalServerLink::getPlayerData(const std::string& uid)
{
    return convInfoToDataCenter(*stores.playersMgr()->getPlayer(uid));
}

std::string PersonalServerLink::getGuildUID() { return stores.getSelfData()->guild_id; }

int PersonalServerLink::getGuildIcon() { return stores.getSelfData()->guild_avatar_id; }

std::string PersonalServerLink::getGuildName() { return stores.getSelfData()->guild_name; }

uint64_t PersonalServerLink::getServerCurrentTime() { return stores.mainData()->getServerTime(); }

// Any value other than 1 counts as still waiting.
bool PersonalServerLink::isUpdateNameSucceed() { return stores.getSelfData()->name_synced == 1; }

bool PersonalServerLink::isUpdateAvatarSucceed() { return stores.getSelfData()->avatar_synced == 1; }

}
