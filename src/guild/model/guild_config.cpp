/*
 * Holds what is known of one guild and fills it from server records, local data or random values.
 * The player's edits live in a second set of fields: stageToSelect copies the guild into them and
 * selectToStage writes them back. Joining and quitting overwrite the whole object and then restore
 * the few fields that must survive. Roles are turned into codes and back through one table.
 */
#include "src/guild/model/guild_config.h"

#include "src/guild/core/dorl_func.h"
#include "src/guild/core/guild_text.h"
#include "src/guild/data/players_manager.h"
#include "src/zaroz/tools/lib_texture.h"

#include <algorithm>
#include <array>

namespace guild {

namespace {

// The position is the code, so the order must not change: RoleNone is 0, RoleLeader is 3.
constexpr std::array rolesByCode { RoleNone, RoleMember, RoleViceLeader, RoleLeader };

}

void GuildConfig::initByServiceGuildInfo(const GuildInfoData& record)
{
    guildId = record.guild_id;
    logoId = record.logo_id;
    guildName = record.name;
    guildDesc = record.description;
    // 0 stands for an open guild and 1 for one that is not.
    openType = record.is_open ? 0 : 1;
    levelRequire = record.required_level;
    memberCount = record.member_count;
    memberLimit = record.member_limit;
    totalScore = record.score;
    initByOutActive(record.activity);
    // Can only set the mark. A record without the applied state leaves an earlier one standing.
    isApplied = isApplied || record.guild_state == GuildInfoData::applied;
}

void GuildConfig::initByLocalData(const GuildInfoData& ownGuild)
{
    // An empty id means there is no guild to take over, and everything stays as it was.
    if (ownGuild.guild_id.empty())
        return;
    // The call below may set the mark from the record, but the player's own guild must not change
    // it.
    const bool wasApplied = isApplied;
    initByServiceGuildInfo(ownGuild);
    isApplied = wasApplied;
    stageToSelect();
}

// What the server calls low is shown as the middle grade.
void GuildConfig::initByOutActive(int activity) { activeGrade = activity == 100 ? 2 : activity == 0 ? 1 : 0; }

void GuildConfig::initByMembersUID(const std::vector<std::string>& userIds, PlayersManager& players)
{
    members.clear();
    // Keeps the order of the ids, and an id that occurs twice gives two entries.
    for (const std::string& userId : userIds)
        members.push_back(players.getPlayer(userId));
}

void GuildConfig::joinOtherGuild(const GuildConfig& other)
{
    // Copied before the assignment below, which would otherwise wipe out the player's edits,
    // members and application mark.
    const GuildConfig before = *this;
    *this = other;
    isUserGuild = true;
    selectLogoId = before.selectLogoId;
    selectName = before.selectName;
    selectDesc = before.selectDesc;
    members = before.members;
    isApplied = before.isApplied;
}

void GuildConfig::quitCurrentGuild()
{
    const bool wasApplied = isApplied;
    *this = {};
    // The object still stands for the player's own guild, even while there is none.
    isUserGuild = true;
    isApplied = wasApplied;
    // Set by hand, so these are 0 whatever their defaults are.
    memberCount = memberLimit = totalScore = activeGrade = 0;
}

void GuildConfig::createRandomGuild()
{
    const auto draw = &DorlFunc::getRandomInt;
    guildId = "randomUID" + std::to_string(draw(1000, 10000));
    logoId = draw(1, 110);
    guildName = "Random" + std::to_string(draw(100, 1000));
    guildDesc = "Script" + std::to_string(draw(1000, 10000));
    openType = draw(0, 1);
    levelRequire = 20 * draw(0, 100);
    // Drawn before the member count, which it bounds.
    memberLimit = draw(1, 50);
    memberCount = draw(0, memberLimit);
    totalScore = draw(1000, 10000);
    activeGrade = draw(1, 2);
}

void GuildConfig::createRandomMembers(int count)
{
    members.clear();
    for (int index = 0; index < count; ++index) {
        members.push_back(vestra::makeRef<PlayerData>());
        // With a count of 5 this gives one leader, two deputies and two members. A count of 0 or
        // less leaves the list empty.
        members.back()->role = index == 0 ? RoleLeader : index < 3 ? RoleViceLeader : RoleMember;
    }
}

void GuildConfig::stageToSelect()
{
    selectLogoId = logoId;
    selectName = guildName;
    selectDesc = guildDesc;
    selectOpenType = openType;
    selectLevelRequire = levelRequire;
}

void GuildConfig::selectToStage()
{
    logoId = selectLogoId;
    guildName = selectName;
    guildDesc = selectDesc;
    openType = selectOpenType;
    levelRequire = selectLevelRequire;
}

std::string GuildConfig::guildType() const { return guildText(guildIsOpen() ? "key55" : "key56"); }

// The remainder brings any grade of 0 or more into the range 0 to 2, so 5 reads like 2.
std::string GuildConfig::activeLevel() const { return activeGrade % 3 == 2 ? "高" : activeGrade % 3 == 1 ? "中" : "低"; }

int GuildConfig::getUserRole(const std::string& userId) const
{
    // Stays 0, the code of RoleNone, if the user is not in the list.
    int code = 0;
    for (const auto& member : members) {
        if (member->user_id == userId)
            code = convRoleToDataCenter(static_cast<GuildPlayerRole>(member->role));
    }
    return code;
}

int GuildConfig::convRoleToDataCenter(GuildPlayerRole role)
{
    const auto found = std::ranges::find(rolesByCode, role);
    // A role missing from the table also gets 0.
    return found == rolesByCode.end() ? 0 : static_cast<int>(found - rolesByCode.begin());
}

// Any code yields a valid position: 5 wraps round to 1, and -1 leaves the remainder -1, which is
// raised to 0.
GuildPlayerRole GuildConfig::convRoleToDataCenter(int code) { return rolesByCode[std::max(code % 4, 0)]; }

void GuildConfig::releaseSingleRes() { _LibTexture.removeTexture(_LibTexture.removeSuffix(logoPlist), true); }

GuildLogo GuildConfig::logoAt(int index, bool load)
{
    // Without load, the caller relies on the texture being there already. releaseSingleRes removes
    // it under the same name.
    if (load)
        _LibTexture.loadTexture(_LibTexture.removeSuffix(logoPlist), true, nullptr);
    return guildLogo(index);
}

}
