// The rules, the valuation and the value events over three units, whose displays the test books by hand.
#pragma once

#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/ads/partners.h"
#include "src/tarvik_sdk/config/config_file.h"
#include "src/tarvik_sdk/services.h"
#include "src/tarvik_sdk/store/tarvik_file.h"
#include "tests/support/sdk_fixture.h"

#include <gmock/gmock.h>

// Tests launch first, then book displays through show and read the effects from the recorded
// platform calls.
class WorthTest : public SdkTest {
protected:
    using enum ad::AdShowType;

    // Registers the units inter, video and house. The quote in "it's" shows whether a name
    // survives wherever it is stored.
    static void launch()
    {
        TarvikFile::getInstance()->getFirstLaunchSec();
        TarvikFile::getInstance()->getFirstLaunchMin();
        tarvik::services().valuation->start();
        ad::worth().insertValueToMap({ "inter", Interstitial, ad::AdType_Interstitial_Admob, "admob", 3 });
        ad::worth().insertValueToMap({ "video", Video, ad::AdType_Video_Admob, "it's", 0 });
        ad::worth().insertValueToMap({ "house", Interstitial, ad::AdType_Native_Tarvik, "tarvik", 0 });
    }

    // Books the prices in the given order. Every unit except "video" is booked with the
    // interstitial type, including names that launch did not register.
    static void show(const std::string& unit, std::initializer_list<float> prices)
    {
        const ad::AdType type = unit == "video" ? ad::AdType_Video_Admob : ad::AdType_Interstitial_Admob;
        for (const float price : prices)
            ad::worth().hasDisplayPlacementWithPrice(unit, type, ad::getAdTypeName(type), price);
    }

    // Takes all recorded calls and drops those with another start, so they cannot be asked for
    // afterwards.
    static Lines callsOf(const std::string& start)
    {
        Lines calls = takeCalls();
        std::erase_if(calls, [&](const std::string& call) { return !call.starts_with(start); });
        return calls;
    }

    // Single quotes stand for double ones.
    static json11::Json json(std::string text)
    {
        // The text can therefore contain no apostrophe of its own. A text that does not parse
        // fails the test here.
        std::ranges::replace(text, '\'', '"');
        const json11::Json value = kivcore::parseJson(text);
        EXPECT_FALSE(value.is_null()) << text;
        return value;
    }
};
