/*
 * Checks the base that the guild features rest on: the database helper, the guild model, the first
 * start, avatar sending, the event component and the text helpers. The GuildCore tests run on the
 * shared guild fixture, in which pass() lets started calls be answered and takeMethods() hands out
 * the calls logged since it was last asked. Expectations about calls therefore follow a pass(),
 * and the log is emptied first where earlier calls would disturb the count.
 */
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/node.h"
#include "src/guild/core/compo_guild.h"
#include "src/guild/core/dorl_func.h"
#include "src/guild/model/guild_config.h"
#include "src/guild/records/sqlite_helper.h"
#include "src/guild/system/guild_system_manager.h"
#include "tests/support/guild/guild_fixture.h"

#include <gmock/gmock.h>

namespace {

using namespace guild;
using testing::UnorderedElementsAre;

using GuildCore = GuildTest;

TEST_F(GuildCore, aColumnIsAddedOnceAndAFailureIsReported)
{
    SQLiteHelper& database = *SQLiteHelper::getInstance();
    database.changeRows("CREATE TABLE notes (id INTEGER)");
    EXPECT_EQ(database.alterTableColumn("notes", "text", "id", ESQLite_content_type::Text), 0);
    // Storing a value in the new column proves that it exists; the 1 is the number of rows
    // changed.
    EXPECT_EQ(database.changeRows("INSERT INTO notes (id, text) VALUES (1, 'a')"), 1);
    EXPECT_NE(database.alterTableColumn("notes", "text", "id", ESQLite_content_type::Text), 0);
}

TEST_F(GuildCore, takingOverAnotherGuildKeepsTheOwnListOfMembers)
{
    GuildConfig own, other;
    own.createRandomMembers(2);
    other.createRandomMembers(5);
    other.guildName = "Others";
    // Name and the like are taken over, but the member list is left out: it stays at 2 and does
    // not become 5.
    own.joinOtherGuild(other);
    EXPECT_TRUE(own.isUserGuild);
    EXPECT_EQ(own.guildName, "Others");
    EXPECT_EQ(own.members.size(), 2U);
}

TEST_F(GuildCore, theFirstStartRegistersAndLaterOnesKeepTheAccount)
{
    GuildSystemManager::getInstance()->applicationStart();
    pass();
    EXPECT_THAT(takeMethods(), UnorderedElementsAre("GetServerTime", "RegisterAccount", "GetActivityStartLevel"));
    const std::string registered = userId();
    EXPECT_NE(registered, "");

    restart();
    GuildSystemManager::getInstance()->applicationStart();
    pass();
    // RegisterAccount must be absent now, as a second registration would replace the account kept
    // from the first start.
    EXPECT_THAT(takeMethods(), UnorderedElementsAre("GetServerTime", "GetActivityStartLevel"));
    EXPECT_EQ(userId(), registered);
    EXPECT_FALSE(data().getActivityConditions()->isDefault);
}

TEST_F(GuildCore, anUnconfirmedAvatarIsSentFromTheHomePageUntilItIsConfirmed)
{
    signUp();
    data().getSelfData()->avatar_id = data().getSelfLocalData()->avatar_id = 3;
    data().getSelfData()->avatar_synced = 0;
    takeMethods();
    // The pass() in the loop lets the first sending be confirmed before the second visit, so two
    // visits make one call.
    for (int visit = 0; visit < 2; ++visit) {
        GuildSystemManager::getInstance()->onEnterMainView();
        pass();
    }
    EXPECT_EQ(std::ranges::count(takeMethods(), "UpdateAvatar"), 1);
}

TEST_F(GuildCore, aNodeHasOneListenerForAnEventAndOnlySuccessesOpenTheBarrier)
{
    const vestra::RefPtr<vestra::Node> page = vestra::Node::create();
    page->onEnter();
    // The dispatcher gets a bare pointer; result owns the data until the dispatch has returned.
    const auto report = [](bool isSuccess) {
        const auto result = vestra::makeRef<NetWorkEndData>();
        result->isSuccess = isSuccess;
        vestra::Director::getInstance()->getEventDispatcher()->dispatchCustomEvent(kEventForCreateGuild, result.get());
    };
    int heard = 0;
    CompoGuild* component = CompoGuild::GetOrCreateFrom(page);
    // True means that an earlier listener was replaced. If the first one still listened, each
    // report would add 100; the final 2 comes from the second listener hearing one failure and one
    // success.
    EXPECT_FALSE(component->addOneListener(kEventForCreateGuild, [&](auto*) { heard += 100; }));
    EXPECT_TRUE(CompoGuild::GetOrCreateFrom(page)->addOneListener(kEventForCreateGuild, [&](auto*) { ++heard; }));
    report(false);
    EXPECT_FALSE(component->isSuccessMoreThan({ kEventForCreateGuild }, 1));
    report(true);
    EXPECT_TRUE(component->isSuccessMoreThan({ kEventForCreateGuild }, 1));
    component->reset("");
    EXPECT_FALSE(component->isAllSuccessMoreThan(1));
    component->removeAllListener();
    report(true);
    EXPECT_EQ(heard, 2);
    page->onExit();
}

TEST(DorlFunc, textsAndTimes)
{
    // Text that was put in is not searched again: otherwise the second value would land in the
    // "%%" of "100%%".
    EXPECT_EQ(DorlFunc::replaceTwo("%% removed %%", "100%%", "Otto"), "100%% removed Otto");
    EXPECT_EQ(DorlFunc::replaceTwo("no place", "a", "b"), "no place");
    EXPECT_EQ(DorlFunc::toDataString(7) + DorlFunc::toDataString(-3), "07-3");
    EXPECT_EQ(DorlFunc::toInt("12 lives"), 12);
    EXPECT_THROW(DorlFunc::toInt("lives"), std::invalid_argument);
    EXPECT_THROW(DorlFunc::toBool("yes"), std::invalid_argument);
    // 90061 = 86400 + 3600 + 60 + 1: one day, hour, minute and second, with the two larger units
    // at zero.
    EXPECT_EQ(DorlFunc::getCountDownTime(90061), (DorlFunc::TimeParts { 0, 0, 1, 1, 1, 1 }));
}

}
