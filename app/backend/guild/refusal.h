// How the local guild server says no. The client gets the code in the status's message, as {"code": 40001}.
#pragma once

namespace backend::guilds {

// Unscoped, so that a value converts to the plain int in Refusal and in a test's script. Zero must
// stay unused: a script takes it to mean no refusal.
enum ErrorCode {
    UserNotRegistered = 40000,
    UserNotInGuild = 40001,
    GuildNotFound = 40002,
    NoActivity = 40003,
    UserCannotJoinActivity = 40008,
    InvalidUsername = 41001,
    NoChanceToChangeName = 41002,
    UserProfileNotFound = 41003,
    InvalidGameData = 41004,
    UserAlreadyInGuild = 42001,
    UserLevelNotEnough = 42003,
    GuildIsFull = 42004,
    InvalidMinimumLevel = 42006,
    GuildApplicationExists = 42007,
    InvalidGuildName = 43010,
    InvalidGuildDescription = 43011,
    AuthorityNotEnough = 43012,
    ApplicationNotFound = 43013,
    RoleLimitExceeded = 43014,
    TargetHasNoRole = 43015,
    RequestCoolsDown = 45000,
    TooManyPendingEnergy = 45001,
    RequestEnergyFull = 45002,
    NotEnoughEnergy = 45003,
    RequestNotFound = 45004,
    NoRewardsAvailable = 46015,
    CannotFindTeamBattle = 46016,
    TeamBattleNotStarted = 46017,
    GuildNotEnoughMembers = 46019,
    TeamTreasureNotFound = 47000,
    ItemNotEnough = 47001,
    ChestAlreadyClaimed = 47002,
    TeamTreasureNotStarted = 47004,
    ChestNotFound = 47005,
    InvalidPackageId = 48000,
    AlreadyClaimed = 48001,
};

// Ends a method from any depth. GuildServer's answer() catches it and finishes the call as
// Refused, while GuildServer::perform() lets it through to the test. It does not derive from
// std::exception, so a handler for that type misses it.
struct Refusal {
    int code;
};

}
