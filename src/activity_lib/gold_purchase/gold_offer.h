// What the gold offer sells, and when: on the days of a weekly window, unless it was bought too recently.
#pragma once

#include "src/activity_lib/framework/activity_utils.h"

#include <map>
#include <optional>

struct GoldOffer {
    struct Window {
        actlib::Stamp start = 0, end = 0;
    };

    static std::optional<GoldOffer> load(const std::string& path); // Nothing, with a line in the log, for a bad file.
    static int parseIntervalDays(const std::string& text); // "7d" gives 7. A text without "d" gives 0.

    std::optional<Window> windowAt(actlib::Stamp now) const; // Nothing on other days.
    bool isIntervalSatisfied(actlib::Stamp lastPurchase, actlib::Stamp now) const;

    int activeLv = 0;
    std::string timeLimit; // "week", "weekend" or "weekday".
    int intervalDays = 0; // Between two purchases of this offer.
    int otherIntervalDays = 0; // After the purchase of anything else.
    std::map<std::string, int> rewards;
    double originalPrice = 0, discountPrice = 0;
    std::string title;
};
