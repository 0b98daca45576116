// One player's profile as the pages show it. The player's own is the config of PersonalData; all others are plain copies.
#pragma once

#include "src/guild/core/dorl_func.h"
#include "src/guild/profile/personal_records.h"

#include <vector>

namespace guild {

class PersonalConfig {
public:
    explicit PersonalConfig(bool isOwn = false) { initPersonalConfig(isOwn); }
    explicit PersonalConfig(const PersonalPlayerData& record) { initByServicePersonalInfo(record); }

    void initPersonalConfig(bool isOwn); // Reads the player's own stored record; does nothing for a blank config.
    void initByServicePersonalInfo(const PersonalPlayerData& record);
    PersonalPlayerData convToGeneralData() const;
    static PersonalPlayerData convToGeneralData(const PersonalConfig& config) { return config.convToGeneralData(); }

    // --- Name and looks. The editor changes the selected values, and saving makes them the current ones. --------------
    bool isUserSelfByUID() const;
    bool isFirstCreate(); // Whether a name has yet to be created.
    bool isFirstEditConfig() const { return avatar == unchosenAvatar; }
    bool canChangeName() const { return PersonalStruct_canChangeNameInfinity || changeNameTimesLeft > 0; }
    PersonalUpdateAvatar looks() const { return { avatar, frame, theme }; }
    void setLooks(const PersonalUpdateAvatar& chosen); // Both the current and the selected values.
    void stageToSelect() { setLooks(looks()); }
    void selectToStage() { setLooks({ selectAvatar, selectFrame, selectTheme }); }
    bool selectEqualToStage() const { return looks() == PersonalUpdateAvatar { selectAvatar, selectFrame, selectTheme }; }

    // --- Progress. The player's own config asks the game, and sends a changed level to the server. --------------------
    int playerLevel(bool noPush = false);
    int playerFirstClearLevel();
    static int playerLevelRequestCounts(); // The level from which guilds are open.
    static std::string playerLevelRequest() { return "Level " + std::to_string(playerLevelRequestCounts()); }
    bool isPlayerIsReachLevelRequest() { return playerLevel() >= playerLevelRequestCounts(); }
    std::string playerIsReachLevelRequest() { return DorlFunc::toString(isPlayerIsReachLevelRequest()); }
    static int energyCounts(int added); // Returns the lives afterwards.
    static int getMaxLife();

    // --- The day of joining. Without one it is today. -----------------------------------------------------------------
    void initPlayerRegisterDataByStamp(uint64_t stamp);
    void initRegisterData();
    std::string playerRegisterYear() { return std::to_string(joinDate().year); }
    std::string playerRegisterMonth() { return DorlFunc::toDataString(joinDate().month); }
    std::string playerRegisterDay() { return std::to_string(joinDate().day); }

    // --- The guild ----------------------------------------------------------------------------------------------------
    void initByGuildInfo();
    void initRoleByGuildInfo(const std::vector<PersonalPlayerData>& members);
    void quitCurrentGuild();
    bool isPlayerIsInGuild() const { return !guildId.empty(); }
    std::string playerIsInGuild() const { return DorlFunc::toString(isPlayerIsInGuild()); }
    std::string guildMemberType(); // The role as scenes name it.
    static std::string guildMemberType(int role);
    static std::string guildMemberTypeInMsg(int role); // The role as the player reads it.

    // --- Guidance. One that the game has switched off counts as finished. ---------------------------------------------
    static bool isFinishPersonalGuidance();
    static bool isFinishOutGuidance();
    static bool isFinishGuidance();
    static void finishPersonalGuidance();
    static void finishOutGuidance();
    static void finishGuidance();

    // --- Names of sheets and pictures. The pictures are loaded, unless `load` is false. --------------------------------
    static std::string userPublicPlist();
    static std::string userAvatarPlist();
    static std::string userFramePlist();
    static std::string userThemePlist();
    static std::string convAvatarPng(int index, bool load = true);
    static std::string convFramePng(int index, bool load = true);
    static std::string convThemePng(int index);
    std::string userAvatarPng() const { return convAvatarPng(avatar); }
    std::string selectAvatarPng() const { return convAvatarPng(selectAvatar); }
    std::string userFramePng() const { return convFramePng(frame); }
    std::string selectFramePng() const { return convFramePng(selectFrame); }
    std::string userThemePng() const { return convThemePng(theme); }
    std::string selectThemePng() const { return convThemePng(selectTheme); }
    std::string userThemeLevelPng() const;
    std::string userThemeTitlePng() const;
    std::string userEditThemePng() const;
    static void releaseSingleRes(); // The pictures of the profile and of the guild.

    bool uidPending = false; // The account had no id yet when the config was read.
    bool firstCreate = false;
    bool initialised = false; // Only the player's own config has this.
    std::string uid;
    std::string name;
    int changeNameTimesLeft = 1;
    int avatar = unchosenAvatar, selectAvatar = unchosenAvatar;
    int frame = 0, selectFrame = 0;
    int theme = 0, selectTheme = 0;
    int firstTryWin = 0;
    DorlFunc::TimeParts registerDate;
    uint64_t registerStamp = 0;
    bool registerDateSet = false;
    int level = 0;
    int lastSentLevel = 0;
    std::string guildId;
    std::string guildName;
    int helpsReceived = 0;
    int helpsMade = 0;
    int role = 0; // 0 none, 1 member, 2 co-leader, 3 leader.
    int guildAvatarId = 2;

private:
    void takeProfile(const PersonalPlayerData& record);
    const DorlFunc::TimeParts& joinDate();
};

}
