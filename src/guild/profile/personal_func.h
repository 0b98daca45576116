// The profile's requests to the server, and the rules that see to it that every player has a name there.
#pragma once

#include "src/guild/profile/personal_data.h"
#include "src/guild/profile/personal_delegate_center.h"

#include <optional>

namespace guild {

class PersonalFunc {
public:
    PersonalFunc(PersonalData& data, PersonalDelegateCenter& delegateCenter) : data(data), delegateCenter(delegateCenter) { }

    // These send what the player's own config holds.
    void updateName(PersonalCallbacks callbacks);
    void updateAvatar(PersonalCallbacks callbacks);
    void updatePlayerInfo(PersonalCallbacks callbacks);
    void updateGameData(PersonalCallbacks callbacks);
    void updateGameData();

    // Takes the name at once. If the server refuses it, the old one comes back; if it can't be reached, the new one stays.
    void changeName(const std::string& name, bool countsAsChange, PersonalCallbacks callbacks);

    void getPlayerInfo(const std::string& uid, PersonalCallbacks callbacks);
    void loadPlayerInfo(const std::string& uid) { delegateCenter.data().getPlayerInfo(uid); }
    void initUserConfigByNet(PersonalCallbacks callbacks);
    void initOthersByLubRank(
        const std::string& uid, std::function<void(const PersonalConfig&)> onSuccess, std::function<void(int code)> onFail);

    void registRandomAccount(); // Does nothing for a player whose name the server knows.
    void createRandomNameAndAvatar(std::function<void()> done = {});
    void reUploadNameAndAvatar(); // Sends again what the server has not confirmed.
    void onAccountRegistered();

    std::function<void()> refreshAllAvatar = [] {};

private:
    void uploadLocalProfile(PersonalCallbacks callbacks);

    PersonalData& data;
    PersonalDelegateCenter& delegateCenter;
    std::optional<double> reUploadingSince;
};

}
