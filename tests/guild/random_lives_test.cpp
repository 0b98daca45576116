// Players who join, switch, leave, are removed and come back, on a network that loses, delays and cuts whatever it likes.
// LIVES=200 plays so many in place of a few.
#include "app/backend/backend.h"
#include "app/backend/guild/rules/guild_state.pb.h"
#include "app/backend/state.pb.h"
#include "app/screen_reader.h"
#include "platform/base/file.h"
#include "platform/base/singleton.h"
#include "platform/engine/input/event_dispatcher.h"
#include "src/guild/data/guild_data_manager.h"
#include "src/guild/system/guild_profile_ui.h"
#include "src/guild/system/guild_system_manager.h"
#include "src/guild_sdk/schema/guild_management.pb.h"
#include "tests/support/guild/guild_screen_fixture.h"

#include <random>

namespace {

using namespace guild;
namespace guilds = backend::guilds;

// The leader answers applications and removes members, the other one only talks.
struct Team {
    const char *guild, *leader, *member;
};
constexpr Team teams[]
    = { { "pour-decisions", "Maple", "Otto" }, { "tidy-potions", "Saffron", "Kiko" }, { "cork-club", "Amelie", "Rowan" } };

// A step picks one of these from a number between 0 and 2, so the values have to stay numbered
// from 0 without gaps, and a new one needs a larger range there.
enum class Network { Good, LosesAnswers, Slow };

// Plays the game and the test server against each other for one seed per test. The steps note what
// they do in a story that is printed when a check fails.
class RandomLives : public GuildScreenTest, protected GuildSystemDelegate, public testing::WithParamInterface<int> {
protected:
    void launch()
    {
        // The popups are added after the pages and so lie above them. A restart calls this again
        // and needs new nodes, because the old ones were removed from the scene.
        vestra::Node *pages = vestra::Node::create(), *popups = vestra::Node::create();
        for (vestra::Node* node : { pages, popups }) {
            node->setContentSize(Screen::phone.size);
            scene->addChild(node);
        }
        profile.emplace(PersonalSystemParams { .popupParent = popups });
        profile->system.finishGuildInGuidance();
        manager().setUp({ .delegate = this, .pageParentNode = pages, .popupNode = popups });
        manager().applicationStart();
        pass();
    }

    void kill()
    {
        // Ends the game as if its process had been killed: no page is closed and no tab is left
        // first. What is in files and on the server stays, and the new start has to cope with it.
        profile.reset();
        scene->removeAllChildren();
        os::resetSingletons();
        launch();
    }

    void live(float seconds)
    {
        // Time passes in slices of 0.05 seconds, with lost calls delivered after each. The short
        // real sleep, below 0.3 milliseconds, varies how other threads fall in with the slices.
        for (; seconds > 0; seconds -= 0.05F) {
            pass(0.05F);
            std::this_thread::sleep_for(std::chrono::microseconds(chance(300)));
            deliverLostCalls();
        }
    }

    // The server has done what it was asked for, but the game has heard only of a broken connection.
    void deliverLostCalls()
    {
        // The calls are taken even when nothing is lost. If they stayed in the record, calls that
        // were already answered would be carried out a second time once answers begin to get lost.
        for (const auto& call : guildServer().takeCalls()) {
            // The method is what follows the last slash of the path.
            const std::string method = call.path.substr(call.path.rfind('/') + 1);
            if (!isLosingAnswers || method == "JoinGuildChat")
                continue;
            try {
                guildServer().perform(method, call.request);
            } catch (const guilds::Refusal&) { // The game would not have heard of that either.
            }
        }
    }

    void setNetwork(Network network)
    {
        // Whether a recorded call was lost depends on the network at the time it was made, so the
        // record has to be emptied before the flag changes.
        deliverLostCalls();
        isLosingAnswers = network == Network::LosesAnswers;
        // From 0 to 11.8 seconds. The wait of 15 seconds at the end of the test has to stay longer
        // than that.
        const double delay = network == Network::Slow ? 0.2 * chance(60) : 0;
        guildServer().script("", { .refusal = isLosingAnswers ? 999 : 0, .delay = delay });
        note(isLosingAnswers ? "answers are lost" : "answers take " + std::to_string(delay) + " s");
    }

