/*
 * Runs the guild commands as a page would and checks the outcome from three sides: the callbacks
 * handed in, the GuildData model, and the observer calls that the fixture receives itself. A
 * command is started with caller(), pass() lets the server's answer arrive, and outcomes then
 * holds a 0 or an error code for each callback. The life tests also look into the energy manager,
 * where claims the server has not accepted yet are kept. The last test feeds the model directly,
 * without server or commands.
 */
#include "platform/base/clock.h"
#include "platform/engine/scene/node.h"
#include "src/guild/commands/guild_func.h"
#include "src/guild/data/energy_manager.h"
#include "tests/support/guild/guild_fixture.h"

#include <gmock/gmock.h>

namespace {

using namespace guild;
using testing::ElementsAre;

class Commands : public GuildTest, protected GuildObserver {
protected:
    void SetUp() override
    {
        GuildTest::SetUp();
        signUp();
        page = vestra::Node::create();
        page->onEnter();
        // GuildFunc is given the model and this observer, so both have to outlive it; TearDown()
        // therefore destroys the commands before the base is taken down.
        commands.emplace(model, static_cast<GuildObserver&>(*this), data(), centre());
    }

    void TearDown() override
    {
        closePage();
        commands.reset();
        GuildTest::TearDown();
    }

    void closePage()
    {
        // The member is cleared before onExit() runs, so the second call, from TearDown() after a
        // test has closed the page itself, does nothing.
        if (const auto closed = std::exchange(page, nullptr))
            closed->onExit();
    }

    GuildFunc::Caller caller()
    {
        return { page, [this] { outcomes.push_back(0); }, [this](int code) { outcomes.push_back(code); } };
    }

    // Reports two outcomes, one for the application and one for the check that loads the guild,
    // which matters to tests that count them.
    void join()
    {
        commands->applyToJoinGuild("pour-decisions", caller());
        pass();
        commands->checkCurrentGuildAndInit(caller());
        pass();
    }

    vestra::Node* backgroundNode() override { return page; }
    void reloadChatCells() override { }
    void clearMainIcon() override { }
    void kickedFromGuild() override { }
    void initConfigByGuildInfo() override { }
    void initRoleByGuildInfo(int roleCode) override { role = roleCode; }
    void quitConfigCurrentGuild() override { role = 0; }
    void setFreeLifeCounts(int count) override { freeLives = count; }

