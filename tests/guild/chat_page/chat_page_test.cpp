/*
 * Plays the guild's chat page, the life requests and the team gifts from the outside: it presses
 * buttons by their names, lets made-up players act on the scripted server, and reads what stands
 * on the screen. An action runs from the button through the client to the server and comes back as
 * an answer or a notice, for which time has to pass before anything is checked. The tests share
 * the fixture's profile, guild data and server, and many of them restart the game in between, to
 * see what was stored and what the server still knows. Rewards are compared as exact sums, so a
 * double payment fails as surely as a missing one.
 */
#include "app/screen_reader.h"
#include "platform/engine/input/text_input.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/text/label.h"
#include "platform/store/batch.h"
#include "src/debug/lib_debug.h"
#include "src/guild/data/chat_data_manager.h"
#include "src/guild/data/gift_offer_config.h"
#include "src/guild_sdk/schema/account.pb.h"
#include "src/guild_sdk/schema/chat.pb.h"
#include "src/guild_sdk/schema/energy.pb.h"
#include "src/guild_sdk/schema/guild.pb.h"
#include "src/guild_sdk/schema/guild_management.pb.h"
#include "src/guild_sdk/schema/team_gift.pb.h"
#include "tests/support/guild/guild_chat_fixture.h"

#include <gmock/gmock.h>

namespace {

using namespace guild;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;
using testing::Pair;

// After this refusal the life is taken back but the request stays open, unlike after 45004, which
// makes the request disappear.
constexpr int requestCoolsDown = 45000;
constexpr int notEnoughEnergy = 45003;

// Is at once the fixture and the receiver of the guild system's callbacks: the overrides below
// count jumps and collect goods, where a game would change pages and pay out.
class ChatScreen : public GuildChatTest {
protected:
    void TearDown() override
    {
        // Holds for every test of this fixture: none may end with the loading shield up. It is
        // checked before the base class takes its things down.
        EXPECT_FALSE(host().overlays.isLoading());
        GuildChatTest::TearDown();
    }

    // The pause lets the answer and its effects arrive. Use `press` alone where the state before
    // the answer matters.
    void tap(const std::string& button)
    {
        press(button);
        pass(0.6F);
    }

    // Opens the input, types into whatever receives text then, and sends. A text that is not
    // accepted leaves the input open, so the caller has to close it.
    void write(const std::string& text)
    {
        press("点击发送聊天信息按钮");
        director->getGLView()->getTextInputReceiver()->insertText(text);
        tap("点击发送按钮");
        pass(1);
    }

    // Lets a made-up player call the server.
    template <typename Request> void act(const std::string& player, const std::string& method, Request request)
    {
        // Goes straight to the server, past the client. Called with the player's own id, it
        // changes the server's state behind the game's back.
        request.set_user_id(player);
        guildServer().perform(method, request.SerializeAsString());
        pass(0.6F);
    }

    void applyAs(const std::string& player, const std::string& guildId)
    {
        kiv_service::ApplyToJoinGuildRequest application;
        application.set_guild_id(guildId);
        act(player, "ApplyToJoinGuild", application);
    }

    // Plays a game that was killed: the chat is not left properly, and only what was stored
    // survives. The server keeps its state and its scripts. The chat is not open afterwards.
    void relaunch()
    {
        profile.reset();
        scene->removeAllChildren();
        restart();
    }

    void askAndGetLives(const Lines& givers)
    {
        tap("点击请求体力按钮");
        kiv_service::GiveEnergyRequest gift;
        // The player's own request is the newest message only until the next one arrives, so its
        // id is taken before anyone gives.
        gift.set_ask_energy_request_id(newest().askRequestId);
        for (const std::string& giver : givers)
            act(giver, "GiveEnergy", gift);
    }

    // A member buys it for the team. Gives the purchase's id.
    std::string getSilverGift()
    {
        // The id is read from the newest message, which works because the purchase has just been
        // announced in the chat. The chat therefore has to be open.
        kiv_service::PurchasePackageRequest purchase;
        purchase.set_package_id("silver");
        act("Otto", "PurchasePackage", purchase);
        return newest().giftPurchaseId;
    }

    // Lets the server book the claim for the player while the game knows nothing of it, as if the
    // answer had been lost.
    void claimOnServer(const std::string& gift)
    {
        kiv_service::ClaimTeamGiftGuildGiftRequest claim;
        claim.set_purchase_id(gift);
        act(userId(), "ClaimTeamGiftGuildGift", claim);
    }

    static std::vector<GuildMessage>& messages() { return host().model.guildMessages; }
    // Needs at least one message, since `back()` on an empty list is undefined.
    static GuildMessage& newest() { return messages().back(); }
    static bool stands(const std::string& text) { return screen_reader::shows(text); }

    void jumpToGuildTabForRefresh() override { ++tabRefreshes; }
    void jumpToGuildTab() override { ++tabJumps; }
    // Each purchase succeeds at once, so no shop takes part.
    void startPurchase(std::string productId) override { manager().onSuccessPurchase(productId); }
    void onGetTeamGiftReward(E_Reward_Resource_Type type, int amount) override
    {
        goods.emplace_back(static_cast<int>(type), amount);
    }

    int getTemplateType() override { return templateType; }

