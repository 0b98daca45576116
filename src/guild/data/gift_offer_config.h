// What the server last said about the team gift offer, and whether it is time to ask again.
#pragma once

#include "src/guild/records/json_record.h"
#include "src/guild/records/stored_document.h"

namespace guild {

class MainData;

struct GiftRewardPackage : JsonRecord {
    std::vector<Reward> buyer_rewards;
    std::vector<Reward> member_rewards;
    std::string package_client_id;
    int detail_number = 0;
    float price = 0;
    bool purchased = false;

protected:
    Fields fields() override;
};

struct GuildPurchaseStatus : JsonRecord {
    std::vector<Reward> rewards;
    bool status_flag = false; // the player has claimed it

protected:
    Fields fields() override { return { { "0", &rewards }, { "1", &status_flag } }; }
};

class GiftOfferConfig : public StoredDocument {
public:
    struct Offer {
        bool isOpen = false;
        uint64_t start = 0;
        uint64_t end = 0;
    };

    explicit GiftOfferConfig(const MainData& clock);

    bool needUpdateActivityStatus() const; // the server's time lies outside the offer
    bool needUpdateFromServer() const; // the packages were not fetched for this offer
    void quitCurrentGuild();

    Offer offer;
    Offer fetchedOffer;
    std::map<std::string, GiftRewardPackage> packages; // by package id
    std::map<std::string, GuildPurchaseStatus> purchaseStatuses; // by purchase id

private:
    Fields offerFields();
    Json::object contents() override;

    const MainData& clock;
};

}
