/*
 * Helpers that turn numbers, flags and times into text and back, split times into parts, give
 * error codes an English text, fill placeholders and find an edit box among nodes. The parsers
 * throw std::invalid_argument on text they cannot read, whereas the lookups return a fallback:
 * empty parts, "Unknown error" or null. getCurrentTime() follows the server and
 * getCurrentLocalTime() the device, so values of the two should not be mixed in one calculation.
 */
#include "src/guild/core/dorl_func.h"

#include "platform/base/clock.h"
#include "platform/base/random.h"
#include "platform/engine/widget/edit_box.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/data/main_data.h"

#include <sstream>
#include <stdexcept>

namespace guild {

namespace {

// errCodeConv() searches this from the front, so a code entered twice would show its first text.
constexpr std::pair<int, const char*> englishErrorTexts[] = {
    { 40000, "User not registered" },
    { 40001, "User not in guild" },
    { 40002, "Guild not found" },
    { 40003, "No activity" },
    { 40004, "User level info not found" },
    { 40005, "User not join activity" },
    { 40006, "Cannot find guild" },
    { 40008, "User cannot join activity" },
    { 41001, "Invalid Username." },
    { 41002, "No chance to change name" },
    { 41003, "User profile not found" },
    { 41004, "Invalid game data" },
    { 42001, "User already in guild" },
    { 42003, "User level not enough" },
    { 42004, "Guild is full" },
    { 42005, "User has been kicked" },
    { 42006, "Invalid minimum level, min level should be greater than 0 and less than user level" },
    { 42007, "Guild application exists" },
    { 43010, "Invalid guild name. " },
    { 43011, "Invalid guild description. " },
    { 43012, "Authority not enough" },
    { 43013, "Application not found" },
    { 43014, "Role limit exceeded" },
    { 43015, "Target has no role" },
    { 44000, "Not join channel" },
    { 45000, "Request cold down" },
    { 45001, "Too many pending energy" },
    { 45002, "Request energy full" },
    { 45003, "Not enough energy" },
    { 46013, "Cannot find reward" },
    { 46014, "Cannot parse reward" },
    { 46015, "No rewards available" },
    { 46016, "Cannot find team battle" },
    { 46017, "Team battle not started" },
    { 46018, "User cannot join team battle" },
    { 46019, "Guild not enough members" },
    { 47000, "Team treasure not found" },
    { 47001, "Item not enough" },
    { 47002, "Chest already claimed" },
    { 47003, "Points full" },
    { 47004, "Team treasure not started" },
    { 47005, "Chest not found" },
    { 48000, "Invalid package id" },
    { 48001, "Already claimed" },
};

// Reading skips leading blanks and stops at the first character that does not fit, so "12abc"
// gives 12 as an int. Empty text, text without a number at its start and a number too large for
// the type all throw.
template <typename Number> Number readOrThrow(const std::string& text, const char* complaint)
{
    Number number {};
    if (!(std::istringstream(text) >> number))
        throw std::invalid_argument(complaint);
    return number;
}

}

// Pads single digits only: 7 becomes "07", while 12 and -3 stay as they are.
std::string DorlFunc::toDataString(int number) { return (0 <= number && number <= 9 ? "0" : "") + std::to_string(number); }

// Whole days are left out: 93784 seconds are one day and "02:03:04". The value must not be
// negative, since it is cast to an unsigned type.
std::string DorlFunc::toClockString(int64_t seconds)
{
    const TimeParts time = getCountDownTime(static_cast<uint64_t>(seconds));
    return toDataString(time.hour) + ":" + toDataString(time.minute) + ":" + toDataString(time.second);
}

int DorlFunc::toInt(const std::string& text) { return readOrThrow<int>(text, "[DorlThrow] toInt conversion failed"); }

float DorlFunc::toFloat(const std::string& text) { return readOrThrow<float>(text, "[DorlThrow] toFloat conversion failed"); }

double DorlFunc::toDouble(const std::string& text) { return readOrThrow<double>(text, "[DorlThrow] toDouble conversion failed"); }

// Accepts exactly the two texts that toString() makes of a flag. Any other spelling throws instead
// of counting as false.
bool DorlFunc::toBool(const std::string& text)
{
    if (text != toString(true) && text != toString(false))
        throw std::invalid_argument("[DorlThrow] toBool conversion failed: invalid input string");
    return text == toString(true);
}

int DorlFunc::getRandomInt(int least, int most) { return os::randomInt(least, most); }

uint64_t DorlFunc::getCurrentTime() { return DataManager::getInstance()->mainData()->getServerTime(); }

int64_t DorlFunc::getCurrentLocalTime() { return os::clock::wholeSeconds(); }

DorlFunc::TimeParts DorlFunc::getDateTime(uint64_t time)
{
    const std::tm local = os::clock::localTime(static_cast<int64_t>(time));
    // A real date has a day from 1 to 31, so 0 marks a time that could not be converted.
    if (local.tm_mday == 0)
        return {};
    // std::tm counts years from 1900 and months from 0.
    return { local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec };
}

DorlFunc::TimeParts DorlFunc::getCountDownTime(uint64_t seconds)
{
    using os::clock::secondsPerDay;
    // The rest after whole days, from which the clock parts are taken. For 93784 seconds it is
    // 7384: 2 hours, 123 % 60 = 3 minutes and 4 seconds.
    const auto ofDay = static_cast<int>(seconds % secondsPerDay);
    return {
        .day = static_cast<int>(seconds / secondsPerDay), .hour = ofDay / 3600, .minute = ofDay / 60 % 60, .second = ofDay % 60
    };
}

std::string DorlFunc::errCodeConv(int code)
{
    for (const auto& [known, text] : englishErrorTexts) {
        if (known == code)
            return text;
    }
    return "Unknown error";
}

// Fills the first two "%%" in order: "%% of %%" with "3" and "5" gives "3 of 5". With a single
// placeholder the second value is not used, and a third placeholder stays in the text.
std::string DorlFunc::replaceTwo(std::string text, const std::string& first, const std::string& second)
{
    size_t position = 0;
    for (const std::string& value : { first, second }) {
        position = text.find("%%", position);
        if (position == std::string::npos)
            break;
        text.replace(position, 2, value);
        // The search goes on behind the inserted value, so a "%%" inside the first value is not
        // taken for the second placeholder.
        position += value.size();
    }
    return text;
}

// Goes depth first: a child and everything below it come before the next sibling. The given node
// itself is not tested, only what is under it.
vestra::EditBox* DorlFunc::findEditBoxInChildren(vestra::Node* node)
{
    if (!node)
        return nullptr;
    for (vestra::Node* child : node->getChildren()) {
        if (auto* box = dynamic_cast<vestra::EditBox*>(child))
            return box;
        if (auto* box = findEditBoxInChildren(child))
            return box;
    }
    return nullptr;
}

}
