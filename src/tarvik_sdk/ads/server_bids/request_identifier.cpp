/*
 * Builds request identifiers and keeps the latest one per show type in a shared map. Generating
 * overwrites the entry; fetching empties it, so an identifier is handed to one load at most.
 */
#include "src/tarvik_sdk/ads/server_bids/request_identifier.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "src/tarvik_sdk/store/tarvik_file.h"
#include "src/tarvik_sdk/tools/random_values.h"

#include <utility>

namespace ad {

std::string GBidRequestIdentifierGenerator::generateIdentifier(AdShowType showType)
{
    constexpr int randomLetters = 4;
    return os::singleton<GBidRequestIdentifierGenerator>()->latest[showType] = TarvikFile::getInstance()->getRandomUUID()
        + std::to_string(os::clock::milliseconds()) + getAdshowTypeString(showType)
        + tarvik::RandomValues::getInstance()->randomString(randomLetters);
}

std::string GBidRequestIdentifierGenerator::getPoolIDentifier(AdShowType showType)
{
    // A type with no identifier yet gets an empty entry from operator[], so it gives "" too.
    return std::exchange(os::singleton<GBidRequestIdentifierGenerator>()->latest[showType], "");
}

}
