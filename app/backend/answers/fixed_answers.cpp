/*
 * Registers answers that do not depend on what the request holds. Most bodies are made once, at
 * registration, while those that contain the time are made by a function for each request. The
 * HTTP server is also given a decoder that copes with both zipped and encoded text.
 */
#include "app/backend/answers/fixed_answers.h"

#include "app/backend/backend.h"
#include "app/backend/true_time.h"
#include "platform/base/json.h"
#include "src/tarvik_sdk/tools/payload_codec.h"

namespace backend {

namespace {

using json11::Json;

// Reports to these paths are accepted and get the same answer, whatever they hold.
constexpr const char* acceptingPaths[] = {
    "/ad-tracking/gateway.php",
    "/ad-tracking/push/tracking.php",
    "/favr.log",
    "/house-ads/gateway.php",
    "/level-statistics/gateway.php",
    "/report/gateway.php",
    "/report/testAdPos.php",
    "/retention/gateway.php",
    "/v1/events",
};

std::string acceptedWith(Json data) { return Json(Json::object { { "status", 1 }, { "data", std::move(data) } }).dumpCompact(); }

std::string addressAndTime(const char* addressKey, const char* timeKey)
{
    return Json(Json::object { { addressKey, std::string(os::loopback) }, { timeKey, trueSeconds() } }).dumpCompact();
}

}

void serveFixedAnswers(Backend& backend)
{
    HttpServer& http = backend.http();
    http.setDecoder([](const std::string& text) {
        const std::string unzipped = tarvik::unzip(text);
        // An empty result counts as "not zipped", and the text then goes to decodePayload() as it
        // came.
        return unzipped.empty() ? tarvik::decodePayload(text) : unzipped;
    });

    for (const char* path : acceptingPaths)
        http.serve(path, Answer { .body = R"({"status":1})" });

    // "parameters" is JSON text inside a string, not an object, and the whole is encoded once more
    // as the value of "adJson".
    const std::string adSettings = tarvik::encodePayload(R"({"ad":{},"parameters":"{}"})");
    const std::pair<const char*, std::string> bodies[] = {
        { "/ad-account/gateway.php", acceptedWith(Json::object { { "adVersion", "1" }, { "adJson", adSettings } }) },
        { "/ad-account/getCountry.php", "US" },
        { "/ecpm/getecpm.php", "{}" },
        { "/ecpm/getsmaatoecpm.php", "e30=" }, // "{}" in Base64
        { "/hot-update/Normal", "{}" },
        { "/hot-update/OnStart", "{}" },
        { "/pagead/conversion/app/1.0", R"({"ad_events":[],"attributed":false})" },
        { "/report/testAdPosDay.php", "1" },
        { "/statistics/gateway.php", tarvik::gzip(R"({"status":1,"data":{"info":"ok"}})") },
    };
    for (const auto& [path, body] : bodies)
        http.serve(path, Answer { .body = body });

    // The entries are plain function pointers, so these lambdas cannot capture anything; calling
    // one reads the time afresh.
    const std::pair<const char*, std::string (*)()> bodiesWithTime[] = {
        { "/ad-tracking/gateway.php?act=114",
            [] {
                // The time is the sixth element, as text; the five empty strings keep its place.
                return acceptedWith(Json::array { "", "", "", "", "", std::to_string(trueSeconds()) });
            } },
        { "/ad-tracking/getip.php", [] { return addressAndTime("ip", "time"); } },
        { "/api/ip", [] { return addressAndTime("client_ip", "unixtime"); } },
        { "/retention/gateway.php?act=303", [] { return acceptedWith(trueSeconds()); } },
    };
    // The pointer is captured by value, because the table is gone once this function returns.
    for (const auto& [pattern, makeBody] : bodiesWithTime)
        http.serve(pattern, [makeBody](const Request&) { return Answer { .body = makeBody() }; });
}

}
