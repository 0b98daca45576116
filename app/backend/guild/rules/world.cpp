/*
 * Applies the rules for players and guilds to one state object and records chat changes as
 * deliveries in the outbox. Membership lives only in the guild id of a player's profile, so member
 * lists, counts and scores are worked out anew when asked for. Joining, leaving and role changes
 * go through the chat methods, so the messages they add or remove reach the outbox too. A broken
 * rule ends a call by throwing a Refusal from require. The pointers and references handed out
 * point into the state, so a change made through them is a change of the state.
 */
#include "app/backend/guild/rules/world.h"

#include "app/backend/true_time.h"

#include <algorithm>

namespace backend::guilds {

namespace {

// Each limit drops the oldest entry when one too many is added: 500 messages for a guild, 1000
// deeds for a player.
constexpr int keptMessages = 500;
constexpr int keptDeeds = 1000;

// The guild keeps the points. The player starts from nothing, as the client does, even after coming back to the same guild.
void leavePointsBehind(google::protobuf::RepeatedPtrField<TeamEvent>& events, const Player& member)
{
    // Only the user id is cleared, so the score entry itself stays in the event. An event whose
    // end has been reached keeps the id, since its result is settled: with an end of 100, the id
    // goes at 99 but stays at 100.
    for (TeamEvent& event : events) {
        for (TeamEvent::Score& score : *event.mutable_scores()) {
            if (score.user_id() == member.id() && now() < event.end())
                score.clear_user_id();
        }
    }
}

}

int64_t now() { return trueSeconds(); }

void require(bool condition, ErrorCode otherwise)
{
    if (!condition)
        throw Refusal { otherwise };
}

RewardPack packOf(std::initializer_list<std::pair<ResourceType, int>> rewards)
{
    RewardPack pack;
    for (const auto& [type, amount] : rewards) {
        Rewards& reward = *pack.add_rewards();
        reward.set_resource_type(type);
        reward.set_amount(amount);
    }
    return pack;
}

bool hasDone(const Player& player, const std::string& deed)
{
    return std::count(player.done().begin(), player.done().end(), deed);
}

// The check comes before the deed is added, so a refused repetition changes nothing. The deed is
// recorded before the caller's next step, so any other check that may refuse belongs before this
// call.
void doOnce(Player& player, const std::string& deed, ErrorCode whenRepeated)
{
    require(!hasDone(player, deed), whenRepeated);
    player.add_done(deed);
    if (player.done_size() > keptDeeds)
        player.mutable_done()->DeleteSubrange(0, 1);
}

// One counter in the state serves all kinds, so numbers are not reused between them: after "a-7"
// the next id of kind "b" is "b-8".
std::string World::newId(const std::string& kind)
{
    state.set_last_id(state.last_id() + 1);
    return kind + "-" + std::to_string(state.last_id());
}

// --- Players ----------------------------------------------------------------------------------------------------------

Player* World::findPlayer(const std::string& id)
{
    for (Player& known : *state.mutable_players()) {
        if (known.id() == id)
            return &known;
    }
    return nullptr;
}

Player& World::player(const std::string& id)
{
    require(!id.empty(), UserNotRegistered);
    if (Player* known = findPlayer(id))
        return *known;
    // The entry is added before the nickname is made, so the count includes the newcomer and the
    // first player becomes "Player1".
    Player& newcomer = *state.add_players();
    newcomer.set_id(id);
    newcomer.set_weighted_level(1);
    PlayerInfoResponse& profile = *newcomer.mutable_profile();
    profile.set_nickname("Player" + std::to_string(state.players_size()));
    profile.set_level(1);
    profile.set_country_name("US");
    profile.set_change_name_times_left(1);
    profile.mutable_join_game_timestamp()->set_seconds(now());
    return newcomer;
}

// Works on a copy and takes the guild's name and avatar from the guild itself, so a renamed guild
// shows at once without touching its members' profiles.
PlayerInfoResponse World::profileOf(const Player& player)
{
    PlayerInfoResponse profile = player.profile();
    if (const Guild* own = findGuild(profile.guild_id())) {
        profile.set_guildname(own->info().name());
        profile.set_guild_avatar_id(own->info().avatar_id());
    }
    return profile;
}

PlayerBasicInfo World::cardOf(const Player& player)
{
    const PlayerInfoResponse profile = profileOf(player);
    PlayerBasicInfo card;
    card.set_user_id(player.id());
    card.set_nick_name(profile.nickname());
    card.set_avatar_id(profile.avatar_id());
    card.set_avatar_frame_id(profile.avatar_frame_id());
    card.set_theme_id(profile.theme_id());
    card.set_level(profile.level());
    card.set_guild_id(profile.guild_id());
    card.set_guild_name(profile.guildname());
    card.set_guild_avatar_id(profile.guild_avatar_id());
    return card;
}

// --- Guilds -----------------------------------------------------------------------------------------------------------

Guild* World::findGuild(const std::string& id)
{
    for (Guild& known : *state.mutable_guilds()) {
        if (known.info().guild_id() == id)
            return &known;
    }
    return nullptr;
}

Guild& World::guild(const std::string& id)
{
    require(findGuild(id), GuildNotFound);
    return *findGuild(id);
}

// A player without a guild id gets UserNotInGuild, while an id that matches no guild gets
// GuildNotFound from guild().
Guild& World::guildOf(const Player& member)
{
    require(!member.profile().guild_id().empty(), UserNotInGuild);
    return guild(member.profile().guild_id());
}

// The members come in the order in which the players were added to the state; leave() relies on
// this when roles are equal.
std::vector<Player*> World::membersOf(const Guild& guild)
{
    std::vector<Player*> members;
    for (Player& known : *state.mutable_players()) {
        if (known.profile().guild_id() == guild.info().guild_id())
            members.push_back(&known);
    }
    return members;
}

GuildInfo World::infoOf(const Guild& guild, const std::string& askerId)
{
    GuildInfo info = guild.info();
    const std::vector<Player*> members = membersOf(guild);
    // The sum is kept in 64 bits and capped at INT32_MAX before the cast, since the field takes an
    // int.
    int64_t score = 0;
    for (const Player* member : members)
        score += member->weighted_level();
    info.set_max_members(mostMembers);
    info.set_member_count(static_cast<int>(members.size()));
    info.set_total_score(static_cast<int>(std::min<int64_t>(score, INT32_MAX)));
    info.set_activity_level(info.member_count() >= fewestMembersForEvents ? HIGH : LOW);
    // An application exists only as a join request in the guild's chat, so deleting that message
    // also withdraws it.
    info.set_apply_status(GuildInfo::NotApplied);
    for (const ChatMessage& message : guild.chat()) {
        if (message.has_requestjoinmessage() && message.sender_id() == askerId)
            info.set_apply_status(GuildInfo::Applied);
    }
    return info;
}

GuildBasicInfo World::cardOf(const Guild& guild)
{
    const GuildInfo info = infoOf(guild, {});
    GuildBasicInfo card;
    card.set_guild_id(info.guild_id());
    card.set_name(info.name());
    card.set_avatar_id(info.avatar_id());
    card.set_max_members(info.max_members());
    card.set_member_count(info.member_count());
    card.set_total_score(info.total_score());
    return card;
}

void World::join(Player& player, Guild& guild, Role role)
{
    // Applications to all guilds are withdrawn, the joined one included, and each deletion is
    // announced to the guild concerned.
    for (Guild& other : *state.mutable_guilds())
        deleteMessages(
            other, [&](const auto& message) { return message.has_requestjoinmessage() && message.sender_id() == player.id(); });
    player.mutable_profile()->set_guild_id(guild.info().guild_id());
    player.set_role(role);
    player.set_joined_guild_at(now());
    player.set_is_welcomed(false);
}

void World::leave(Player& member)
{
    // The guild must be looked up first, since clearing the guild id below cuts the only link from
    // the member to it.
    Guild& left = guildOf(member);
    deleteMessages(
        left, [&](const auto& message) { return message.has_askenergymessage() && message.sender_id() == member.id(); });
    leavePointsBehind(*state.mutable_battles(), member);
    leavePointsBehind(*state.mutable_treasures(), member);
    // The role is read before it is cleared, as it decides whether a successor is needed.
    const bool wasLeader = member.role() == LEADER;
    member.mutable_profile()->clear_guild_id();
    member.clear_role();

    // Taken after the guild id is cleared, so the one who leaves is not counted and cannot be
    // chosen as successor.
    const std::vector<Player*> rest = membersOf(left);
    auto& guilds = *state.mutable_guilds();
    // The guild is found by its address and erased, after which references to it are invalid.
    // Otherwise the highest role value succeeds a leader, and among equals the player who comes
    // first in the state. The empty case must come first, since max_element would have nothing to
    // point to.
    if (rest.empty())
        guilds.erase(std::find_if(guilds.begin(), guilds.end(), [&](const Guild& guild) { return &guild == &left; }));
    else if (wasLeader)
        setRole(**std::ranges::max_element(rest, {}, &Player::role), LEADER);
}

// The member must be in a guild, because the change is posted to that guild's chat with the member
// as sender.
void World::setRole(Player& member, Role role)
{
    member.set_role(role);
    post(guildOf(member), member, RoleChangeMessage, [&](ChatMessage& message) {
        message.mutable_rolechangemessage()->set_user_nick_name(member.profile().nickname());
        message.mutable_rolechangemessage()->set_role(role);
    });
}

// --- Chat -------------------------------------------------------------------------------------------------------------

void World::post(Guild& guild, const Player& sender, MessageType type, const std::function<void(ChatMessage&)>& fillContent)
{
    // The index goes up with each post and is not lowered by deletions, so a message index is not
    // used twice in a guild.
    guild.set_last_index(guild.last_index() + 1);
    ChatMessage& message = *guild.add_chat();
    message.set_message_idx(guild.last_index());
    message.set_guild_id(guild.info().guild_id());
    message.set_sender_id(sender.id());
    message.set_message_type(type);
    message.mutable_message_send_time()->set_seconds(now());
    // Runs after the common fields are set and before the copy for the outbox is made, so the
    // delivery carries the full content.
    fillContent(message);
    outbox.push_back({ message });
    if (guild.chat_size() > keptMessages)
        guild.mutable_chat()->DeleteSubrange(0, 1);
}

void World::say(const Player& member, const std::string& text)
{
    post(guildOf(member), member, NormalOtherMessage,
        [&](ChatMessage& message) { message.mutable_normalmessage()->set_message(text); });
}

// Marks only the copy in the outbox as an update; the message passed in stays as it is. The caller
// changes the stored message first.
void World::announceUpdate(const ChatMessage& message)
{
    outbox.emplace_back(Delivery { message }).message.set_operation(UPDATE);
}

void World::deleteMessages(Guild& guild, const std::function<bool(const ChatMessage&)>& fits)
{
    // Goes backwards so that a removal shifts only messages already checked: when 3 is deleted,
    // the old 4 moves to 3 and the next step is 2. The delivery is copied before the message is
    // removed.
    for (int i = guild.chat_size() - 1; i >= 0; --i) {
        if (!fits(guild.chat(i)))
            continue;
        outbox.emplace_back(Delivery { guild.chat(i) }).message.set_operation(DELETE);
        guild.mutable_chat()->DeleteSubrange(i, 1);
    }
}

}
