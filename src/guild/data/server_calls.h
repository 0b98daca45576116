// What the stores ask the guild server for by themselves. The network centre makes these calls.
#pragma once

#include "src/guild/chat/chat_connection.h"

namespace guild {

class ServerCalls : public ChatStream {
public:
    virtual void verificationServerTime() = 0;
    virtual void getPlayerInfoUnlessAsked(const std::string& userId) = 0;
    virtual void claimEnergy(const std::string& eventId) = 0;
    virtual void collectTeamBattleItem() = 0;
    virtual void collectTeamTreasureItem() = 0;
};

// The network centre is made after the stores, so they ask for it only when they need it.
using ServerAccess = std::function<ServerCalls&()>;

}
