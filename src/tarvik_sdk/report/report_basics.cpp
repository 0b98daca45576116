/*
 * Gives the local time in the forms that reports need, and wraps a JSON payload as their data
 * parameter.
 */
#include "src/tarvik_sdk/report/report_basics.h"

#include "platform/base/clock.h"
#include "src/engine_ext/text/url_encode_helper.h"
#include "src/tarvik_sdk/report/report_utils.h"

namespace tarvik {

int64_t localMidnight()
{
    std::tm date = os::clock::localTime(getTime());
    // Works on the calendar fields, because rounding the seconds down to whole days would give
    // midnight in UTC.
    date.tm_hour = date.tm_min = date.tm_sec = 0;
    return os::clock::fromLocalTime(date);
}

std::string localTimeText()
{
    const std::tm now = os::clock::localTime(getTime());
    char text[64];
    // strftime() returns the length without the final zero, here 19.
    return { text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &now) };
}

std::string urlEncodedData(const json11::Json& payload)
{
    return "&data=[" + UrlEncodeHelper::url_encode(payload.dumpCompact()) + "]&test=1";
}

}
