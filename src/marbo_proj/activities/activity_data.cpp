/*
 * Turns the shared activity values into JSON text and back, and saves that text through the host
 * or, without one, under its own key.
 */
#include "src/marbo_proj/activities/activity_data.h"

#include "src/activity_lib/framework/saving/stored.h"

#include <algorithm>

namespace z5 {

namespace {
actlib::Stored<std::string> ownActivityData() { return actlib::Stored<std::string>("activity_data"); }
}

void ActivityData::keepWith(ActivityManagerDelegate* keeper)
{
    host = keeper;
    // With a host nothing is read here; its text comes in through initWithData().
    if (!host)
        initByString(ownActivityData());
}

void ActivityData::save() { host ? host->saveData() : ownActivityData().set(dumpString()); }

void ActivityData::initByString(const std::string& text)
{
    constexpr double latestEnd = 1e11;
    zaroz::Json11Utils fields;
    fields.initWithString(text);
    // JSON numbers are read as doubles, so the value is limited before the cast, which a huge one
    // would overflow.
    doubleEnd = static_cast<int64_t>(std::clamp(fields.getDoubleForKey("doubleEnd", 0), 0.0, latestEnd));
    stars = std::max(0, fields.getIntegerForKey("stars", 0));
}

std::string ActivityData::dumpString() const
{
    return json11::Json(json11::Json::object { { "doubleEnd", static_cast<double>(doubleEnd) }, { "stars", stars } }).dump();
}

}
