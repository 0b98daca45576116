/*
 * Plays guild members through the team battle and the team treasure, from the entry button to the
 * last reward, against a guild server that the tests can script. The fixture launches the shared
 * GuildSystemManager with itself as delegate, so the rewards that the client grants land in one
 * map, goods. A test typically joins and launches, wins points through the manager, taps buttons
 * by name and lets time pass, then compares goods, the visible texts and the points that the
 * server reports. Both events receive the same points in win, though one entry is on the screen.
 * Scripts and server state outlive a tap, so the order of scripting, tapping and restarting
 * matters.
 */
#include "platform/engine/widget/control_button.h"
#include "src/guild/data/guild_data_manager.h"
#include "src/guild/system/guild_system_manager.h"
#include "src/guild/team_battle/battle_system.h"
#include "src/guild/team_treasure/team_treasure_system.h"
#include "src/guild_sdk/schema/team_battle.pb.h"
#include "src/guild_sdk/schema/team_treasure.pb.h"
#include "tests/support/guild/guild_screen_fixture.h"

namespace {

using namespace guild;
using Goods = std::map<std::string, int>;

// The server methods whose claims the tests script or perform themselves; script and perform must
// be given the same name.
constexpr const char *battleClaim = "CheckOrClaimTeamBattleRewards", *treasureClaim = "ClaimTeamTreasureReward";
constexpr const char *battlePage = "竞赛活动_合集页", *treasurePage = "宝藏活动_合集页";
// What a battle with 9 points pays in these tests, team and own reward together. Tests compare the
// whole map, so a second grant would show up as 600 and 4 and fail.
const Goods bothFirstPrizes { { "金币", 300 }, { "锤子", 2 } };

// The delegate is a protected base: the fixture can hand itself to the manager, while code outside
// the class cannot treat it as a delegate.
class TeamEvents : public GuildScreenTest, protected GuildSystemDelegate {
protected:
    // Only the entry of one event is on the screen; the other works off it, as both do during a level.
    void launch(bool showsBattle)
    {
        vestra::Node *shown = vestra::Node::create(), *popups = vestra::Node::create();
        shown->setPosition(100, 1000);
        popups->setContentSize(Screen::phone.size);
        scene->addChild(shown);
        scene->addChild(popups);
        // This node gets no parent that would keep it, so the RefPtr member holds it for as long
        // as the manager may use it.
        offScreen = vestra::Node::create();
        profile.emplace(PersonalSystemParams { .popupParent = popups });
        manager().setUp({ .isDebug = isDebug,
            .delegate = this,
            .battleNode = showsBattle ? shown : offScreen.get(),
            .treasureNode = showsBattle ? offScreen.get() : shown,
            .pageParentNode = popups,
            .popupNode = popups });
        pass(0.5F);
    }

    // Joins before the launch, so that the manager starts with a guild. With points left at 0 both
    // events are still refreshed once, since win runs in any case.
    void launchAsMember(bool showsBattle, int points = 0)
    {
        joinGuild();
        launch(showsBattle);
        battle().memory.setFirstOpenComplete();
        treasure().memory.setFirstOpenComplete();
        win(points);
    }

    // Refreshes first and then reports the same points to both events. win(0) adds no points and
    // serves as a refresh, which the battle test uses to bring in the next event.
    void win(int points)
    {
        manager().refreshTreasureAndBattleView();
        manager().onBattleActivityCollect(points);
        manager().onTreasureActivityCollect(points);
        pass(0.5F);
    }

    // Performing the calls ends the events on the server alone; the refresh afterwards is what
    // lets the client find out.
    void endEvents()
    {
        guildServer().perform("endTeamBattle");
        guildServer().perform("endTeamTreasure");
        manager().refreshTreasureAndBattleView();
        pass();
    }

    void tap(const std::string& button, float seconds = 1.2F)
    {
        press(button);
        pass(seconds);
    }

