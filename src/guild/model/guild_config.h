// One guild as the pages show it.
#pragma once

#include "src/guild/model/guild_logo.h"
#include "src/guild/records/guild_info_data.h"
#include "src/guild/records/player_data.h"

namespace guild {

class PlayersManager;

class GuildConfig {
public:
    static constexpr const char* publicPlist = "guild_team_ui.plist";
    static constexpr const char* logoPlist = "guild_icon.plist";
    static constexpr const char* noLogoPng = "tu_icon_noteam.png";

    GuildConfig() = default;
    explicit GuildConfig(const GuildInfoData& record) { initByServiceGuildInfo(record); }

    void initByServiceGuildInfo(const GuildInfoData& record);
    void initByLocalData(const GuildInfoData& ownGuild); // Changes nothing while the player has no guild.
    void initByOutActive(int activity);
    void initByMembersUID(const std::vector<std::string>& userIds, PlayersManager& players);
    void joinOtherGuild(const GuildConfig& other);
    void quitCurrentGuild();
    void createRandomGuild(); // For trying pages out without a server.
    void createRandomMembers(int count);

    // The settings popups edit the first set of fields, and keep what was last saved in the second.
    void stageToSelect();
    void selectToStage();

    bool guildIsOpen() const { return openType % 2 == 0; }
    bool isFull() const { return memberCount == memberLimit; }
    std::string guildTypeString() const { return guildIsOpen() ? "Open" : "Closed"; }
    std::string guildType() const; // The same in the player's language.
    std::string activeLevel() const;
    int getUserRole(const std::string& userId) const;

    // The pages number the roles 1 (member), 2 (vice leader) and 3 (leader).
    static constexpr int memberCode = 1, coLeaderCode = 2;
    static int convRoleToDataCenter(GuildPlayerRole role);
    static GuildPlayerRole convRoleToDataCenter(int code);

    // The pictures of a logo index. All are in one sheet, which these load if asked to.
    static std::string guildConvLogoPng(int index, bool load) { return logoAt(index, load).logoPng; }
    static std::string guildConvLogoBackgroundPng(int index, bool load) { return logoAt(index, load).backgroundPng; }
    static std::string guildConvFramePng(int index, bool load) { return logoAt(index, load).framePng; }
    static void releaseSingleRes();
    std::string guildLogoPng() const { return guildConvLogoPng(logoId, true); }
    std::string guildLogoBackgroundPng() const { return guildConvLogoBackgroundPng(logoId, true); }
    std::string guildFramePng() const { return guildConvFramePng(logoId, true); }
    std::string guildSelectLogoPng() const { return guildConvLogoPng(selectLogoId, true); }
    std::string guildSelectLogoBackgroundPng() const { return guildConvLogoBackgroundPng(selectLogoId, true); }
    std::string guildSelectFramePng() const { return guildConvFramePng(selectLogoId, true); }

    bool isUserGuild = false;
    std::string guildId;
    int logoId = 0, selectLogoId = 0;
    std::string guildName, selectName;
    std::string guildDesc, selectDesc;
    int openType = 0, selectOpenType = 0; // 0 is open, and 1 is closed.
    int levelRequire = 0, selectLevelRequire = 0;
    int memberCount = 10;
    int memberLimit = 50;
    int totalScore = 1000;
    int activeGrade = 2;
    vestra::RefVector<PlayerData> members;
    bool isApplied = false;

private:
    static GuildLogo logoAt(int index, bool load);
};

}
