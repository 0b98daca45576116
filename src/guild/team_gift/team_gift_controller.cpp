/*
 * Joins the server's offer, the entry's icon, the view of the packs and the purchase reports. The
 * entry appears in steps: updateIcon() asks for the offer, offerIsKnown() for its packages, and
 * their arrival shows the icon. The packs themselves come from a fixed table, which takePackages()
 * completes with the server's ids and states. A purchase is granted from that table at once and
 * then handed to the reports, which keep it until the server has answered.
 */
#include "src/guild/team_gift/team_gift_controller.h"

#include "platform/base/singleton.h"
#include "src/guild/core/dorl_func.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/data/gift_offer_config.h"
#include "src/guild/data/guild_data_manager.h"
#include "src/guild/network/net_work_center.h"

#include <algorithm>

namespace guild {

TeamGiftController* TeamGiftController::getInstance()
{
    return os::singleton<TeamGiftController>(
        [] { return new TeamGiftController(*DataManager::getInstance(), *NetWorkCenter::getInstance()); });
}

TeamGiftController::TeamGiftController(DataManager& data, NetWorkCenter& centre)
    : data(data)
    , centre(centre)
    , reports(*data.giftOfferConfig(), centre)
{
    giftData.loadGiftData();
    // Needs the loaded table, as packages without a pack in it are passed over. It takes what the
    // config already holds, before the server answers.
    takePackages();
    listeners.onSuccess(kEventFor_checkGuildPackageStatus, [this] { offerIsKnown(); });
    listeners.onSuccess(kEventFor_getAllPackages, [this] {
        takePackages();
        setShowIcon(secondsLeft() > 0);
    });
}

// --- The entry --------------------------------------------------------------------------------------------------------

void TeamGiftController::showTeamGiftIcon(vestra::Node* parent, vestra::Node* popupParent)
{
    icon._createZappet(parent, [this, popups = vestra::Weak<vestra::Node>(popupParent)] { showTeamGiftView(popups.get()); });
    // Set directly, together with the call below, so that the flag and the game agree on hidden
    // before setShowIcon() starts to tell only changes.
    iconShown = false;
    game().onGiftEntryVisibleChange(false);
}

void TeamGiftController::updateIcon()
{
    // An offer that is over hides the entry at once, while showing it waits for the answer.
    if (secondsLeft() <= 0)
        setShowIcon(false);
    centre.checkGuildPackageStatus();
}

// The game adds the entry to the home page each time it is told that it is visible, so it hears only of changes.
void TeamGiftController::setShowIcon(bool isShown)
{
    if (std::exchange(iconShown, isShown) != isShown)
        game().onGiftEntryVisibleChange(isShown);
    icon.show(isShown);
}

// --- Buying -----------------------------------------------------------------------------------------------------------

void TeamGiftController::buyGift(GIFT_TYPE grade) const { game().startPurchase(getGiftData(grade).productId); }

std::string TeamGiftController::getGiftId(const std::string& productId) const
{
    const auto found = packageIds.find(productId);
    return found == packageIds.end() ? "" : found->second;
}

void TeamGiftController::onSuccessPurchase(const std::string& productId)
{
    const auto found = std::ranges::find(giftData.gifts, productId, [](const auto& entry) { return entry.second.productId; });
    if (found == giftData.gifts.end())
        return;
    Gift& gift = found->second;
    for (const auto& [type, amount] : gift.buyersGoods())
        game().onGetTeamGiftReward(type, amount);
    gift.purchased = true;
    // Comes after the goods, as the report is sent only when their batch is stored.
    reports.add(getGiftId(productId));
    view.showSuccessPurchaseView(gift);
    view.onClose();
}

// --- The server's offer -----------------------------------------------------------------------------------------------

int64_t TeamGiftController::secondsLeft() const
{
    const GiftOfferConfig::Offer& offer = data.giftOfferConfig()->offer;
    // Without an open offer, a guild or template type 0 the result is 0. With an end at 1000 and
    // the time at 940 it is 60.
    const bool isOffered = offer.isOpen && !data.getSelfData()->guild_id.empty() && game().getTemplateType() == 0;
    return isOffered ? static_cast<int64_t>(offer.end - DorlFunc::getCurrentTime()) : 0;
}

int TeamGiftController::guildLogoId() const { return data.guildMgr()->getGuildServerData()->logo_id; }

GuildSystemDelegate& TeamGiftController::game() const
{
    static GuildSystemDelegate absent;
    return delegate ? *delegate : absent;
}

// The entry waits for the packages, since a purchase is reported under the id of one.
void TeamGiftController::offerIsKnown()
{
    if (secondsLeft() > 0)
        centre.getAllPackages(false);
    else
        setShowIcon(false);
}

void TeamGiftController::takePackages()
{
    for (const auto& [id, package] : data.giftOfferConfig()->packages) {
        const auto found = giftData.gifts.find(static_cast<GIFT_TYPE>(package.detail_number));
        if (found == giftData.gifts.end())
            continue;
        Gift& gift = found->second;
        packageIds[gift.productId] = id;
        // The server may not know of a purchase yet, so a report that still waits counts as bought
        // too.
        gift.purchased = package.purchased || reports.isWaiting(id);
        // The server's first member reward replaces the table's minutes; without one they stay.
        if (!package.member_rewards.empty())
            gift.memberUnlimitedLifeMinutes = package.member_rewards.front().count;
    }
}

}
