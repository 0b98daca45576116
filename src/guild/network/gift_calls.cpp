// The network centre's calls for what members give each other: lives and team gifts.

#include "src/guild/data/chat_data_manager.h"
#include "src/guild/data/energy_manager.h"
#include "src/guild/data/gift_offer_config.h"
#include "src/guild/network/call_path.h"
#include "src/guild/network/reply_mappers.h"
#include "src/guild_sdk/schema/energy.pb.h"
#include "src/guild_sdk/schema/team_gift.pb.h"

namespace guild {

namespace {

// The server's refusal of something it has already done. It is turned into a success only when an
// earlier try went unanswered.
constexpr int alreadyClaimed = 48001;

// After these two codes giveEnergy ends the request in the chat although it failed. After other
// failures the request is left as it is.
bool meansRequestIsClosed(int errorCode) { return errorCode == 45004 || errorCode == 45005; }

}

// --- Lives ------------------------------------------------------------------------------------------------------------

void NetWorkCenter::requestEnergy()
{
    const auto request = ownRequest<kiv_service::RequestEnergyRequest>();
    // Runs after a failure too. The reply is empty then, so the event's record gets a time of 0,
    // while the energy manager keeps its earlier request id and time.
    call(kEventForRequestEnergy, &GuildClient::requestEnergy, request, [this](const auto& reply, const Outcome& outcome) {
        const uint64_t readyTime = reply.ask_energy_ready_timestamp().seconds();
        delegate.recordOf<GuildRequestEnergyData>(kEventForRequestEnergy).requestTime = readyTime;
        if (outcome.ok) {
            data.energyMgr()->ownRequestId = reply.ask_energy_request_id();
            data.energyMgr()->ownRequestTime = readyTime;
        }
    });
}

void NetWorkCenter::checkRequestEnergyStatus()
{
    if (serverSelf.guild_id.empty())
        return;
    const auto request = ownRequest<kiv_service::CheckRequestEnergyStatusRequest>();
    // The unnamed Outcome makes call run this step after a failure as well, so the record does not
    // keep the values of an earlier answer.
    call(kEventForCheckRequestEnergyStatus, &GuildClient::checkRequestEnergyStatus, request,
        [this](const auto& reply, const Outcome&) {
            auto& record = delegate.recordOf<GuildCheckRequstEnergyData>(kEventForCheckRequestEnergyStatus);
            record.requestTime = reply.ask_energy_ready_timestamp().seconds();
            // The number is taken over unchanged, so the values of the two enums must stay in
            // step.
            record.status = static_cast<GuildCheckRequstEnergyData::E_RequestEnergyStatus>(reply.request_energy_status());
        });
}

// The player gets the coins at once, and loses them again if no answer comes. The server may have counted the life all the same.
// It then refuses the next try as already made, and that refusal counts as a success.
void NetWorkCenter::giveEnergy(const std::string& requestId)
{
    auto request = ownRequest<kiv_service::GiveEnergyRequest>();
    request.set_guild_id(serverSelf.guild_id);
    request.set_ask_energy_request_id(requestId);
    const auto step = [this, requestId](const auto& reply, Outcome& outcome) {
        const int code = outcome.code();
        // The claim is noted with each answer and forgotten below once the result is certain, so a
        // note survives only a failure that leaves the effect open. Suppose the first try ends
        // that way: its note stays. If the second is refused with 48001, the note is found, ok
        // becomes true and the note is removed. Without an earlier note, 48001 remains a failure.
        const bool followsUnanswered = data.chatMgr()->noteGiftClaim(requestId);
        // outcome is a reference, so call reports the changed value. This must come before the
        // tests below, which all depend on ok.
        outcome.ok |= followsUnanswered && code == alreadyClaimed;
        if (outcome.ok || !leavesEffectOpen(code))
            data.chatMgr()->forgetGiftClaim(requestId);
        if (outcome.ok)
            getRewards(reply.reward_pack(), E_Player_GetRewardType::HelpGiven);
        // The second argument tells of a failure: a success passes false, and code 45004 passes
        // true. After any other failure the request stays open in the chat, so the player can try
        // again.
        if (outcome.ok || meansRequestIsClosed(code))
            data.chatMgr()->giveEnergyEnd(requestId, !outcome.ok);
    };
    call(kEventFor_giveEnergy, &GuildClient::giveEnergy, request, step);
}

// Has no step and keeps nothing from the reply; only the outcome is reported.
void NetWorkCenter::getEnergyRequestsResult(const std::string& requestId)
{
    auto request = ownRequest<kiv_service::GetEnergyRequestsResultRequest>();
    request.set_ask_energy_request_id(requestId);
    call(kEventFor_getEnergyRequestsResult, &GuildClient::getEnergyRequestsResult, request);
}

void NetWorkCenter::getRequiredEnergies()
{
    if (serverSelf.user_id.empty())
        return;
    using Request = kiv_service::GetRequiredEnergiesRequest;
    using Response = kiv_service::GetRequiredEnergiesResponse;
    // The client has more than one getRequiredEnergies, and call could not deduce its Method from
    // an overloaded name. The typed pointer picks the one wanted.
    void (GuildClient::*method)(const Request&, const GuildSDK::Callback<Response>&) = &GuildClient::getRequiredEnergies;
    call(kEventFor_getRequiredEnergies, method, ownRequest<Request>(), [this](const Response& reply) {
        EnergyManager& energy = *data.energyMgr();
        // The server's list replaces the stored one as a whole. As the step runs only after a
        // success, a failed call leaves the old gifts in place.
        energy.receivedGifts.clear();
        for (const kiv_service::GetEnergyDetail& detail : reply.get_energy_details()) {
            ReqEnergyData& gift = energy.receivedGifts.emplace_back();
            gift.give_energy_user_id = detail.give_energy_user_id();
            gift.give_energy_event_id = detail.give_energy_event_id();
            gift.give_energy_user_name = detail.give_energy_user_name();
            gift.give_time = detail.give_energy_event_time().seconds();
        }
        energy.saveData();
    });
}

// The event id alone identifies the gift; no user id is sent.
void NetWorkCenter::getGiveEnergyDetail(const std::string& eventId)
{
    kiv_service::GetGiveEnergyDetailRequest request;
    request.set_give_energy_event_id(eventId);
    call(kEventFor_getGiveEnergyDetail, &GuildClient::getGiveEnergyDetail, request);
}

void NetWorkCenter::claimEnergy(const std::string& eventId)
{
    auto request = ownRequest<kiv_service::ClaimEnergyRequest>();
    request.set_give_energy_event_id(eventId);
    call(kEventFor_claimEnergy, &GuildClient::claimEnergy, request, [this](const auto& reply, const Outcome& outcome) {
        if (outcome.ok)
            getRewards(reply.reward(), E_Player_GetRewardType::EnergyClaim);
        // Told in both cases, so that the energy manager is not left waiting after a failure.
        // After a success the rewards have been given by then.
        data.energyMgr()->sendClaimRequestEnd(outcome.ok);
    });
}

// Claims several gifts with one request and one reward. Unlike claimEnergy, it does not notify the
// energy manager.
void NetWorkCenter::claimEnergies(int count)
{
    auto request = ownRequest<kiv_service::ClaimEnergiesRequest>();
    request.set_claim_count(count);
    call(kEventFor_claimEnergies, &GuildClient::claimEnergies, request,
        [this](const auto& reply) { getRewards(reply.reward(), E_Player_GetRewardType::EnergyClaim); });
}

// --- Team gifts -------------------------------------------------------------------------------------------------------

void NetWorkCenter::checkGuildPackageStatus()
{
    GiftOfferConfig& store = *data.giftOfferConfig();
    auto& record = delegate.recordOf<CheckGuildPackageStatusData>(kEventFor_checkGuildPackageStatus);
    if (!store.needUpdateActivityStatus()) {
        // isOpen is copied now, so the answer is the one that held at the call even if the store
        // changes during the delay. Because of the delay, listeners hear of a stored result only
        // after this method has returned, as with a server's answer.
        later(storedAnswerDelay, "checkGuildPackageStatus", [this, &record, isOpen = store.offer.isOpen] {
            record.packageFlag = isOpen;
            delegate.report(kEventFor_checkGuildPackageStatus, { .ok = true });
        });
        return;
    }
    // Tested only here, so a stored answer is given even to a player without an id.
    if (serverSelf.user_id.empty())
        return;
    const auto step = [&store, &record](const kiv_service::CheckGuildPackageStatusResponse& reply, const Outcome& outcome) {
        // After a failure the empty reply sets the record's flag to false, while the stored offer
        // below stays untouched.
        record.packageFlag = reply.is_activity_open();
        if (!outcome.ok)
            return;
        store.offer.isOpen = reply.is_activity_open();
        store.offer.start = reply.activity_start_time().seconds();
        store.offer.end = reply.activity_end_time().seconds();
        store.saveData();
    };
    const auto request = ownRequest<kiv_service::CheckGuildPackageStatusRequest>();
    call(kEventFor_checkGuildPackageStatus, &GuildClient::checkGuildPackageStatus, request, step);
}

void NetWorkCenter::getAllPackages(bool force)
{
    if (serverSelf.user_id.empty() || serverSelf.guild_id.empty())
        return;
    GiftOfferConfig& store = *data.giftOfferConfig();
    // force skips the stored answer, but not the test for user and guild above.
    if (!force && !store.needUpdateFromServer()) {
        later(storedAnswerDelay, "getAllPackages", [this] { delegate.report(kEventFor_getAllPackages, { .ok = true }); });
        return;
    }
    const auto request = ownRequest<kiv_service::GetAllPackagesRequest>();
    call(kEventFor_getAllPackages, &GuildClient::getAllPackages, request, [&store](const auto& reply) {
        // Notes which offer the packages belong to, as it stands when the answer arrives.
        store.fetchedOffer = store.offer;
        // Indexing creates a missing package, so the two loops do not depend on each other. The
        // second writes into the same entry and leaves purchased alone. Packages that the reply
        // does not name stay in the store.
        for (const auto& [id, status] : reply.purchase_status())
            store.packages[id].purchased = status == kiv_service::PURCHASED;
        for (const auto& [id, detail] : reply.packages()) {
            GiftRewardPackage& package = store.packages[id];
            package.buyer_rewards = rewardsOf(detail.player_rewards());
            package.member_rewards = rewardsOf(detail.guild_rewards());
            package.package_client_id = detail.package_client_id();
            package.detail_number = detail.package_type();
            package.price = detail.price();
        }
        store.saveData();
    });
}

// Gives the buyer's rewards only. The stored purchased flag does not change here; getAllPackages
// sets it.
void NetWorkCenter::purchasePackage(const std::string& packageId)
{
    auto request = ownRequest<kiv_service::PurchasePackageRequest>();
    request.set_package_id(packageId);
    call(kEventFor_purchasePackage, &GuildClient::purchasePackage, request,
        [this](const auto& reply) { getRewards(reply.package().player_rewards(), E_Player_GetRewardType::GiftPurchase); });
}

// The server pays a gift only once. If an earlier claim got no answer and this one is refused as already claimed, the earlier
// one was paid, so the refusal counts as a success.
void NetWorkCenter::claimTeamGiftGuildGift(const std::string& purchaseId, bool followsUnanswered)
{
    auto request = ownRequest<kiv_service::ClaimTeamGiftGuildGiftRequest>();
    request.set_purchase_id(purchaseId);
    // Here the caller says whether an earlier claim went unanswered, while giveEnergy asks the
    // chat manager within its step. With true, code 48001 becomes a success; with false it stays a
    // failure.
    const auto step = [this, purchaseId, followsUnanswered](const auto& reply, Outcome& outcome) {
        const int code = outcome.code();
        outcome.ok |= followsUnanswered && code == alreadyClaimed;
        if (outcome.ok) {
            getRewards(reply.rewards(), E_Player_GetRewardType::GiftClaim);
            data.chatMgr()->cliamTeamGiftSuccess(purchaseId);
        } else if (!leavesEffectOpen(code)) {
            // The claim is forgotten only if the failure is final. After one that leaves the
            // effect open the note must stay, or the next try could not be recognised as a repeat.
            data.chatMgr()->forgetGiftClaim(purchaseId);
        }
    };
    call(kEventFor_claimTeamGiftGuildGift, &GuildClient::claimTeamGiftGuildGift, request, step);
}

// Uses the same request type as the claim, so only the client's method separates a look from a
// payment. Nothing is given to the player; the result is kept under the purchase id, in an entry
// created when first needed.
void NetWorkCenter::checkTeamGiftGuildGiftStatus(const std::string& purchaseId)
{
    auto request = ownRequest<kiv_service::ClaimTeamGiftGuildGiftRequest>();
    request.set_purchase_id(purchaseId);
    call(kEventFor_checkTeamGiftGuildGiftStatus, &GuildClient::checkTeamGiftGuildGiftStatus, request,
        [this, purchaseId](const auto& reply) {
            GuildPurchaseStatus& status = data.giftOfferConfig()->purchaseStatuses[purchaseId];
            status.status_flag = reply.is_claimed();
            status.rewards = rewardsOf(reply.rewards());
        });
}

}
