/*
 * Collects what happened to ads until analytics asks for it: a trace of states and bids, the
 * latest preload pass of a pool, and request times by network. The data is split by show type,
 * while two switches shared by all handles decide whether traces and passes are kept; request
 * times are recorded regardless. Readers pack the data into short texts, and reading request times
 * empties them.
 */
#include "src/tarvik_sdk/analytics/ad_flow_log.h"

#include "platform/base/singleton.h"

#include <fmt/core.h>
#include <sstream>
#include <utility>

namespace ad {

namespace {

// One instance serves the whole process. Both switches start off, so traces and passes are dropped
// until a mode is turned on.
struct FlowLogs {
    AdFlowLogHandle banners, interstitials, others;
    bool keepsFlow = false;
    bool keepsRequests = false;
};

FlowLogs& flowLogs() { return *os::singleton<FlowLogs>(); }

template <typename Number> std::string listText(const std::vector<Number>& numbers)
{
    std::ostringstream text;
    // Comparing addresses finds the first element, which gets no comma: 4 and 7 give "[4,7]", and
    // an empty list gives "[]".
    for (const Number& number : numbers)
        text << (&number == numbers.data() ? "" : ",") << number;
    return "[" + text.str() + "]";
}

std::string bidEntry(const char* kind, const AdFlowLogHandle::Bid& bid)
{
    // Kind "A", type 5, priority 2 and price 1.25 give "A_5_2_1.250".
    return fmt::format("{}_{}_{}_{:.3f}", kind, bid.adType, worth().getPriority(bid.adKey), bid.price);
}

void addTimeRecord(std::string& records, const std::string& adKey, int seconds, bool succeeded)
{
    constexpr size_t fullLength = 1000;
    // The length is checked before the addition, so the text may pass 1000 by part of one record;
    // after that, new records are dropped.
    if (records.size() <= fullLength)
        records += fmt::format("{}:{}_{:d};", worth().getPriority(adKey), seconds, succeeded);
}

}

std::string formatInfo2String(const RequestInfo& info)
{
    return fmt::format("{:.4f};{};{};{};{};{}", info.startPrice, listText(info.chosenLayers), listText(info.requestedLayers),
        info.outcomes, info.recordedLayer, info.runType);
}

AdFlowLogHandle* AdFlowLogHandle::share(AdShowType showType)
{
    if (showType == AdShowType::Banner)
        return &flowLogs().banners;
    // Show types other than banner and interstitial share one handle, so their entries mix in one
    // trace.
    return showType == AdShowType::Interstitial ? &flowLogs().interstitials : &flowLogs().others;
}

void AdFlowLogHandle::setFlowLogMode(bool on) { flowLogs().keepsFlow = on; }

void AdFlowLogHandle::setAdRequestLogMode(bool on) { flowLogs().keepsRequests = on; }

// --- The trace --------------------------------------------------------------------------------------------------------

void AdFlowLogHandle::addAdStateInfo(Text adKey, int adType, AdFlowLogState state)
{
    addEntry(fmt::format("{}_{}_{}", static_cast<int>(state), adType, worth().getPriority(adKey)));
}

void AdFlowLogHandle::addAuctionResult(const std::vector<Bid>& bids)
{
    for (const Bid& bid : bids)
        addEntry(bidEntry("A", bid));
}

void AdFlowLogHandle::addServerBidLossAuctionResult(const Bid& lost) { addEntry(bidEntry("SA", lost)); }

void AdFlowLogHandle::addEntry(std::string entry)
{
    constexpr size_t mostEntries = 121;
    // A full trace keeps its earliest entries and drops new ones until it is cleared.
    if (flowLogs().keepsFlow && entries.size() < mostEntries)
        entries.push_back(std::move(entry));
}

// Packs the entries in order into texts of up to 99 characters, joined by "*". Entries of 40, 40
// and 30 characters give two texts: 40 + 1 + 40 is 81 and fits, but 81 + 1 + 30 is 112, so the
// third starts a new text. A single longer entry is not cut.
std::vector<std::string> AdFlowLogHandle::getAdFlowInfo(bool clear)
{
    constexpr size_t longestText = 99;
    std::vector<std::string> texts;
    for (const std::string& entry : entries) {
        if (!texts.empty() && texts.back().size() + 1 + entry.size() <= longestText)
            texts.back() += "*" + entry;
        else if (texts.size() < mostTexts)
            texts.push_back(entry);
        else
            break;
    }
    if (clear)
        clearInfo();
    return texts;
}

void AdFlowLogHandle::getAdFlowInfo(json11::Json::object& properties, int atMost, bool clear)
{
    const std::vector<std::string> texts = getAdFlowInfo(clear);
    // Fewer texts than atMost simply leave the higher flow keys unset.
    for (int i = 0; i < atMost && i < std::ssize(texts); ++i)
        properties[fmt::format("flow_{}", i)] = texts[i];
}

// --- Preload passes and request times ---------------------------------------------------------------------------------

void AdFlowLogHandle::addAdPoolRequestStrategy(Text pool, RequestInfo info)
{
    // A newer pass replaces the earlier one of the same pool.
    if (flowLogs().keepsRequests)
        requestInfos[pool] = std::move(info);
}

AdFlowLogHandle::Texts AdFlowLogHandle::getAdRequestInfos() const
{
    Texts texts;
    int number = 0;
    for (const auto& [pool, info] : requestInfos) {
        // Numbers start at 1, and both texts of a pool share the same one, so they can be matched
        // up later.
        ++number;
        texts[fmt::format("info_channel_{}", number)] = pool + ";" + formatInfo2String(info);
        texts[fmt::format("info_feature_{}", number)] = pool + ";" + listText(info.features);
    }
    return texts;
}

RequestInfo AdFlowLogHandle::getAdPlatformRequestInfo(Text pool) const
{
    // An unknown pool gives a default RequestInfo, since at() would throw.
    return requestInfos.contains(pool) ? requestInfos.at(pool) : RequestInfo();
}

void AdFlowLogHandle::addPoolRequestTime(Text network, Text adKey, int seconds, bool succeeded)
{
    addTimeRecord(poolRequestTimes[network], adKey, seconds, succeeded);
}

void AdFlowLogHandle::addRequestPriceRequestTime(Text network, Text adKey, int seconds, bool succeeded)
{
    addTimeRecord(bidRequestTimes[network], adKey, seconds, succeeded);
}

AdFlowLogHandle::Texts AdFlowLogHandle::getPoolRequestTimeInfo()
{
    // The label is added just before the hand-over, beside the network names, so even a report
    // without any times carries it.
    poolRequestTimes["type"] = "pool";
    return std::exchange(poolRequestTimes, {});
}

AdFlowLogHandle::Texts AdFlowLogHandle::getRequestPriceRequestTimeInfo()
{
    bidRequestTimes["type"] = "bid_request";
    // Hands the records over and leaves an empty map, so a record is reported only once.
    return std::exchange(bidRequestTimes, {});
}

}
