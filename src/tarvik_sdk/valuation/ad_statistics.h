// One row for each ad display, in the table "ad_show", and what the rules and the value events ask about them.
// Nothing is cached. Engine thread only.
#pragma once

#include "src/tarvik_sdk/ads/ad_types.h"

#include <cstdint>

class TarvikAdStatistics {
public:
    using ShowType = ad::AdShowType;

    static TarvikAdStatistics* getInstance();
    TarvikAdStatistics();

    void recordAdShow(const std::string& adKey, bool isBid, float worth) const; // A unit that is not in the index leaves no row.

    // --- Prices; 0 without displays -------------------------------------------------------------------------------
    float getAvgPriceOfAdShow(ShowType type, int latest) const;
    float getMaxPriceOfAdShow(ShowType type, int latest) const;
    float getAvgPriceOfAdShowAfterRegister(ShowType type, int first) const;
    float getMaxPriceOfBeginAdShow(ShowType type, int first) const;
    float getAvgPriceOfAdShowAfterRegisterInDays(ShowType type, int firstPerDay, int firstDays) const;
    float getHistoryMaxPriceOfAdShow(ShowType type) const;
    float getAvgPriceOfTodayBeginAdSHow(ShowType type, int first) const; // These two skip displays without a worth.
    float getMaxPriceOfTodayBeginAdShow(ShowType type, int first) const;

    // --- Counts; -1 when the database fails. Days are UTC days, unless it says otherwise -------------------------------
    int queryAdShowCount(ShowType type) const;
    int queryAdShowCountInDay(ShowType type) const;
    int queryAdShowDays() const; // Local dates.
    int queryInterVideoShowCount(int64_t from, int64_t to) const; // Both ends are included.

    // --- Reports --------------------------------------------------------------------------------------------------
    void setOpenAdPositionShowAdStatistics() { reportsPositions = true; }
    void sendAdPositionShow(const std::string& position);
    static void sendAdVipUser(); // Once, for a player who has clicked ten interstitials.

private:
    bool reportsPositions = false;
    std::map<std::string, int> displaysByPosition; // In this run.
};

namespace ad {
inline TarvikAdStatistics& displays() { return *TarvikAdStatistics::getInstance(); }
}
