// The numbered counters in which worth gathers until a value event reports it, and the worth of the player's first days.
//
// Worth is in thousandths of a US dollar, unless a name says "USD". Every change is stored at once. A counter is loaded by
// its first use, and from then on receives all worth, until the value-event file is read again.
#pragma once

#include "src/tarvik_sdk/value_events/counters/worth_weights.h"

namespace ad::event {

class WorthCounters {
public:
    WorthCounters();

    // --- What the file configures ---------------------------------------------------------------------------------
    void initAllWorthKey(const std::set<int>& numbers);
    void addTotalSentRange(int number, float lowUsd, float highUsd) { ranges[number] = { lowUsd * 1000, highUsd * 1000 }; }
    WorthWeights& weights() { return _weights; }
    void clearWorthKey() { counters.clear(); } // What is stored stays.
    void clearAllKeysWhenRestart();

    // --- Worth coming and going. Negative numbers name no counter -------------------------------------------------
    void _addUserOldTotalWorth(float worth);
    float getUnsendWorthUSD(int number) { return number < 0 ? 0 : counter(number).unsent / 1000; }
    float getTotalWorth(int number) { return number < 0 ? 0 : counter(number).total; }
    void updataWorthClear(int number) { setUnsent(number, 0); }
    void updataUnsendWorthUSD(int number, float usd) { setUnsent(number, usd * 1000); }
    void updataWorthMinusIntervalUSD(int number, float usd);

    static float getV3SendedWorthLevel(int number);
    static void setV3SendedWorthLevel(int number, float level);

    // --- The first week, unweighted -------------------------------------------------------------------------------
    float getSumOfTheDailyValue() const;
    float getSumOfTheDailyValueComponentsUSD() const; // The week so far, divided by the number of its days that are left.

private:
    struct Counter {
        float unsent;
        float total; // All weighted worth that it was ever given.
    };
    struct Range {
        float low, high;
    };

    Counter& counter(int number);
    void setUnsent(int number, float worth);
    float _rangeByTotalSentWorth(int number, float worth, float oldTotal, float newTotal) const;
    void _updateDailyWorth(float worth);
    float sumOfFirstWeek(float divisor) const;
    void _copyWorthKeyToNewKeyWorkOnlyOnce(int from, int to);

    std::map<int, Counter> counters;
    std::map<int, Range> ranges;
    WorthWeights _weights;
    std::vector<float> _dailyWorthVector;
};

// The key of a numbered counter: the base for 0, and otherwise the base followed by the number plus one.
std::string _getRenameIntKey(const std::string& base, int number);

}
