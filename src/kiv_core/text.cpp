/*
 * Cuts texts into pieces and reads the numbers they begin with by from_chars, which does not
 * depend on the locale.
 */
#include "src/kiv_core/text.h"

#include <cctype>
#include <charconv>
#include <cmath>
#include <limits>

namespace kivcore {

namespace {

constexpr std::string_view whiteSpace = " \t\n\v\f\r";

// Leaves a minus sign in front for from_chars, which takes no plus sign.
std::string_view numberIn(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(whiteSpace), text.size()));
    // In "+-5" the plus stays, so that it reads as 0 and not as -5.
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    return text;
}

}

std::vector<std::string> split(std::string_view text, std::string_view separator)
{
    std::vector<std::string> pieces;
    size_t start = 0;
    // An empty separator would match without end, so it leaves the text whole. "a,,b" at "," gives
    // "a", "" and "b".
    for (size_t end; !separator.empty() && (end = text.find(separator, start)) != std::string_view::npos;) {
        pieces.emplace_back(text.substr(start, end - start));
        start = end + separator.size();
    }
    pieces.emplace_back(text.substr(start));
    return pieces;
}

std::string_view trim(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(whiteSpace), text.size()));
    // In a blank text nothing is found: npos + 1 is 0, which gives an empty result.
    return text.substr(0, text.find_last_not_of(whiteSpace) + 1);
}

int leadingInt(std::string_view text)
{
    text = numberIn(text);
    int number = 0;
    // Reading stops at the first character that does not fit, so "12px" gives 12; without digits,
    // number stays 0.
    auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (problem == std::errc::result_out_of_range)
        return text.starts_with('-') ? std::numeric_limits<int>::min() : std::numeric_limits<int>::max();
    return number;
}

double leadingDouble(std::string_view text)
{
    text = numberIn(text);
    double number = 0;
    auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (problem == std::errc::result_out_of_range || !std::isfinite(number))
        return 0; // also for the words "inf" and "nan"
    return number;
}

}
