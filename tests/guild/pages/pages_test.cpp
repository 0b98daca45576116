/*
 * Drives the guild pages by taps and typed text against the local server, then checks the screen,
 * the calls made and the model. The fixture is also the delegate of the GuildSystemManager:
 * launch() hands over itself, the two layers and the two warning events, and a test must launch
 * before it opens pages through the manager. Tests steer by changing the profile, the events or
 * the server's answers. A scripted answer holds for its method until another script replaces it,
 * and an empty script returns to the server's own rules. Expectations follow a pass(), which gives
 * answers and animations time.
 */
#include "platform/engine/input/text_input.h"
#include "src/guild/core/guild_text.h"
#include "src/guild/data/guild_data_manager.h"
#include "src/guild/system/guild_profile_ui.h"
#include "src/guild/system/guild_system_manager.h"
#include "src/guild_sdk/schema/guild.pb.h"
#include "src/guild_sdk/schema/guild_management.pb.h"
#include "tests/support/guild/guild_screen_fixture.h"
#include "tests/support/idle_team_features.h"

namespace {

using namespace guild;

// Which notice it brings depends on the page: saving settings reports missing authority, while
// leaving a guild reports that something went wrong.
constexpr int someRefusal = 43012;

// Serves as both the battle and the treasure. Tests set its fields after launch(), so the pages
// have to ask again at each switch or leave.
struct WarningEvent : IdleTeamActivity {
    std::string getWarnKeyWhenChangeGuild() override { return key; }
    bool hasUnclaimedPrize() const override { return hasPrize; }
    std::string key;
    bool hasPrize = false;
};

// The protected base still converts to a GuildSystemDelegate pointer inside the class, which is
// where launch() passes this.
class GuildPages : public GuildScreenTest, protected GuildSystemDelegate {
protected:
    // Signs up only if there is no account yet, so a test may call joinGuild() or leadGuild()
    // first and keep that player. Profile and events are in place before setUp() runs.
    void launch()
    {
        if (userId().empty())
            signUp();
        vestra::Node *pages = vestra::Node::create(), *popups = vestra::Node::create();
        for (vestra::Node* node : { pages, popups }) {
            node->setContentSize(Screen::phone.size);
            scene->addChild(node);
        }
        profile.emplace(PersonalSystemParams { .popupParent = popups });
        manager().battleSystem = battle;
        manager().treasureSystem = treasure;
        manager().setUp({ .delegate = this, .pageParentNode = pages, .popupNode = popups });
        pass();
    }

    // Ends the tutorial before entering the tab, so that tests meet the tab itself and not the
    // guidance.
    void openTab()
    {
        launch();
        profile->system.finishGuildInGuidance();
        manager().onEnterChatView();
        pass(1);
    }

    // No screen of a caller is passed, so the page goes to the manager's own popup layer.
    void openInfoOf(const std::string& guildId)
    {
        GuildSystem::getInstance()->showOtherGuildConfigPage(guildId, nullptr);
        pass(1.2F);
    }

    // A guild that the player leads, with the two made-up players who have none.
    void leadGuild()
    {
        foundGuild();
        for (const char* name : { "Clover", "Bento" }) {
            // The requests go straight to the server in the players' names. As the guild is open
            // they are members at once, which makes three with the leader.
            kiv_service::ApplyToJoinGuildRequest request;
            request.set_user_id(name);
            request.set_guild_id(ownGuild().guild_id);
            guildServer().perform("ApplyToJoinGuild", request.SerializeAsString());
        }
        launch();
        openInfoOf(ownGuild().guild_id);
    }

    void tapAndWait(const std::string& button)
    {
        press(button);
        pass(0.6F);
    }

    void type(const std::string& field, const std::string& text)
    {
        press(field);
        // A receiver is there only if the press has reached a text field. A failing ASSERT leaves
        // just this helper; the test itself goes on.
        ASSERT_TRUE(director->getGLView()->getTextInputReceiver());
        director->getGLView()->getTextInputReceiver()->insertText(text);
        director->getGLView()->getTextInputReceiver()->returnPressed();
    }

