/*
 * Keeps two separate accounts: payments, which addPay() sums by product and in total, and granted
 * goods, which setPurchased() counts. Both ask the host to save after a change. Loading and
 * dumping go through the same JSON object, so keys that are not used here survive a round trip.
 */
#include "src/marbo_proj/shop/purchase_history.h"

#include "src/kiv_core/text.h"

namespace z5 {

void Impl_data_InAppPurchase::initWithData(const std::string& text)
{
    stored.initWithString(text);
    // The present value is the default, so a missing key changes nothing.
    gototime = stored.getDoubleForKey("gototime", gototime);
    totalPay = stored.getFloatForKey("totalPay", totalPay);
    stored.getMap_StrIntForKey("goodsPurchasedMp", goodsPurchasedMp);
    stored.getMap_StrStrForKey("allPurchaseRecord", allPurchaseRecord);
}

std::string Impl_data_InAppPurchase::dumpData()
{
    stored.setDoubleForKey("gototime", gototime);
    stored.setFloatForKey("totalPay", totalPay);
    stored.setMap_StrIntForKey("goodsPurchasedMp", goodsPurchasedMp);
    stored.setMap_StrStrForKey("allPurchaseRecord", allPurchaseRecord);
    return stored.dumpString();
}

void Impl_data_InAppPurchase::addPay(float dollars, const std::string& productId)
{
    totalPay += dollars;
    // The old sum has to be read before the record is overwritten. Two payments of 4.99 for p1
    // leave "p1,9.980000," and the time of the second.
    const float sum = getPayInfo(productId).pay + dollars;
    const double now = delegate ? delegate->getUTC() : 0;
    allPurchaseRecord[productId] = productId + "," + std::to_string(sum) + "," + std::to_string(now);
    saveData();
}

PurchaseRecord Impl_data_InAppPurchase::getPayInfo(const std::string& productId) const
{
    const auto found = allPurchaseRecord.find(productId);
    const std::vector<std::string> fields = kivcore::split(found == allPurchaseRecord.end() ? "" : found->second, ",");
    // Covers a product without a record as well as a text with too few fields. As the comma
    // separates fields, a product id must not contain one.
    if (fields.size() < 3)
        return {};
    return { fields[0], static_cast<float>(kivcore::leadingDouble(fields[1])), kivcore::leadingDouble(fields[2]) };
}

std::vector<PurchaseRecord> Impl_data_InAppPurchase::getAllPayInfo() const
{
    std::vector<PurchaseRecord> records;
    for (const auto& [productId, text] : allPurchaseRecord)
        records.push_back(getPayInfo(productId));
    return records;
}

void Impl_data_InAppPurchase::setPurchased(const std::string& productId)
{
    ++goodsPurchasedMp[productId];
    saveData();
    // Comes last, so that listeners already find the product in getPidsPurchased().
    onPurchased.emit();
}

std::set<std::string> Impl_data_InAppPurchase::getPidsPurchased() const
{
    std::set<std::string> ids;
    for (const auto& [productId, count] : goodsPurchasedMp)
        ids.insert(productId);
    return ids;
}

void Impl_data_InAppPurchase::saveData()
{
    // Without a host the change stays in memory.
    if (delegate)
        delegate->saveData();
}

}
