// The local guild server: all eleven services on one port, with made-up players and team events that run by themselves.
//
// The made-up players' ids are their names. The guilds are "pour-decisions" (open, led by Maple), "tidy-potions" (open from
// level 5, led by Saffron) and "cork-club" (closed, led by Amelie); Clover and Bento have none.
#pragma once

#include "app/backend/backend.h"
#include "app/backend/guild/refusal.h"

namespace backend {

class GuildServer : public Service {
public:
    static GuildServer& addTo(Backend& backend);
    ~GuildServer() override;

    void step() override;
    bool isAtRest() const override;
    void stop() override;

    // --- For tests. A method goes by its bare name, as in "CreateGuild"; "" stands for all that have no script of their own.
    struct Script {
        int refusal = 0; // an error code
        double delay = 0; // seconds on os::clock; a great one is silence
        std::optional<std::string> response; // serialised, in place of the server's own
    };
    void script(const std::string& method, Script script); // for all further calls; {} ends it

    struct Received {
        std::string path;
        std::map<std::string, std::string> metadata;
        std::string request;
    };
    std::vector<Received> takeCalls(); // the last thousand at most

    // Acts as any player, without a connection. Answers the serialised response, or throws a guilds::Refusal.
    std::string perform(const std::string& method, const std::string& request = {});
    void say(const std::string& userId, const std::string& text);
    void pauseMadeUpPlayers(bool paused);
    void cutChatStreams();

private:
    struct Parts;

    explicit GuildServer(Backend& backend);

    const std::unique_ptr<Parts> parts;
};

}
