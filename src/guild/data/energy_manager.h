// The lives that guild mates gave, and the player's claims of them. Claims are queued and go out one at a time.
#pragma once

#include "src/guild/data/server_calls.h"
#include "src/guild/records/json_record.h"
#include "src/guild/records/stored_document.h"

#include <deque>
#include <set>

namespace guild {

// One life that waits to be claimed.
struct ReqEnergyData : JsonRecord {
    std::string give_energy_user_id;
    std::string give_energy_event_id;
    std::string give_energy_user_name;
    uint64_t give_time = 0;

protected:
    Fields fields() override;
};

class EnergyManager : public StoredDocument {
public:
    explicit EnergyManager(ServerAccess server);

    // Moves a received gift to the queue of claims. An unknown one is ignored.
    void claimedEnergy(const std::string& eventId);
    void claimedEnergy(int position);

    // To be called with a fresh list from the server. It claims the taken gifts in it, and forgets the others.
    void settleTakenGifts();

    void update(float) { sendClaimRequest(); }
    void sendClaimRequest();
    void sendClaimRequestEnd(bool ok); // a failed claim is not repeated

    std::string ownRequestId;
    uint64_t ownRequestTime = 0; // from when on the player may ask again
    std::vector<ReqEnergyData> receivedGifts;
    std::set<std::string> takenEventIds; // gifts that the player has got already, but that the server may still list

private:
    Fields requestFields() { return { { "0", &ownRequestId }, { "1", &ownRequestTime } }; }
    Json::object contents() override;

    const ServerAccess server;
    std::deque<ReqEnergyData> claimQueue;
    bool isClaimInFlight = false;
};

}
