// What members give each other: lives and team gifts.

#include "app/backend/guild/rules/methods.h"
#include "platform/base/clock.h"
#include "src/guild_sdk/schema/debug.pb.h"
#include "src/guild_sdk/schema/team_gift.pb.h"

#include <algorithm>

namespace backend::guilds {

namespace {

constexpr int livesPerRequest = 5;
// Checked when a player asks, not when a life arrives. Someone with 29 waiting may still ask, and
// five helpers then bring the number to 34.
constexpr int mostWaitingLives = 30;
constexpr int coinsForHelping = 5;
constexpr int coolDownSeconds = 5 * 60;

// One purchase pays out twice: buyerCoins go to the buyer, memberLifeMinutes to each guild member
// who claims the gift from the chat.
struct GiftPackage {
    const char* id;
    TeamGiftOfferPackageType type;
    float price;
    int buyerCoins;
    int memberLifeMinutes;
};

// The order matters: purchasePackage() takes the first entry when the request names no package.
constexpr GiftPackage giftPackages[] = {
    { "bronze", BRONZE_PACKAGE, 4.99F, 2500, 15 },
    { "silver", SILVER_PACKAGE, 9.99F, 5500, 30 },
    { "gold", GOLDEN_PACKAGE, 19.99F, 12000, 60 },
};

// --- Lives ------------------------------------------------------------------------------------------------------------

void requestEnergy(World& world, const RequestEnergyRequest& request, RequestEnergyResponse& response)
{
    Player& asker = world.player(request.user_id());
    Guild& guild = world.guildOf(asker);
    // Both checks come before the new time is set, so a refused request does not prolong the wait.
    // After asking at second 1000 the next request passes from 1300 on, that second included.
    require(now() >= asker.may_ask_at(), RequestCoolsDown);
    require(asker.gifts_size() < mostWaitingLives, TooManyPendingEnergy);
    asker.set_may_ask_at(now() + coolDownSeconds);
    response.set_ask_energy_request_id(world.newId("request"));
    response.mutable_ask_energy_ready_timestamp()->set_seconds(asker.may_ask_at());

    // The asker's earlier request goes before the new one is posted, which leaves one request per
    // asker in the chat. Lives already given for it stay in the asker's gifts.
    world.deleteMessages(
        guild, [&](const auto& message) { return message.has_askenergymessage() && message.sender_id() == asker.id(); });
    world.post(guild, asker, AskEnergyMessage, [&](ChatMessage& message) {
        AskEnergyMessageContent& content = *message.mutable_askenergymessage();
        content.set_ask_energy_request_id(response.ask_energy_request_id());
        content.set_ask_energy_user_id(asker.id());
        content.set_total_progress(livesPerRequest);
    });
}

void checkRequestEnergyStatus(
    World& world, const CheckRequestEnergyStatusRequest& request, CheckRequestEnergyStatusResponse& response)
{
    const int64_t readyAt = world.player(request.user_id()).may_ask_at();
    // The same comparison as in requestEnergy(), so that both agree on the very second the wait
    // ends.
    response.set_request_energy_status(now() >= readyAt ? ReadyForRequest : ColdDown);
    response.mutable_ask_energy_ready_timestamp()->set_seconds(readyAt);
}

// Finds the request in the giver's own guild chat, counts the help on the message and stores one
// life for the asker to claim later. The giver's coins are returned at once in the response.
void giveEnergy(World& world, const GiveEnergyRequest& request, GiveEnergyResponse& response)
{
    Player& giver = world.player(request.user_id());
    auto& chat = *world.guildOf(giver).mutable_chat();
    const auto message = std::find_if(chat.begin(), chat.end(), [&](const ChatMessage& candidate) {
        return candidate.has_askenergymessage()
            && candidate.askenergymessage().ask_energy_request_id() == request.ask_energy_request_id();
    });
    require(message != chat.end(), RequestNotFound);
    require(isOpenLifeRequest(*message), RequestEnergyFull);
    require(message->sender_id() != giver.id(), AuthorityNotEnough);
    // Last of the checks, so that a request that is full or the giver's own does not use up the
    // one help per request. The same id is what guildChatNotification() looks for.
    doOnce(giver, request.ask_energy_request_id(), AlreadyClaimed);

    // The fifth help raises the progress from 4 to 5, which closes the request for
    // isOpenLifeRequest().
    message->mutable_askenergymessage()->set_current_progress(message->askenergymessage().current_progress() + 1);
    world.announceUpdate(*message);
    Player& asker = world.player(message->sender_id());
    asker.mutable_profile()->set_helps_received(asker.profile().helps_received() + 1);
    giver.mutable_profile()->set_helps_made(giver.profile().helps_made() + 1);
    *response.mutable_reward_pack() = packOf({ { COIN, coinsForHelping } });
    // A made-up asker gets the help counted but no life stored, so no unclaimed gifts pile up here
    // for it.
    if (asker.is_made_up())
        return;

    GetEnergyDetail& gift = *asker.add_gifts();
    gift.set_give_energy_event_id(world.newId("life"));
    gift.set_give_energy_user_id(giver.id());
    gift.set_give_energy_user_name(giver.profile().nickname());
    gift.mutable_give_energy_event_time()->set_seconds(now());
}

void getRequiredEnergies(World& world, const GetRequiredEnergiesRequest& request, GetRequiredEnergiesResponse& response)
{
    *response.mutable_get_energy_details() = world.player(request.user_id()).gifts();
}

void claimEnergy(World& world, const ClaimEnergyRequest& request, ClaimEnergyResponse& response)
{
    auto& gifts = *world.player(request.user_id()).mutable_gifts();
    const auto gift = std::find_if(gifts.begin(), gifts.end(),
        [&](const GetEnergyDetail& candidate) { return candidate.give_energy_event_id() == request.give_energy_event_id(); });
    require(gift != gifts.end(), NotEnoughEnergy);
    // Removing the gift is what makes a claim count once: a second claim of the same id finds
    // nothing and is refused with NotEnoughEnergy.
    gifts.erase(gift);
    *response.mutable_reward() = packOf({ { LIFE, 1 } });
}

void claimEnergies(World& world, const ClaimEnergiesRequest& request, ClaimEnergyResponse& response)
{
    auto& gifts = *world.player(request.user_id()).mutable_gifts();
    // DeleteSubrange() needs a range inside the list, so zero, negative and too large counts are
    // refused first.
    require(request.claim_count() > 0 && request.claim_count() <= gifts.size(), NotEnoughEnergy);
    // giveEnergy() appends, so the front holds the oldest lives. Claiming 3 of 7 leaves the 4
    // newest.
    gifts.DeleteSubrange(0, request.claim_count());
    *response.mutable_reward() = packOf({ { LIFE, request.claim_count() } });
}

void guildChatNotification(World& world, const GuildChatNotificationRequest& request, GuildChatNotificationResponse& response)
{
    const Player& asker = world.player(request.user_id());
    int requestsToHelp = 0;
    for (const ChatMessage& message : world.guildOf(asker).chat()) {
        // Adds 1 for each request that giveEnergy() would accept from this player: still open, not
        // their own and not yet helped.
        requestsToHelp += isOpenLifeRequest(message) && message.sender_id() != asker.id()
            && !hasDone(asker, message.askenergymessage().ask_energy_request_id());
    }
    if (asker.gifts_size() > 0)
        response.add_notifications()->mutable_collectible()->set_collectible_count(asker.gifts_size());
    if (now() >= asker.may_ask_at())
        response.add_notifications()->mutable_canrequest();
    if (requestsToHelp > 0)
        response.add_notifications()->mutable_canhelp()->set_can_help_count(requestsToHelp);
}

// --- Team gifts -------------------------------------------------------------------------------------------------------

PackageDetail detailOf(const GiftPackage& package)
{
    PackageDetail detail;
    *detail.mutable_player_rewards() = packOf({ { COIN, package.buyerCoins } });
    *detail.mutable_guild_rewards() = packOf({ { UNLIMITED_LIFE_MIN, package.memberLifeMinutes } });
    detail.set_package_client_id(package.id);
    detail.set_package_type(package.type);
    detail.set_price(package.price);
    return detail;
}

// The offer is always open, one day at a time.
void checkGuildPackageStatus(World& world, const CheckGuildPackageStatusRequest&, CheckGuildPackageStatusResponse& response)
{
    if (world.state.is_offer_closed())
        return;
    // Rounds down to the start of the day in UTC. At second 1000000 the remainder is 49600, so the
    // offer runs from 950400 to 1036800.
    const int64_t midnight = now() - now() % os::clock::secondsPerDay;
    response.set_is_activity_open(true);
    response.mutable_activity_start_time()->set_seconds(midnight);
    response.mutable_activity_end_time()->set_seconds(midnight + os::clock::secondsPerDay);
}

// What a player's record holds of a package bought during today's offer.
std::string purchaseMark(const GiftPackage& package)
{
    // At second 1000000 the day number is 11 and the mark "bronze-11". It changes at the same
    // midnight as the offer, so the package shows as not purchased again the next day. The
    // brackets are needed because package.id is a plain char pointer, which cannot be added to
    // another one.
    return package.id + ("-" + std::to_string(now() / os::clock::secondsPerDay));
}

void getAllPackages(World& world, const GetAllPackagesRequest& request, GetAllPackagesResponse& response)
{
    for (const GiftPackage& package : giftPackages) {
        (*response.mutable_packages())[package.id] = detailOf(package);
        const bool isBought = hasDone(world.player(request.user_id()), purchaseMark(package));
        (*response.mutable_purchase_status())[package.id] = isBought ? PURCHASED : NOT_PURCHASED;
    }
}

// A client that knows no id for what was bought sends none; that counts as the smallest package.
void purchasePackage(World& world, const PurchasePackageRequest& request, PurchasePackageResponse& response)
{
    // Both branches give a pointer into the array: giftPackages decays to its first entry, and
    // find() gives the end for an unknown id, which the next check refuses.
    const auto* package
        = request.package_id().empty() ? giftPackages : std::ranges::find(giftPackages, request.package_id(), &GiftPackage::id);
    require(package != std::end(giftPackages), InvalidPackageId);
    Player& buyer = world.player(request.user_id());
    // The mark is set once a day, but buying the same package again is accepted. Without this test
    // doOnce() would refuse it with AlreadyClaimed.
    if (!hasDone(buyer, purchaseMark(*package)))
        doOnce(buyer, purchaseMark(*package), AlreadyClaimed);
    *response.mutable_package() = detailOf(*package);
    // The chat message is also the record of the gift: claims read the reward from it by the
    // purchase id. Each purchase gets a new id, so members can claim each one separately.
    world.post(world.guildOf(buyer), buyer, TeamGiftRewardMessage, [&](ChatMessage& message) {
        TeamGiftRewardMessageContent& content = *message.mutable_teamgiftrewardmessage();
        *content.mutable_reward_pack() = response.package().guild_rewards();
        content.set_giftofferpurchaseid(world.newId("purchase"));
        content.set_package_type(package->type);
    });
}

// Searches the chat of the asking player's own guild, so a purchase made in another guild is
// refused like an unknown one. The result refers into the message, and both callers copy it
// straight away.
const RewardPack& guildGiftOf(World& world, const ClaimTeamGiftGuildGiftRequest& request)
{
    for (const ChatMessage& message : world.guildOf(world.player(request.user_id())).chat()) {
        if (message.has_teamgiftrewardmessage() && message.teamgiftrewardmessage().giftofferpurchaseid() == request.purchase_id())
            return message.teamgiftrewardmessage().reward_pack();
    }
    throw Refusal { InvalidPackageId };
}

void claimGuildGift(World& world, const ClaimTeamGiftGuildGiftRequest& request, ClaimTeamGiftGuildGiftResponse& response)
{
    *response.mutable_rewards() = guildGiftOf(world, request);
    // Comes after the lookup, so an unknown purchase id leaves no mark on the player.
    // checkGuildGift() reads the same mark without setting it.
    doOnce(world.player(request.user_id()), request.purchase_id(), AlreadyClaimed);
}

void checkGuildGift(World& world, const ClaimTeamGiftGuildGiftRequest& request, CheckTeamGiftGuildGiftStatusResponse& response)
{
    *response.mutable_rewards() = guildGiftOf(world, request);
    response.set_is_claimed(hasDone(world.player(request.user_id()), request.purchase_id()));
}

// The flag is part of world.state, so it is saved with the guilds and outlasts a restart.
void startTeamGift(World& world, const StartTeamGiftRequest&) { world.state.set_is_offer_closed(false); }

void endTeamGift(World& world, const EndTeamGiftRequest&) { world.state.set_is_offer_closed(true); }

}

bool isOpenLifeRequest(const ChatMessage& message)
{
    // Works for any kind of message: without a life request both numbers read as 0, and 0 < 0 is
    // false. With five lives wanted, 4 is still open and 5 is not.
    return message.askenergymessage().current_progress() < message.askenergymessage().total_progress();
}

// GuildChatNotification is an ordinary call although it belongs to the chat service; just the
// JoinGuildChat path is treated as a stream. Names are matched by exact case, so startTeamGift and
// endTeamGift keep their small first letter.
Methods giftMethods()
{
    constexpr char energy[] = "GuildGiveEnergyService";
    constexpr char offer[] = "TeamGiftOfferService";
    return {
        { "RequestEnergy", { energy, requestEnergy } },
        { "CheckRequestEnergyStatus", { energy, checkRequestEnergyStatus } },
        { "GiveEnergy", { energy, giveEnergy } },
        { "GetRequiredEnergies", { energy, getRequiredEnergies } },
        { "ClaimEnergy", { energy, claimEnergy } },
        { "ClaimEnergies", { energy, claimEnergies } },
        { "GuildChatNotification", { "GuildChatService", guildChatNotification } },
        { "CheckGuildPackageStatus", { offer, checkGuildPackageStatus } },
        { "GetAllPackages", { offer, getAllPackages } },
        { "PurchasePackage", { offer, purchasePackage } },
        { "ClaimTeamGiftGuildGift", { offer, claimGuildGift } },
        { "CheckTeamGiftGuildGiftStatus", { offer, checkGuildGift } },
        { "startTeamGift", { "DebugService", startTeamGift } },
        { "endTeamGift", { "DebugService", endTeamGift } },
    };
}

}
