/*
 * Starts the server calls of the guild pages and brings the page model in step with the answers. A
 * command first puts a listener for the result on the caller's node through listen(), and only
 * then starts the call on the network centre. When the answer comes, the command's own steps read
 * the data managers, update the model and tell the observer, and the caller's callback runs after
 * them. preceded() builds these chains. A change of the player's own guild goes through
 * takeOwnGuild() and forgetGuild(), so that model and observer change together.
 */
#include "src/guild/commands/guild_func.h"

#include "platform/engine/scene/node.h"
#include "src/guild/commands/error_codes.h"
#include "src/guild/data/chat_data_manager.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/data/guild_data_manager.h"
#include "src/guild/data/players_manager.h"
#include "src/guild/network/net_work_center.h"

namespace guild {

namespace {

constexpr int leaderboardRows = 1000;

// An answer that the player has no guild is news to be applied to the model. Any other failure
// says nothing about the guild and must leave the model as it is.
bool saysThereIsNoGuild(const NetWorkEndData& result) { return !result.isSuccess && meansNotInGuild(result.errorCode); }

}

// The four references are kept, so their objects must outlive this one. The model is filled from
// the data manager's record at once, before any call is answered.
GuildFunc::GuildFunc(GuildData& model, GuildObserver& observer, DataManager& data, NetWorkCenter& centre)
    : model(model)
    , observer(observer)
    , data(data)
    , centre(centre)
{
    model.userGuildConfig.isUserGuild = true;
    model.userGuildConfig.initByLocalData(*data.guildMgr()->getGuildServerData());
}

// --- Membership -------------------------------------------------------------------------------------------------------

void GuildFunc::createGuild(const Caller& caller)
{
    listen(kEventForCreateGuild, Hear::Always, preceded(caller, [this] { restartPoll(); }));
    // saveSettings() does not write the logo and the name, so they must be in the local record
    // before it saves that record.
    data.guildMgr()->getGuildLocalData()->logo_id = model.userGuildConfig.logoId;
    data.guildMgr()->getGuildLocalData()->name = model.userGuildConfig.guildName;
    saveSettings();
    centre.createGuild();
}

// The call takes no settings as arguments. They travel through the local record, so saveSettings()
// has to run before it.
void GuildFunc::updateGuildSettings(const Caller& caller)
{
    listen(kEventForUpdateGuildSettings, Hear::Always, caller);
    saveSettings();
    centre.updateGuildSettings();
}

void GuildFunc::assignRole(const std::string& userId, int roleCode, const Caller& caller)
{
    listen(kEventForAssignRole, Hear::Always, caller);
    centre.assignRole(userId, GuildConfig::convRoleToDataCenter(roleCode));
}

void GuildFunc::revokeRole(const std::string& userId, const Caller& caller)
{
    listen(kEventForRevokeRole, Hear::Always, caller);
    centre.revokeRole(userId);
}

void GuildFunc::removeMember(const std::string& userId, const Caller& caller)
{
    listen(kEventForRemoveMember, Hear::Always, caller);
    centre.removeMember(userId);
}

void GuildFunc::respondToJoinRequest(const std::string& applicationId, bool accept, const Caller& caller)
{
    // The chat manager works off its deleted message on success only, and before the caller's
    // onSuccess, so a page that redraws there finds the chat up to date.
    listen(kEventForRespondToJoinRequest, Hear::Once, preceded(caller, [this] { data.chatMgr()->processLastDeleteMessage(); }));
    centre.respondToJoinRequest(applicationId, accept);
}

void GuildFunc::checkGuildModuleStartConfig(const Caller& caller)
{
    listen(kEventForCheckGuildModuleStartConfig, Hear::Always, caller);
    centre.checkGuildModuleStartConfig();
}

void GuildFunc::checkCurrentGuild(const Caller& caller)
{
    // An answer of "no guild" is applied like a success, but it still ends in caller.onFail,
    // because listen() goes by isSuccess alone.
    listen(kEventForCheckCurrentGuild, Hear::Once, caller, [this](const NetWorkEndData& result) {
        if (result.isSuccess || saysThereIsNoGuild(result)) {
            takeOwnGuild();
            observer.initConfigByGuildInfo();
        }
    });
    centre.checkCurrentGuild();
}

// Two calls in a row: the check of the guild, then its members. The profile is told last, after
// the members are in the model. Without a guild there are no members to load, so the profile is
// told at once and caller.onFail follows. Other failures change nothing and go straight to
// caller.onFail.
void GuildFunc::checkCurrentGuildAndInit(const Caller& caller)
{
    const auto tellProfile = [this] {
        observer.initConfigByGuildInfo();
        observer.initRoleByGuildInfo(model.userGuildConfig.getUserRole(ownUserId()));
    };
    const auto loadMembers = [this, caller, tellProfile] {
        takeOwnGuild();
        loadOwnMembers(preceded(caller, tellProfile));
    };
    listen(kEventForCheckCurrentGuild, Hear::Once, { caller.node, loadMembers, caller.onFail },
        [this, tellProfile](const NetWorkEndData& result) {
            if (saysThereIsNoGuild(result)) {
                takeOwnGuild();
                tellProfile();
            }
        });
    centre.checkCurrentGuild();
}

void GuildFunc::switchGuild(const std::string& guildId, const Caller& caller)
{
    // On success the order is: this step, the caller's onSuccess, then the refresh of the ranks.
    // The old guild is therefore gone from the model before the page looks at it.
    listen(kEventFor_switchGuild, Hear::Once, preceded(followedByRanks(caller), [this] {
        forgetGuild();
        restartPoll();
        observer.clearMainIcon();
        centre.getGuildChatNotification();
    }));
    // The chat is cleared without waiting for the answer, so it is empty even if the switch fails.
    clearChat();
    centre.switchGuild(guildId);
}

// The chat is cleared, stopped and left right away, while the guild itself is forgotten only once
// the server has agreed. After a failure the model still holds the guild.
void GuildFunc::quitCurrentGuild(const Caller& caller)
{
    listen(kEventForQuitCurrentGuild, Hear::Once, preceded(followedByRanks(caller), [this] {
        centre.stopGuildChatNotification();
        forgetGuild();
        observer.clearMainIcon();
    }));
    clearChat();
    stopGuildChatNotification();
    observer.clearMainIcon();
    data.chatMgr()->leaveChatMessageView();
    centre.quitCurrentGuild();
}

void GuildFunc::applyToJoinGuild(const std::string& guildId, const Caller& caller)
{
    listen(kEventForApplyToJoinGuild, Hear::Once, preceded(followedByRanks(caller), [this] {
        restartPoll();
        centre.getGuildChatNotification();
    }));
    model.clearMessages();
    centre.applyToJoinGuild(guildId);
}

// A guild may stand in both page lists, so both are searched. Marks set earlier stay, since the
// flag is only ever added to. The recommended records are marked as well, because search() builds
// page lists from them.
void GuildFunc::markApplied(const std::string& guildId)
{
    for (auto* list : { &model.joinGuilds, &model.searchGuilds }) {
        for (GuildConfig& guild : *list)
            guild.isApplied |= guild.guildId == guildId;
    }
    for (const auto& record : data.guildMgr()->recommendedGuilds) {
        if (record->guild_id == guildId)
            record->guild_state = GuildInfoData::applied;
    }
}

void GuildFunc::followOwnGuild()
{
    // The listener stays for good on the background node. No command may use that node for the
    // same event, since its listener would replace this one.
    listen(kEventForCheckCurrentGuild, Hear::Always, { .node = observer.backgroundNode() }, [this](const NetWorkEndData& result) {
        if (!result.isSuccess && !saysThereIsNoGuild(result))
            return;
        takeOwnGuild();
        observer.initConfigByGuildInfo();
        // The model has just been updated, so an empty id here means that the player lost the
        // guild while the chat was open.
        if (model.isInChat && model.userGuildConfig.guildId.empty())
            observer.kickedFromGuild();
    });
}

// Both the player's record and the model must name a guild. The two ids are not compared with each
// other.
bool GuildFunc::isInGuildByServe() const
{
    return !data.getSelfData()->guild_id.empty() && !model.userGuildConfig.guildId.empty();
}

// --- Other guilds -----------------------------------------------------------------------------------------------------

void GuildFunc::getJoinGuilds(const Caller& caller, int count) { search({}, model.joinGuilds, caller, count); }

// With an empty name, search() fills this list from the recommended guilds.
void GuildFunc::getSearchGuilds(const std::string& name, const Caller& caller, int count)
{
    search(name, model.searchGuilds, caller, count);
}

void GuildFunc::getGuildInfo(const std::string& guildId, const Caller& caller)
{
    listen(kEventForGetGuildInfo, Hear::Once, caller);
    centre.getGuildInfo(guildId);
}

// While a call for another guild's members is in flight, the network centre drops this one. The listener then hears the other
// guild's answer, and makes the call again.
void GuildFunc::getGuildMembers(const std::string& guildId, const Caller& caller)
{
    // membersGuildId tells whose members have arrived. If guild A is in flight when B is asked
    // for, the first answer leaves A there, so the call is made again for B, and onSuccess waits
    // until B's list is in.
    const auto onAnswer = [=, this] {
        if (data.playersMgr()->membersGuildId != guildId)
            getGuildMembers(guildId, caller);
        else if (caller.onSuccess)
            caller.onSuccess();
    };
    listen(kEventForGetGuildMembers, Hear::Once, { caller.node, onAnswer, caller.onFail });
    centre.getGuildMembers(guildId, true);
}

// While a call for another guild is in flight, the network centre drops this one, and the listener hears the other guild's
// answer. So the record is looked up by its id, and may be missing.
void GuildFunc::initByLubRank(std::shared_ptr<GuildConfig> guild, const std::string& guildId, const Caller& caller)
{
    // The lambdas hold the shared pointer, which keeps the guild alive through both calls even if
    // the page drops it.
    const auto takeMembers = [this, guild] { guild->initByMembersUID(data.playersMgr()->guildMemberIds, *data.playersMgr()); };
    const auto takeRecord = [=, this] {
        const GuildInfoData* record = data.guildMgr()->getGuildInfData(guildId);
        // The call itself succeeded here, so the code 40002 is given by this function and not by
        // the server.
        if (!record)
            return caller.onFail ? caller.onFail(GuildNotFound) : void();
        guild->initByServiceGuildInfo(*record);
        getGuildMembers(guildId, preceded(caller, takeMembers));
    };
    getGuildInfo(guildId, { caller.node, takeRecord, caller.onFail });
}

// --- What the commands share ------------------------------------------------------------------------------------------

// A listener for one result is removed before the callbacks run, so that they can start the same command again.
void GuildFunc::listen(const ResultEvent& event, Hear hear, const Caller& caller, Step onAnyResult)
{
    // A node has one listener per event. checkCurrentGuild() and checkCurrentGuildAndInit() share
    // an event, so on the same node the later one replaces the earlier, whose callbacks then do
    // not run.
    CompoGuild* component = CompoGuild::GetOrCreateFrom(caller.node);
    component->addOneListener(event, life.guard([=](NetWorkEndData* result) {
        // A callback may take the page out of the scene. This reference keeps the node alive until
        // the remaining steps are done.
        const vestra::RefPtr<vestra::Node> keptNode = caller.node;
        if (hear == Hear::Once)
            component->removeListener(event);
        // This step runs for failures too, and first, so that the caller's callbacks see the
        // updated model.
        if (onAnyResult)
            onAnyResult(*result);
        if (result->isSuccess && caller.onSuccess)
            caller.onSuccess();
        else if (!result->isSuccess && caller.onFail)
            caller.onFail(result->errorCode);
    }));
}

// Puts a step in front of the caller's onSuccess and leaves onFail alone. The step added last runs
// first: preceded(preceded(c, A), B) runs B, then A, then c's own. Either part may be empty.
GuildFunc::Caller GuildFunc::preceded(Caller caller, std::function<void()> onSuccess)
{
    caller.onSuccess = [first = std::move(onSuccess), second = caller.onSuccess] {
        for (const auto& step : { first, second }) {
            if (step)
                step();
        }
    };
    return caller;
}

// Here the caller's callback is the step in front, so the page reacts before the five refresh
// calls go out. No listener is set for their answers.
GuildFunc::Caller GuildFunc::followedByRanks(Caller caller)
{
    const auto refresh = life.guard([this] {
        centre.getGlobalUserRank(leaderboardRows);
        centre.getRegionalUserRank(leaderboardRows);
        centre.getGlobalGuildRank(leaderboardRows);
        centre.getRegionalGuildRank(leaderboardRows);
        centre.checkGuildPackageStatus();
    });
    return preceded({ caller.node, refresh, caller.onFail }, caller.onSuccess);
}

// The list is held by reference until the answer comes, so it must live as long as the model's own
// lists do. It is emptied on success only; a failed search leaves the earlier entries in place.
void GuildFunc::search(const std::string& name, std::vector<GuildConfig>& list, const Caller& caller, int count)
{
    listen(kEventForSearchGuildsByName, Hear::Once, preceded(caller, [this, name, &list] {
        list.clear();
        for (const auto& record : name.empty() ? data.guildMgr()->recommendedGuilds : data.guildMgr()->searchResults)
            list.emplace_back(*record);
    }));
    centre.searchGuildsByName(name, count);
}

// The guild id is read from the model, so takeOwnGuild() has to run before this.
void GuildFunc::loadOwnMembers(const Caller& caller)
{
    getGuildMembers(model.userGuildConfig.guildId, preceded(caller, [this] {
        model.userGuildConfig.initByMembersUID(data.playersMgr()->guildMemberIds, *data.playersMgr());
    }));
}

// The player may have been removed from the guild, or have come into another, while the game was not listening.
void GuildFunc::takeOwnGuild()
{
    const GuildInfoData& ownGuild = *data.guildMgr()->getGuildServerData();
    // With A in the model and B or no guild in the record, A is forgotten first, so that the
    // clearing cannot touch what is filled in below. A model without a guild has nothing to forget
    // and is just filled.
    if (!model.userGuildConfig.guildId.empty() && model.userGuildConfig.guildId != ownGuild.guild_id)
        forgetGuild();
    model.userGuildConfig.initByLocalData(ownGuild);
}

// The observer is told while the model still holds the guild that is being left.
void GuildFunc::forgetGuild()
{
    observer.quitConfigCurrentGuild();
    model.quitCurrentGuild();
}

// Copies the page's edits into the local record. takeOwnGuild() reads the server record instead.
void GuildFunc::saveSettings()
{
    GuildInfoData& edited = *data.guildMgr()->getGuildLocalData();
    edited.required_level = model.userGuildConfig.levelRequire;
    edited.is_open = model.userGuildConfig.guildIsOpen();
    edited.description = model.userGuildConfig.guildDesc;
    data.guildMgr()->saveData();
}

const std::string& GuildFunc::ownUserId() const { return data.getSelfData()->user_id; }

}
