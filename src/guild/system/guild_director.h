// Holds the guild's working parts together, the model, the commands and the page host, and decides what the guild tab shows.
#pragma once

#include "src/guild/pages/page_host.h"

namespace guild {

class GuildProfileUI;
class PersonalSystem;

class GuildDirector : public GuildPages, private GuildObserver {
public:
    static GuildDirector* getDirector();
    GuildDirector(DataManager& data, NetWorkCenter& centre, PersonalSystem& player);
    ~GuildDirector() override;

    void setUp(const GuildUIParams& params);
    void resetPopupNode();

    // --- The guild tab ------------------------------------------------------------------------------------------------
    void showUsersGuildConfigPageForMain();
    void showUsersGuildConfigPageForCall(const std::string& caller) override;
    void destoryUsersGuildConfigPageForMain();

    // --- Popups. With a node they open inside that screen, as do all that follow from them. -------------------------------
    void showUsersGuildConfigPage(vestra::Node* node = nullptr);
    void showOtherGuildConfigPage(const std::string& guildId, vestra::Node* node) override;
    void showSearchPopup();
    void showLeaveGuildPopup();

    bool isInGuild() const;
    static bool isChatOn() { return GuildData::isChatOn(); }
    static void changeChatMode() { GuildData::changeChatMode(); }

    GuildData guildData;
    GuildFunc guildFunc;
    const vestra::RefPtr<GuildProfileUI> profileUI;

private:
    void askForConditionsAgain();
    void showMembersOrOutsidersPage();
    void checkMembershipIfDue();
    void openPopupsOn(vestra::Node* node);

    vestra::Node* backgroundNode() override;
    void reloadChatCells() override;
    void clearMainIcon() override;
    void kickedFromGuild() override;
    void initConfigByGuildInfo() override;
    void initRoleByGuildInfo(int roleCode) override;
    void quitConfigCurrentGuild() override;
    void setFreeLifeCounts(int count) override;

    DataManager& data;
    NetWorkCenter& centre;
    PersonalSystem& player;
    const vestra::RefPtr<vestra::Node> backgroundListener = vestra::Node::create();
    int64_t lastCheckTime = 0;
};

}
