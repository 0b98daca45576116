// The claims that were sent in a team event, so that each is granted at most once, and also when its answer is lost.
//
// A claim is stored before it is sent. If no answer comes, or the game is killed meanwhile, a later status shows whether
// the server has paid: the reward is then no longer offered.
#pragma once

#include "src/guild/network/result_events.h"

namespace guild {

struct Claim {
    static constexpr int forRank = 0;

    int chestId = forRank;
    std::vector<Reward> offered {};
};

class ClaimLedger {
public:
    explicit ClaimLedger(std::string key);

    bool begin(int64_t eventId, const Claim& claim); // Returns false if it is out already and must not be sent again.
    bool finish(int64_t eventId, int chestId, const ClaimAnswer& answer); // Returns true if the answer is to be granted.
    // The unanswered claims that the server has paid all the same. They count as granted from now on.
    std::vector<Claim> takeUnanswered(int64_t eventId, const std::function<bool(int chestId)>& hasServerPaid);

private:
    struct Entry : JsonRecord, Claim {
        Fields fields() override;

        int64_t eventId = 0;
        int unanswered = 0; // Requests that the server may have paid although no answer came.
        bool isGranted = false;
        bool isOut = false; // This is not stored.
    };

    Entry& entryOf(int64_t eventId, int chestId);
    void save() const;

    const std::string key;
    std::vector<Entry> entries;
};

}
