/*
 * Gathers the player's totals, custom numbers and day records, and turns them into one JSON
 * document and back. init resets everything and loads the document; changes to days go through
 * editDay, and save builds the text anew but writes it only if it differs from the last one
 * written. Building reuses texts where it can: one for each day, and two joined ones for the days
 * on either side of the day edited last.
 */
#include "src/tarvik_sdk/daily_report/user_record.h"

#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/daily_report/ad_figures.h"
#include "src/tarvik_sdk/report/device_id_utils.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/services.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

#include <algorithm>

namespace gtuser2 {

using json11::Json;

namespace {

constexpr char documentKey[] = "user_data_gt_214_201";
constexpr int firstAdFigureKey = 18;

constexpr std::pair<const char*, int GTDataUser::*> storedTotals[] = {
    { "firstLoginTime", &GTDataUser::firstLoginTime },
    { "totalMin", &GTDataUser::totalMin },
    { "totalUseCount", &GTDataUser::totalUseCount },
    { "totalAdShow", &GTDataUser::totalAdShow },
    { "firstPayLv", &GTDataUser::firstPayLv },
    { "totalPayCount", &GTDataUser::totalPayCount },
    { "totalCostGem", &GTDataUser::totalCostGem },
    { "gemCount", &GTDataUser::gemCount },
};

void pack(GTDataUser::Day& day)
{
    // An empty text marks a record that was handed out for editing. The record's own JSON is
    // dumped once more as a string, so a day stands in the document as quoted text, which loading
    // reads with string_value.
    if (day.json.empty())
        day.json = Json(day.record.toJsonString()).dump();
}

std::string pairsText(const std::map<int, int>& pairs)
{
    std::string text;
    for (const auto& [key, value] : pairs)
        text += (text.empty() ? "" : "|") + std::to_string(key) + ":" + std::to_string(value);
    return text;
}

// The reverse of pairsText: "18:5|20:7" gives 5 for key 18 and 7 for key 20. Items with fewer than
// two pieces are skipped, and of a repeated key the first value stays.
std::map<int, int> pairsIn(const std::string& text)
{
    std::map<int, int> pairs;
    for (const std::string& item : split1(text, "|")) {
        if (const std::vector<std::string> pieces = split1(item, ":"); pieces.size() >= 2)
            pairs.emplace(string2Int(pieces[0]), string2Int(pieces[1]));
    }
    return pairs;
}

}

void GTDataUser::init()
{
    *this = {};
    deviceId = DeviceIdUtils::getDeviceId();
    randomUUID = TarvikUserData::getRandomUUID();
    languageCode = TarvikUserData::getCurrentLanguageCode();
    packageName = TarvikPlatform::getPackageName();
    deviceName = TarvikPlatform::getDeviceName();
    deviceResolution = TarvikPlatform::getDeviceResolution();
    androidVersion = TarvikPlatform::getAndroidVersion();
    firstAppVersion = TarvikUserData::getFirstAppVersion();
    appVersion = TarvikPlatform::getAppVersion();
    maxLevel = TarvikUserData::getMaxLevel();
    loadAllLocalData();
}

void GTDataUser::loadAllLocalData()
{
    const Json document = kivcore::parseJson(tarvik::userDefaults().getStringForKey(documentKey));
    // Without a readable document only the first login time is set, and the rest keeps the
    // defaults from init.
    if (!document.is_object()) {
        firstLoginTime = getTime();
        return;
    }
    for (int index = 0; index < dayCount; ++index) {
        if (const std::string& text = document[std::to_string(index)].string_value(); !text.empty())
            editDay(index) = GTDataDay::create(text);
    }
    // Taken only if it has a count for each of the 730 days; otherwise the zeros stay.
    if (const auto counts = split1(document["submit"].string_value(), ","); counts.size() == submit.size())
        std::ranges::transform(counts, submit.begin(), string2Int);
    for (const auto& [key, total] : storedTotals)
        this->*total = document[key].int_value();
    for (int slot = 1; slot <= lastCustomInt; ++slot)
        customInt[slot] = document["customInt" + std::to_string(slot)].int_value();
    totalPay = static_cast<float>(document["totalPay"].number_value());
    dbg = document["dbg"].string_value();
    props = pairsIn(document["props"].string_value());
    customInts = pairsIn(document["customInts"].string_value());
}

void GTDataUser::save()
{
    if (std::string document = toJsonString(); document != savedDocument) {
        savedDocument = std::move(document);
        tarvik::userDefaults().setStringForKey(documentKey, savedDocument);
    }
}

std::string GTDataUser::toJsonString()
{
    std::string counts;
    for (const int count : submit)
        counts.append(counts.empty() ? "" : ",").append(std::to_string(count));
    Json::object members { { "submit", counts }, { "totalPay", totalPay }, { "deviceId", deviceId }, { "randomUUID", randomUUID },
        { "dbg", dbg }, { "props", getPropsString() }, { "customInts", getCustomIntsString() } };
    for (const auto& [key, total] : storedTotals)
        members[key] = this->*total;
    for (int slot = 1; slot <= lastCustomInt; ++slot)
        members["customInt" + std::to_string(slot)] = customInt[slot];

    const auto memberOf = [](const auto& entry) { return "\"" + entry.first + "\": " + entry.second.json + ", "; };
    // The other days are joined again only after a different day was edited. Names compare as
    // texts: with day "2" edited, "10" and "19" go before it, "20" and "3" after it.
    if (!std::exchange(areOthersJoined, true)) {
        daysBefore = daysAfter = {};
        for (const auto& entry : packedDays()) {
            if (entry.first != editedDay)
                (entry.first < editedDay ? daysBefore : daysAfter) += memberOf(entry);
        }
    }
    std::string document = "{"; // The members stand in the order of their names, so the days come first.
    document.reserve(savedDocument.size());
    document += daysBefore;
    if (const auto edited = days.find(editedDay); edited != days.end()) {
        pack(edited->second);
        document += memberOf(*edited);
    }
    document += daysAfter;
    // Position 1 skips the opening brace of the dumped members, as the document already has one.
    // The comma after the last day is right, because members always follow.
    document.append(Json(std::move(members)).dump(), 1);
    return document;
}

std::string GTDataUser::getPropsString() const { return pairsText(props); }

std::string GTDataUser::getCustomIntsString()
{
    _fillCustomIntDicWithAdWorthDatas();
    return pairsText(customInts);
}

void GTDataUser::_fillCustomIntDicWithAdWorthDatas()
{
    // Numbers the figures from 18 on: three figures would take 18, 19 and 20. The valuation's
    // figures come second, so they win where both use a key.
    for (int key = firstAdFigureKey; const int figure : tarvik::adFigures())
        customInts[key++] = figure;
    for (const auto& [key, figure] : tarvik::services().valuation->statisticMap())
        customInts[key] = figure;
}

const GTDataDay* GTDataUser::day(int index) const
{
    const auto found = days.find(std::to_string(index));
    return found == days.end() ? nullptr : &found->second.record;
}

GTDataDay& GTDataUser::editDay(int index)
{
    const std::string name = std::to_string(index);
    // The joined texts leave out the edited day, so they hold only while the same day is edited.
    // Going from day 5 to day 6 makes them stale: day 5 must now be in them and day 6 must not.
    areOthersJoined = areOthersJoined && name == editedDay;
    editedDay = name;
    Day& day = days[name];
    // Clearing the text makes the next document take the record afresh. A later change through an
    // old reference would find the text filled again and be missing from documents.
    day.json.clear();
    return day.record;
}

int GTDataUser::activeDays() const
{
    return static_cast<int>(std::ranges::count_if(days, [](const auto& day) { return day.second.record.active; }));
}

const std::map<std::string, GTDataUser::Day>& GTDataUser::packedDays()
{
    for (auto& entry : days)
        pack(entry.second);
    return days;
}

}