    void step()
    {
        const Team& team = teams[chance(std::size(teams))];
        // The number of cases sets how often something happens: of 16 draws, 3 look at a team, 4
        // talk and 2 cut the stream. The team is drawn on every step, needed or not, so any change
        // here gives each seed a different life.
        switch (chance(16)) {
        case 0:
        case 1:
        case 2: return lookAt(team.guild);
        case 3:
            manager().showLeaveGuildPopup();
            live(0.7F);
            // Without a team no button may be there to confirm, and then the tap does nothing.
            return tap("点击确认按钮");
        case 4: note("restarts"); return kill();
        case 5: note("leaves the tab"); return manager().onExitChatView();
        case 6: note("enters the tab"); return manager().onEnterChatView();
        case 7: return hear(team);
        case 8:
        case 9: note("stream is cut"); return guildServer().cutChatStreams();
        case 10: return meetLeader();
        case 11: return setNetwork(Network { chance(3) });
        default: return talk();
        }
    }

    void visitTab()
    {
        // Leaves the tab first, so that entering counts as a new visit even if the player was
        // already there.
        manager().onExitChatView();
        manager().onEnterChatView();
        live(5);
    }

    void lookAt(const std::string& guildId)
    {
        note("looks at " + guildId);
        // Joining takes two taps, with pauses for the page and the question to appear. Where a
        // button is not offered, its tap is skipped and the step is only a look.
        GuildSystem::getInstance()->showOtherGuildConfigPage(guildId, nullptr);
        live(1.5F);
        tap("点击加入按钮");
        live(0.7F);
        tap("点击确认按钮");
    }

    void talk()
    {
        // Goes by the team that the game believes in, which may differ from the server's while
        // answers are lost or late. Without a team nobody talks.
        const auto team = std::ranges::find(teams, host().model.userGuildConfig.guildId, &Team::guild);
        if (team == std::end(teams))
            return;
        if (chance(2) == 0)
            return hear(*team);
        if (!host().model.isInChat)
            return;
        note("says line " + std::to_string(said));
        // The number rises with every line, whoever says it. So no text occurs twice, and a line
        // that is missing, doubled or out of place shows in the comparison at the end.
        host().commands.sendChatMessage("line " + std::to_string(said++), { .node = &host() });
    }

    void hear(const Team& team)
    {
        note(team.member + (" says line " + std::to_string(said)));
        guildServer().say(team.member, "line " + std::to_string(said++));
    }

    // Who has applied is accepted, and who is a member is removed.
    void meetLeader()
    {
        // One call does at most one thing: the teams are gone through in order, and an application
        // is answered before membership is looked at.
        const guilds::State state = serverState();
        for (const Team& team : teams) {
            for (const std::string& applicationId : applicationsTo(team, state)) {
                kiv_service::RespondToJoinRequestRequest answer;
                answer.set_application_id(applicationId);
                answer.set_accept(true);
                return letLead(team, "RespondToJoinRequest", answer);
            }
            if (team.guild == playerOf(state).profile().guild_id()) {
                kiv_service::RemoveMemberRequest removal;
                removal.set_target_user_id(userId());
                return letLead(team, "RemoveMember", removal);
            }
        }
    }

    // The leader's call goes straight to the server, so the player's bad network does not affect
    // it. A request needs a user id and a guild id field to be passed here; both are filled in on
    // the copy.
    template <typename Request> void letLead(const Team& team, const std::string& method, Request request)
    {
        note(team.leader + (" calls " + method));
        request.set_user_id(team.leader);
        request.set_guild_id(team.guild);
        guildServer().perform(method, request.SerializeAsString());
    }

    guilds::State serverState()
    {
        // Marking the state as changed makes the flush write it even if the server sees nothing
        // new. The file holds one block of bytes per service, so the guild part has to be parsed a
        // second time.
        servers().state().markChanged();
        servers().state().flush();
        backend::StoredState stored;
        stored.ParseFromString(os::readFile(folder.writable() + "backend/state.bin"));
        guilds::State state;
        state.ParseFromString(stored.services().at("guild"));
        return state;
    }

    static Lines applicationsTo(const Team& team, const guilds::State& state)
    {
        Lines ids;
        // A player applies by a message in the team's chat, and the application id that the leader
        // needs is found there.
        forEachMessage(state, team.guild, [&](const kiv_service::ChatMessage& message) {
            if (message.has_requestjoinmessage() && message.sender_id() == userId())
                ids.push_back(message.requestjoinmessage().application_id());
        });
        return ids;
    }

    static Lines talkOf(const guilds::State& state, const std::string& guildId)
    {
        Lines talk;
        forEachMessage(state, guildId, [&](const kiv_service::ChatMessage& message) {
            if (message.has_normalmessage())
                talk.push_back(message.normalmessage().message());
        });
        return talk;
    }