    // Expects an ended battle whose page is open with the claim button. The answer to the claim is
    // put off for a million seconds, the server is made to pay, and the client is then restarted
    // to see whether it still grants the prize.
    void expectPrizesDespiteALostAnswer()
    {
        stopWaitingForAnswers();
        guildServer().script(battleClaim, { .delay = 1e6 });
        tap("点击领取按钮");
        kiv_service::CheckOrClaimTeamBattleRewardsRequest request;
        request.set_user_id(userId());
        request.set_team_battle_id(battle().rules.activityID());
        request.set_claim(true);
        // Pays on the server directly. A refusal here means that the tap has already been paid, so
        // both ways lead to the same state: paid, with the client not told.
        try {
            guildServer().perform(battleClaim, request.SerializeAsString());
        } catch (const backend::guilds::Refusal&) { // The server may pay before it falls silent.
        }

        // The first launch must grant the prize. goods is not cleared in between, so in the second
        // round the wait ends at once and the comparison proves that another launch grants nothing
        // more.
        for (int launches = 0; launches < 2; ++launches) {
            profile.reset();
            scene->removeAllChildren();
            restart();
            launch(true);
            EXPECT_TRUE(passUntil([&] { return !goods.empty(); }));
            pass(1);
            EXPECT_EQ(goods, bothFirstPrizes);
        }
    }

    // Has the client fetch both member lists and returns the own points, battle first and treasure
    // second. It relies on the own player being the first entry in each store and reads an empty
    // list as 0. Callers that script a refusal lift it before they ask.
    std::pair<int, int> pointsOnServer()
    {
        centre().teamBattleMemberDetail();
        centre().getTreasureGuildMemberDetail();
        pass();
        const auto own
            = [](const TeamEventStore& store) { return store.playerInfoArr.empty() ? 0 : store.playerInfoArr[0].points; };
        return { own(battle().store), own(treasure().store) };
    }

    // Replaces the server's own answer to one method by fixed bytes. The script stays in force
    // over several calls; giving the method an empty script, as in aSilentServerLeavesNoPage,
    // brings the normal answers back.
    template <typename Response> void answerWith(const std::string& method, const Response& response)
    {
        guildServer().script(method, { .response = response.SerializeAsString() });
    }

    static GuildSystemManager& manager() { return *GuildSystemManager::getInstance(); }
    // Both casts are unchecked: the manager must already hold systems of exactly these types, so
    // call these after launch.
    static BattleSystem& battle() { return static_cast<BattleSystem&>(*manager().battleSystem); }
    static TeamTreasureSystem& treasure() { return static_cast<TeamTreasureSystem&>(*manager().treasureSystem); }

    // The tests change level and templateType after the launch, and the entry buttons must follow,
    // as the manager asks the delegate again.
    int getLevelID() override { return level; }
    int getTemplateType() override { return templateType; }
    void jumpToGuildTab() override { ++jumps; }
    // Both events pay into the same goods and chestsOpened, so a test in which both paid would see
    // the sum.
    void onGetBattleReward(GuildActivityReward& reward) override { onGetTreasureReward(reward); }
    void onGetTreasureReward(GuildActivityReward& reward) override
    {
        for (const auto& [name, count] : reward.rewards)
            goods[name] += count;
        chestsOpened += reward.countsForDailyTask;
    }

