// How many ads the player has seen, and at which prices.
#include "src/tarvik_sdk/valuation/ad_statistics.h"
#include "src/tarvik_sdk/valuation/ad_worth_data_utils.h"
#include "src/tarvik_sdk/valuation/ad_worth_utils.h"
#include "src/tarvik_sdk/value_events/conditions/kinds.h"
#include "src/tarvik_sdk/value_events/event_data.h"

namespace ad::event {

namespace {

// Adds up the display counts of the listed ad types. With "banner" at 4 and "video" at 3, the
// figure is 7. A type that is listed twice counts twice, and an empty list gives 0.
AWECondition adShowNum(const Parameters& parameters)
{
    using Counts = AdWorthEventDataUtils::CommonValues;
    const std::map<std::string, int Counts::*> names {
        { "banner", &Counts::bannerShowCount },
        { "interstitial", &Counts::interShowCount },
        { "video", &Counts::videoShowCount },
    };
    // Holds pointers to members rather than numbers, so that each question reads the current
    // counts.
    std::vector<int Counts::*> counted;
    for (const json11::Json& name : parameters.list("adTypes", Parameters::Optional)) {
        if (const auto count = tarvik::valueOr(names, name.string_value()))
            counted.push_back(count);
    }
    return comparison(parameters, parameters.integer("value", -999), [=] {
        double sum = 0;
        for (const auto count : counted)
            sum += data().common().*count;
        return sum;
    });
}

AWECondition showAdInMins(const Parameters& parameters)
{
    // A record without a "value" gets -1 and so never holds.
    return comparisonUnlessNegative(parameters, parameters.integer("value", -1), [] { return data().window().count(); });
}

AWECondition connectionRate(const Parameters& parameters)
{
    return comparisonUnlessNegative(parameters, parameters.number("value", -1), [] { return data().getUserNetworkingRate(); });
}

AWECondition avgInterEcpm(const Parameters& parameters)
{
    // "count" is fixed when the condition is built, while the average is asked for anew each time.
    return comparison(parameters, parameters.number("value", 999), [count = parameters.integer("count", 999)] {
        return displays().getAvgPriceOfAdShowAfterRegister(AdShowType::Interstitial, count);
    });
}

AWECondition avgDailyFirstInterEcpm(const Parameters& parameters)
{
    return comparison(parameters, parameters.number("value", -1), [days = parameters.integer("day", -1)] {
        return displays().getAvgPriceOfAdShowAfterRegisterInDays(AdShowType::Interstitial, 1, days);
    });
}

// Whether the ads have earned what a player costs in this country.
AWECondition costRecovery(const Parameters&)
{
    return holdsIf([] {
        // The country is looked up at each question because it may still be unknown when the
        // condition is built.
        const float cost = data().getCountryWorth(playerCountry());
        // Prices are for a thousand displays, hence the division: a total of 3000 gives 3, which
        // meets a cost of 2.5 or 3 but not 3.5. A cost of 0 is refused first, or else a player
        // without any earnings would pass.
        return cost > 0 && AdWorthDataUtils::getInstance()->getUserTotalAdWorth() / 1000 >= cost;
    });
}

}

ConditionKinds displayConditions()
{
    // The fallback values here do not switch a condition off, as a negative one does in
    // comparisonUnlessNegative(). They take part in the comparison: a count of 0 is still greater
    // than -999.
    return {
        { "showInterstitialAd", comparesWhole(-999, [] { return data().common().interShowCount; }) },
        { "showVideoAd", comparesWhole(-999, [] { return data().common().videoShowCount; }) },
        { "adShowNum", adShowNum },
        { "showAdInMins", showAdInMins },
        { "userLevel", comparesWhole(-999, [] { return data().getUserWorthLevel(); }) },
        { "connectionRate", connectionRate },
        { "interShowRate", comparesFraction(-1, [] { return data().getInterShowRate(); }) },
        { "interPre20AvgEcpm", comparesFraction(999, AdWorthEventDataUtils::getPreTwentyInterAvgEcpm) },
        { "maxAdRequestEcpm", comparesFraction(999, [] { return data().getMaxAdRequestEcpm(AdShowType::Interstitial); }) },
        { "avgInterEcpm", avgInterEcpm },
        { "avgDailyFirstInterEcpm", avgDailyFirstInterEcpm },
        { "costRecovery", costRecovery },
    };
}

}
