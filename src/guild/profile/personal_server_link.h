// Connects the profile with the guild's stores and with the network centre, and reports the server's answers back to it.
#pragma once

#include "src/guild/profile/personal_delegates.h"

#include <optional>

namespace vestra {
class CustomEventListener;
}

namespace guild {

class DataManager;
class NetWorkCenter;
class PersonalSystem;
class PlayerData;
struct NetWorkEndData;
struct ResultEvent;

PersonalPlayerData convInfoToDataCenter(const PlayerData& player);

// What a level counts for in the guild's score, and all levels up to it together. Hard levels count more.
int levelWeight(int level);
int weightedLevel(int level);

class PersonalServerLink : public PersonalDataDelegate {
public:
    PersonalServerLink(DataManager& stores, NetWorkCenter& centre, PersonalSystem& profile);
    PersonalServerLink(const PersonalServerLink&) = delete;
    ~PersonalServerLink() override;

    void updateUserName(const std::string& name) override;
    void updateAvatar(const PersonalUpdateAvatar& looks) override;
    void updatePlayerInfo(const std::string& name, const PersonalUpdateAvatar& looks) override;
    void updateGameData(const PersonalUpdateGameData& progress) override;
    void getPlayerInfo(const std::string& uid) override;

    std::string getUserUID() override;
    PersonalPlayerData getSelfData() override;
    PersonalPlayerData getSelfLocalData() override;
    PersonalPlayerData getPlayerData(const std::string& uid) override;
    std::string getGuildUID() override;
    int getGuildIcon() override;
    std::string getGuildName() override;
    uint64_t getServerCurrentTime() override;
    bool isUpdateNameSucceed() override;
    bool isUpdateAvatarSucceed() override;

private:
    void listen(const ResultEvent& event, std::function<void(const NetWorkEndData&)> listener);
    void report(const PersonalSystemDataCallback& request, const NetWorkEndData& result);
    void storeLooks(const PersonalUpdateAvatar& looks);
    void send(int type, void (NetWorkCenter::*call)());
    void forgetRefusedName();

    DataManager& stores;
    NetWorkCenter& centre;
    PersonalSystem& profile;
    vestra::RefVector<vestra::CustomEventListener> listeners;
    std::optional<std::string> confirmedName; // Kept while a new name waits for the server's word.
};

}