    vestra::RefPtr<vestra::Node> offScreen;
    int level = 20, templateType = 0, jumps = 0, chestsOpened = 0;
    // Set it before launch, which hands its value to setUp.
    bool isDebug = false;
    Goods goods;
};

TEST_F(TeamEvents, aPlayerWithoutAGuildIsLedToOne)
{
    signUp();
    launch(true);
    tap("点击按钮");
    tap("event_join");
    EXPECT_EQ(jumps, 1);
    win(5);
    EXPECT_EQ(battle().rules.event.totalPoints, 0);

    // Level 8 is the lowest with the entries: 7 hides both, 8 shows both. Another template type
    // hides them again at the same level. The || under EXPECT_FALSE and the && under EXPECT_TRUE
    // make each check cover both events.
    level = 7;
    EXPECT_FALSE(manager().isShowBattleEntryButton() || manager().isShowTreasureEntryButton());
    level = 8;
    EXPECT_TRUE(manager().isShowBattleEntryButton() && manager().isShowTreasureEntryButton());
    templateType = 1;
    EXPECT_FALSE(manager().isShowBattleEntryButton() || manager().isShowTreasureEntryButton());
}

TEST_F(TeamEvents, aBattleEndsUnderItsOpenPagePaysAndMakesWayForTheNext)
{
    launchAsMember(true, 9);
    const int64_t first = battle().rules.activityID();
    // Empties the record of calls, so that the next look at it covers what the tap caused and
    // nothing from the launch.
    takeMethods();
    tap("点击按钮", 1.5F);
    EXPECT_THAT(takeMethods(), testing::Not(testing::Contains("TeamBattleGuildDetail"))) << "The won level has fetched it.";
    EXPECT_TRUE(shows("Pour Decisions"));
    tap("battle_members");
    EXPECT_TRUE(shows("Tester"));
    EXPECT_EQ(battle().getWarnKeyWhenChangeGuild(), "Key151");

    // Moves the clock past the end of the battle while its page stays open; the prize then has to
    // turn up without a new visit.
    skip(21 * 60);
    pass(2);
    EXPECT_TRUE(battle().hasUnclaimedPrize());
    tap("点击领取按钮");
    // Checked before either reward popup is taken: the goods are granted with the claim and do not
    // wait for the popups.
    EXPECT_EQ(goods, bothFirstPrizes);
    EXPECT_FALSE(battle().hasUnclaimedPrize());
    EXPECT_TRUE(shows("battle_team_reward"));
    tap("reward_take");
    EXPECT_TRUE(shows("event_own_reward"));
    tap("reward_take");
    EXPECT_TRUE(battle().store.isActivitySettled() && manager().isShowBattleEntryButton());
    // A settled battle keeps its entry for a while. After this skip the entry has to be gone,
    // until the refresh in win(0) brings an event with a higher ID, which must not pay the old
    // prize again.
    skip(301);
    EXPECT_FALSE(manager().isShowBattleEntryButton());

    win(0);
    EXPECT_GT(battle().rules.activityID(), first);
    EXPECT_TRUE(manager().isShowBattleEntryButton());
    EXPECT_EQ(goods, bothFirstPrizes);
}

TEST_F(TeamEvents, aReturnFromTheBackgroundAsksForWhatIsOnTheScreen)
{
    launchAsMember(true, 9);
    // Clears the record, returns to the foreground and hands back just the calls made since then,
    // so the visits with and without an open page can be compared.
    const auto comeBack = [this] {
        takeMethods();
        GuildSystemManager::applicationWillEnterForeground();
        pass();
        return takeMethods();
    };
    const auto atHome = comeBack();
    EXPECT_THAT(atHome, testing::Contains("GetTeamBattleStatus"));
    EXPECT_THAT(atHome, testing::Not(testing::Contains("TeamBattleMemberDetail")));
    tap("点击按钮", 1.5F);
    EXPECT_THAT(comeBack(), testing::Contains("TeamBattleMemberDetail"));
    EXPECT_TRUE(shows("Pour Decisions"));
}

TEST_F(TeamEvents, pointsWonWhileAReportIsOutOrRefusedReachTheServer)
{
    launchAsMember(true);
    // No time passes between the three wins, so the later ones arrive while the first report may
    // still be out. None may be lost or counted twice: 1 + 3 + 5 = 9.
    for (const int points : { 1, 3, 5 }) {
        manager().onBattleActivityCollect(points);
        manager().onTreasureActivityCollect(points);
    }
    pass(0.5F);
    EXPECT_EQ(pointsOnServer(), std::pair(9, 9));

    // These 3 points are won while the server refuses. Lifting the refusal does not deliver them
    // by itself, so the server still has 9; within the next 17 seconds the client must report
    // again, which makes 12.
    guildServer().script("", { .refusal = 999 });
    win(3);
    guildServer().script("", {});
    EXPECT_EQ(pointsOnServer(), std::pair(9, 9));
    pass(17);
    EXPECT_EQ(pointsOnServer(), std::pair(12, 12));

    // The same with a restart in between: the unreported point must outlive the client's memory,
    // giving 12 + 1 = 13. The refusal is lifted before the launch so that the new report can get
    // through.
    guildServer().script("", { .refusal = 999 });
    win(1);
    profile.reset();
    scene->removeAllChildren();
    restart();
    guildServer().script("", {});
    launch(true);
    EXPECT_EQ(pointsOnServer(), std::pair(13, 13));
}

TEST_F(TeamEvents, aLateClaimIsGrantedOnce)
{
    launchAsMember(true, 9);
    endEvents();
    tap("点击按钮");
    stopWaitingForAnswers();
    // The answer takes 12 seconds, longer than the tap's 4.5, by which time the page must have
    // closed without granting anything.
    guildServer().script(battleClaim, { .delay = 12 });
    tap("点击领取按钮", 4.5F);
    EXPECT_TRUE(closes(battlePage));
    EXPECT_TRUE(goods.empty());

    battle().claimAll();
    EXPECT_TRUE(passUntil([&] { return !goods.empty(); }));
    // A second claim has been sent while the first was unanswered. These 15 seconds exceed the
    // delay of 12, so both answers have time to arrive, and together they may grant the prize
    // once.
    pass(15);
    EXPECT_EQ(goods, bothFirstPrizes);
}

TEST_F(TeamEvents, aClaimWhoseAnswerNeverComesIsGrantedAfterARestart)
{
    launchAsMember(true, 9);
    endEvents();
    tap("点击按钮");
    expectPrizesDespiteALostAnswer();
}

TEST_F(TeamEvents, soItIsIfTheServerHasNotToldWhatItOffers)
{
    launchAsMember(true, 9);
    endEvents();
    // The method that claims also checks what there is to claim. Refusing it before the page opens
    // keeps the offer from the client; the helper then replaces this script by its endless delay.
    guildServer().script(battleClaim, { .refusal = 999 });
    tap("点击按钮");
    expectPrizesDespiteALostAnswer();
}

TEST_F(TeamEvents, aClaimIsGrantedAlsoIfTheServerFailsAfterPaying)
{
    launchAsMember(false, 12);
    tap("点击按钮");
    kiv_service::ClaimTeamTreasureRewardRequest request;
    request.set_user_id(userId());
    request.set_team_treasure_id(treasure().rules.activityID());
    request.set_chest_index(1);
    // The chest is paid on the server behind the client's back, and the claim that the tap sends
    // is then refused. The client has to learn of the payment from something other than the answer
    // to its claim.
    guildServer().perform(treasureClaim, request.SerializeAsString());
    guildServer().script(treasureClaim, { .refusal = 999 });
    tap("打开1");
    // The extra parentheses keep the commas within the braces from splitting the macro's
    // arguments.
    EXPECT_EQ(goods, (Goods { { "金币", 50 }, { "魔法棒", 1 } }));
}

TEST_F(TeamEvents, aRefusedClaimPaysNothingAndARepeatedAnswerNoMore)
{
    launchAsMember(false, 12);
    tap("点击按钮");
    // Here nothing has been paid before the refusal, so the client must grant nothing, unlike in
    // the test above.
    guildServer().script(treasureClaim, { .refusal = 47001 });
    tap("打开1");
    EXPECT_TRUE(goods.empty());

    // This server pays each time, and goes on offering the chest.
    kiv_service::ClaimTeamTreasureRewardResponse payment;
    kiv_service::ClaimTeamTreasureRewardRequest request;
    request.set_user_id(userId());
    request.set_team_treasure_id(treasure().rules.activityID());
    request.set_chest_index(1);
    kiv_service::GetTreasureProgressRequest ask;
    ask.set_user_id(userId());
    ask.set_team_treasure_id(request.team_treasure_id());
    // The progress is recorded before the payment below is performed, so the scripted answer goes
    // on showing chest 1 as not yet taken. In the other order the client would see it taken and
    // the second tap would test nothing.
    guildServer().script(
        "GetTeamTreasureProgress", { .response = guildServer().perform("GetTeamTreasureProgress", ask.SerializeAsString()) });
    // The one real payment is replayed for each further claim. Opening the chest twice thus brings
    // the same answer twice, and goods must still hold a single payment of 50 and 1.
    guildServer().script(treasureClaim, { .response = guildServer().perform(treasureClaim, request.SerializeAsString()) });
    tap("打开1");
    tap("reward_take");
    tap("点击按钮");
    tap("打开1");
    EXPECT_EQ(goods, (Goods { { "金币", 50 }, { "魔法棒", 1 } }));
}

TEST_F(TeamEvents, chestsOpenOneAfterTheOtherAndTheRankPaysLast)
{
    launchAsMember(false, 35);
    tap("点击按钮");
    // The third chest needs 60 points: with 35 won, 25 are missing. It therefore stays shut, and
    // two chests and the own reward are left to be paid after the end.
    tap("查看3");
    EXPECT_TRUE(shows("Gems still needed: 25"));
    skip(21 * 60);
    pass(2);
    EXPECT_TRUE(treasure().hasUnclaimedPrize());
    tap("点击领取按钮");
    for (const char* popup : { "一级宝箱", "二级宝箱", "个人奖励" }) {
        EXPECT_TRUE(shows(popup));
        tap("reward_take");
    }
    EXPECT_EQ(goods, (Goods { { "金币", 300 }, { "魔法棒", 3 }, { "锤子", 1 } }));
    // Three rewards were taken, but the own reward does not count as an opened chest.
    EXPECT_EQ(chestsOpened, 2);
    EXPECT_FALSE(treasure().hasUnclaimedPrize());
    EXPECT_TRUE(treasure().store.isActivitySettled());
}

TEST_F(TeamEvents, aLevelWonAfterTheEndOpensThePageAndItsChestsOpenInPlace)
{
    launchAsMember(false, 60);
    endEvents();
    win(1);
    manager().runTreasureCollectAni();
    pass(1);
    tap("点击领取按钮", 3.5F);
    EXPECT_EQ(goods, (Goods { { "金币", 300 }, { "魔法棒", 6 } }));
    tap("点击继续按钮");
    // Holds back the answer to the settlement before the last reward is taken. The coins must
    // still rise from 300 to 450, while the event may not count as settled until the server
    // confirms it.
    guildServer().script("SettleTeamTreasure", { .delay = 1e6 });
    stopWaitingForAnswers();
    tap("reward_take");
    EXPECT_EQ(goods["金币"], 450);
    EXPECT_FALSE(treasure().store.isActivitySettled()) << "The server has not answered.";
}

TEST_F(TeamEvents, aChangeOfGuildClosesThePageAndStartsFromNothing)
{
    launchAsMember(false, 12);
    tap("点击按钮");
    tap("打开1");
    tap("reward_take");
    EXPECT_EQ(treasure().getWarnKeyWhenChangeGuild(), "Key179");
    tap("点击按钮");
    // The page of the old guild is open at this point. Once the client has checked its guild, the
    // page must close and the team progress of the 12 points must be gone.
    centre().switchGuild("tidy-potions");
    pass();
    centre().checkCurrentGuild();
    pass(1.5F);
    EXPECT_TRUE(closes(treasurePage));
    EXPECT_EQ(treasure().rules.getTeamProgress(), 0);
    win(3);
    // Just the 3 new points count in either event; the 12 from the former guild do not come along.
    EXPECT_EQ(pointsOnServer(), std::pair(3, 3));

    centre().quitCurrentGuild();
    pass(1.5F);
    // The two keys are joined, so the result is empty only if neither event has anything to warn
    // about.
    EXPECT_EQ(battle().getWarnKeyWhenChangeGuild() + treasure().getWarnKeyWhenChangeGuild(), "");
    tap("点击按钮");
    EXPECT_TRUE(shows("event_join"));
}

TEST_F(TeamEvents, pointsWonAfterComingBackToTheSameGuildCountAtOnce)
{
    launchAsMember(false, 12);
    centre().quitCurrentGuild();
    pass(1.5F);
    joinGuild();
    pass(1.5F);
    win(3);
    // The own points start again from nothing at the return, so 3 and not 15, while the team keeps
    // what it had: 12 + 3 = 15.
    EXPECT_EQ(pointsOnServer(), std::pair(3, 3));
    centre().getTeamTreasureProgress();
    pass();
    EXPECT_EQ(treasure().rules.getTeamProgress(), 15);
}

TEST_F(TeamEvents, aSilentServerLeavesNoPage)
{
    launchAsMember(true);
    // Without the member list the page cannot stay: a notice appears and the page closes. Lifting
    // the script shows that the next tap opens it normally.
    guildServer().script("TeamBattleMemberDetail", { .refusal = 999 });
    tap("点击按钮", 4.2F);
    EXPECT_TRUE(shows("公会系统_文字通用提示"));
    EXPECT_TRUE(closes(battlePage));
    guildServer().script("TeamBattleMemberDetail", {});
    tap("点击按钮");
    EXPECT_TRUE(shows(battlePage));
}

TEST_F(TeamEvents, thePinnedRowLeadsToTheOwnRowAndThatToTheProfile)
{
    launchAsMember(false);
    kiv_service::GuildTreasureMemberDetailResponse members;
    for (int i = 0; i < 50; ++i) {
        kiv_service::PlayerTreasureInfo& member = *members.add_player_treasure_infos();
        member.set_joined_status(kiv_service::JOINED);
        // Player 40 is the own one, far enough down that the list does not show that row at first.
        // The mark after each name keeps Member4! from being found within Member40!.
        member.mutable_player_basic_info()->set_user_id(i == 40 ? userId() : "Maple");
        member.mutable_player_basic_info()->set_nick_name("Member" + std::to_string(i) + "!");
    }
    answerWith("GetTreasureGuildMemberDetail", members);
    tap("点击按钮", 1.5F);
    // The own name without its neighbour means that this is the pinned row. After the tap the
    // neighbour is visible too, so the list has moved to the own row; a second tap there leads on
    // to the profile.
    EXPECT_TRUE(shows("Member40!") && closes("Member41!"));
    tap("点击整体按钮");
    EXPECT_TRUE(shows("Member40!") && shows("Member41!"));
    tap("点击整体按钮");
    tap("team_profile");
    EXPECT_TRUE(shows("个人信息_合集页"));
}

TEST_F(TeamEvents, theDevelopersButtonsGivePointsAndEndTheEvents)
{
    // Has to come before the launch, since setUp reads it there.
    isDebug = true;
    launchAsMember(true);
    // Looks for the button by title among the scene's direct children and sends both halves of a
    // press. It stops at the first match, as the press may change the children it is walking
    // through; an unknown title fails the test.
    const auto click = [this](const std::string& title) {
        for (vestra::Node* node : scene->getChildren()) {
            if (auto* button = dynamic_cast<vestra::ControlButton*>(node); button && button->getCurrentTitle() == title) {
                button->sendActionsForControlEvents(vestra::Control::TouchDown);
                button->sendActionsForControlEvents(vestra::Control::TouchUpInside);
                return pass(0.6F);
            }
        }
        ADD_FAILURE() << title;
    };
    click("竞赛收集+10");
    click("宝藏收集+10");
    EXPECT_EQ(pointsOnServer(), std::pair(10, 10));
    click("竞赛点数+:关");
    click("宝藏点数+:关");
    const auto [bestInBattle, bestInTreasure] = pointsOnServer();
    // The smaller of the two must reach 500, so both buttons must have worked.
    EXPECT_GE(std::min(bestInBattle, bestInTreasure), 500);
    click("结束Battle");
    click("结束Treasure");
    EXPECT_TRUE(battle().rules.isEnded() && treasure().rules.isEnded());
}

TEST_F(TeamEvents, emptyShortAndOverlongListsDoNoHarm)
{
    launchAsMember(true);
    // The own guild sits at index 400 and the own player at 401, so the lists of 0 and 1 lack both
    // and the list of 500 has them far down. The joined status runs through 0 to 3, and the chests
    // ask for 0, -1, -2 and so on, a falling order below zero.
    for (const int length : { 0, 1, 500 }) {
        kiv_service::TeamBattleGuildDetailResponse guilds;
        kiv_service::TeamBattleMemberDetailResponse members;
        kiv_service::TeamTreasureProgressResponse progress;
        for (int i = 0; i < length; ++i) {
            guilds.add_guild_battle_infos()->mutable_guildbasicinfo()->set_guild_id(i == 400 ? "pour-decisions" : "other");
            guilds.add_rewards();
            kiv_service::PlayerBattleInfo& member = *members.add_player_battle_infos();
            member.set_joined_status(static_cast<kiv_service::ActivityJoinedStatus>(i % 4));
            member.mutable_playerbasicinfo()->set_user_id(i == 401 ? userId() : "");
            progress.add_chest_details()->set_required_points(-i);
        }
        answerWith("TeamBattleGuildDetail", guilds);
        answerWith("TeamBattleMemberDetail", members);
        answerWith("GetTeamTreasureProgress", progress);
        tap("点击按钮");
        tap("battle_members");
        tap("点击关闭按钮");
        // The treasure's entry is off the screen in this launch, so its page is opened directly.
        treasure().createMainLayer();
        pass(1);
        tap("点击关闭按钮");
    }
    EXPECT_TRUE(closes(treasurePage));
}

}
