// The network centre's calls about the account and the server's clock.

#include "platform/base/clock.h"
#include "src/guild/data/main_data.h"
#include "src/guild/data/players_manager.h"
#include "src/guild/network/call_path.h"
#include "src/guild/network/reply_mappers.h"
#include "src/guild_sdk/schema/account.pb.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

namespace guild {

namespace {

// The limits are for a whole run. Each retry waits one step longer than the one before.
constexpr int mostRegistrationRetries = 19;
constexpr int mostStartLevelRetries = 11;
constexpr int retryStepSeconds = 5;

// A template because updateAvatar and updatePlayerInfo fill different request types that have the
// same three setters.
template <typename Request> void setLooks(Request& request, const SelfData& record)
{
    request.set_avatar_id(record.avatar_id);
    request.set_avatar_frame_id(record.avatar_frame_id);
    request.set_theme_id(record.theme_id);
}

}

void NetWorkCenter::verificationServerTime()
{
    // The flag is set only if the time is still unverified, and the reply does not clear it, so a
    // failed call is not repeated from here.
    if (data.mainData()->isTimeVerified() || std::exchange(isServerTimeAsked, true))
        return;
    getClientPtr()->getServerTime(onEngineThread<kiv_service::Timestamp>([this](const auto& reply, const Outcome& outcome) {
        // If the call fails, the seconds of os::clock stand in, so localSelf and the main data get
        // a time either way.
        localSelf.server_time_stamp = outcome.ok ? reply.seconds() : os::clock::wholeSeconds();
        data.mainData()->setServerTime(localSelf.server_time_stamp);
        localSelf.saveData();
    }));
}

void NetWorkCenter::registerAccount()
{
    // An empty user id is what marks an unregistered player. Retries come through here too, so if
    // an id has arrived in the meantime, they fetch the profile instead of registering again.
    if (!serverSelf.user_id.empty()) {
        getPlayerInfo(serverSelf.user_id);
        return;
    }
    kiv_service::RegisterAccountRequest request;
    request.set_user_client_id(TarvikFile::getInstance()->getRandomUUID());
    request.set_user_idfa(TarvikFile::getInstance()->getDeviceId());
    request.set_game_id(TarvikPlatform::getPackageName());
    call(kEventForRegisterAccount, &GuildClient::registerAccount, request, [this](const auto& reply, const Outcome& outcome) {
        if (outcome.ok) {
            serverSelf.user_id = reply.user_id();
            serverSelf.saveData();
            getActivityRequireConditions();
        } else if (registrationRetries < mostRegistrationRetries) {
            // The counter is raised first and one more is added, so the waits run from (1 + 1) * 5
            // = 10 seconds up to (19 + 1) * 5 = 100.
            const auto delay = static_cast<float>((++registrationRetries + 1) * retryStepSeconds);
            later(delay, "NetWorkCenter::registerAccount fail retry", [this] { registerAccount(); });
        }
    });
}

void NetWorkCenter::deleteAccount()
{
    // No reply handler is passed, so this method changes neither serverSelf nor localSelf.
    call(kEventForDeleteAccount, &GuildClient::deleteAccount, ownRequest<kiv_service::UserIdRequest>());
}

void NetWorkCenter::getActivityRequireConditions()
{
    // Until a call succeeds, the conditions keep their earlier values; isDefault turns false only
    // together with the server's numbers.
    const auto step = [this](const kiv_service::ActivityStartLevelResponse& reply, const Outcome& outcome) {
        if (outcome.ok) {
            *data.getActivityConditions() = {
                .guildLevel = reply.guild_start_level(),
                .battleLevel = reply.team_battle_start_level(),
                .treasureLevel = reply.team_treasure_start_level(),
                .otherLevel = reply.spare_start_level(),
                .battleMemberLimit = reply.team_battle_member_limit(),
                .isDefault = false,
            };
        } else if (startLevelRetries < mostStartLevelRetries) {
            // Waits 5 seconds before the first retry and 11 * 5 = 55 before the last.
            later(static_cast<float>(++startLevelRetries * retryStepSeconds), {}, [this] { getActivityRequireConditions(); });
        }
    };
    call(kEventFor_getActivityStartLevel, &GuildClient::getActivityStartLevel, kiv_service::ActivityStartLevelRequest(), step);
}

void NetWorkCenter::getPlayerInfo(const std::string& userId)
{
    // The own profile is not fetched while serverSelf has no nickname, so for a registered player
    // without one registerAccount does nothing.
    if (userId == serverSelf.user_id && serverSelf.nickname.empty())
        return;
    kiv_service::UserIdRequest request;
    request.set_user_id(userId);
    // Noted before the call and erased in the reply whatever its outcome, so
    // getPlayerInfoUnlessAsked holds back only while an answer is due. A direct call to
    // getPlayerInfo does not look at the set.
    playersAskedFor.insert(userId);
    neverDrop(kEventForUgetPlayerInfo);
    call(
        kEventForUgetPlayerInfo, &GuildClient::getPlayerInfo, request, [this, userId](const auto& reply, const Outcome& outcome) {
            playersAskedFor.erase(userId);
            auto& result = delegate.recordOf<PlayerInfoEndData>(kEventForUgetPlayerInfo);
            result.userId = userId;
            auto& player = result.playerData;
            // After a failure the result still names the player but has a null record, which
            // replaces the one from an earlier call.
            player = outcome.ok ? recordFrom<PlayerData>(reply) : nullptr;
            if (!player)
                return;
            // The id comes from the request, and has to be in place before the record goes to the
            // players manager.
            player->user_id = userId;
            data.playersMgr()->addPlayer(player, false);
            if (userId == serverSelf.user_id) {
                takeOwnProfile(reply);
                // takeOwnProfile does not save serverSelf itself, so it is done here. The update
                // calls leave that to setSynced.
                serverSelf.saveData();
            }
        });
}

void NetWorkCenter::getPlayerInfoUnlessAsked(const std::string& userId)
{
    if (!playersAskedFor.contains(userId))
        getPlayerInfo(userId);
}

// --- Updates. The server's record takes the edit at once, and stays marked as not synced until the server confirms it. ----

void NetWorkCenter::updateUserName()
{
    // While a call is in flight, another one is ignored and leaves the records and flags as they
    // are.
    if (isInFlight(kEventForUpdateUserName))
        return;
    serverSelf.nickname = localSelf.nickname;
    // Cleared before the request goes out and set again only in the reply handler, so the edit
    // stays marked in both records if no confirmation comes.
    setSynced({ &SelfData::name_synced }, 0);

    auto request = ownRequest<kiv_service::PlayerUserNameRequest>();
    request.set_nickname(localSelf.nickname);
    request.set_user_country(localSelf.country);
    call(kEventForUpdateUserName, &GuildClient::updateUsernameInfo, request, [this](const auto& reply) {
        takeOwnProfile(reply);
        setSynced({ &SelfData::name_synced }, 1);
    });
}

void NetWorkCenter::updateAvatar()
{
    if (isInFlight(kEventForUpdateAvatar))
        return;
    // This must come before setSynced, which saves serverSelf; the other way round, the old looks
    // would be saved.
    takeLocalLooks();
    setSynced({ &SelfData::avatar_synced }, 0);

    auto request = ownRequest<kiv_service::PlayerAvatarRequest>();
    setLooks(request, localSelf);
    call(kEventForUpdateAvatar, &GuildClient::updateAvatar, request, [this](const auto& reply) {
        takeOwnProfile(reply);
        setSynced({ &SelfData::avatar_synced }, 1);
    });
}

void NetWorkCenter::updatePlayerInfo()
{
    if (isInFlight(kEventFor_UpdatePlayerInfo))
        return;
    takeLocalLooks();
    // One request carries both the name and the looks, so both flags fall and rise together.
    setSynced({ &SelfData::name_synced, &SelfData::avatar_synced }, 0);

    auto request = ownRequest<kiv_service::PlayerInfoRequest>();
    request.set_nickname(localSelf.nickname);
    setLooks(request, localSelf);
    call(kEventFor_UpdatePlayerInfo, &GuildClient::updatePlayerInfo, request, [this](const auto& reply) {
        takeOwnProfile(reply);
        setSynced({ &SelfData::name_synced, &SelfData::avatar_synced }, 1);
    });
}

void NetWorkCenter::updateGameData()
{
    if (serverSelf.user_id.empty())
        return;
    auto request = ownRequest<kiv_service::GameDataRequest>();
    request.set_level(localSelf.level);
    request.set_first_try_win(localSelf.first_try_win);
    request.mutable_last_login_timestamp()->set_seconds(static_cast<int64_t>(localSelf.server_time_stamp));
    request.set_weighted_level(localSelf.score_total);
    request.set_level_weight(localSelf.last_level_score);
    // Unlike the profile edits above, this leaves serverSelf with its old values until the reply
    // comes, and no synced flag is involved.
    call(kEventForUpdateGameData, &GuildClient::updateGameData, request, [this](const auto&) {
        serverSelf.level = localSelf.level;
        serverSelf.first_try_win = localSelf.first_try_win;
        serverSelf.score_total = localSelf.score_total;
        serverSelf.last_level_score = localSelf.last_level_score;
        serverSelf.server_time_stamp = localSelf.server_time_stamp;
        serverSelf.extra_time_stamp = localSelf.extra_time_stamp;
        serverSelf.saveData();
    });
}

// A profile may tell of a change of guild, but that concerns the chat and the other stores too. So it is left to the check.
void NetWorkCenter::takeOwnProfile(const kiv_service::PlayerInfoResponse& profile)
{
    // The guild id is put back after fill, so checkCurrentGuild still finds the old one. With A
    // stored and B in the profile, serverSelf keeps A and the check is started; an empty id in the
    // profile counts as a difference too.
    const std::string guildId = serverSelf.guild_id;
    fill(serverSelf, profile);
    serverSelf.guild_id = guildId;
    if (profile.guild_id() != guildId)
        checkCurrentGuild();
}

// Changes serverSelf in memory only. Both callers go on to setSynced, which saves it.
void NetWorkCenter::takeLocalLooks()
{
    serverSelf.avatar_id = localSelf.avatar_id;
    serverSelf.avatar_frame_id = localSelf.avatar_frame_id;
    serverSelf.theme_id = localSelf.theme_id;
}

// Takes pointers to the flag fields, so one call can set several of them in both records. Each
// record is saved once, after all its flags are set, along with any other changes made to it
// before.
void NetWorkCenter::setSynced(std::initializer_list<int SelfData::*> flags, int value)
{
    for (SelfData* record : { &serverSelf, &localSelf }) {
        for (const auto flag : flags)
            record->*flag = value;
        record->saveData();
    }
}

}
