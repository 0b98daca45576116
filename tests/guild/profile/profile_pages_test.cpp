/*
 * Plays the profile pages as a player would, pressing nodes by name and letting time pass, then
 * compares the screen, the game's own data and the test server's record. A test may create an
 * account before it launches the profile, and scripts the server's answers before the press that
 * causes the call. A press only starts something; the pass after it gives pages and answers time
 * to arrive, so the pauses belong to the steps.
 */
#include "platform/engine/input/text_input.h"
#include "src/guild/profile_pages/personal_profile_ui.h"
#include "src/guild/system/guild_system_manager.h"
#include "src/guild_sdk/schema/account.pb.h"
#include "tests/support/guild/guild_screen_fixture.h"

namespace {

using namespace guild;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

// The refusal code that stands for a name the server does not accept; DorlFunc::errCodeConv gives
// the text that the player sees for it.
constexpr int invalidName = 41001;
// As a delay this is longer than any test here plays, so the answer does not come.
constexpr double never = 1e6;

// The fixture is also the guild delegate of the profile, so a page that wants to show a guild ends
// up in showOtherGuildConfigPage below, which just remembers the id.
class Profile : public GuildScreenTest, protected PersonalGuildDelegate {
protected:
    void TearDown() override
    {
        // Both flags are globals that outlive the fixture. Without this, a test that changes one
        // would change the rules for the tests after it.
        PersonalStruct_doubleCheckNameChange = false;
        PersonalStruct_canChangeNameInfinity = true;
        GuildScreenTest::TearDown();
    }

    // Works with or without an account, depending on whether the test has signed up first. The
    // profile has to exist before the delegate and the entrance are handed to its system.
    void launch()
    {
        vestra::Node* corner = vestra::Node::create();
        corner->setPosition(100, 1968);
        scene->addChild(corner);
        profile.emplace(PersonalSystemParams { .entranceParent = corner, .popupParent = scene });
        system().setGuildDelegate(this);
        system().addPersonalEntrance();
    }

    void launchSignedUp()
    {
        signUp();
        launch();
        // Empties the record of server calls, so that a later takeMethods lists only what the test
        // itself has caused.
        takeMethods();
    }

    void openEditor()
    {
        // The entrance and the page behind it have buttons of the same name. The first press opens
        // the own page, and after the pause the second one reaches the button on that page, which
        // opens the editor.
        press("头像按钮");
        pass(0.5F);
        press("头像按钮");
        pass(0.5F);
    }

    // A list hands a tap on to its cells a moment later.
    void choose(const std::string& cell)
    {
        press(cell);
        pass(0.3F);
    }

    void typeName(const std::string& name)
    {
        // The press makes the input box the receiver of text. The text is inserted, not replaced:
        // a second call on the same open box adds to what is already there.
        press("输入框");
        director->getGLView()->getTextInputReceiver()->insertText(name);
        press("profile_continue");
        pass(0.5F);
    }

    void rename(const std::string& name)
    {
        system().showChangeNamePopup();
        typeName(name);
        // Returns with the request just sent and no time passed, so the caller decides whether the
        // answer arrives, is late or finds its page gone.
        press("profile_confirm");
    }

    kiv_service::PlayerInfoResponse onServer()
    {
        kiv_service::UserIdRequest request;
        request.set_user_id(userId());
        kiv_service::PlayerInfoResponse response;
        // Asks the server directly instead of through the game, so the result shows what has
        // really been stored and not what the game believes. Scripted delays do not hold it up.
        response.ParseFromString(guildServer().perform("GetPlayerInfo", request.SerializeAsString()));
        return response;
    }

    void showOtherGuildConfigPage(const std::string& guildId, vestra::Node*) override { shownGuild = guildId; }
    static PersonalSystem& system() { return *PersonalSystem::getInstance(); }

