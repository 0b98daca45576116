// The plain records that the profile exchanges with the game, and its build switches.
#pragma once

#include <cstdint>
#include <string>

namespace guild {

inline bool PersonalStruct_canChangeNameInfinity = true;
inline bool PersonalStruct_generateRandomNameAndAvatar = true;
inline bool PersonalStruct_usingPersonalGuidance = false;
inline bool PersonalStruct_doubleCheckNameChange = false; // A new name has to be typed twice.

constexpr int unchosenAvatar = -2;
constexpr const char* profileTexts = "个人系统多语言_基础.lan";

struct PersonalPlayerData {
    bool operator==(const PersonalPlayerData&) const = default;

    std::string nickname {};
    int level = 0;
    int avatarId = 0;
    uint64_t joinGameTimestamp = 0;
    int avatarFrameId = 0;
    int firstTryWin = 0;
    int changeNameTimesLeft = 0;
    int helpsMade = 0;
    int helpsReceived = 0;
    std::string userId {};
    int themeId = 0;
    std::string guildId {};
    int role = 0; // 0 none, 1 member, 2 co-leader, 3 leader.
    std::string guildName {};
    int guildAvatarId = 0;
};

struct PersonalUpdateAvatar {
    bool operator==(const PersonalUpdateAvatar&) const = default;

    int avatarId = 0;
    int avatarFrameId = 0;
    int themeId = 0;
};

struct PersonalUpdateGameData {
    int level = 0;
    int firstTryWin = 0;
    int changeNameTimesLeft = 0;
    uint64_t joinGameTimestamp = 0;
    uint64_t currentTime = 0;
};

// Says which request the server has answered.
struct PersonalSystemDataCallback {
    enum Type { UpdateName, UpdateAvatar, UpdatePlayerInfo, UpdateGameData, GetPlayerInfo, typeCount };

    int type = UpdateName;
    std::string userId {}; // Only for GetPlayerInfo, of which several may be out at once.
};

enum class PersonalPlacementType { coinsGained, coinsSpent, lives };

}
