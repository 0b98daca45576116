// Small conversions that the guild, the profile and the team events share.
#pragma once

#include <cstdint>
#include <string>

namespace vestra {
class EditBox;
class Node;
}

namespace guild {

struct DorlFunc {
    struct TimeParts {
        bool operator==(const TimeParts&) const = default;

        int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
    };

    static std::string toString(bool value) { return value ? "是" : "否"; } // As the variables of scenes have it.
    static std::string toDataString(int number); // At least two digits, unless it is negative.
    static std::string toClockString(int64_t seconds); // As in "05:03:09", without whole days.
    static std::string convToString() { return {}; }

    // These throw std::invalid_argument for a text that does not begin with such a value.
    static int toInt(const std::string& text);
    static float toFloat(const std::string& text);
    static double toDouble(const std::string& text);
    static bool toBool(const std::string& text);

    static int ceil_dic(int dividend, int divisor) { return divisor == 0 ? 0 : (dividend + divisor - 1) / divisor; }
    static int getRandomInt(int least, int most);
    static bool getRandomBool() { return getRandomInt(0, 1) == 1; }

    static uint64_t getCurrentTime(); // The server's clock, in seconds.
    static int64_t getCurrentLocalTime(); // The device's clock, in seconds.
    static TimeParts getDateTime(uint64_t time);
    static TimeParts getCountDownTime(uint64_t seconds);

    static std::string errCodeConv(int code);
    static std::string replaceTwo(std::string text, const std::string& first, const std::string& second); // Each for a "%%".
    static vestra::EditBox* findEditBoxInChildren(vestra::Node* node);
};

}