    GuildData model;
    std::optional<GuildFunc> commands;
    vestra::RefPtr<vestra::Node> page;
    std::vector<int> outcomes; // 0 for a success, or the error code.
    int role = 0, freeLives = 0;
};

TEST_F(Commands, aPlayerSearchesJoinsTalksAndLeaves)
{
    commands->getJoinGuilds(caller(), 50);
    pass();
    EXPECT_FALSE(model.joinGuilds.empty());
    join();
    EXPECT_TRUE(commands->isInGuildByServe());
    EXPECT_EQ(role, 1);

    commands->readChatMessage(page, [](uint64_t) {}, {});
    commands->joinGuildChat(caller());
    pass(0.6F);
    commands->sendChatMessage("100%% sure", caller());
    pass();
    EXPECT_EQ(std::ranges::count(model.guildMessages, GuildMessage::OwnText, &GuildMessage::msgKind), 1);
    EXPECT_EQ(std::ranges::count(model.guildMessages, GuildMessage::Notice, &GuildMessage::msgKind), 1);
    EXPECT_TRUE(std::ranges::is_sorted(model.guildMessages, {}, &GuildMessage::msgIndex));

    commands->quitCurrentGuild(caller());
    pass();
    EXPECT_FALSE(commands->isInGuildByServe());
    EXPECT_TRUE(model.guildMessages.empty());
    // One success each for the search, the two steps of join(), the opening of the chat, the text
    // and the leaving: 1 + 2 + 1 + 1 + 1 = 6.
    EXPECT_EQ(outcomes, std::vector(6, 0));
}

TEST_F(Commands, livesAreAskedForAndCollected)
{
    join();
    commands->requestEnergy(caller());
    pass();
    EXPECT_FALSE(model.canRequestEnergy);
    for (int minute = 0; minute < 5; ++minute)
        skip(60);
    commands->getRequiredEnergies(caller());
    pass();
    // How many lives were given is not fixed, so the tests compare with this number instead of a
    // constant.
    const int given = freeLives;
    ASSERT_GT(given, 0);
    commands->claimEnergies(1);
    pass();
    EXPECT_EQ(freeLives, given - 1);
}

TEST_F(Commands, aLifeTakenWithoutTheServerIsNotOfferedAgainAndIsClaimedLater)
{
    join();
    commands->requestEnergy(caller());
    for (int minute = 0; minute < 5; ++minute)
        skip(60);
    commands->getRequiredEnergies(caller());
    pass();
    const int given = freeLives;
    ASSERT_GT(given, 2);

    guildServer().script("", { .refusal = 1 });
    commands->claimEnergies(2);
    // Checked before any time passes: the lives are taken at once, without waiting for the
    // server's answer.
    EXPECT_EQ(freeLives, given - 2);
    pass();
    // The commands are dropped before the restart and built anew on an empty model, so what they
    // know of the two taken lives must come from storage. If 5 were given, 3 are offered, although
    // the server still lists all 5.
    commands.reset();
    restart();
    model = {};
    commands.emplace(model, static_cast<GuildObserver&>(*this), data(), centre());
    commands->getRequiredEnergies(caller());
    pass();
    EXPECT_EQ(commands->reportHelpCounts(), given - 2);

    guildServer().script("", {});
    // The first fetch lets the pending claims through, the second shows that they do not change
    // the count again. Afterwards the server's list has shrunk to the same number and no taken id
    // is left waiting.
    for (int fetch = 0; fetch < 2; ++fetch) {
        commands->getRequiredEnergies(caller());
        pass(1);
        EXPECT_EQ(freeLives, given - 2);
    }
    EXPECT_EQ(std::ssize(data().energyMgr()->receivedGifts), given - 2);
    EXPECT_TRUE(data().energyMgr()->takenEventIds.empty());
}

TEST_F(Commands, aClaimThatTheServerWorksOffLateTakesOnlyItsOwnLife)
{
    join();
    commands->requestEnergy(caller());
    for (int minute = 0; minute < 5; ++minute)
        skip(60);
    // Nobody may give another life from here on, or the counts at the end would no longer tell
    // whether one life or two were claimed.
    guildServer().pauseMadeUpPlayers(true);
    commands->getRequiredEnergies(caller());
    pass();
    const int given = freeLives;
    ASSERT_GT(given, 2);

    stopWaitingForAnswers();
    const auto fetch = [this] {
        outcomes.clear();
        commands->getRequiredEnergies(caller());
        ASSERT_TRUE(passUntil([this] { return !outcomes.empty(); }));
    };
    guildServer().script("ClaimEnergies", { .delay = 3 });
    guildServer().script("ClaimEnergy", { .delay = 0.5 });
    commands->claimEnergies(1);
    fetch(); // It still lists the life, which is therefore claimed once more.
    // Waits by the real clock, well beyond the delay of 3 seconds, so that the slow first claim is
    // worked off after the quicker second one. Both must have used up the same life, leaving given
    // - 1.
    const double late = os::clock::steadySeconds() + 10;
    passUntil([late] { return os::clock::steadySeconds() > late; });
    fetch();
    EXPECT_EQ(std::ssize(data().energyMgr()->receivedGifts), given - 1);
    EXPECT_EQ(freeLives, given - 1);
}

TEST_F(Commands, theMembersOfAnotherGuildAreNotTakenForTheOwn)
{
    join();
    commands->checkCurrentGuildAndInit(caller());
    // Asks for another guild's members at the very moment the own guild is reported, so that both
    // member lists are under way together. The model must still end up with the own guild's list,
    // headed by Maple.
    listenTo<NetWorkEndData>(kEventForCheckCurrentGuild, [](auto&) { centre().getGuildMembers("cork-club", true); });
    pass(1);
    EXPECT_EQ(model.userGuildConfig.members.front()->user_id, "Maple");
}

TEST_F(Commands, aCallbackMayStartItsCommandAgain)
{
    guildServer().script("CheckCurrentGuild", { .refusal = 40001 });
    // The first failure records nothing and only starts the command again from inside its own
    // callback. The second attempt is refused as well and records its code, hence exactly one
    // entry.
    commands->checkCurrentGuild({ page, {}, [this](int) { commands->checkCurrentGuild(caller()); } });
    pass();
    EXPECT_THAT(outcomes, ElementsAre(40001));
}

TEST_F(Commands, aPageThatHasClosedHearsNothing)
{
    commands->getJoinGuilds(caller(), 50);
    // The page closes while the answer is still on its way, so neither callback may run any more.
    closePage();
    pass();
    EXPECT_TRUE(outcomes.empty());
}

TEST(GuildData, onlyTheLatestRequestCanBeHelpedAndADeletionWaitsForItsMessage)
{
    const auto request = [](int64_t index, bool isDeletion = false) {
        GuildMessage message;
        message.msgKind = GuildMessage::OthersLifeRequest;
        message.msgIndex = index;
        message.askUserId = "Otto";
        message.isDeleteOp = isDeletion;
        return message;
    };
    GuildData model;
    model.addByServerMsg(request(12));
    // The deletion of 10 comes before the request it refers to, so applyOperations() has to keep
    // it until 10 has been added. The list is ordered by index: 10 comes first and is hidden, 12
    // stays open for help, and the deletion itself takes up no entry.
    model.addByServerMsg(request(10, true));
    model.applyOperations("me");
    model.addByServerMsg(request(10));
    model.applyOperations("me");
    ASSERT_EQ(model.guildMessages.size(), 2U);
    EXPECT_TRUE(model.guildMessages[0].isHidden && !model.guildMessages[0].isHelpful());
    EXPECT_TRUE(!model.guildMessages[1].isHidden && model.guildMessages[1].isHelpful());
}

}