    int tabRefreshes = 0, tabJumps = 0, templateType = 0;
    // Type and amount in the order of the payout, which the purchase test compares as well.
    std::vector<std::pair<int, int>> goods;
};

// --- Talking ----------------------------------------------------------------------------------------------------------

TEST_F(ChatScreen, ownLinesAndAnswersShowOnTheirSides)
{
    openChat();
    write("Hello team");
    EXPECT_TRUE(stands("Hello team") && stands("自己文字信息框"));
    guildServer().say("Otto", "Welcome aboard");
    pass(0.6F);
    EXPECT_TRUE(stands("Welcome aboard") && stands("Otto"));
    // Moves the clock so that the two messages of Otto get different ages. The older one must be
    // relabelled although it was written with a fresh age.
    skip(3 * 3600);
    guildServer().say("Otto", "Still there?");
    pass(0.6F);
    EXPECT_TRUE(stands("3 h ago") && stands("just now"));

    const size_t count = messages().size();
    manager().onExitChatView();
    openChat();
    // Opened a second time while it is open already. Neither this nor the return may load a
    // message twice.
    openChat();
    EXPECT_EQ(messages().size(), count);
    EXPECT_TRUE(stands("Welcome aboard"));
}

TEST_F(ChatScreen, emptyAndRudeTextsStayHomeAndLongOnesAreCutBetweenCharacters)
{
    openChat();
    const size_t count = messages().size();
    // An empty text is not sent and leaves the input open, so the tap below has to close it before
    // the next attempt.
    write("");
    tap("点击聊天输入退出按钮");
    write("you idiot");
    EXPECT_TRUE(stands("kinder words"));
    EXPECT_EQ(messages().size(), count);
    // The text is still there after this first tap, so that it can be reworded. Only the second
    // tap throws it away.
    tap("点击聊天输入退出按钮");
    EXPECT_TRUE(stands("you idiot"));
    tap("点击聊天输入退出按钮");
    EXPECT_FALSE(stands("you idiot"));

    manager().onExitProjScene();
    openChat();
    std::string text;
    for (int i = 0; i < 400; ++i)
        text += "水";
    write(text);
    // Each character takes three bytes, so 1200 bytes are written and 999 remain, which is 333
    // whole characters. One byte more would be the first third of the next character.
    EXPECT_EQ(newest().text, text.substr(0, 999));
}

TEST_F(ChatScreen, everyTextIsShownAsWrittenAndFitsItsBubble)
{
    openChat();
    std::string chinese, arabic, words;
    for (int i = 0; i < 90; ++i) {
        chinese += "倒水了";
        arabic += "مرحبا ";
        // The words run from 0 to 10 wide letters, so the line breaks fall at ever different
        // places.
        words += "pour " + std::string(i % 11, 'W') + " ";
    }
    // Format signs, placeholders, quotes and something like a text key must come out untouched.
    // The rest strains the layout: empty lines, emoji, a thousand letters without a gap, and
    // scripts with and without spaces.
    const Lines texts { "100%% %s {P-天数} #!1 \"'\\", "key120", "a\n\nb\nc", "🦊🧪 hi", std::string(1000, 'W'), chinese,
        arabic, words, std::string(25, 'W'), "i" };
    for (const std::string& text : texts) {
        guildServer().say("Otto", text);
        pass(0.6F);
        const vestra::Label* label = nullptr;
        // Looks for a label with exactly the written text, so a replaced or shortened one is not
        // found.
        screen_reader::forEachVisibleNode(scene, [&](vestra::Node* node) {
            if (const auto* found = dynamic_cast<vestra::Label*>(node); found && found->getString() == text)
                label = found;
        });
        ASSERT_TRUE(label) << text;
        // Label, bubble and time hang on the same parent, so their positions can be compared
        // without conversion.
        const vestra::Rect bubble = label->getParent()->getChildByName("聊天框底板")->getBoundingBox();
        const vestra::Rect box = label->getBoundingBox();
        const float time = label->getParent()->getChildByName("时间位置")->getPositionY();
        EXPECT_TRUE(box.getMinX() > bubble.getMinX() && box.getMaxX() < bubble.getMaxX()) << text;
        // The lower edge of the text has to stay above the time, or a tall message would run over
        // it.
        EXPECT_GT(box.getMinY(), time) << text;
    }
}

TEST_F(ChatScreen, aNameThatIsChangedOftenAndHasLineBreaksLeavesANoticeWhole)
{
    openChat();
    // The last name has line breaks and percent signs. The notice must show the breaks as spaces
    // and both percent signs unchanged.
    for (const char* name : { "One", "Two", "Three", "Four", "a\n%%\n🦊" }) {
        kiv_service::PlayerUserNameRequest rename;
        rename.set_nickname(name);
        act("Clover", "UpdateUsernameInfo", rename);
    }
    kiv_service::ApplyToJoinGuildRequest request;
    request.set_guild_id("pour-decisions");
    act("Clover", "ApplyToJoinGuild", request);
    EXPECT_TRUE(stands("a %% 🦊 has joined the team."));
}

TEST_F(ChatScreen, theDebugButtonsLogTheIdsAndSwitchTheRefill)
{
    launch(true);
    openChat();
    for (const char* button : { "显示:关", "公会个人:关", "下断点", "切换收集体力:游戏外" })
        tap(button);
    EXPECT_TRUE(host().lifeHelp.isInGameRefill);
    for (const char* button : { "公会:关", "图集", "SDK统计", "刷新活动", "结束Gfit", "开始Gift", "打印日志" })
        tap(button);
    EXPECT_THAT(zaroz::LibDebug::getInstance()->getLogReport(zaroz::LibDebug::FullLog), testing::HasSubstr(userId()));
    // Asks only that both are among the calls, since other buttons and the game itself send some
    // too.
    EXPECT_THAT(takeMethods(), testing::IsSupersetOf({ "endTeamGift", "startTeamGift" }));
}

TEST_F(ChatScreen, pullingDownBringsOlderMessagesAndKeepsThePlace)
{
    openChat();
    for (int i = 0; i < 60; ++i)
        guildServer().say("Otto", "line " + std::to_string(i) + ".");
    pass(1);
    EXPECT_TRUE(stands("line 59."));
    manager().onExitChatView();
    openChat();
    // Reopened, the chat holds only the newest 50 of more than 60 messages. The loop below relies
    // on that number to notice that older ones came.
    ASSERT_EQ(messages().size(), 50U);
    EXPECT_TRUE(stands("line 59."));

    // Pulls until older messages arrive, but at most 20 times, so a failure ends the loop instead
    // of hanging it.
    for (int pulls = 0; pulls < 20 && messages().size() == 50; ++pulls) {
        touch(Touch::Began, { 900, 1800 });
        for (float y = 1600; y > 400; y -= 200) {
            touch(Touch::Moved, { 900, y });
            pass(0.05F);
        }
        pass();
        // While the finger is down nothing may be added, or the list would move under it. Older
        // messages come after the release.
        EXPECT_EQ(messages().size(), 50U);
        touch(Touch::Ended, { 900, 600 });
        pass(0.5F);
    }
    EXPECT_GT(messages().size(), 60U);
    pass(2);
    EXPECT_TRUE(stands("line 10."));
}

TEST_F(ChatScreen, aBurstThatFillsTheListEndsAtTheNewestMessage)
{
    openChat();
    for (int i = 0; i < 4; ++i)
        guildServer().say("Otto", "Hello");
    act("Otto", "RequestEnergy", kiv_service::RequestEnergyRequest());
    // The button belongs to the last message, so it is found only if the list has followed the
    // burst to its end.
    EXPECT_TRUE(screen_reader::findButton("按下绿色帮助按钮"));
}

TEST_F(ChatScreen, withoutTheChatOnlyRequestsShow)
{
    GuildSystemManager::changeChatMode();
    openChat();
    guildServer().say("Otto", "Hello");
    act("Otto", "RequestEnergy", kiv_service::RequestEnergyRequest());
    EXPECT_TRUE(stands("chat_asks_for_lives"));
    EXPECT_FALSE(stands("Hello") || stands("通知信息框"));
}

TEST_F(ChatScreen, aCutStreamComesBackAndNothingIsSentTwice)
{
    openChat();
    guildServer().cutChatStreams();
    pass(0.05F);
    // Written while the stream is down. After the return it must be there once: neither lost nor
    // added again by the reloaded history.
    write("Still there?");
    pass(8);
    EXPECT_EQ(std::ranges::count(messages(), "Still there?", &GuildMessage::text), 1);
}

TEST_F(ChatScreen, withoutAServerItSaysSoAndLeavesNoShield)
{
    openChat();
    guildServer().stop();
    EXPECT_TRUE(passUntil([] { return stands("文字通用提示"); }));
    manager().onExitChatView();
    host()._openGuildInsidePage();
    // Gives the failing attempt time to give up. TearDown then finds out whether its loading
    // shield is gone.
    pass(9);
}

TEST_F(ChatScreen, aNewcomerDoesNotTakeTheAnswerForWhichTheMembersPageWaits)
{
    openChat();
    stopWaitingForAnswers();
    // Keeps the page's question for the members open long enough for a newcomer to join meanwhile.
    guildServer().script("GetGuildMembers", { .delay = 1000 });
    takeMethods();
    press("点击公会信息按钮");
    bool isAsked = false;
    // takeMethods empties the record with each look, so a hit has to be remembered.
    ASSERT_TRUE(passUntil([&] { return isAsked |= std::ranges::count(takeMethods(), "GetGuildMembers") > 0; }));

    kiv_service::ApplyToJoinGuildRequest request;
    request.set_guild_id("pour-decisions");
    act("Clover", "ApplyToJoinGuild", request);
    ASSERT_TRUE(passUntil([] { return newest().senderName == "Clover"; }));
    // Now the delayed answer falls due. If the join had used up the page's wait, the page would
    // never open.
    skip(1000);
    EXPECT_TRUE(passUntil([] { return stands("公会系统_公会信息界面_合集页"); }));
}

TEST_F(ChatScreen, aRemovedMemberIsLedOutOfItAndTheLineBeingWrittenIsDropped)
{
    openChat();
    press("点击发送聊天信息按钮");
    // Typed but not sent, so there is a draft and an open input when the removal arrives.
    director->getGLView()->getTextInputReceiver()->insertText("About Maple");
    kiv_service::RemoveMemberRequest removal;
    removal.set_guild_id("pour-decisions");
    removal.set_target_user_id(userId());
    act("Maple", "RemoveMember", removal);
    EXPECT_EQ(tabRefreshes, 1);
    EXPECT_TRUE(messages().empty());
    EXPECT_FALSE(host().model.isInChat);
    EXPECT_FALSE(director->getGLView()->getTextInputReceiver() || stands("About Maple"));

    // Joining elsewhere and writing shows that the removal left no state behind that blocks the
    // next chat.
    joinGuild("tidy-potions");
    openChat();
    write("Hello");
    EXPECT_EQ(newest().text, "Hello");
}

TEST_F(ChatScreen, whoWasRemovedUnheardIsLedOutByTheOwnProfile)
{
    openChat();
    stopWaitingForAnswers();
    // Without the stream the notice of the removal cannot arrive, which leaves the player's own
    // profile as the source.
    guildServer().cutChatStreams();
    kiv_service::QuitGuildRequest removal;
    removal.set_user_id(userId());
    guildServer().perform("QuitCurrentGuild", removal.SerializeAsString());
    centre().getPlayerInfo(userId());
    EXPECT_TRUE(passUntil([this] { return tabRefreshes > 0; }));
    EXPECT_FALSE(manager().isInGuild());
}

// The server has moved the player, but the game was killed before it heard of that.
TEST_F(ChatScreen, afterASwitchWhoseAnswerWasLostTheNewGuildsChatIsShownAlone)
{
    openChat();
    guildServer().say("Otto", "Pour with us");
    guildServer().say("Saffron", "Tidy with us");
    pass(0.6F);
    kiv_service::SwitchGuildRequest move;
    move.set_guild_id("tidy-potions");
    // Moves the player on the server only. The game still believes in the old guild when it is
    // taken down.
    act(userId(), "SwitchGuild", move);

    profile.reset();
    scene->removeAllChildren();
    restart();
    manager().applicationStart();
    openChat();
    EXPECT_TRUE(stands("Tidy with us"));
    // The old guild's messages were seen before the restart, so they must not come back from what
    // was stored.
    EXPECT_FALSE(stands("Pour with us"));
}

TEST_F(ChatScreen, aJoinRequestCanBeAnsweredAgainAfterARefusal)
{
    foundGuild("Testers", false);
    openChat();
    kiv_service::ApplyToJoinGuildRequest application;
    application.set_guild_id(host().model.userGuildConfig.guildId);
    act("Clover", "ApplyToJoinGuild", application);
    // This refusal has a text for the player and says nothing against the request itself, so the
    // request keeps its buttons.
    guildServer().script("RespondToJoinRequest", { .refusal = 42004 });
    tap("接受申请加入公会");
    EXPECT_TRUE(stands("Guild is full"));
    guildServer().script("RespondToJoinRequest", {});
    tap("接受申请加入公会");
    EXPECT_FALSE(stands("chat_wants_to_join"));
    // The founder and Clover: the accepted player must be in the list without a new visit.
    EXPECT_EQ(host().model.userGuildConfig.members.size(), 2U);
}

TEST_F(ChatScreen, onlyWhoMayAnswerAJoinRequestSeesItsButtons)
{
    foundGuild("Testers", false);
    const std::string guildId = data().getSelfData()->guild_id;
    openChat();
    applyAs("Clover", guildId);
    tap("接受申请加入公会");
    // Giving away the lead costs the player the right to answer, so the next request shows as text
    // without buttons.
    centre().assignRole("Clover", RoleLeader);
    pass(0.6F);
    applyAs("Bento", guildId);
    EXPECT_TRUE(stands("chat_wants_to_join"));
    EXPECT_FALSE(screen_reader::findButton("接受申请加入公会") || screen_reader::findButton("拒绝申请加入公会"));

    kiv_service::AssignRoleRequest promotion;
    promotion.set_guild_id(guildId);
    promotion.set_target_user_id(userId());
    promotion.set_role(kiv_service::VICE_LEADER);
    act("Clover", "AssignRole", promotion);
    // The request was already on the screen before the promotion. Its buttons have to appear
    // without reopening the chat.
    EXPECT_TRUE(screen_reader::findButton("拒绝申请加入公会"));
}

TEST_F(ChatScreen, aJoinRequestThatWasWithdrawnWhileTheGameWasClosedIsGone)
{
    foundGuild("Testers", false);
    openChat();
    applyAs("Bento", data().getSelfData()->guild_id);
    ASSERT_TRUE(stands("chat_wants_to_join"));
    relaunch();
    // Applying to another guild withdraws the first request, and the game is not running to hear
    // of it.
    applyAs("Bento", "tidy-potions");
    openChat();
    EXPECT_FALSE(stands("chat_wants_to_join"));
}

// The made-up players withdraw a request that nobody has answered for some minutes.
TEST_F(ChatScreen, aLifeRequestThatWasWithdrawnWhileTheGameWasClosedIsGone)
{
    openChat();
    guildServer().pauseMadeUpPlayers(false);
    pass(1);
    skip(121);
    pass(1);
    const auto request = std::ranges::find(messages(), GuildMessage::OthersLifeRequest, &GuildMessage::msgKind);
    ASSERT_NE(request, messages().end());
    // Copied because the message belongs to the old game's list, which must not be touched after
    // the restart.
    const int64_t index = request->msgIndex;
    relaunch();
    skip(8 * 3600);
    openChat();
    const GuildMessage* shown = host().model.findMessage(index);
    // Both outcomes are fine: the message is no longer loaded, or it is loaded and hidden.
    EXPECT_FALSE(shown && shown->isShown(true, 0));
}

// The server knows nothing of them any more, but the notice of that has not come.
TEST_F(ChatScreen, aRequestThatTheServerNoLongerKnowsGoesWithTheFirstTap)
{
    foundGuild("Testers", false);
    const std::string guildId = data().getSelfData()->guild_id;
    openChat();
    applyAs("Clover", guildId);
    tap("接受申请加入公会");
    act("Clover", "RequestEnergy", kiv_service::RequestEnergyRequest());
    applyAs("Bento", guildId);
    // Both codes say that the request no longer exists, so a single tap has to remove it instead
    // of leaving it to be tried again.
    guildServer().script("GiveEnergy", { .refusal = 45004 });
    guildServer().script("RespondToJoinRequest", { .refusal = 43013 });
    tap("按下绿色帮助按钮");
    tap("接受申请加入公会");
    // The help that came to nothing must not be paid.
    EXPECT_EQ(profile->coins, 1000);
    // The second visit comes after a restart, so it shows that the removal was stored and not just
    // drawn.
    for (int visit = 0; visit < 2; ++visit) {
        EXPECT_FALSE(stands("chat_asks_for_lives")) << visit;
        EXPECT_FALSE(stands("chat_wants_to_join")) << visit;
        relaunch();
        openChat();
    }
}

TEST_F(ChatScreen, aNoticeClosesOnlyTheEarlierRequestsOfItsMember)
{
    launch();
    const struct {
        int64_t notice;
        // The requests have the indexes 20 and 21. A notice with 10 is older and leaves both open,
        // and 30 closes both. An index of 0 gives no place in the order, and then the notice
        // closes them too.
        bool closesRequest;
    } cases[] = { { 10, false }, { 30, true }, { 0, true } };
    for (const auto& [index, closesRequest] : cases) {
        GuildData model;
        const auto add = [&](GuildMessage message) {
            // Requests and notices name their member in different fields, so both are filled.
            message.senderId = message.askUserId = "Otto";
            model.addByServerMsg(message);
        };
        GuildMessage lives, application, notice;
        lives.msgIndex = 20;
        lives.msgKind = GuildMessage::OthersLifeRequest;
        application.msgIndex = 21;
        application.msgKind = GuildMessage::JoinRequest;
        notice.msgIndex = index;
        notice.msgKind = GuildMessage::Notice;
        notice.isSenderLeft = notice.isSenderJoined = true;
        for (const GuildMessage& message : { lives, application, notice })
            add(message);
        EXPECT_EQ(model.findMessage(20)->isHelpable, !closesRequest) << index;
        EXPECT_EQ(model.findMessage(21)->isApplyClosed, closesRequest) << index;
    }
}

TEST_F(ChatScreen, hugeCountsFromTheServerAreBounded)
{
    kiv_service::GuildChatNotificationResponse response;
    // Two counts at the upper limit in one answer: added up without a bound, with the real request
    // on top, they would leave the range and could turn negative.
    response.add_notifications()->mutable_collectible()->set_collectible_count(INT32_MAX);
    response.add_notifications()->mutable_canhelp()->set_can_help_count(INT32_MAX);
    guildServer().script("GuildChatNotification", { .response = response.SerializeAsString() });
    openChat();
    act("Otto", "RequestEnergy", kiv_service::RequestEnergyRequest());
    EXPECT_GT(host().model.helpNoticeCount, 0);
}

// --- Lives ------------------------------------------------------------------------------------------------------------

TEST_F(ChatScreen, aRefusedLifeIsUndoneAndCanBeGivenAgain)
{
    openChat();
    act("Otto", "RequestEnergy", kiv_service::RequestEnergyRequest());
    guildServer().script("GiveEnergy", { .refusal = requestCoolsDown });
    tap("按下绿色帮助按钮");
    // The coins and the count are both back at their old values, so neither half of the early
    // reward survives the refusal.
    EXPECT_EQ(profile->coins, 1000);
    EXPECT_TRUE(stands("0/5"));

    guildServer().script("GiveEnergy", {});
    pass(2);
    tap("按下绿色帮助按钮");
    // One life given pays five coins: 1000 becomes 1005. While that sum is shown the title is
    // away, and it returns within two seconds.
    EXPECT_TRUE(stands("1/5") && stands("1005") && !stands("chat_title"));
    pass(2);
    EXPECT_TRUE(stands("chat_title"));
    // A second tap on the same request only says so and pays nothing.
    tap("chat_helped");
    EXPECT_TRUE(stands("helped already"));
    EXPECT_EQ(profile->coins, 1005);
}

TEST_F(ChatScreen, aLifeWhoseAnswerWasLostPaysWhenItIsGivenAgain)
{
    openChat();
    act("Otto", "RequestEnergy", kiv_service::RequestEnergyRequest());
    kiv_service::GiveEnergyRequest life;
    life.set_ask_energy_request_id(newest().askRequestId);
    guildServer().script("GiveEnergy", { .refusal = 999 });
    tap("按下绿色帮助按钮");
    // The server has counted the life before the player tries again. The repeated gift must still
    // pay the five coins, and only once.
    act(userId(), "GiveEnergy", life); // It counts on the server.
    EXPECT_EQ(profile->coins, 1000);

    guildServer().script("GiveEnergy", {});
    pass(2);
    tap("按下绿色帮助按钮");
    pass(2);
    EXPECT_EQ(profile->coins, 1005);
    EXPECT_TRUE(stands("chat_helped"));
}

// Only a member's request can be answered, and the members are fetched when the game starts.
TEST_F(ChatScreen, aKnownLifeRequestShowsAlsoIfTheGameWasStartedWithoutTheServer)
{
    openChat();
    act("Otto", "RequestEnergy", kiv_service::RequestEnergyRequest());
    profile.reset();
    scene->removeAllChildren();
    restart();
    guildServer().script("GetGuildMembers", { .refusal = 999 });
    launch();
    // Lifted before the chat opens, so the missing members can be fetched then. Without them the
    // request could not be answered.
    guildServer().script("GetGuildMembers", {});
    openChat();
    EXPECT_TRUE(screen_reader::findButton("按下绿色帮助按钮"));
}

TEST_F(ChatScreen, theRequestButtonCountsDownAndAFullRequestGoes)
{
    openChat();
    askAndGetLives({ "Maple", "Otto" });
    // Only the start of the countdown is compared, so that any second from 0:04:50 to 0:04:59 will
    // do.
    EXPECT_TRUE(stands("2/5") && stands("0:04:5"));
    EXPECT_EQ(manager().helpReceiveCounts(), 2);
    takeMethods();
    tap("点击请求体力按钮");
    // While the countdown runs the button must not reach the server.
    EXPECT_THAT(takeMethods(), Not(Contains("RequestEnergy")));

    skip(300);
    pass(1);
    EXPECT_TRUE(stands("chat_request"));
    askAndGetLives({ "Maple", "Otto", "Noor", "Pixel", "Sprout" });
    EXPECT_FALSE(stands("chat_you_ask"));
    // Two lives from the first request and five from the full one.
    EXPECT_EQ(manager().helpReceiveCounts(), 7);
}

TEST_F(ChatScreen, livesGivenWhileTheChatIsClosedReachThePlayer)
{
    openChat();
    askAndGetLives({});
    kiv_service::GiveEnergyRequest gift;
    gift.set_ask_energy_request_id(newest().askRequestId);
    manager().onExitChatView();
    act("Otto", "GiveEnergy", gift);
    // With the chat closed the poll has to bring the news, and 21 seconds are enough for one round
    // of it.
    pass(21);
    EXPECT_EQ(manager().helpReceiveCounts(), 1);
}

TEST_F(ChatScreen, receivedLivesAreCollectedOneByOneUntilTheyAreFull)
{
    openChat();
    askAndGetLives({ "Maple", "Otto", "Noor" });
    manager().showRefillEnergyListPopup();
    pass(0.6F);
    guildServer().script("ClaimEnergy", { .refusal = notEnoughEnergy });
    tap("按下获取体力按钮");
    EXPECT_EQ(profile->lives, 4); // The next list settles the claim.
    guildServer().script("ClaimEnergy", {});
    // The first tap brings the lives from 4 to 5. The second meets full lives and must not use up
    // the one that is left.
    for (int i = 0; i < 2; ++i)
        tap("按下获取体力按钮");
    EXPECT_TRUE(stands("lives are full"));
    EXPECT_EQ(profile->lives, 5);
    EXPECT_EQ(manager().helpReceiveCounts(), 1);
    press("上层关闭按钮");
    EXPECT_TRUE(closes("玩家领取体力"));
}

TEST_F(ChatScreen, theRefillPaysOnceAndCollectsEachLifeOnce)
{
    openChat();
    askAndGetLives({ "Maple", "Otto" });
    profile->lives = 0;
    host().lifeHelp.isInGameRefill = true;
    GuildSystem::getInstance()->showRefillEnergyPopup();
    pass(0.6F);
    tap("点击了免费获取按钮");
    // The lives were collected by the tap before, so this one must add nothing to the two.
    tap("点击了灰色获取按钮");
    EXPECT_EQ(profile->lives, 2);
    // Enough for two refills at 900 each, so a second payment would show as 0 coins. The second
    // tap meets full lives instead.
    profile->coins = 1800;
    tap("lives_refill");
    tap("lives_refill");
    EXPECT_TRUE(stands("Your lives are full."));
    EXPECT_EQ(profile->coins, 900);

    profile->lives = 2;
    // One coin below the price: neither coins nor lives may change.
    profile->coins = 899;
    tap("lives_refill");
    EXPECT_TRUE(stands("Your coins is not enough."));
    EXPECT_EQ(profile->lives, 2);
}

TEST_F(ChatScreen, nothingIsTakenForLivesThatAreBackOrUnlimited)
{
    openChat();
    askAndGetLives({ "Maple", "Otto" });
    host().lifeHelp.isInGameRefill = true;
    GuildSystem::getInstance()->showRefillEnergyPopup();
    pass(0.6F);
    for (const bool isUnlimited : { false, true }) {
        // First full lives without a time limit, then a missing life while lives are unlimited. In
        // both cases neither button may take anything.
        profile->lives = isUnlimited ? 4 : 5;
        unlimitedSeconds = isUnlimited ? 60 : 0;
        for (const char* button : { "lives_refill", "点击了免费获取按钮" }) {
            tap(button);
            EXPECT_TRUE(stands("Your lives are full."));
            // Lets the hint disappear, so that the next check cannot be met by the old one.
            pass(3);
        }
    }
    EXPECT_EQ(profile->coins, 1000);
    EXPECT_EQ(manager().helpReceiveCounts(), 2);

    unlimitedSeconds = 0;
    tap("点击了免费获取按钮"); // Only one is missing.
    EXPECT_EQ(profile->lives, 5);
    // Two lives were waiting and one was missing, so the other stays for later.
    EXPECT_EQ(manager().helpReceiveCounts(), 1);
}

TEST_F(ChatScreen, theRefillOpensAlsoWhenTheServerRefuses)
{
    launch();
    guildServer().script("GetRequiredEnergies", { .refusal = notEnoughEnergy });
    GuildSystem::getInstance()->showRefillEnergyPopup();
    pass(0.6F);
    EXPECT_TRUE(stands("购买和领取界面") && stands("文字通用提示"));
    tap("点击了免费获取体力");
    tap("ask_the_team");
    EXPECT_EQ(tabJumps, 1);
}

// --- Team gifts -------------------------------------------------------------------------------------------------------

TEST_F(ChatScreen, aGiftClaimedLateIsPaidOnceEvenIfThePageHasGone)
{
    openChat();
    getSilverGift();
    stopWaitingForAnswers();
    guildServer().script("ClaimTeamGiftGuildGift", { .delay = 2 });
    tap("领取奖励");
    // Leaves both the page and the scene while the claim is still out, so the payment must not
    // depend on either.
    manager().onExitChatView();
    manager().onExitProjScene();
    ASSERT_TRUE(passUntil([this] { return unlimitedSeconds > 0; }));
    // The exact sum: a second payment would give an hour.
    EXPECT_EQ(unlimitedSeconds, 30 * 60);

    host()._openGuildInsidePage();
    ASSERT_TRUE(passUntil([] { return stands("silver gift"); }));
    EXPECT_FALSE(screen_reader::findButton("领取奖励"));
}

// The server pays, but the game is killed before it hears of that.
TEST_F(ChatScreen, aGiftWhoseAnswerWasLostIsPaidByTheNextClaimAndOnlyOnce)
{
    openChat();
    const std::string gift = getSilverGift();
    claimOnServer(gift);
    guildServer().script("ClaimTeamGiftGuildGift", { .refusal = 999 });
    // The server has booked the claim, but the player gets an error and must not be paid on a
    // guess.
    tap("领取奖励");
    EXPECT_EQ(unlimitedSeconds, 0);

    relaunch();
    guildServer().script("ClaimTeamGiftGuildGift", {});
    openChat();
    tap("领取奖励");
    EXPECT_EQ(unlimitedSeconds, 30 * 60);

    // Back in the guild, the player is shown the gift as if it were new.
    host().commands.quitCurrentGuild({ .node = &host() });
    pass();
    joinGuild();
    openChat();
    // The gift looks new again after leaving and returning, so the game itself must remember that
    // it has paid.
    for (int claims = 0; claims < 2; ++claims)
        tap("领取奖励");
    EXPECT_EQ(unlimitedSeconds, 30 * 60);
}

// The answer has marked it as claimed, and then the game is killed.
TEST_F(ChatScreen, aGiftWhoseLivesWereNotStoredIsOfferedAgain)
{
    openChat();
    const std::string gift = getSilverGift();
    claimOnServer(gift);
    // Leaves exactly the state in between: the claim is noted and the gift marked as claimed, but
    // nothing has been paid. The restart must notice the difference and offer it again.
    data().chatMgr()->noteGiftClaim(gift);
    data().chatMgr()->cliamTeamGiftSuccess(gift);

    relaunch();
    openChat();
    tap("领取奖励");
    EXPECT_EQ(unlimitedSeconds, 30 * 60);
    EXPECT_FALSE(screen_reader::findButton("领取奖励"));
}

TEST_F(ChatScreen, aGiftLeavesTheChatAfterADay)
{
    openChat();
    act("Otto", "PurchasePackage", kiv_service::PurchasePackageRequest());
    EXPECT_TRUE(stands("23:59:5"));
    skip(GuildMessage::giftSeconds);
    // The page needs a moment to notice that the time is up.
    pass(1.5F);
    EXPECT_FALSE(stands("其他人礼包通知"));
}

TEST_F(ChatScreen, aPackIsBoughtGrantedAndAnnounced)
{
    launch();
    for (const int layout : { 1, 0 }) { // The other layouts have no way to the team's chat, where the gift goes.
        // Looks before each change: the button must be missing at the start and also after layout
        // 1. Only the second update, with layout 0, brings it.
        EXPECT_FALSE(manager().isShowGiftEntryButton());
        templateType = layout;
        TeamGiftController::getInstance()->updateIcon();
        pass(1);
    }
    tap("点击公会礼包入口按钮");
    EXPECT_TRUE(stands("$9.99") && stands("5 500") && stands("x6"));
    tap("银色礼包购买");
    // The same goods as on the page: 5500 is shown as "5 500", and the 6 of type 7 as "x6".
    EXPECT_THAT(goods, ElementsAre(Pair(0, 5500), Pair(8, 3), Pair(7, 6), Pair(3, 3), Pair(13, 30), Pair(14, 30), Pair(15, 30)));
    tap("continue");
    tap("reward_take");
    EXPECT_EQ(tabJumps, 1);
    EXPECT_FALSE(stands("三级宝箱") || stands("公会折扣礼包_合集页"));

    tap("点击公会礼包入口按钮");
    // The pack can be bought once, so a second visit offers no button for it.
    EXPECT_FALSE(screen_reader::findButton("银色礼包购买"));
    tap("关闭按钮");
    openChat();
    EXPECT_TRUE(stands("购买者礼包通知") && stands("silver gift"));

    host().commands.quitCurrentGuild({ .node = &host() });
    pass(1);
    EXPECT_FALSE(manager().isShowGiftEntryButton());
}

// After a kill in between, the server would call the pack bought, and its buyer would have nothing.
TEST_F(ChatScreen, aPackIsAnnouncedOnlyWhenItsGoodsAreStored)
{
    launch();
    TeamGiftController::getInstance()->updateIcon();
    pass(1);
    {
        // As long as the batch lives, its writes are not stored, so the announcement has to wait.
        // The end of the block lets it go out.
        const kv::Batch delivery;
        TeamGiftController::getInstance()->buyGift(GIFT_TYPE::Gold);
        pass(1);
        EXPECT_THAT(takeMethods(), Contains("PurchasePackage").Times(0));
    }
    pass(1);
    EXPECT_THAT(takeMethods(), Contains("PurchasePackage").Times(1));
}

TEST_F(ChatScreen, packsBoughtWhileTheServerIsAwayAreAnnouncedOnceEach)
{
    launch();
    const auto gifts = [] { return TeamGiftController::getInstance(); };
    gifts()->updateIcon();
    pass(1);
    guildServer().script("PurchasePackage", { .refusal = 999 });
    gifts()->buyGift(GIFT_TYPE::Gold);
    gifts()->buyGift(GIFT_TYPE::Silver);
    gifts()->buyGift(GIFT_TYPE::Bronze);
    // Long enough for a retry to be refused as well. The packs stay marked as bought here all the
    // same.
    pass(16);
    EXPECT_TRUE(gifts()->getGiftData(GIFT_TYPE::Silver).purchased);

    // The server has got this one, and only its answer was lost.
    kiv_service::PurchasePackageRequest purchase;
    purchase.set_package_id("gold");
    // Now the server knows the gold pack under the player's own id, and the game has not heard of
    // it.
    act(userId(), "PurchasePackage", purchase);

    profile.reset();
    scene->removeAllChildren();
    restart();
    guildServer().script("PurchasePackage", {});
    takeMethods();
    launch();
    pass(31);
    // Silver and bronze. Gold is found to be bought already and must not be announced again.
    EXPECT_THAT(takeMethods(), Contains("PurchasePackage").Times(2));
    for (const char* package : { "gold", "silver", "bronze" })
        EXPECT_TRUE(data().giftOfferConfig()->packages.at(package).purchased) << package;
}

TEST_F(ChatScreen, aPackThatTheServerRefusesHoldsNoLaterOneBack)
{
    launch();
    TeamGiftController::getInstance()->updateIcon();
    pass(1);
    // Unlike 999, this refusal is final for the pack. It has to leave the queue, or the silver one
    // behind it would never be sent.
    guildServer().script("PurchasePackage", { .refusal = 48000 });
    TeamGiftController::getInstance()->buyGift(GIFT_TYPE::Gold);
    pass(1);
    guildServer().script("PurchasePackage", {});
    TeamGiftController::getInstance()->buyGift(GIFT_TYPE::Silver);
    openChat();
    EXPECT_TRUE(stands("silver gift"));
}

TEST(TeamGiftTexts, numbersAndTimes)
{
    constexpr int hour = 3600, day = 24 * hour;
    // The groups of three are counted from the right, and the minus sign forms no group of its
    // own.
    EXPECT_THAT((std::vector { coin_with_spaces(999), coin_with_spaces(1234567), coin_with_spaces(-1234) }),
        ElementsAre("999", "1 234 567", "-1 234"));
    EXPECT_THAT((std::vector { format_price(19.9), format_price(20), format_price(0) }), ElementsAre("19.9", "20", "0"));
    // 545 seconds are nine minutes and five seconds. Below a day the clock form is used, and a
    // time that has already passed shows as zero instead of a negative number.
    EXPECT_THAT((std::vector { _getOverTimeFormat(4 * day), _getOverTimeFormat(day + 5 * hour), _getOverTimeFormat(545),
                    _getOverTimeFormat(-5) }),
        ElementsAre("3 days", "1d 5h", "00:09:05", "00:00:00"));
}

}