    std::string shownGuild;
};

TEST_F(Profile, theServerLearnsAtTheStartWhichLevelTheGamesDataHolds)
{
    launchSignedUp();
    profile->level = 15; // As in a restored backup.
    // Changing the field alone sends nothing; the start of the application is the occasion on
    // which the level is passed on.
    GuildSystemManager::getInstance()->applicationStart();
    pass();
    EXPECT_EQ(onServer().level(), 15);
}

TEST_F(Profile, aTriggerHearsOfTheOwnPageUntilItIsRemoved)
{
    struct Watcher : PersonalTrigger {
        void onOpenSelfPersonalConfig() override { heard.emplace_back("opened"); }
        void onClosePersonalConfig() override { heard.emplace_back("closed"); }
        std::vector<std::string> heard;
    } watcher;
    launchSignedUp();
    system().setTrigger(&watcher);
    // The trigger is removed at the end of the first visit, so the second visit must add nothing
    // to the list. The second removal finds the trigger already gone and has to be harmless.
    for (int visit = 0; visit < 2; ++visit) {
        system().showUsersConfigPage();
        pass(0.5F);
        press("关闭按钮");
        pass(0.5F);
        system().removeTrigger(&watcher);
    }
    EXPECT_THAT(watcher.heard, ElementsAre("opened", "closed"));
}

TEST_F(Profile, aNameDrawnBeforeThereIsAnAccountSurvivesARestartAndReachesTheServer)
{
    launch();
    system().registRandomAccount();
    const std::string name = system().getPlayerName();
    // Letters followed by a number from 10 to 99.
    EXPECT_THAT(name, testing::MatchesRegex("[A-Za-z]+[1-9][0-9]"));

    profile.reset();
    restart();
    launch();
    // The name was drawn before the restart, so this call must keep it and not draw another; the
    // comparison with the server's nickname below depends on that.
    system().registRandomAccount();
    centre().registerAccount();
    pass(0.5F);
    EXPECT_EQ(system().getPlayerUID(), userId());
    EXPECT_EQ(onServer().nickname(), name);
    EXPECT_EQ(onServer().avatar_id(), system().getPlayerAvatar().avatarId);
    EXPECT_EQ(onServer().level(), 20);

    takeMethods();
    // Now that the server knows the account, asking for a random one again must not cause a single
    // call.
    system().registRandomAccount();
    pass();
    EXPECT_THAT(takeMethods(), IsEmpty());
}

TEST_F(Profile, thePlayerChoosesLooksAndSavesThem)
{
    launchSignedUp();
    openEditor();
    choose("选头像");
    press("profile_frame");
    // The cells of the frame list share their name with the face button, so the frame tab has to
    // be open for this to choose a frame.
    choose("头像按钮");
    press("profile_theme");
    choose("选主题");
    press("profile_save");
    pass();
    EXPECT_TRUE(closes("个人信息_玩家编辑_所有信息"));
    const PersonalUpdateAvatar looks = system().getPlayerAvatar();
    // Avatar 1 is what a new player has, so only a higher number proves a choice; for frame and
    // theme anything above 0 does.
    EXPECT_TRUE(looks.avatarId > 1 && looks.avatarFrameId > 0 && looks.themeId > 0);
    EXPECT_EQ(looks, (PersonalUpdateAvatar { onServer().avatar_id(), onServer().avatar_frame_id(), onServer().theme_id() }));
}

TEST_F(Profile, leavingTheEditorAsksOnlyAboutAChange)
{
    launchSignedUp();
    openEditor();
    // Nothing has been changed yet, so the editor closes at once. After a choice, the same button
    // first asks, and profile_discard is the answer that drops the choice.
    press("关闭按钮");
    EXPECT_TRUE(closes("个人信息_玩家编辑_所有信息"));

    press("头像按钮");
    pass(0.5F);
    choose("选头像");
    press("关闭按钮");
    press("profile_discard");
    EXPECT_TRUE(closes("个人信息_玩家编辑_所有信息"));
    EXPECT_EQ(system().getPlayerAvatar().avatarId, 1);
    EXPECT_THAT(takeMethods(), testing::Not(Contains("UpdateAvatar")));
}

TEST_F(Profile, looksThatDidNotArriveAreSentAgainByTheNextTapOnTheFace)
{
    launchSignedUp();
    openEditor();
    // The server refuses the save, so the chosen avatar is known to the game alone while the
    // message and the pages are closed.
    guildServer().script("UpdateAvatar", { .refusal = 1 });
    choose("选头像");
    press("profile_save");
    pass();
    EXPECT_TRUE(shows("Unknown error"));
    press("关闭按钮");
    pass(0.5F);
    press("关闭按钮");

    // The empty script lifts the refusal. Nothing is saved again from here on, so an avatar above
    // 1 on the server can only come from the tap on the face.
    guildServer().script("UpdateAvatar", {});
    skip(30);
    pass(0.5F);
    press("头像按钮");
    pass();
    EXPECT_GT(onServer().avatar_id(), 1);
    EXPECT_EQ(system().getPlayerAvatar().avatarId, onServer().avatar_id());
}

TEST_F(Profile, aNameThatBreaksARuleIsNeverSent)
{
    launchSignedUp();
    // Each name is paired with part of the notice it must cause. A line break gets the notice
    // about length although there are enough letters, and a rude word is recognised even when
    // spaces split it.
    const std::pair<const char*, const char*> cases[] = {
        { "ab", "at least 3" },
        { "line\nbreak", "at least 3" },
        { "an I d iot!", "friendlier" },
        { "小雨", "only the letters" },
        { "ليلى🦊", "only the letters" },
        { "100% \"me\"", "only the letters" },
    };
    for (const auto& [name, notice] : cases) {
        system().showChangeNamePopup();
        typeName(name);
        EXPECT_TRUE(shows(notice)) << name;
    }
    // The rules are checked before anything is sent, so a refused name costs no call to the
    // server.
    EXPECT_THAT(takeMethods(), IsEmpty());
}

TEST_F(Profile, aRepeatedNameMustBeTheSame)
{
    PersonalStruct_doubleCheckNameChange = true;
    launchSignedUp();
    system().showChangeNamePopup();
    // This is 22 characters long and gets cut to "Captain Juniper", which is what the second entry
    // has to match.
    typeName("Captain Juniper Junior");
    EXPECT_TRUE(shows("Type your new name again"));
    typeName("Captain");
    EXPECT_TRUE(shows("not the same"));
    // The box still holds "Captain" from the failed try, so adding " Juniper" completes the
    // shortened name. One update goes out, not one for each entry.
    typeName(" Juniper");
    press("profile_confirm");
    pass();
    EXPECT_EQ(onServer().nickname(), "Captain Juniper");
    EXPECT_THAT(takeMethods(), ElementsAre("UpdateUsernameInfo"));
}

TEST_F(Profile, aRefusedNameIsForgotten)
{
    // With this flag off the number of name changes is limited, which makes it possible to see
    // that a refused change is not counted.
    PersonalStruct_canChangeNameInfinity = false;
    launchSignedUp();
    const int changesLeft = PersonalDirector::getDirector()->data.config.changeNameTimesLeft;
    guildServer().script("UpdateUsernameInfo", { .refusal = invalidName });
    rename("Refused");
    pass();
    EXPECT_TRUE(shows(DorlFunc::errCodeConv(invalidName)));
    // A refusal has to be undone wherever the new name was put: in the profile, the count of
    // changes left and both copies of the own data. A name_synced of 1 says that no name is
    // waiting to be sent.
    EXPECT_EQ(system().getPlayerName(), "Tester");
    EXPECT_EQ(PersonalDirector::getDirector()->data.config.changeNameTimesLeft, changesLeft);
    EXPECT_EQ(data().getSelfData()->nickname, "Tester");
    EXPECT_EQ(data().getSelfLocalData()->nickname, "Tester");
    EXPECT_EQ(data().getSelfData()->name_synced, 1);
}

TEST_F(Profile, theGuideLeadsANamelessPlayerToANameAndAFace)
{
    centre().registerAccount();
    pass();
    launch();
    system().checkPersonalGuidanceRefreshCreateNameState();
    EXPECT_FALSE(system().showPersonalGuidance());
    // The first call puts up the guide and reports it; the next one reports false instead of
    // stacking a second guide on the first.
    EXPECT_TRUE(PersonalDirector::getDirector()->showPersonalGuidance());
    EXPECT_FALSE(PersonalDirector::getDirector()->showPersonalGuidance());
    press("继续按钮");

    // Even a refused name closes the page for creating one. The player gets another chance when
    // the page is opened again, and only an accepted name leads on to the choice of a face.
    guildServer().script("UpdateUsernameInfo", { .refusal = invalidName });
    pass(0.5F);
    typeName("Refused");
    EXPECT_TRUE(closes("个人昵称创建"));

    guildServer().script("UpdateUsernameInfo", {});
    system().showCreateNamePopup();
    typeName("Newcomer");
    EXPECT_TRUE(shows("profile_pick_face"));
    choose("选头像");
    press("profile_save");
    pass();
    EXPECT_TRUE(shows("个人信息_合集页"));
    EXPECT_EQ(onServer().nickname(), "Newcomer");
}

TEST_F(Profile, theOwnCardFollowsTheMembership)
{
    joinGuild();
    launch();
    system().showUsersConfigPage();
    pass();
    EXPECT_TRUE(shows("Pour Decisions"));
    system().quitConfigCurrentGuild();
    // No time passes between leaving and this check, so the open card has to change at once,
    // without waiting for an answer.
    EXPECT_TRUE(shows("profile_no_team"));
}

TEST_F(Profile, anotherFetchDoesNotAnswerForThePlayerWhoWasTapped)
{
    launchSignedUp();
    // Two requests of the same kind are now out. The page must wait for the answer about the
    // player who was tapped and not take the first one that arrives.
    system().loadPlayerInfo("Otto");
    system().showOthersConfigPage("Maple");
    pass();
    EXPECT_TRUE(shows("Maple"));
    EXPECT_TRUE(shows("Level 64"));
    press("点击查看公会按钮");
    EXPECT_EQ(shownGuild, "pour-decisions");
}

TEST_F(Profile, aSilentServerLeavesNoShieldAndALateAnswerFindsItsParentGone)
{
    launchSignedUp();
    stopWaitingForAnswers();
    guildServer().script("GetPlayerInfo", { .delay = 9 });
    guildServer().script("UpdateUsernameInfo", { .delay = never });
    vestra::Node* memberList = vestra::Node::create();
    scene->addChild(memberList);
    system().showOthersConfigPage("Maple", memberList);
    // The parent goes while the answer is still 9 seconds away. The page then has to appear in the
    // scene instead of under a node that is gone.
    memberList->removeFromParent();
    EXPECT_TRUE(passUntil([this] { return scene->getChildByName("个人信息_合集页_其他人.quendo"); }));
    press("关闭按钮");

    rename("Patient");
    pass(8);
    EXPECT_TRUE(shows("Personal OverTime"));
    // No answer is not a refusal: after the time limit a message appears, but the new name stays
    // in the game.
    EXPECT_EQ(system().getPlayerName(), "Patient");
    press("关闭按钮");
    EXPECT_TRUE(closes("昵称再次确认"));
}

TEST_F(Profile, pagesMayGoWhileTheirCallsAreOut)
{
    launchSignedUp();
    stopWaitingForAnswers();
    // An empty method name scripts the calls that have no script of their own, so the save and the
    // rename both take 5 seconds.
    guildServer().script("", { .delay = 5 });
    const auto& avatars = listenTo(kEventForUpdateAvatar);
    const auto& names = listenTo(kEventForUpdateUserName);
    openEditor();
    choose("选头像");
    press("profile_save");
    scene->removeAllChildren();
    rename("Gone Away");
    scene->removeAllChildren();
    // Both pages were removed before their answers came. The events must still be sent, without
    // anything touching the removed nodes.
    EXPECT_TRUE(passUntil([&] { return !avatars.empty() && !names.empty(); }));
    EXPECT_EQ(onServer().nickname(), "Gone Away");
}

}
