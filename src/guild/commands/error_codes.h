// The server's error codes to which the pages react. DorlFunc::errCodeConv() has the texts of all.
#pragma once

namespace guild {

enum GuildErrorCode : int {
    NotInGuild = 40001,
    GuildNotFound = 40002,
    NoCurrentGuild = 40010,
    NotInGuildLocally = 41012, // The network centre's own code.
    AlreadyInGuild = 42001,
    LevelTooLow = 42003,
    GuildIsFull = 42004,
    HasBeenKicked = 42005,
    ApplicationExists = 42007,
    ApplicationNotFound = 43013,
    LifeRequestNotFound = 45004,
    LifeRequestClosed = 45005,
};

constexpr bool meansNotInGuild(int code) { return code == NotInGuild || code == NotInGuildLocally; }
constexpr bool meansRequestIsGone(int code)
{
    return code == ApplicationNotFound || code == LifeRequestNotFound || code == LifeRequestClosed;
}

}
