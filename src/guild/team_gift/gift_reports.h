// Tells the server of the packs that the player has paid for, so that the members get their part.
// A purchase stays on the device until the server has answered, and is sent again after a failure or a restart.
#pragma once

#include "src/guild/core/result_listeners.h"

namespace guild {

class GiftOfferConfig;
class NetWorkCenter;

class GiftReports {
public:
    GiftReports(GiftOfferConfig& store, NetWorkCenter& centre);
    ~GiftReports();

    void add(const std::string& packageId);
    bool isWaiting(const std::string& packageId) const;

private:
    void sendOldest();
    void onAnswer(const NetWorkEndData& answer);
    void askWhatHasArrived();
    void onPackages();
    void save() const;

    GiftOfferConfig& store;
    NetWorkCenter& centre;
    std::vector<std::string> waiting; // Package ids, the oldest first.
    bool isOut = false;
    ResultListeners listeners;
};

}
