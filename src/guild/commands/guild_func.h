// The commands of the guild pages. Each starts a server call, brings the page model up to date and calls back.
//
// The answer reaches only a node that is in the running scene, so a page may be closed while its call is out.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/guild/core/compo_guild.h"
#include "src/guild/model/guild_data.h"

namespace guild {

class DataManager;
class NetWorkCenter;

// What the commands need of the pages, of the player's profile and of the game.
class GuildObserver {
public:
    virtual ~GuildObserver() = default;

    virtual vestra::Node* backgroundNode() = 0; // Hears the calls that no page has asked for, and no others.
    virtual void reloadChatCells() = 0;
    virtual void clearMainIcon() = 0;
    virtual void kickedFromGuild() = 0;
    virtual void initConfigByGuildInfo() = 0;
    virtual void initRoleByGuildInfo(int roleCode) = 0;
    virtual void quitConfigCurrentGuild() = 0;
    virtual void setFreeLifeCounts(int count) = 0;
};

class GuildFunc {
public:
    // Who asks. Either callback may be empty.
    struct Caller {
        vestra::Node* node = nullptr;
        std::function<void()> onSuccess;
        std::function<void(int errorCode)> onFail;
    };

    GuildFunc(GuildData& model, GuildObserver& observer, DataManager& data, NetWorkCenter& centre);

    // --- Membership; the first two send the settings of the model's own guild --------------------------------------------
    void createGuild(const Caller& caller);
    void updateGuildSettings(const Caller& caller);
    void assignRole(const std::string& userId, int roleCode, const Caller& caller);
    void revokeRole(const std::string& userId, const Caller& caller);
    void removeMember(const std::string& userId, const Caller& caller);
    void respondToJoinRequest(const std::string& applicationId, bool accept, const Caller& caller);
    void checkGuildModuleStartConfig(const Caller& caller);
    void checkCurrentGuild(const Caller& caller);
    void checkCurrentGuildAndInit(const Caller& caller); // Also loads the members and the player's role.
    void switchGuild(const std::string& guildId, const Caller& caller);
    void quitCurrentGuild(const Caller& caller);
    void applyToJoinGuild(const std::string& guildId, const Caller& caller);
    void markApplied(const std::string& guildId); // In the lists of other guilds, which are not fetched again for it.
    bool isInGuildByServe() const;
    void followOwnGuild(); // From now on, also when it was checked because another answer had shown a change.

    // --- Other guilds -------------------------------------------------------------------------------------------------
    void getJoinGuilds(const Caller& caller, int count);
    void getSearchGuilds(const std::string& name, const Caller& caller, int count);
    void getGuildInfo(const std::string& guildId, const Caller& caller);
    void getGuildMembers(const std::string& guildId, const Caller& caller);
    void initByLubRank(std::shared_ptr<GuildConfig> guild, const std::string& guildId, const Caller& caller); // Both of these.

    // --- The chat -----------------------------------------------------------------------------------------------------
    void registGuildChatNotification(const Caller& caller);
    void getGuildChatNotification(); // At most once a minute.
    void startGuildChatNotification();
    void stopGuildChatNotification();
    void joinGuildChat(const Caller& caller);
    void leaveGuildChat();
    void getHistoryMessage();
    void sendChatMessage(const std::string& text, const Caller& caller);
    void readChatMessage(vestra::Node* node, std::function<void(uint64_t index)> onMessage, std::function<void(int)> onFail);

    // --- Lives and gifts ----------------------------------------------------------------------------------------------
    void requestEnergy(const Caller& caller);
    void checkRequestEnergyStatus(const Caller& caller); // No call and no callback for four hours after the ready time.
    // Pays the giver at once. Returns false and pays nothing if the game was killed between an earlier payment and its answer.
    bool payForLife(const std::string& askRequestId, const std::function<void()>& pay);
    void takeBackPay(const std::string& askRequestId, const std::function<void()>& takeBack);
    void giveEnergy(const std::string& askRequestId, const Caller& caller);
    void getRequiredEnergies(const Caller& caller);
    void getGiveEnergyDetail(const std::string& eventId, const Caller& caller);
    void claimEnergy(const std::string& eventId, const Caller& caller);
    void claimEnergies(int count, const Caller& caller);
    void claimEnergies(int count);
    void claimTakenLives(const std::set<std::string>& eventIds);
    int collectEnergiesInLocalData(int count); // Returns how many are left.
    int reportHelpCounts(); // Tells the game how many given lives are not collected yet, and returns that.
    void claimTeamGiftGuildGift(const std::string& purchaseId, const Caller& caller);
    void checkTeamGiftGuildGiftStatus(const std::string& purchaseId, const Caller& caller);

private:
    enum class Hear { Once, Always };
    using Step = std::function<void(const NetWorkEndData&)>;

    void listen(const ResultEvent& event, Hear hear, const Caller& caller, Step onAnyResult = {});
    static Caller preceded(Caller caller, std::function<void()> onSuccess);
    Caller followedByRanks(Caller caller);

    void search(const std::string& name, std::vector<GuildConfig>& list, const Caller& caller, int count);
    void loadOwnMembers(const Caller& caller);
    void takeOwnGuild();
    void forgetGuild();
    void saveSettings();
    void restartPoll();
    void clearChat();
    GuildMessage viewOf(const GuildMessageData& record);
    void processOperateMsg();
    const std::string& ownUserId() const;

    GuildData& model;
    GuildObserver& observer;
    DataManager& data;
    NetWorkCenter& centre;
    int64_t lastNotificationTime = 0;
    vestra::Lifetime life;
};

}
