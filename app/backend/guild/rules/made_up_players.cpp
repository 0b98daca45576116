/*
 * Fills a new world with made-up guilds and players, then lets them act in small timed steps. Each
 * call of act walks over the guilds: unattached made-up players court a new one, and where a guild
 * has made-up members, they win levels, chat, give and ask for lives, accept applications and buy
 * gifts. Most of these steps go through perform, which runs the same method table as a client's
 * request. Waiting is measured by message times, by times kept on guilds and players, and by
 * lastTimes. Both event lists need a first event before act, since winLevel adds points to the
 * latest one.
 */
#include "app/backend/guild/rules/made_up_players.h"

#include "app/backend/guild/rules/methods.h"
#include "platform/base/clock.h"
#include "src/guild_sdk/schema/guild.pb.h"
#include "src/guild_sdk/schema/guild_management.pb.h"
#include "src/guild_sdk/schema/team_gift.pb.h"

#include <algorithm>

namespace backend::guilds {

namespace {

// In seconds.
constexpr int winInterval = 30;
constexpr int answerDelay = 3;
// Used twice: as the age a request must reach before a gift, and as the gap between two gifts in
// one guild.
constexpr int giveInterval = 5;
constexpr int askInterval = 2 * 60;
// Checked only when askForLives is due, so a request can outlive it by up to one askInterval.
constexpr int requestLifetime = 5 * 60;
constexpr int acceptDelay = 10;
constexpr int courtDelay = 10;
constexpr int welcomeGiftDelay = 60;

// A row's number becomes the guild's index in the world, and madeUpPeople refers to it, so
// reordering rows means renumbering the people.
constexpr struct {
    const char* id;
    const char* name;
    const char* description;
    const char* country;
    int emblem;
    int requiredLevel;
    bool isOpen;
} madeUpGuilds[] = {
    { "pour-decisions", "Pour Decisions", "Friendly and relaxed. Ask for lives whenever you need them!", "US", 1, 0, true },
    { "tidy-potions", "Tidy Potions", "We play every team event and open every chest.", "US", 4, 5, true },
    { "cork-club", "Cork Club", "A small circle of daily players. Knock and we'll let you in.", "FR", 8, 0, false },
};

// These players stay unattached after populate; court sends them to guilds founded later.
constexpr int noGuild = -1;

// The first of each guild is its leader, and the second its vice leader.
constexpr struct {
    const char* name;
    int level;
    const char* country;
    int guild;
} madeUpPeople[] = {
    { "Maple", 64, "US", 0 },
    { "Juniper", 47, "US", 0 },
    { "Otto", 33, "DE", 0 },
    { "Pixel", 21, "US", 0 },
    { "Noor", 12, "EG", 0 },
    { "Sprout", 3, "US", 0 },
    { "Saffron", 98, "US", 1 },
    { "Kiko", 72, "JP", 1 },
    { "Biscuit", 55, "US", 1 },
    { "Lumi", 38, "FI", 1 },
    { "Tango", 26, "US", 1 },
    { "Mei", 15, "CN", 1 },
    { "Amelie", 120, "FR", 2 },
    { "Rowan", 105, "US", 2 },
    { "Zuri", 87, "KE", 2 },
    { "Paco", 69, "ES", 2 },
    { "Indigo", 51, "US", 2 },
    { "Tove", 29, "SE", 2 },
    { "Clover", 18, "US", noGuild },
    { "Bento", 9, "BR", noGuild },
};

constexpr const char* earlierChat[] = { "Good morning, everyone!", "That last level took me three tries.",
    "Keep one bottle empty, it helps a lot.", "Thanks for the lives!" };

constexpr const char* answerLines[] = { "Hi there, good to have you with us!", "Nice one!", "Ask for lives if you run out.",
    "I'm stuck on a level full of purple.", "Let's open all three chests this time.", "Ha, same here.",
    "One more level, then I'll stop. Really.", "Start with the colour that is on top most often.", "We're climbing the ranking!",
    "Good luck!", "Tea break, back in five.", "That was close, one move left!" };

int64_t ageOf(const ChatMessage& message) { return now() - message.message_send_time().seconds(); }

}

// Needs a world without guilds, since the people's guild numbers are used as indexes into the
// world's list.
void MadeUpPlayers::populate()
{
    constexpr int day = os::clock::secondsPerDay;
    for (const auto& row : madeUpGuilds) {
        Guild& guild = *world.state.add_guilds();
        guild.set_country(row.country);
        // Keeps court away from these guilds; otherwise the unattached players would apply here at
        // once, as no founding time is set.
        guild.set_is_courted(true);
        GuildInfo& info = *guild.mutable_info();
        info.set_guild_id(row.id);
        info.set_name(row.name);
        info.set_description(row.description);
        info.set_avatar_id(row.emblem);
        info.set_required_level(row.requiredLevel);
        info.set_is_open(row.isOpen);
    }
    for (int number = 0; const auto& row : madeUpPeople) {
        Player& player = world.player(row.name);
        player.set_is_made_up(true);
        player.set_weighted_level(row.level);
        PlayerInfoResponse& profile = *player.mutable_profile();
        profile.set_nickname(row.name);
        profile.set_level(row.level);
        profile.set_country_name(row.country);
        // The three looks cycle at different lengths (12, 9 and 5), so neighbours in the table
        // differ. The number is raised in the last of the three lines, before the guildless rows
        // are skipped.
        profile.set_avatar_id(1 + number % 12);
        profile.set_theme_id(number % 9);
        profile.set_avatar_frame_id(1 + number++ % 5);
        profile.set_first_try_win(row.level * 2 / 3);
        profile.set_helps_made(row.level / 2);
        profile.set_helps_received(row.level / 3);
        // One day of play per level: a level 64 player joined the game 64 days ago.
        profile.mutable_join_game_timestamp()->set_seconds(now() - row.level * day);
        if (row.guild == noGuild)
            continue;

        Guild& guild = *world.state.mutable_guilds(row.guild);
        // Counted before joining, so the first member gets place 0 and becomes leader.
        const size_t place = world.membersOf(guild).size();
        world.join(player, guild, place == 0 ? LEADER : place == 1 ? VICE_LEADER : MEMBER);
        if (place < std::size(earlierChat)) {
            world.say(player, earlierChat[place]);
            // Spaces the greetings seven minutes apart, oldest first: place 0 spoke 7 * (4 - 0) =
            // 28 minutes ago and place 3 spoke 7 minutes ago. The line just said is the last one
            // in the chat, hence rbegin.
            const auto minutesAgo = static_cast<int64_t>(7 * (std::size(earlierChat) - place));
            guild.mutable_chat()->rbegin()->mutable_message_send_time()->set_seconds(now() - minutesAgo * 60);
        }
    }
    // The history made here is no news, so nothing it queued is sent out.
    world.outbox.clear();
}

bool MadeUpPlayers::act()
{
    hasActed = false;
    for (Guild& guild : *world.state.mutable_guilds()) {
        // Comes before the members are read, so that players who join an open guild here already
        // take part in this round.
        court(guild);
        Members members = world.membersOf(guild);
        // A guild with only real players is left alone from here on.
        std::erase_if(members, [](const Player* member) { return !member->is_made_up(); });
        if (members.empty())
            continue;
        winLevel(guild, members);
        answer(guild, members);
        giveLife(guild, members);
        askForLives(guild, members);
        acceptApplication(guild, members);
        buyWelcomeGift(guild, members);
    }
    return hasActed;
}

// A refusal is no fault: the guild may be full, or the player too low.
template <typename Request> void MadeUpPlayers::perform(const Player& player, const char* method, Request request)
{
    // The request is taken by value, so the caller's copy keeps its user id and can be used for
    // the next player, as court does.
    request.set_user_id(player.id());
    try {
        // An unknown method name throws std::out_of_range, which is not caught below.
        allMethods().at(method).run(world, request.SerializeAsString());
        hasActed = true;
    } catch (const Refusal&) {
    }
}

// The first call for a habit only notes the time and returns false, so with 30 seconds a habit
// first seen at 100 is due at 130. The absolute difference makes it due again after the clock is
// set back by an interval or more, instead of waiting for the old time to return.
bool MadeUpPlayers::isDue(const std::string& habit, const Guild& guild, int everySeconds)
{
    int64_t& last = lastTimes.try_emplace(habit + guild.info().guild_id(), now()).first->second;
    if (std::abs(now() - last) < everySeconds)
        return false;
    last = now();
    return true;
}

void MadeUpPlayers::winLevel(Guild& guild, const Members& members)
{
    if (!isDue("win", guild, winInterval))
        return;
    // The win count picks the winner, so the members take turns. It is raised even if the update
    // is refused, so a refusal does not hold up the next one.
    const Player& winner = *members[guild.wins() % members.size()];
    guild.set_wins(guild.wins() + 1);
    GameDataRequest progress;
    progress.set_level(winner.profile().level() + 1);
    progress.set_weighted_level(winner.weighted_level() + 1);
    progress.set_first_try_win(winner.profile().first_try_win() + 1);
    perform(winner, "UpdateGameData", progress);
    // Five wins in a row bring 1 + 1 + 1 + 1 + 3 = 7 points.
    addEventPoints(world, winner, guild.wins() % 5 == 0 ? 3 : 1);
}

void MadeUpPlayers::answer(Guild& guild, const Members& members)
{
    const auto wantsAnswer = [&](const ChatMessage& message) {
        const MessageType type = message.message_type();
        return message.message_idx() > guild.answered_index() && ageOf(message) >= answerDelay
            && (type == NormalOtherMessage || type == MemberJoinMessage || type == MemberInvitedJoinMessage)
            && isReal(message.sender_id());
    };
    if (std::none_of(guild.chat().begin(), guild.chat().end(), wantsAnswer))
        return;
    // One line answers everything posted so far, including messages still younger than
    // answerDelay.
    guild.set_answered_index(guild.last_index());
    world.say(*members[guild.answers() % members.size()], answerLines[guild.answers() % std::size(answerLines)]);
    guild.set_answers(guild.answers() + 1);
    hasActed = true;
}

// Gives at most one life a call, to the first open request in the chat that a made-up member can
// still fill.
void MadeUpPlayers::giveLife(Guild& guild, const Members& members)
{
    for (const ChatMessage& message : guild.chat()) {
        if (!isOpenLifeRequest(message) || ageOf(message) < giveInterval || !isReal(message.sender_id()))
            continue;
        GiveEnergyRequest gift;
        gift.set_ask_energy_request_id(message.askenergymessage().ask_energy_request_id());
        const auto giver
            = std::ranges::find_if(members, [&](auto* member) { return !hasDone(*member, gift.ask_energy_request_id()); });
        // Everybody here has given to this request already, so the next one is tried.
        if (giver == members.end())
            continue;
        lastTimes.try_emplace("give" + guild.info().guild_id(), 0); // the first gift need not wait for an earlier one
        if (isDue("give", guild, giveInterval))
            perform(**giver, "GiveEnergy", gift);
        // Leaves the loop even if no gift was due; after a gift the method may have changed the
        // chat being walked over.
        return;
    }
}

// A request is withdrawn after a while, since there may be too few real players to fill it.
void MadeUpPlayers::askForLives(Guild& guild, const Members& members)
{
    if (!isDue("ask", guild, askInterval))
        return;
    const auto isTheirs = [&](const ChatMessage& message) { return isOpenLifeRequest(message) && !isReal(message.sender_id()); };
    // Runs before the check below, so an expired request is replaced in the same call. Asked at
    // minute 0, it is still kept at minutes 2 and 4, and replaced at minute 6.
    world.deleteMessages(
        guild, [&](const ChatMessage& message) { return isTheirs(message) && ageOf(message) >= requestLifetime; });
    if (std::none_of(guild.chat().begin(), guild.chat().end(), isTheirs))
        perform(*members[guild.last_index() % members.size()], "RequestEnergy", RequestEnergyRequest());
}

void MadeUpPlayers::acceptApplication(Guild& guild, const Members& members)
{
    // Members holds made-up players only, so a guild with a real leader decides for itself. If the
    // guild is full, the application stays and is tried again next round.
    const auto leader = std::ranges::find(members, LEADER, &Player::role);
    const auto application = std::find_if(guild.chat().begin(), guild.chat().end(),
        [](const ChatMessage& message) { return message.has_requestjoinmessage() && ageOf(message) >= acceptDelay; });
    if (leader == members.end() || application == guild.chat().end())
        return;
    RespondToJoinRequestRequest response;
    response.set_guild_id(guild.info().guild_id());
    response.set_application_id(application->requestjoinmessage().application_id());
    response.set_accept(true);
    perform(**leader, "RespondToJoinRequest", response);
}

void MadeUpPlayers::buyWelcomeGift(Guild& guild, const Members& members)
{
    for (Player* member : world.membersOf(guild)) {
        if (member->is_made_up() || member->is_welcomed() || now() - member->joined_guild_at() < welcomeGiftDelay)
            continue;
        // Set before buying, so a refused purchase is not tried again.
        member->set_is_welcomed(true);
        PurchasePackageRequest purchase;
        purchase.set_package_id("bronze");
        perform(*members.front(), "PurchasePackage", purchase);
    }
}

// The made-up players without a guild join a newly founded one, or apply to it if it is closed.
void MadeUpPlayers::court(Guild& guild)
{
    if (guild.is_courted() || now() - guild.founded_at() < courtDelay)
        return;
    // Marked before anybody applies: a guild is courted once, whatever the answers are.
    guild.set_is_courted(true);
    ApplyToJoinGuildRequest application;
    application.set_guild_id(guild.info().guild_id());
    for (const Player& player : world.state.players()) {
        // Whoever joined an open guild is no longer free for the next one, while an applicant to a
        // closed guild is until it accepts.
        if (player.is_made_up() && player.profile().guild_id().empty())
            perform(player, "ApplyToJoinGuild", application);
    }
}

}
