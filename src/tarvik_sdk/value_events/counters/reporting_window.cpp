/*
 * Adds up the number and worth of shown ads per ad type, and hands them over as report parameters.
 * The constructor restores the map from one stored text, and new displays change only the map
 * until _saveAdShowInfoMap writes it back. Taking the report empties both the map and the stored
 * text.
 */
#include "src/tarvik_sdk/value_events/counters/reporting_window.h"

#include "src/kiv_core/text.h"
#include "src/tarvik_sdk/valuation/stored_values.h"

#include <fmt/core.h>

namespace ad::event {

namespace {

constexpr char windowKey[] = "adwedu_adshow_info_in_mins";

void _appendAdShowInfo(std::string& list, const char* separator, const std::string& item)
{
    list += (list.empty() ? "" : separator) + item;
}

}

ReportingWindow::ReportingWindow()
{
    // An item reads type_count_worth, so "3_12_0.457" means 12 displays of type 3. Items without
    // exactly three pieces are skipped, which also covers an empty store.
    for (const std::string& item : kivcore::split(userDefaults().getStringForKey(windowKey), ",")) {
        if (const std::vector<std::string> pieces = kivcore::split(item, "_"); pieces.size() == 3)
            _adShowInfoMap[kivcore::leadingInt(pieces[0])]
                = Shown(kivcore::leadingInt(pieces[1]), kivcore::leadingDouble(pieces[2]));
    }
}

void ReportingWindow::addAdShowInfoInMins(AdType adType, float price)
{
    Shown& shown = _adShowInfoMap[adType];
    ++shown.count;
    shown.worth += price;
}

int ReportingWindow::count() const
{
    int sum = 0;
    for (const auto& [adType, shown] : _adShowInfoMap)
        sum += shown.count;
    return sum;
}

void ReportingWindow::_saveAdShowInfoMap() const
{
    std::string text;
    // Worth is rounded to three decimals here, so finer fractions do not outlast a restart.
    for (const auto& [adType, shown] : _adShowInfoMap)
        _appendAdShowInfo(text, ",", fmt::format("{}_{}_{:.3f}", adType, shown.count, shown.worth));
    userDefaults().setStringForKey(windowKey, text);
}

std::map<std::string, std::string> ReportingWindow::getAdShowInfoInMins()
{
    std::map<std::string, std::string> report;
    for (const auto& [adType, shown] : _adShowInfoMap) {
        // Types with the same initial share three lists, in which equal positions belong together:
        // types 2 and 5 with 3 and 1 displays give "2;5" and "3;1".
        const std::string initial = getAdshowTypeString(static_cast<AdType>(adType)).substr(0, 1);
        _appendAdShowInfo(report[initial + "_type"], ";", std::to_string(adType));
        _appendAdShowInfo(report[initial + "_count"], ";", std::to_string(shown.count));
        _appendAdShowInfo(report[initial + "_value"], ";", fmt::format("{:.3f}", shown.worth));
    }
    _adShowInfoMap.clear();
    _saveAdShowInfoMap(); // Otherwise the next run would report the same displays again.
    return report;
}

}
