/*
 * Answers bid requests so that the placements named in them win, and serves a list of house ads. A
 * bid request passes the digest check, then each entry of its three lists becomes one result
 * through winFor(), in the order of the lists. The house-ad answer is built once, when serveAds()
 * registers it.
 */
#include "app/backend/answers/ad_servers.h"

#include "app/backend/answers/files.h"
#include "app/backend/backend.h"
#include "platform/base/json.h"
#include "platform/engine/file/encoding.h"
#include "src/tarvik_sdk/tools/payload_codec.h"

namespace backend {

namespace {

using json11::Json;

constexpr int winningPrice = 5;
constexpr const char* promotedGames[] = { "orchard", "reef", "bakery" }; // As in content/house_ads/games.yaml.

// The pattern is that of "validation" in app.txt.
bool isSigned(const Json& request)
{
    // The time is read as a number, and text would count as 0. User "u1" at 1700 must send the MD5
    // of "au1b1700c".
    const auto time = static_cast<int64_t>(request["timestamp"].int_value());
    return request["validation"] == vestra::md5Hex("a" + request["user_id"].string_value() + "b" + std::to_string(time) + "c");
}

Json winFor(const Json& adKey)
{
    return Json::object {
        { "placement_id", adKey },
        { "status", "win" },
        { "bid_price", winningPrice },
        { "price_ratio", 1 },
        { "bid_adm", "markup" },
        { "bid_nurl", "https://bids.invalid/bid/won" },
        { "bid_lurl", "https://bids.invalid/bid/lost?reason=${AUCTION_LOSS}&price=${AUCTION_PRICE}" },
    };
}

Answer answerBids(const Request& posted)
{
    std::string error;
    const Json request = Json::parse(posted.body, error);
    // A body that does not parse gives a null Json, whose missing "validation" equals no digest,
    // so it ends here with 403 too.
    if (!isSigned(request))
        return { .status = 403 };
    Json::array results;
    // A missing list yields no entries, so a request may hold just one of the three kinds.
    for (const Json& point : request["google_bid_points"].array_items())
        results.push_back(winFor(point["imp"][0]["tagid"]));
    for (const Json& points : { request["amazon_bid_points"], request["meta_placements"]["placement_info"] }) {
        for (const Json& point : points.array_items())
            results.push_back(winFor(point["placement_id"]));
    }
    return { .body = Json(Json::object { { "results", results } }).dumpCompact() };
}

std::string houseAdList()
{
    Json::array games;
    for (const std::string name : promotedGames)
        games.push_back(
            Json::object { { "productId", "com.example." + name }, { "adsId", name }, { "Path", filesAddress + name + ".zip" } });
    // The list is dumped and encoded first, so "data" holds a string rather than an array.
    return Json(Json::object { { "status", 1 }, { "data", tarvik::encodePayload(Json(games).dumpCompact()) } }).dumpCompact();
}

}

void serveAds(Backend& backend)
{
    HttpServer& http = backend.http();
    http.serve("/bid/local", answerBids);
    for (const char* notice : { "/bid/won", "/bid/lost" })
        http.serve(notice, Answer { .body = R"({"status":1})" });
    http.serve("/house-ads/gateway.php?act=106", Answer { .body = houseAdList() });
}

}
