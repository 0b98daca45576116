// The client of the app conversion service. An event first asks a time server for the time and the public address.
// Engine thread only.
#pragma once

#include "platform/engine/object/callbacks.h"

#include <functional>
#include <string>

enum class S2SEVENT_TYPE {
    None,
    FirstOpen,
    InAppPurchase,
    ViewItemList,
    ViewItem,
    AddToCart,
    SessionStart,
    ViewSearchResults,
    EcommercePurchase,
    Custom,
};

enum class S2SRESULT_TYPE { Attributed, NotAttributed, Failed };

struct AdMobRequestEvent {
    S2SEVENT_TYPE type = S2SEVENT_TYPE::None;
    std::string customName; // the other types have fixed names
    float value = 0; // of a purchase

    std::string GetEventName() const;
};

struct AdMobResponseEvent {
    static AdMobResponseEvent decode(int status, const std::string& body);

    S2SRESULT_TYPE resultType = S2SRESULT_TYPE::Failed;
    std::string errorMessage;
    std::string channel;
    std::string subchannel; // the campaign's name
    std::string material; // this and the next two come only from a campaign with a structured name
    std::string country;
    float price = 0;

    bool operator==(const AdMobResponseEvent&) const = default;
};

using AdMobCallback = std::function<void(const AdMobResponseEvent&)>; // may be empty

class AdMobNetWork {
public:
    using Text = const std::string&;

    static AdMobNetWork* getInstance(Text devToken, Text linkId); // only the first call's arguments count
    AdMobNetWork(std::string devToken, std::string linkId) : devToken(std::move(devToken)), linkId(std::move(linkId)) { }

    void SendAdMobEvent(const AdMobRequestEvent& event, Text appVersion, Text osVersion, Text rdid, AdMobCallback callback);

private:
    struct Pending {
        AdMobRequestEvent event;
        std::string appVersion, osVersion, rdid;
        vestra::Once<void(const AdMobResponseEvent&)> callback;
    };

    void GetUnixTimeAndIP(const Pending& pending, size_t source);
    void PaseTimeSeverData(const Pending& pending, size_t source, Text body);
    std::string urlOf(const Pending& pending, int serverTime) const;

    std::string devToken, linkId;
    vestra::Lifetime lifetime;
};
