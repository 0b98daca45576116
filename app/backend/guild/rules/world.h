// The players and guilds of the local guild server, and the steps that its methods have in common. It takes no lock.
#pragma once

#include "app/backend/guild/refusal.h"
#include "app/backend/guild/rules/guild_state.pb.h"

#include <functional>

namespace backend::guilds {

using namespace kiv_service;

inline constexpr int guildStartLevel = 5;
inline constexpr int eventStartLevel = 8;
inline constexpr int fewestMembersForEvents = 3;
inline constexpr int mostMembers = 30;

int64_t now(); // seconds since 1970
void require(bool condition, ErrorCode otherwise); // throws a Refusal
RewardPack packOf(std::initializer_list<std::pair<ResourceType, int>> rewards);

// Marks something that a player may do only once.
bool hasDone(const Player& player, const std::string& deed);
void doOnce(Player& player, const std::string& deed, ErrorCode whenRepeated);

class World {
public:
    // A change in a chat, for all members or for one player.
    struct Delivery {
        ChatMessage message;
        std::string onlyTo;
    };

    std::string newId(const std::string& kind);

    // --- Players ------------------------------------------------------------------------------------------------------
    Player* findPlayer(const std::string& id);
    Player& player(const std::string& id); // an unknown id becomes a new player, since a client never registers twice
    PlayerInfoResponse profileOf(const Player& player);
    PlayerBasicInfo cardOf(const Player& player);

    // --- Guilds; those that answer a reference refuse what does not exist -----------------------------------------------
    Guild* findGuild(const std::string& id);
    Guild& guild(const std::string& id);
    Guild& guildOf(const Player& member);
    std::vector<Player*> membersOf(const Guild& guild);
    GuildInfo infoOf(const Guild& guild, const std::string& askerId);
    GuildBasicInfo cardOf(const Guild& guild);

    void join(Player& player, Guild& guild, Role role = MEMBER); // withdraws the player's applications
    void leave(Player& member); // the leadership passes on, and an empty guild ends
    void setRole(Player& member, Role role);

    // --- Chat -----------------------------------------------------------------------------------------------------------
    void post(Guild& guild, const Player& sender, MessageType type, const std::function<void(ChatMessage&)>& fillContent);
    void say(const Player& member, const std::string& text);
    void announceUpdate(const ChatMessage& message);
    void deleteMessages(Guild& guild, const std::function<bool(const ChatMessage&)>& fits);

    State state;
    std::vector<Delivery> outbox;
};

}
