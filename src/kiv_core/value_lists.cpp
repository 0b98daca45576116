/*
 * Turns configuration text into lists, pairs and seconds, and seconds back into text. The list
 * parsers cut the text with kivcore::split() and convert piece by piece, so an entry keeps the
 * position it has in the text. Both pair parsers share pairIn(). Durations are worked from the
 * largest unit to the smallest, each step passing on what is left.
 */
#include "src/kiv_core/value_lists.h"

#include "src/kiv_core/text.h"

namespace kivutils {

namespace {

constexpr int minute = 60;
constexpr int hour = 60 * minute;
constexpr int day = 24 * hour;

std::pair<std::string, std::string> pairIn(const std::string& piece)
{
    // Only the first colon divides: "a:b:c" gives "a" and "b:c". Without one, substr() takes the
    // whole piece as key.
    size_t colon = piece.find(':');
    return { piece.substr(0, colon), colon == std::string::npos ? piece : piece.substr(colon + 1) };
}

std::string twoDigits(int number) { return (number < 10 ? "0" : "") + std::to_string(number); }

}

void splitString(const std::string& text, std::vector<std::string>& out, const std::string& separator)
{
    std::vector<std::string> pieces = kivcore::split(text, separator);
    // Needs at least one piece from split(). One empty piece at most is dropped; other empty ones
    // stay.
    if (pieces.back().empty())
        pieces.pop_back();
    out.insert(out.end(), pieces.begin(), pieces.end());
}

std::vector<int> parseAsIntList(const std::string& text)
{
    std::vector<int> numbers;
    for (const std::string& piece : kivcore::split(text, ","))
        numbers.push_back(kivcore::leadingInt(piece));
    return numbers;
}

std::list<float> parseAsFloatList(const std::string& text)
{
    std::list<float> numbers;
    for (const std::string& piece : kivcore::split(text, ","))
        numbers.push_back(static_cast<float>(kivcore::leadingDouble(piece)));
    return numbers;
}

std::vector<std::string> parseAsStringList(const std::string& text, const std::string& separator)
{
    return kivcore::split(text, separator);
}

std::vector<std::pair<std::string, std::string>> parseAsPairStringList(const std::string& text)
{
    std::vector<std::pair<std::string, std::string>> pairs;
    for (const std::string& piece : kivcore::split(text, ","))
        pairs.push_back(pairIn(piece));
    return pairs;
}

std::vector<std::pair<vestra::Value, vestra::Value>> parseAsPairList(const std::string& text, const std::string& separator)
{
    std::vector<std::pair<vestra::Value, vestra::Value>> pairs;
    for (const std::string& piece : kivcore::split(text, separator)) {
        auto [key, value] = pairIn(piece);
        pairs.emplace_back(key, value);
    }
    return pairs;
}

int parseStringAsTime(const std::string& text)
{
    int total = 0;
    std::string rest = text;
    // Each unit found cuts its part off the front, so the units must stand in this order; a
    // missing one is skipped. "1d2h30m15" gives 86400 + 7200 + 1800 + 15 = 95415.
    for (auto [unit, seconds] : { std::pair('d', day), std::pair('h', hour), std::pair('m', minute) }) {
        size_t end = rest.find(unit);
        if (end == std::string::npos)
            continue;
        total += kivcore::leadingInt(rest.substr(0, end)) * seconds;
        rest = rest.substr(end + 1);
    }
    return total + kivcore::leadingInt(rest);
}

std::string formatTimeAsString(int seconds)
{
    std::string text;
    // Units that come to zero are left out: 3605 gives "1h5s".
    for (auto [unit, length] : { std::pair('d', day), std::pair('h', hour), std::pair('m', minute) }) {
        if (seconds >= length)
            text += std::to_string(seconds / length) + unit;
        seconds %= length;
    }
    // Zero seconds in all still gives "0s" instead of an empty text.
    if (seconds > 0 || text.empty())
        text += std::to_string(seconds) + "s";
    return text;
}

std::string countdownText(int seconds, bool showHours, bool padHours)
{
    // From a day on, both flags are ignored and minutes are dropped: 90061 gives "1d 1h".
    if (seconds >= day)
        return std::to_string(seconds / day) + "d " + std::to_string(seconds % day / hour) + "h";
    int hours = seconds / hour;
    // The total for now; it is cut to the hour only when hours are shown. 3725 gives "62:05"
    // without hours, "1:02:05" with them and "01:02:05" padded. Zero hours show up only when
    // padded.
    int minutes = seconds / minute;
    std::string text;
    if (showHours) {
        minutes %= 60;
        if (padHours)
            text = twoDigits(hours) + ":";
        else if (hours > 0)
            text = std::to_string(hours) + ":";
    }
    return text + twoDigits(minutes) + ":" + twoDigits(seconds % minute);
}

}
