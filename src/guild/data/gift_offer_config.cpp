/*
 * Stores the team gift offer with its packages and purchase statuses, and answers two questions:
 * whether the server's clock lies outside the offer, and whether the packages belong to the
 * current offer. The second compares offer with fetchedOffer, so whoever fetches the packages has
 * to set both alike.
 */
#include "src/guild/data/gift_offer_config.h"

#include "src/guild/data/main_data.h"

namespace guild {

namespace {

template <typename Record> void readRecordMap(std::map<std::string, Record>& records, const json11::Json& value)
{
    for (const auto& [id, item] : value.object_items()) {
        if (item.is_object())
            records[id].updateWithJson(item);
    }
}

template <typename Record> json11::Json::object writeRecordMap(const std::map<std::string, Record>& records)
{
    json11::Json::object object;
    for (const auto& [id, record] : records)
        object[id] = record.toJsonObject();
    return object;
}

}

Fields GiftRewardPackage::fields()
{
    return { { "0", &buyer_rewards }, { "1", &member_rewards }, { "2", &package_client_id }, { "3", &detail_number },
        { "4", &price }, { "5", &purchased } };
}

GiftOfferConfig::GiftOfferConfig(const MainData& clock)
    : StoredDocument("guild_giftOffer_data_20240704", Place::File)
    , clock(clock)
{
    readFields(offerFields(), stored(), Missing::Keeps);
    readRecordMap(packages, stored()["6"]);
    readRecordMap(purchaseStatuses, stored()["7"]);
}

// Both ends belong to the offer: from 100 to 200, the times 100 and 200 give false and 201 gives
// true. While the clock is unverified, now is 0, which lies before a start that is set.
bool GiftOfferConfig::needUpdateActivityStatus() const
{
    const uint64_t now = clock.getServerTime();
    return now < offer.start || now > offer.end;
}

// A start or end of 0 means that no offer is known, so after quitCurrentGuild this is true.
bool GiftOfferConfig::needUpdateFromServer() const
{
    return offer.start == 0 || offer.end == 0 || offer.start != fetchedOffer.start || offer.end != fetchedOffer.end;
}

void GiftOfferConfig::quitCurrentGuild()
{
    offer = fetchedOffer = {};
    packages.clear();
    purchaseStatuses.clear();
    saveData();
}

Fields GiftOfferConfig::offerFields()
{
    return { { "0", &offer.isOpen }, { "1", &offer.start }, { "2", &offer.end }, { "3", &fetchedOffer.isOpen },
        { "4", &fetchedOffer.start }, { "5", &fetchedOffer.end } };
}

json11::Json::object GiftOfferConfig::contents()
{
    Json::object object = writeFields(offerFields());
    object["6"] = writeRecordMap(packages);
    object["7"] = writeRecordMap(purchaseStatuses);
    return object;
}

}
