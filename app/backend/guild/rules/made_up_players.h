// Twenty players who keep the guilds alive. They call the same methods as real ones, and make up no missed time.
#pragma once

#include "app/backend/guild/rules/world.h"

#include <map>

namespace backend::guilds {

class MadeUpPlayers {
public:
    explicit MadeUpPlayers(World& world) : world(world) { }

    void populate(); // an empty world
    bool act(); // whether anybody did something

private:
    using Members = std::vector<Player*>;

    void winLevel(Guild& guild, const Members& members);
    void answer(Guild& guild, const Members& members);
    void giveLife(Guild& guild, const Members& members);
    void askForLives(Guild& guild, const Members& members);
    void acceptApplication(Guild& guild, const Members& members);
    void buyWelcomeGift(Guild& guild, const Members& members);
    void court(Guild& guild);

    bool isDue(const std::string& habit, const Guild& guild, int everySeconds);
    bool isReal(const std::string& userId) { return !world.player(userId).is_made_up(); }
    template <typename Request> void perform(const Player& player, const char* method, Request request);

    World& world;
    std::map<std::string, int64_t> lastTimes; // by habit and guild
    bool hasActed = false;
};

}
