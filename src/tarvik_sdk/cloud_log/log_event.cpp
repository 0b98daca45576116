/*
 * Builds the JSON text of an event, turns it into a stored line and back, and wraps it for an
 * upload. The document stays text all the way, which keeps its members in order; it is parsed only
 * to check a stored line or to lift out a special member. The number travels in front of the
 * stored document, so the storage can match lines without parsing JSON.
 */
#include "src/tarvik_sdk/cloud_log/log_event.h"

#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

#include <charconv>

namespace kivlog {

using json11::Json;

namespace {

// Written by hand, because the JSON writer would sort the members.
void addMember(std::string& object, const std::string& name, const Json& value)
{
    // The object must end in "}". "{}" becomes "{", gets no comma and ends as {"a":"1"}; the next
    // member finds more than one character and puts a comma first.
    object.pop_back();
    if (object.size() > 1)
        object += ',';
    object.append(Json(name).dumpCompact()).append(":").append(value.dumpCompact()).append("}");
}

std::string parameterText(const Json& value)
{
    if (value.is_bool())
        return value.bool_value() ? "1" : "0";
    if (!value.is_number())
        return value.string_value();
    const int whole = os::toInt(value.number_value());
    // Whole numbers lose their fraction, so 3.0 gives "3", while 0.5 gives "0.500000". A number
    // beyond the range of int never equals `whole` and takes the second form too.
    return whole == value.number_value() ? std::to_string(whole) : std::to_string(value.number_value());
}

}

KivLogEvent KivLogEvent::makeEvent(uint32_t number, const std::string& name, const kivAnalytics::TextProperties& parameters)
{
    std::string document = "{}";
    addMember(document, "event_name", name);
    for (const auto& [key, text] : parameters)
        addMember(document, key, text);
    addMember(document, "local_time", tarvik::localTimeText());
    addMember(document, "kiv_idx", std::to_string(number));
    addMember(document, "time", std::to_string(getTime()));
    addMember(document, "user_id", TarvikUserData::getRandomUUID());
    addMember(document, "ver", std::to_string(TarvikPlatform::getAppVersion()));
    addMember(document, "pkg_n", TarvikPlatform::getPackageName());
    addMember(document, "group", std::to_string(TarvikSdk::getInstance()->getUserGroup()));
    addMember(document, "plt", "Android");
    return { number, std::move(document) };
}

KivLogEvent KivLogEvent::makeEventFromFirebase(
    uint32_t number, const std::string& name, const kivAnalytics::Properties& parameters)
{
    std::string document = "{}";
    addMember(document, "event_name", name);
    addMember(document, "kiv_idx", std::to_string(number));
    for (const auto& [key, value] : parameters)
        addMember(document, key, parameterText(value));
    return { number, std::move(document) };
}

KivLogEvent KivLogEvent::makeEventFromString(const std::string& stored)
{
    // Only the first "|" separates, so the document may contain others. Without one, npos + 1
    // wraps to 0 and the whole text is tried as a document.
    const std::string document = stored.substr(stored.find('|') + 1);
    return { numberOf(stored), kivcore::parseJson(document).is_object() ? document : "" };
}

uint32_t KivLogEvent::numberOf(const std::string& stored)
{
    uint32_t number = 0;
    // Stops at the first character that is no digit: "57|{}" gives 57. Without leading digits, or
    // with a number too large, the result stays 0.
    std::from_chars(stored.data(), stored.data() + stored.size(), number);
    return number;
}

std::string KivLogEvent::toEntry() const
{
    std::string entry = R"({"jsonPayload":)" + document + "}";
    for (const std::string name : { "timestamp", "insertId" }) {
        // The name may also occur inside some value, so a hit only leads to the parse below, which
        // decides. The member is copied beside the payload and stays in it as well.
        if (document.find(name) == std::string::npos)
            continue; // Hardly any event has one, so most documents need not be parsed.
        if (const Json value = kivcore::parseJson(document)[name]; !value.is_null())
            addMember(entry, name, value);
    }
    return entry;
}

EventNumbers numbersOf(const Events& events)
{
    EventNumbers numbers;
    for (const KivLogEvent& event : events)
        numbers.insert(event.number);
    return numbers;
}

}