    // Empties the whole log through takeMethods(), so a second count for the same stretch of time,
    // even of another method, would find nothing.
    int callsOf(const std::string& method) { return static_cast<int>(std::ranges::count(takeMethods(), method)); }
    static GuildSystemManager& manager() { return *GuildSystemManager::getInstance(); }
    static GuildProfileUI& host() { return *GuildDirector::getDirector()->profileUI; }
    static const GuildInfoData& ownGuild() { return *data().guildMgr()->getGuildServerData(); }

    void jumpToGuildTab() override { manager().onEnterChatView(); }
    void jumpToGuildTabForRefresh() override { manager().onEnterChatView(); }
    int getGuildSystemAvtiveLevel() override { return 7; }
    int getTemplateType() override { return templateType; }

    int templateType = 0;
    // The manager holds the same objects through shared pointers, so changes made here after
    // launch() reach it.
    const std::shared_ptr<WarningEvent> battle = std::make_shared<WarningEvent>(), treasure = std::make_shared<WarningEvent>();
};

TEST_F(GuildPages, theTabLeadsPastItsObstaclesToTheList)
{
    launch();
    // Puts up a first obstacle on purpose; the end of the test checks that it is gone along with
    // the later ones.
    host().jumpToDisconnectPage();
    EXPECT_TRUE(shows("team_offline"));

    profile->level = 0;
    manager().onEnterChatView();
    EXPECT_TRUE(shows("Teams open at level 7."));

    // The tutorial needs a level above guildLevel: at exactly that level it does not start, one
    // higher it does.
    profile->level = data().getActivityConditions()->guildLevel;
    EXPECT_FALSE(manager().onEnterMainView());
    ++profile->level;
    templateType = 1; // This layout has no tab at which the tutorial could point.
    EXPECT_FALSE(manager().onEnterMainView());
    templateType = 0;
    EXPECT_TRUE(manager().onEnterMainView());
    tapAndWait("按钮");
    tapAndWait("team_find");
    EXPECT_TRUE(shows("Pour Decisions"));
    EXPECT_TRUE(closes("team_offline") && closes("team_locked") && closes("team_find"));
    // The tutorial has been followed to its end, so the same level no longer starts it.
    EXPECT_FALSE(manager().onEnterMainView());
}

TEST_F(GuildPages, aServerThatWasAwayAtTheStartIsAskedAgainFromTheTab)
{
    launch();
    *data().getActivityConditions() = {};
    // With the conditions back at their defaults this visit can only show the offline page, but it
    // must also ask the server again. After the pass() the answer is there and the next visit
    // reaches the list.
    manager().onEnterChatView();
    EXPECT_TRUE(shows("team_offline"));
    pass();
    manager().onEnterChatView();
    EXPECT_TRUE(shows("team_find") && closes("team_offline"));
}

TEST_F(GuildPages, theMembershipIsCheckedEveryHalfHourAndAFailureLeavesNoShield)
{
    openTab();
    takeMethods();
    manager().onEnterChatView();
    pass(1);
    EXPECT_EQ(callsOf("CheckCurrentGuild"), 0);

    // One second more than the half hour of 1800 seconds, so entering the tab checks again, this
    // time with a failure.
    skip(1801);
    guildServer().script("CheckCurrentGuild", { .refusal = 41010 });
    manager().onEnterChatView();
    pass();
    EXPECT_TRUE(shows("team_offline"));
    // The loading shield blocks input and has to go on failure as well.
    EXPECT_FALSE(host().overlays.isLoading());
}

TEST_F(GuildPages, aPlayerSearchesAppliesToAClosedGuildAndJoinsAnOpenOne)
{
    openTab();
    press("team_search");
    takeMethods();
    type("输入", "co");
    tapAndWait("点击查找按钮");
    EXPECT_TRUE(shows("at least 3"));
    // Two letters are fewer than the three required, and the page says so without asking the
    // server.
    EXPECT_EQ(callsOf("SearchGuildsByName"), 0);
    // In an SQL pattern "%" matches anything and a quote ends the text. Here they are plain
    // characters, so the search must find nothing instead of listing each guild.
    type("输入", "%'\"");
    tapAndWait("点击查找按钮");
    EXPECT_TRUE(shows("No team was found."));
    press("点击删除输入按钮");
    type("输入", "cork");
    tapAndWait("点击查找按钮");
    tapAndWait("team_view");
    tapAndWait("点击加入按钮");
    // A closed guild only takes the application: the page closes and the list marks the guild as
    // pending.
    EXPECT_TRUE(shows("waiting for approval") && closes("team_info") && shows("team_pending"));

    manager().onEnterChatView();
    pass(1);
    EXPECT_TRUE(shows("team_pending")); // The recommendations come from the cache.
    openInfoOf("pour-decisions");
    tapAndWait("点击加入按钮");
    // The open guild takes the player at once, although the application to the other is still
    // pending.
    EXPECT_TRUE(manager().isInGuild());
    EXPECT_TRUE(closes("team_info") && closes("team_create"));
}

TEST_F(GuildPages, aListOfTeamsStaysUntilASearchHasAnAnswerWhichBeginsAtItsTop)
{
    const auto serve = [this](const std::string& name) {
        kiv_service::SearchGuildsByNameResponse answer;
        for (int number = 1; number <= 30; number++) {
            kiv_service::GuildInfo& team = *answer.add_guilds();
            team.set_guild_id(name + std::to_string(number));
            // The dot ends the number, so looking for "Team 1." cannot be satisfied by "Team 10.".
            team.set_name(team.guild_id() + ".");
        }
        guildServer().script("SearchGuildsByName", { .response = answer.SerializeAsString() });
    };
    serve("Team ");
    openTab();
    press("team_search");
    tapAndWait("team_show_all");
    EXPECT_TRUE(shows("Team 1."));
    type("输入", "co");
    tapAndWait("点击查找按钮");
    // Neither a search that is too short nor, further down, one that is refused may clear the list
    // already shown.
    EXPECT_TRUE(shows("at least 3") && shows("Team 1."));
    type("输入", "cork");
    guildServer().script("SearchGuildsByName", { .refusal = someRefusal });
    tapAndWait("点击查找按钮");
    EXPECT_TRUE(shows(failureText(someRefusal)) && shows("Team 1."));

    // One drag in thirteen steps, 0 to 12, with a short pass() after each so that the list follows
    // the finger.
    for (int step = 0; step <= 12; step++)
        dragStep(step, 12), pass(0.02F);
    pass(1);
    EXPECT_TRUE(closes("Team 1.") && shows("Team 10."));
    serve("Cork ");
    tapAndWait("点击查找按钮");
    // The list was scrolled down before this answer came. Seeing its first team shows that the
    // position was reset with the new content.
    EXPECT_TRUE(shows("Cork 1."));
}

TEST_F(GuildPages, foundingChecksTheFormAndIsPaidOnce)
{
    openTab();
    press("team_create");
    tapAndWait("点击创建公会");
    EXPECT_TRUE(shows("at least 3"));
    type("名称输入", "Night Owls");
    press("点击下一个加入条件");
    EXPECT_TRUE(shows("Reach level 50"));
    // The price is 100, so 99 coins are one too few and are turned down.
    profile->coins = 99;
    tapAndWait("点击创建公会");
    EXPECT_TRUE(shows("enough coins"));

    profile->coins = 100;
    press("点击下一个公会类型");
    tapAndWait("打开公会系统公会操作修改公会图标");
    tapAndWait("点击修改公会图标按钮");
    // The form is valid and the coins suffice, so this refusal comes from the server. The coins
    // must still be there, as payment waits for success.
    guildServer().script("CreateGuild", { .refusal = 43010 });
    tapAndWait("点击创建公会");
    EXPECT_TRUE(shows("Invalid guild name."));
    EXPECT_EQ(profile->coins, 100);

    guildServer().script("CreateGuild", {});
    tapAndWait("点击创建公会");
    EXPECT_EQ(ownGuild().name, "Night Owls");
    EXPECT_FALSE(ownGuild().is_open);
    EXPECT_NE(ownGuild().logo_id, 0);
    // Two attempts reached the server but only the successful one was paid for.
    EXPECT_EQ(profile->coins, 0);
}

TEST_F(GuildPages, settingsKeepAnUntouchedDescriptionAndARefusalChangesNothing)
{
    leadGuild();
    // Percent signs, quotes, Chinese, Korean and an emoji of four bytes: a text that formatting,
    // escaping or cutting by bytes would damage.
    const std::string description = "100%% \"一起\" معًا 🦊";
    tapAndWait("team_edit");
    type("输入", description);
    tapAndWait("team_save");
    EXPECT_TRUE(closes("team_settings") && shows("100%%"));

    tapAndWait("team_edit");
    // Only the type is changed this time. The description is not typed again and must still go
    // back to the server unaltered.
    press("点击下一个类型按钮");
    guildServer().script("UpdateGuildSettings", { .refusal = someRefusal });
    tapAndWait("team_save");
    EXPECT_TRUE(shows("Authority not enough") && shows("team_settings"));
    // The refused change must not show in the model: the guild is still open there.
    EXPECT_TRUE(host().model.userGuildConfig.guildIsOpen());

    guildServer().script("UpdateGuildSettings", {});
    tapAndWait("team_save");
    openInfoOf(ownGuild().guild_id);
    EXPECT_FALSE(ownGuild().is_open);
    EXPECT_EQ(ownGuild().description, description);
}

TEST_F(GuildPages, aLeaderPromotesDemotesAndRemovesTheMemberThatWasTapped)
{
    leadGuild();
    const GuildConfig& guild = host().model.userGuildConfig;
    // A copy of the id, since the member it belongs to is removed during the test.
    const std::string last = guild.members.back()->user_id;
    // Opens the member's menu, picks an action and confirms. The button's name does not say whose
    // row it is; the checks expect the last member's.
    const auto choose = [&](const char* action) {
        tapAndWait("点击整体按钮");
        tapAndWait(action);
        tapAndWait("点击确认按钮");
    };
    choose("team_promote");
    EXPECT_EQ(guild.getUserRole(last), GuildConfig::coLeaderCode);
    choose("team_demote");
    EXPECT_EQ(guild.getUserRole(last), GuildConfig::memberCode);

    takeMethods();
    choose("team_remove");
    // Removal asks twice. After the first confirmation nothing may have been sent yet.
    EXPECT_EQ(callsOf("RemoveMember"), 0);
    tapAndWait("点击确认按钮");
    // Role 0 is what getUserRole() gives for somebody who is not in the guild.
    EXPECT_EQ(guild.getUserRole(last), 0);
    EXPECT_TRUE(shows("2/30"));
}

TEST_F(GuildPages, aFourthCoLeaderIsRefused)
{
    leadGuild();
    GuildConfig& guild = host().model.userGuildConfig;
    // Saved before the random members are made and put back at the front, so that the player still
    // leads the new list.
    const auto leader = guild.members.front();
    guild.createRandomMembers(5);
    guild.members.front() = leader;
    guild.members[3]->role = RoleViceLeader;
    // The page is built directly on the altered configuration. It is declared after the questions
    // it uses and is therefore destroyed before them.
    MemberQuestions questions(host());
    InfoPage page(host(), questions);
    page.open(guild);
    pass(1.2F);
    tapAndWait("点击整体按钮");
    tapAndWait("team_promote");
    EXPECT_TRUE(shows("at most 3"));
}

TEST_F(GuildPages, aRunningEventWarnsBeforeSwitchingAndLeaving)
{
    joinGuild();
    openTab();
    battle->key = "Key151";
    openInfoOf("cork-club");
    tapAndWait("点击加入按钮");
    // The warning comes first; that the guild is closed is told only after the player has
    // confirmed.
    EXPECT_TRUE(shows("team_lose_battle"));
    tapAndWait("点击确认按钮");
    EXPECT_TRUE(shows("closed one"));
    tapAndWait("team_stay");

    openInfoOf("tidy-potions");
    tapAndWait("点击加入按钮");
    tapAndWait("点击确认按钮");
    EXPECT_EQ(ownGuild().name, "Tidy Potions");
    EXPECT_TRUE(closes("team_change") && closes("team_info"));

    // The battle's key is still set, so the treasure warning has to appear although both events
    // have one.
    treasure->key = "Key179";
    manager().showLeaveGuildPopup();
    EXPECT_TRUE(shows("team_lose_treasure"));
    guildServer().script("QuitCurrentGuild", { .refusal = someRefusal });
    tapAndWait("点击确认按钮");
    EXPECT_TRUE(shows("went wrong"));
    pass(1);
    // A failed leave must keep the chat messages, because the player is still a member.
    EXPECT_FALSE(host().model.guildMessages.empty());
    openInfoOf("tidy-potions"); // A leave that has failed must not keep the own page from opening.
    tapAndWait("点击离开按钮");
    guildServer().script("QuitCurrentGuild", {});
    tapAndWait("点击确认按钮");
    EXPECT_FALSE(manager().isInGuild());
    EXPECT_TRUE(shows("team_create"));
}

TEST_F(GuildPages, unclaimedPrizesWarnBeforeSwitchingAndLeavingAlsoAfterTheEvent)
{
    joinGuild();
    openTab();
    // No key is set in this test: the prize alone must bring the warning, for switching and for
    // leaving.
    treasure->hasPrize = true;
    openInfoOf("tidy-potions");
    tapAndWait("点击加入按钮");
    EXPECT_TRUE(shows("team_lose_prize"));
    tapAndWait("team_stay");
    manager().showLeaveGuildPopup();
    EXPECT_TRUE(shows("team_lose_prize"));
}

TEST_F(GuildPages, whoeverCannotSwitchReadsWhyAndKeepsTheOldGuild)
{
    joinGuild();
    openTab();
    // Changes the guild's terms on the server directly, in Saffron's name, without the player's
    // client being told.
    const auto setTerms = [this](bool isOpen, int level) {
        kiv_service::UpdateGuildSettingsRequest terms;
        terms.set_guild_id("tidy-potions");
        terms.set_user_id("Saffron");
        terms.set_is_open(isOpen);
        terms.set_required_level(level);
        guildServer().perform("UpdateGuildSettings", terms.SerializeAsString());
    };
    // The first two cases change the terms between the question and its confirmation. The third
    // leaves them acceptable and has the server refuse, so the notice must come from the answer
    // itself.
    const struct {
        bool isOpen;
        int level, refusal;
        const char* notice;
    } cases[] = { { true, 21, 0, "too low" }, { false, 0, 0, "closed one" }, { true, 0, LevelTooLow, "too low" } };
    for (const auto& [isOpen, level, refusal, notice] : cases) {
        // Open terms first, so that the join button leads to the question; the case's own terms
        // follow only once the question is on screen.
        setTerms(true, 0);
        openInfoOf("tidy-potions");
        tapAndWait("点击加入按钮");
        setTerms(isOpen, level);
        guildServer().script("SwitchGuild", { .refusal = refusal });
        tapAndWait("点击确认按钮");
        EXPECT_TRUE(shows(notice));
        // The first and third case expect the same words, so an old notice left standing could
        // pass for a new one.
        host().overlays.hideNotice();
        tapAndWait("team_stay");
    }

    kiv_service::SwitchGuildRequest move; // It closes after the game has looked.
    move.set_user_id(userId());
    move.set_guild_id("cork-club");
    // The closed guild refuses the switch on the server as well, and the check afterwards shows
    // that the old membership was not given up for it.
    EXPECT_THROW(guildServer().perform("SwitchGuild", move.SerializeAsString()), backend::guilds::Refusal);
    centre().checkCurrentGuild();
    pass();
    EXPECT_EQ(ownGuild().name, "Pour Decisions");
}

TEST_F(GuildPages, aPlayerWhoWasRemovedMeanwhileEndsOutsideAndCanLookAtTheGuild)
{
    joinGuild();
    launch();
    kiv_service::QuitGuildRequest request;
    request.set_user_id(userId());
    guildServer().perform("QuitCurrentGuild", request.SerializeAsString());
    profile->system.finishGuildInGuidance();
    // This first opening discovers the loss and ends at the page for players without a guild. The
    // second then shows the guild as to any outsider.
    openInfoOf("pour-decisions");
    EXPECT_TRUE(shows("team_create"));
    openInfoOf("pour-decisions");
    EXPECT_TRUE(shows("team_info"));
}

TEST_F(GuildPages, whereverTheServerFailsThereIsANoticeAndNoShieldAndTheNextTryWorks)
{
    leadGuild();
    const auto confirm = [this] { press("点击确认按钮"); };
    const auto openMenu = [this] { tapAndWait("点击整体按钮"); };
    // The order of the cases matters. The retry of AssignRole makes the co-leader whom RevokeRole
    // demotes, and that member is removed next. SwitchGuild presses the join button on the page
    // that the GetGuildMembers case has left open.
    const struct {
        const char* method;
        std::function<void()> prepare, attempt;
    } cases[] = {
        { "AssignRole", [&] { openMenu(), tapAndWait("team_promote"); }, confirm },
        { "RevokeRole", [&] { openMenu(), tapAndWait("team_demote"); }, confirm },
        { "RemoveMember", [&] { openMenu(), tapAndWait("team_remove"), confirm(); }, confirm },
        { "CheckCurrentGuild", [] {}, [this] { openInfoOf(ownGuild().guild_id); } },
        { "GetGuildInfo", [] {}, [this] { openInfoOf("tidy-potions"); } },
        { "GetGuildMembers", [] {}, [this] { openInfoOf("tidy-potions"); } },
        { "SwitchGuild", [this] { tapAndWait("点击加入按钮"); }, confirm },
        { "SearchGuildsByName", [] { manager().showSearchPopup(); }, [this] { press("team_show_all"); } },
    };
    for (const auto& [method, prepare, attempt] : cases) {
        SCOPED_TRACE(method);
        prepare();
        // Drops the calls made by prepare(), so that the count covers only the attempt.
        takeMethods();
        guildServer().script(method, { .refusal = someRefusal });
        attempt();
        pass(0.6F);
        EXPECT_TRUE(shows("公会系统_文字通用提示"));
        EXPECT_FALSE(host().overlays.isLoading());
        // A refusal must not be repeated by the client on its own. The count also empties the log,
        // so the one below sees only the second try.
        EXPECT_EQ(callsOf(method), 1);

        host().overlays.hideNotice();
        guildServer().script(method, {});
        attempt();
        pass(1);
        EXPECT_GE(callsOf(method), 1);
        EXPECT_FALSE(host().popupParent()->getChildByName("公会系统_文字通用提示.quendo"));
    }
}

TEST_F(GuildPages, aListThatDidNotComeIsExplainedAndFetchedByItsTab)
{
    // Scripted before the tab opens, so that its very first fetch of the list fails.
    guildServer().script("SearchGuildsByName", { .refusal = someRefusal });
    openTab();
    EXPECT_TRUE(shows(failureText(someRefusal)));
    EXPECT_EQ(failureText(0), "Something went wrong. Please try again.");

    guildServer().script("SearchGuildsByName", {});
    // Pressing the tab has to fetch again, not just show the empty list.
    tapAndWait("team_join");
    EXPECT_TRUE(shows("Pour Decisions"));
}

TEST_F(GuildPages, aSilentServerGivesANoticeAndALateAnswerFindsThePagesGone)
{
    openTab();
    openInfoOf("pour-decisions");
    stopWaitingForAnswers();
    // The answer takes longer than the patience of the overlays, so waiting slightly beyond that
    // brings the notice and lifts the shield while the request is still open.
    guildServer().script("ApplyToJoinGuild", { .delay = 30 });
    takeMethods();
    press("点击加入按钮");
    pass(Overlays::patience + 0.2F);
    EXPECT_TRUE(shows("Guild OverTime"));
    EXPECT_FALSE(host().overlays.isLoading());

    // A second press during the open request must not send another; the single call counted at the
    // end covers both.
    press("点击加入按钮");
    host().overlays.hideLoading();
    press("关闭按钮");
    manager().onExitProjScene();
    // The answer arrives when page and scene have been left. It must find no page to touch, yet
    // still make the player a member.
    skip(30);
    EXPECT_TRUE(passUntil([] { return manager().isInGuild(); }));
    EXPECT_EQ(callsOf("ApplyToJoinGuild"), 1);
}

TEST_F(GuildPages, popupsLeaveACallersScreenWithIt)
{
    launch();
    vestra::Node* screen = vestra::Node::create();
    scene->addChild(screen);
    GuildSystem::getInstance()->showOtherGuildConfigPage("cork-club", screen);
    pass(0.5F);
    EXPECT_TRUE(shows("Cork Club"));
    // The popup was placed in the caller's screen and goes with it. The notice afterwards shows
    // that the host does not depend on that screen.
    screen->removeFromParent();
    host().notify("key120");
    EXPECT_TRUE(closes("Cork Club") && shows("went wrong"));
}

}
