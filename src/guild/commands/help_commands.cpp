// The commands for lives that members give one another, and for team gifts.

#include "platform/store/batch.h"
#include "src/guild/commands/guild_func.h"
#include "src/guild/data/chat_data_manager.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/data/energy_manager.h"
#include "src/guild/data/main_data.h"
#include "src/guild/network/net_work_center.h"

namespace guild {

namespace {

constexpr uint32_t statusRestSeconds = 4 * 3600;

}

void GuildFunc::requestEnergy(const Caller& caller)
{
    listen(kEventForRequestEnergy, Hear::Once, preceded(caller, [this] {
        model.energyRequestTime = data.energyMgr()->ownRequestTime;
        model.canRequestEnergy = false;
        model.requestNoticeCount = 0;
    }));
    centre.requestEnergy();
}

void GuildFunc::checkRequestEnergyStatus(const Caller& caller)
{
    const auto sinceReady = static_cast<uint32_t>(data.mainData()->getServerTime() - model.energyRequestTime);
    if (0 < sinceReady && sinceReady < statusRestSeconds)
        return;
    listen(kEventForCheckRequestEnergyStatus, Hear::Always, caller, [this](const NetWorkEndData& result) {
        if (!result.isSuccess)
            return;
        const auto& answer = static_cast<const GuildCheckRequstEnergyData&>(result);
        model.energyRequestTime = answer.requestTime;
        model.canRequestEnergy = answer.status != GuildCheckRequstEnergyData::ColdDown;
        model.requestNoticeCount = model.canRequestEnergy ? 1 : 0;
    });
    centre.checkRequestEnergyStatus();
}

// The coins are stored together with a note of them. If that note is still there, the server may have counted the life already,
// so this try follows an unanswered one.
bool GuildFunc::payForLife(const std::string& askRequestId, const std::function<void()>& pay)
{
    const kv::Batch allOrNothing;
    const bool isDue = data.chatMgr()->noteLifePaid(askRequestId);
    if (isDue)
        pay();
    else
        data.chatMgr()->noteGiftClaim(askRequestId);
    return isDue;
}

void GuildFunc::takeBackPay(const std::string& askRequestId, const std::function<void()>& takeBack)
{
    const kv::Batch allOrNothing;
    data.chatMgr()->forgetLifePaid(askRequestId);
    takeBack();
}

void GuildFunc::giveEnergy(const std::string& askRequestId, const Caller& caller)
{
    listen(kEventFor_giveEnergy, Hear::Once, caller);
    centre.giveEnergy(askRequestId);
}

void GuildFunc::getRequiredEnergies(const Caller& caller)
{
    listen(kEventFor_getRequiredEnergies, Hear::Once, caller, [this](const NetWorkEndData& result) {
        EnergyManager& energy = *data.energyMgr();
        if (result.isSuccess)
            energy.settleTakenGifts();
        model.othersHelpInfos.clear();
        for (const ReqEnergyData& gift : energy.receivedGifts) {
            model.othersHelpInfos.push_back({ .userId = gift.give_energy_user_id,
                .eventId = gift.give_energy_event_id,
                .userName = gift.give_energy_user_name,
                .helpTime = static_cast<int64_t>(gift.give_time),
                .isUsed = energy.takenEventIds.contains(gift.give_energy_event_id) });
        }
        reportHelpCounts();
    });
    centre.getRequiredEnergies();
}

void GuildFunc::getGiveEnergyDetail(const std::string& eventId, const Caller& caller)
{
    listen(kEventFor_getGiveEnergyDetail, Hear::Once, caller);
    centre.getGiveEnergyDetail(eventId);
}

void GuildFunc::claimEnergy(const std::string& eventId, const Caller& caller)
{
    listen(kEventFor_claimEnergy, Hear::Once, caller);
    data.energyMgr()->claimedEnergy(eventId);
}

void GuildFunc::claimEnergies(int count, const Caller& caller)
{
    listen(kEventFor_claimEnergies, Hear::Once, caller);
    centre.claimEnergies(count);
}

void GuildFunc::claimEnergies(int count) { claimTakenLives(model.markHelpsUsed(count)); }

// The game has granted these lives already, whatever the server will say. Each is claimed by its id, because a claim by number
// that the server works off late takes lives that the player has not got yet. If a claim is lost, the next list settles it.
void GuildFunc::claimTakenLives(const std::set<std::string>& eventIds)
{
    data.energyMgr()->takenEventIds.insert(eventIds.begin(), eventIds.end());
    for (const std::string& eventId : eventIds)
        data.energyMgr()->claimedEnergy(eventId);
    data.energyMgr()->saveData();
    reportHelpCounts();
}

int GuildFunc::collectEnergiesInLocalData(int count)
{
    data.energyMgr()->takenEventIds.merge(model.markHelpsUsed(count));
    data.energyMgr()->saveData();
    return reportHelpCounts();
}

int GuildFunc::reportHelpCounts()
{
    observer.setFreeLifeCounts(model.userHelpCounts());
    return model.userHelpCounts();
}

// The claim is forgotten together with the storing of its goods, so that a kill between them cannot lose these.
void GuildFunc::claimTeamGiftGuildGift(const std::string& purchaseId, const Caller& caller)
{
    const auto onPaid = [=, this] {
        const kv::Batch allOrNothing;
        data.chatMgr()->forgetGiftClaim(purchaseId);
        data.chatMgr()->processLastDeleteMessage();
        if (caller.onSuccess)
            caller.onSuccess();
    };
    listen(kEventFor_claimTeamGiftGuildGift, Hear::Once, { caller.node, onPaid, caller.onFail });
    centre.claimTeamGiftGuildGift(purchaseId, data.chatMgr()->noteGiftClaim(purchaseId));
}

void GuildFunc::checkTeamGiftGuildGiftStatus(const std::string& purchaseId, const Caller& caller)
{
    listen(kEventFor_checkTeamGiftGuildGiftStatus, Hear::Once, caller);
    centre.checkTeamGiftGuildGiftStatus(purchaseId);
}

}
