#include "src/guild/team_gift/gift_reports.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/scene/director.h"
#include "platform/store/batch.h"
#include "src/guild/data/gift_offer_config.h"
#include "src/guild/network/net_work_center.h"
#include "src/kiv_core/json/json_values.h"

#include <algorithm>

namespace guild {

namespace {

constexpr const char* waitingGiftsKey = "TeamGift_unreported";
constexpr float secondsBetweenReports = 15;

}

GiftReports::GiftReports(GiftOfferConfig& store, NetWorkCenter& centre) : store(store), centre(centre)
{
    const auto stored = kivcore::parseJson(vestra::UserDefaults::getInstance()->getStringForKey(waitingGiftsKey, ""));
    for (const json11::Json& id : stored.array_items())
        waiting.push_back(id.string_value());
    listeners.onResult(kEventFor_purchasePackage, [this](const NetWorkEndData& answer) { onAnswer(answer); });
    listeners.onSuccess(kEventFor_getAllPackages, [this] { onPackages(); });
    vestra::Director::getInstance()->getScheduler()->schedule(
        [this](float) { askWhatHasArrived(); }, this, secondsBetweenReports, false, "reportGifts");
}

GiftReports::~GiftReports() { vestra::Director::getInstance()->getScheduler()->unscheduleAll(this); }

void GiftReports::add(const std::string& packageId)
{
    waiting.push_back(packageId);
    save();
    // The report waits until the goods are stored. Otherwise a kill could lose them while the server counts the pack as
    // bought.
    if (waiting.size() == 1)
        kv::Batch::whenStored([this] { sendOldest(); });
}

bool GiftReports::isWaiting(const std::string& packageId) const { return std::ranges::count(waiting, packageId) > 0; }

void GiftReports::sendOldest()
{
    store.fetchedOffer = {}; // The stored packages are out of date now, so the next request for them goes to the server.
    store.saveData();
    isOut = true;
    centre.purchasePackage(waiting.front());
}

void GiftReports::onAnswer(const NetWorkEndData& answer)
{
    if (!std::exchange(isOut, false))
        return;
    // A report that may not have arrived stays in the queue. After any other refusal it is dropped, as it would be refused
    // again.
    if (!answer.isSuccess && leavesEffectOpen(answer.errorCode))
        return;
    if (const auto package = store.packages.find(waiting.front()); package != store.packages.end()) {
        package->second.purchased = true;
        store.saveData();
    }
    waiting.erase(waiting.begin());
    save();
    if (!waiting.empty())
        sendOldest();
}

// A report whose answer was lost may have arrived, and repeating it would give the members a second gift. So the server is
// first asked which packages it counts as bought; onPackages() then sends only what is missing.
void GiftReports::askWhatHasArrived()
{
    if (!isOut && !waiting.empty())
        centre.getAllPackages(true);
}

void GiftReports::onPackages()
{
    if (isOut || waiting.empty())
        return;
    std::erase_if(waiting, [this](const std::string& id) { return store.packages.contains(id) && store.packages[id].purchased; });
    save();
    if (!waiting.empty())
        sendOldest();
}

void GiftReports::save() const
{
    vestra::UserDefaults::getInstance()->setStringForKey(
        waitingGiftsKey, json11::Json(json11::Json::array(waiting.begin(), waiting.end())).dump());
    vestra::UserDefaults::getInstance()->flush();
}

}
