// All that the daily user report knows of the player: totals, custom numbers, and the first 730 days.
#pragma once

#include "src/tarvik_sdk/daily_report/day_record.h"

#include <array>

namespace gtuser2 {

class GTDataUser {
public:
    struct Day {
        GTDataDay record;
        std::string json; // its text, as documents hold it
    };

    static constexpr int dayCount = 730;
    static constexpr int lastCustomInt = 75;

    void init(); // asks for the device's facts and loads the stored document
    void save();
    std::string toJsonString();
    std::string getPropsString() const;
    std::string getCustomIntsString(); // brings the figures of the ads up to date first

    // --- Days, by their index -------------------------------------------------------------------------------------
    const GTDataDay* day(int index) const; // null without a record
    GTDataDay& editDay(int index); // creates the record; the reference must not be kept over a save
    int activeDays() const;
    const std::map<std::string, Day>& packedDays(); // by the index as a text, so "10" stands before "2", as in documents

    // --- Taken anew at every start --------------------------------------------------------------------------------
    std::string deviceId, randomUUID, languageCode, packageName, deviceName, deviceResolution, androidVersion;
    int firstAppVersion = 0;
    int appVersion = 0;
    int currentDayIndex = 0;
    int maxLevel = 0;
    int userGroup = 0;

    // --- Stored ---------------------------------------------------------------------------------------------------
    int firstLoginTime = 0;
    int totalMin = 0; // seconds, in spite of the name
    int totalUseCount = 0;
    int totalAdShow = 0;
    int firstPayLv = 0;
    float totalPay = 0;
    int totalPayCount = 0;
    int gemCount = 0;
    int totalCostGem = 0;
    std::string dbg;
    std::array<int, lastCustomInt + 1> customInt {}; // from 1
    std::map<int, int> props, customInts;
    std::array<int, dayCount> submit {}; // on how many later days the server has confirmed each day

private:
    void loadAllLocalData();
    void _fillCustomIntDicWithAdWorthDatas();

    // Documents are made after every change, nearly always of today. So the other days keep their text, joined to one.
    std::map<std::string, Day> days;
    std::string editedDay, daysBefore, daysAfter;
    bool areOthersJoined = false;
    std::string savedDocument;
};

}
