/*
 * Holds one player's profile: name, looks, help counts, day of joining and guild.
 * initPersonalConfig() fills it for the player at this device and initByServicePersonalInfo() from
 * a record of the server; both go through takeProfile(). The former also sets initialised, after
 * which the level and the first-try wins are read from the game at each request and the fields are
 * mere copies. The guidance marks lie in UserDefaults and not in the object, so every config sees
 * the same ones.
 */
#include "src/guild/profile/personal_config.h"

#include "platform/engine/file/user_defaults.h"
#include "src/engine_ext/text/localization_mgr_v2.h"
#include "src/guild/profile/personal_director.h"

namespace guild {

namespace {

constexpr const char* personalGuidanceKey = "GuildSystem_GuildPersonalGuidanceFinish";
constexpr const char* outsideGuidanceKey = "GuildSystem_GuildOutGuidanceFinish";
constexpr const char* insideGuidanceKey = "GuildSystem_GuildGuidanceFinish";

// The values are compared with stored roles and index the table of words, so the order must stay:
// 0 outsider, 1 member, 2 coLeader, 3 leader.
enum ProfileRole { outsider, member, coLeader, leader, roleCount };

PersonalDelegateCenter& delegates() { return PersonalDirector::getDirector()->delegateCenter; }

// A guidance that is switched off counts as over without being marked, so it can still appear once
// it is switched on.
bool isGuidanceOver(bool isEnabled, const char* key)
{
    return !isEnabled || vestra::UserDefaults::getInstance()->getBoolForKey(key, false);
}

void markGuidanceOver(const char* key) { vestra::UserDefaults::getInstance()->setBoolForKey(key, true); }

}

// Leaves the config of another player untouched. Without an id or a name the player counts as new:
// the day of joining becomes today, and neither the guild fields nor the guidance marks are
// filled.
void PersonalConfig::initPersonalConfig(bool isOwn)
{
    if (!isOwn)
        return;
    const PersonalPlayerData record = delegates().data().getSelfData();
    initialised = true;
    uidPending = record.userId.empty();
    uid = record.userId;
    if (uidPending || record.nickname.empty()) {
        firstCreate = true;
        initRegisterData();
        return;
    }
    takeProfile(record);
    initByGuildInfo();
    // A stored name shows that the personal guidance is behind the player, and membership shows
    // the same for the two of the guild. Marking them here spares a known player the guidance
    // where UserDefaults is still empty, as after a new installation.
    finishPersonalGuidance();
    if (isPlayerIsInGuild()) {
        finishOutGuidance();
        finishGuidance();
    }
}

void PersonalConfig::initByServicePersonalInfo(const PersonalPlayerData& record)
{
    takeProfile(record);
    // These fields come from the record, while initPersonalConfig() leaves them to the game and
    // the delegates. As initialised is not set here, playerLevel() on a fresh config returns this
    // level.
    uid = record.userId;
    level = record.level;
    firstTryWin = record.firstTryWin;
    guildId = record.guildId;
    role = record.role;
    guildName = record.guildName;
    guildAvatarId = record.guildAvatarId;
}

void PersonalConfig::takeProfile(const PersonalPlayerData& record)
{
    name = record.nickname;
    changeNameTimesLeft = record.changeNameTimesLeft;
    setLooks({ record.avatarId, record.avatarFrameId, record.themeId });
    initPlayerRegisterDataByStamp(record.joinGameTimestamp);
    helpsReceived = record.helpsReceived;
    helpsMade = record.helpsMade;
}

PersonalPlayerData PersonalConfig::convToGeneralData() const
{
    return {
        .nickname = name,
        .level = level,
        .avatarId = avatar,
        .joinGameTimestamp = registerStamp,
        .avatarFrameId = frame,
        .firstTryWin = firstTryWin,
        .changeNameTimesLeft = changeNameTimesLeft,
        .helpsMade = helpsMade,
        .helpsReceived = helpsReceived,
        .userId = uid,
        .themeId = theme,
        .guildId = guildId,
        .role = role,
        .guildName = guildName,
        .guildAvatarId = guildAvatarId,
    };
}

// --- Name and looks ---------------------------------------------------------------------------------------------------

bool PersonalConfig::isUserSelfByUID() const { return delegates().data().getUserUID() == uid; }

// Once a name is there the flag falls, and clearing the name does not raise it again; only
// initPersonalConfig() does.
bool PersonalConfig::isFirstCreate()
{
    firstCreate = firstCreate && name.empty();
    return firstCreate;
}

// The selection starts from what is worn, so a pick not yet saved is lost when a record is taken
// over.
void PersonalConfig::setLooks(const PersonalUpdateAvatar& chosen)
{
    avatar = selectAvatar = chosen.avatarId;
    frame = selectFrame = chosen.avatarFrameId;
    theme = selectTheme = chosen.themeId;
}

// --- Progress ---------------------------------------------------------------------------------------------------------

int PersonalConfig::playerLevel(bool noPush)
{
    if (!initialised)
        return level;
    level = delegates().game().getLevelID();
    // The new level is noted before the push, so a call back into this method would not push
    // again. From 11 to 12 there is one push, and the next call at 12 is silent. The level is
    // noted even with noPush.
    if (std::exchange(lastSentLevel, level) != level && !noPush)
        PersonalDirector::getDirector()->func.updateGameData();
    return level;
}

int PersonalConfig::playerFirstClearLevel()
{
    if (initialised)
        firstTryWin = delegates().game().getUserOnceClearLevel();
    return firstTryWin;
}

int PersonalConfig::playerLevelRequestCounts() { return delegates().data().getGuildSystemAvtiveLevel(); }

int PersonalConfig::energyCounts(int added) { return delegates().game().addLife(added, PersonalPlacementType::lives); }

int PersonalConfig::getMaxLife() { return delegates().game().getMaxLife(); }

// --- The day of joining -----------------------------------------------------------------------------------------------

void PersonalConfig::initPlayerRegisterDataByStamp(uint64_t stamp)
{
    registerStamp = stamp;
    registerDate = DorlFunc::getDateTime(stamp);
    registerDateSet = stamp != 0; // A record that the server has never filled in does not date from 1970.
}

void PersonalConfig::initRegisterData()
{
    registerStamp = delegates().data().getServerCurrentTime();
    registerDate = DorlFunc::getDateTime(DorlFunc::getCurrentLocalTime());
    registerDateSet = true;
}

const DorlFunc::TimeParts& PersonalConfig::joinDate()
{
    // With no known day the present one is taken, which also overwrites registerStamp. The flag is
    // then set, so later calls return the same date.
    if (!registerDateSet)
        initRegisterData();
    return registerDate;
}

// --- The guild --------------------------------------------------------------------------------------------------------

void PersonalConfig::initByGuildInfo()
{
    guildId = delegates().data().getGuildUID();
    guildAvatarId = delegates().data().getGuildIcon();
    guildName = delegates().data().getGuildName();
}

void PersonalConfig::initRoleByGuildInfo(const std::vector<PersonalPlayerData>& members)
{
    // A player who is not in the list counts as an ordinary member. uid must be set before, as it
    // picks the record.
    role = member;
    for (const PersonalPlayerData& record : members) {
        if (record.userId == uid)
            role = record.role;
    }
}

void PersonalConfig::quitCurrentGuild()
{
    guildId.clear();
    guildName.clear();
    role = outsider;
    guildAvatarId = 0;
}

std::string PersonalConfig::guildMemberType()
{
    // The player's own role is asked for only while it is still outsider inside a guild, which
    // means that it has not been filled in yet.
    if (isUserSelfByUID() && isPlayerIsInGuild() && role == outsider)
        role = delegates().guild().getGuildMemberTypeInt();
    role = isPlayerIsInGuild() && role > 0 ? role % roleCount : outsider;
    return guildMemberType(role);
}

std::string PersonalConfig::guildMemberType(int role)
{
    static constexpr const char* words[roleCount] = { "未加入人员", "普通成员", "副管理员", "管理员" };
    // The remainder keeps the index inside the table: 6 gives 2, and 4 gives 0. Negative roles
    // need the test before it, since -1 % 4 is -1 in C++.
    return words[role > 0 ? role % roleCount : outsider];
}

std::string PersonalConfig::guildMemberTypeInMsg(int role)
{
    // Outsiders, members and negative roles all end here. Of the rest, 3 takes key60 and 2 takes
    // key61.
    if (role % roleCount < coLeader)
        return "Member";
    return LocalizationMgrV2::getInstance()->getString(role % roleCount == leader ? "key60" : "key61", profileTexts);
}

// --- Guidance ---------------------------------------------------------------------------------------------------------

bool PersonalConfig::isFinishPersonalGuidance()
{
    return isGuidanceOver(delegates().game().isEnablePersonalGuidance(), personalGuidanceKey);
}

bool PersonalConfig::isFinishOutGuidance()
{
    return isGuidanceOver(delegates().game().isEnableGuildOutsideGuidance(), outsideGuidanceKey);
}

bool PersonalConfig::isFinishGuidance()
{
    return isGuidanceOver(delegates().game().isEnableGuildInsideGuidance(), insideGuidanceKey);
}

void PersonalConfig::finishPersonalGuidance() { markGuidanceOver(personalGuidanceKey); }

void PersonalConfig::finishOutGuidance() { markGuidanceOver(outsideGuidanceKey); }

void PersonalConfig::finishGuidance() { markGuidanceOver(insideGuidanceKey); }

// --- Pictures ---------------------------------------------------------------------------------------------------------

std::string PersonalConfig::userPublicPlist() { return PersonalPlistAndPng::personalPublicPlist(); }

std::string PersonalConfig::userAvatarPlist() { return PersonalPlistAndPng::personalAvatarPlist(); }

std::string PersonalConfig::userFramePlist() { return PersonalPlistAndPng::personalFramePlist(); }

std::string PersonalConfig::userThemePlist() { return PersonalPlistAndPng::personalThemePlist(); }

std::string PersonalConfig::convAvatarPng(int index, bool load)
{
    // Without load the name comes from the director's data, which releaseSingleRes() below tells
    // to let go of its resources.
    return load ? PersonalPlistAndPng::personalAvatar(index) : PersonalDirector::getDirector()->data.personalAvatar(index);
}

std::string PersonalConfig::convFramePng(int index, bool load)
{
    return load ? PersonalPlistAndPng::personalFrame(index) : PersonalDirector::getDirector()->data.personalFrame(index);
}

std::string PersonalConfig::convThemePng(int index) { return PersonalPlistAndPng::personalTheme(index); }

std::string PersonalConfig::userThemeLevelPng() const { return PersonalPlistAndPng::personalThemeLevel(theme); }

std::string PersonalConfig::userThemeTitlePng() const { return PersonalPlistAndPng::personalThemeTitle(theme); }

std::string PersonalConfig::userEditThemePng() const { return PersonalPlistAndPng::personalThemeEdit(theme); }

void PersonalConfig::releaseSingleRes()
{
    PersonalDirector::getDirector()->data.releaseSingleRes();
    delegates().guild().releaseGuildSingleRes();
}

}