    template <typename Visitor> static void forEachMessage(const guilds::State& state, const std::string& guildId, Visitor visit)
    {
        // Visits the messages in the order in which they are stored. For an id that no guild has,
        // such as that of a player without a team, nothing is visited and the lists built from it
        // stay empty.
        for (const guilds::Guild& guild : state.guilds()) {
            if (guild.info().guild_id() == guildId)
                std::ranges::for_each(guild.chat(), visit);
        }
    }

    static const guilds::Player& playerOf(const guilds::State& state)
    {
        // The player must have signed up, as the result of the search is used without a check. The
        // reference points into the state, which has to live as long as it is used.
        return *std::ranges::find(state.players(), userId(), [](const guilds::Player& player) { return player.id(); });
    }

    void tap(const std::string& name)
    {
        // A random step often wants a button that is not on the screen; that is no failure, and
        // the story leaves it out. A found button is touched at its place, so the touch takes the
        // same way as a finger's.
        const std::optional<vestra::Vec2> place = screen_reader::findButton(name);
        if (!place)
            return;
        note("taps " + name);
        const int64_t finger = 1;
        for (const auto phase : { vestra::EventDispatcher::TouchPhase::Began, vestra::EventDispatcher::TouchPhase::Ended })
            director->getEventDispatcher()->dispatchTouches(phase, 1, &finger, &*place);
    }

    // A number from 0 to count - 1; count must not be 0.
    int chance(size_t count) { return static_cast<int>(random() % count); }
    void note(const std::string& event) { story += "\n  " + event; }
    static GuildSystemManager& manager() { return *GuildSystemManager::getInstance(); }
    static GuildProfileUI& host() { return *GuildDirector::getDirector()->profileUI; }

    void jumpToGuildTab() override { manager().onEnterChatView(); }
    void jumpToGuildTabForRefresh() override { manager().onEnterChatView(); }

    // The seed is the test's parameter, so the same number draws the same choices again as long as
    // the steps meet the same situations.
    std::mt19937 random { static_cast<unsigned>(GetParam()) };
    std::string story;
    bool isLosingAnswers = false;
    int said = 0;
};

// The seeds count up from 0, so a longer run includes the lives of the shorter one.
int livesToPlay() { return std::getenv("LIVES") ? std::atoi(std::getenv("LIVES")) : 3; }

INSTANTIATE_TEST_SUITE_P(Seeds, RandomLives, testing::Range(0, livesToPlay()), testing::PrintToStringParamName());

TEST_P(RandomLives, endWithTheTeamThatTheServerKnowsAndAllOfItsTalk)
{
    signUp();
    launch();
    stopWaitingForAnswers();
    // Forty steps, each followed by 0 to 2.4 seconds, so that many a step begins before the last
    // one has been answered.
    for (int steps = 0; steps < 40; ++steps) {
        step();
        live(0.1F * static_cast<float>(chance(25)));
    }

    setNetwork(Network::Good);
    skip(15); // Late answers arrive, and pages that waited for lost ones give up.
    visitTab(); // A game that was started without the server asks it only now whether teams are open.
    skip(1801); // The next visit checks the membership.
    visitTab();
    // Three of four lives go on to look at a team and say up to 5 lines, which shows that the game
    // still works after all that. The rest are compared as they are.
    if (chance(4) > 0) {
        lookAt(teams[chance(2)].guild);
        live(5);
        for (int lines = chance(6); lines > 0; --lines)
            talk();
    }
    live(8);
    const guilds::State state = serverState();
    const std::string team = playerOf(state).profile().guild_id();
    SCOPED_TRACE("ends in \"" + team + "\" after" + story);
    // The game keeps the team in three places, and all of them have to agree with the server. The
    // chat page must be there exactly when there is a team.
    EXPECT_EQ(data().getSelfData()->guild_id, team);
    EXPECT_EQ(data().guildMgr()->getGuildServerData()->guild_id, team);
    EXPECT_EQ(host().model.userGuildConfig.guildId, team);
    EXPECT_EQ(screen_reader::shows("公会系统_聊天界面_合集页"), !team.empty());

    // The chat may not hold its older lines yet, so they are asked for page by page, with time for
    // each answer before the next request.
    for (int pages = 0; pages < 3; ++pages) {
        host().commands.getHistoryMessage();
        live(1.5F);
    }
    Lines shown;
    for (const GuildMessage& message : host().model.guildMessages) {
        // Only spoken text is compared, as talkOf also leaves out notices and applications. The
        // order counts, and so does a line shown twice.
        if (message.msgKind == GuildMessage::OwnText || message.msgKind == GuildMessage::OthersText)
            shown.push_back(message.text);
    }
    EXPECT_EQ(shown, talkOf(state, team));
}

}
