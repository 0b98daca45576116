#include "src/tarvik_sdk/daily_report/day_record.h"

#include "src/tarvik_sdk/report/report_utils.h"

#include <fmt/core.h>

namespace gtuser2 {

namespace {

constexpr size_t dayFieldCount = 14;
constexpr char emptyList[] = "N";

// The pieces of each item of a list. Items with too few are left out.
std::vector<std::vector<std::string>> listItems(const std::string& list, size_t leastPieces)
{
    std::vector<std::vector<std::string>> items;
    for (const std::string& item : split1(list, "|")) {
        if (std::vector<std::string> pieces = split1(item, "*"); pieces.size() >= leastPieces)
            items.push_back(std::move(pieces));
    }
    return items;
}

std::vector<GTDataDay::Level> levelsIn(const std::string& list)
{
    std::vector<GTDataDay::Level> levels;
    for (const auto& item : listItems(list, 2))
        levels.push_back({ string2Int(item[0]), string2Int(item[1]), item.size() == 3 ? string2Int(item[2]) : 0 });
    return levels;
}

std::string listText(const auto& items, auto textOf)
{
    std::string text;
    for (const auto& item : items)
        text.append(text.empty() ? "" : "|").append(textOf(item));
    return text.empty() ? emptyList : text;
}

}

GTDataDay GTDataDay::create(const std::string& text)
{
    const std::vector<std::string> fields = split1(text, ",");
    if (fields.size() != dayFieldCount)
        return {};
    const auto number = [&fields](size_t index) { return string2Int(fields[index]); };
    GTDataDay day { .active = number(0) == 1,
        .gameSeconds = number(1),
        .useCount = number(2),
        .startCount = number(3),
        .winCount = number(4),
        .failCount = number(5),
        .replayCount = number(6),
        .quitCount = number(7),
        .paySum = string2Float(fields[8]),
        .payCount = number(9),
        .costGems = number(10),
        .levelList = levelsIn(fields[11]),
        .interruptedLevel = levelsIn(fields[13]) };
    for (const auto& item : listItems(fields[12], 5)) {
        day.placementMap[item[0]] = { string2Int(item[1]), string2Int(item[2]), string2Int(item[3]), string2Int(item[4]),
            item.size() > 5 ? string2Int(item[5]) : 0 };
    }
    return day;
}

std::string GTDataDay::toJsonString() const
{
    if (!active)
        return {};
    const auto levelText
        = [](const Level& entry) { return fmt::format("{}*{}*{}", entry.level, entry.finishState, entry.seconds); };
    const auto interruptedText = [](const Level& entry) { return fmt::format("{}*{}", entry.level, entry.finishState); };
    const auto placementText = [](const auto& entry) {
        const auto& [name, counts] = entry;
        return fmt::format("{}*{}*{}*{}*{}*{}", name, counts.shouldDisplay, counts.netShouldDisplay, counts.displayed,
            counts.clicked, counts.houseAdDisplayed);
    };
    return fmt::format("1,{},{},{},{},{},{},{},{:.3f},{},{},{},{},{}", gameSeconds, useCount, startCount, winCount, failCount,
        replayCount, quitCount, paySum, payCount, costGems, listText(levelList, levelText), listText(placementMap, placementText),
        listText(interruptedLevel, interruptedText));
}

GTDataDay::Placement& GTDataDay::placement(std::string name)
{
    std::erase_if(name, [](char letter) { return letter == '*' || letter == '|' || letter == ','; });
    return placementMap[name];
}

}
