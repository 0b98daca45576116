// The game's entry into the guild feature. So far it signs the player in and keeps the account in step with the server.
#pragma once

namespace guild {

class DataManager;
class NetWorkCenter;

class GuildSystemManager {
public:
    static GuildSystemManager* getInstance();
    GuildSystemManager(DataManager& data, NetWorkCenter& centre) : data(data), centre(centre) { }

    void applicationStart();
    void onEnterMainView(); // Sends a name or an avatar again that the server has not confirmed.

    static bool isChatOn();
    static void changeChatMode();

private:
    DataManager& data;
    NetWorkCenter& centre;
};

}
