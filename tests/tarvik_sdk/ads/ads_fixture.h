// The ad system with partners that the test sets and reads.
#pragma once

#include "app/backend/answers/ad_servers.h"
#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/units/factories.h"
#include "tests/support/sdk_fixture.h"
#include "tests/tarvik_sdk/ads/idle_partners.h"

#include <gmock/gmock.h>

// The answers are plain fields that are read at each call, so a test can change them between two
// steps.
struct TestWorth : ad::IdleAdWorth {
    std::string country() override { return home; }
    // A key without a price is entered at 0.
    float getEcpmForAdKey(Text key) override { return prices[key]; }
    float getBidderDefaultEcpm(Text) override { return bidderFloor; }
    void hasDisplayPlacement(Text key, ad::AdType, Text) override { booked.push_back(key); }
    void hasDisplayPlacementWithPrice(Text key, ad::AdType, Text, float price) override
    {
        // std::to_string writes six decimals, so a price of 2 for "a" is booked as "a at
        // 2.000000".
        booked.push_back(key + " at " + std::to_string(price));
    }

    std::string home = "US";
    std::map<std::string, float> prices;
    float bidderFloor = 0;
    std::vector<std::string> booked;
};

struct TestRules : ad::IdleAdRules {
    float getBoundPrice(ad::AdShowType, ad::AdType, Text) override { return bound; }
    bool adShowTypeStopShow(ad::AdShowType) override { return stopsShows; }
    std::optional<ad::AdGroup> getUserGroupResult(ad::AdShowType) override { return group; }
    std::vector<ad::SubStrategyConfig> getCombinationStrategyConfig(ad::AdShowType, Text) override { return steps; }

    float bound = 0;
    bool stopsShows = false;
    // Empty means that the user belongs to no group.
    std::optional<ad::AdGroup> group;
    std::vector<ad::SubStrategyConfig> steps;
};

struct TestFloors : ad::IdleAdFloors {
    std::vector<float> getPriceVector(Text) override { return prices; }
    json11::Json getAlgoDCParas(Text, ad::AdShowType) override { return distributions; }
    // The name itself is the path, so a file that package() wrote is found under the name it was
    // given.
    std::string getConfigPath(Text file) override { return file; }

    std::vector<float> prices;
    json11::Json distributions;
};

struct TestReports : ad::IdleAdReports {
    // A later event of the same name replaces the earlier texts, so only the last ones can be
    // checked.
    void customTextEvent(Text name, const Texts& texts) override { latest[name] = texts; }
    std::string getChannelLabel() override { return channel; }

    std::string channel = "unknown";
    std::map<std::string, Texts> latest;
};

class AdsTest : public SdkTest {
protected:
    void SetUp() override
    {
        SdkTest::SetUp();
        backend::serveAds(servers());
        // partners() owns the four objects; the fixture's plain pointers only reach into them and
        // must not be deleted. SdkTest::SetUp() has to come first, because servers() needs the
        // backend that it creates.
        ad::partners()
            = { std::unique_ptr<TestRules>(rules = new TestRules), std::unique_ptr<TestFloors>(floors = new TestFloors),
                  std::unique_ptr<TestWorth>(worth = new TestWorth), std::unique_ptr<TestReports>(reports = new TestReports) };
    }

    // Each section is its "pools" and "bidders". It gets one page that all of them serve: "banner" or "page".
    void configure(const std::map<std::string, std::string>& sections, const std::string& kind = "parallel_and_auction_by_admob",
        const std::string& ctrl = "{}")
    {
        using json11::Json;
        Json::object root { { "platform_ids", Json::array() },
            { "global", Json::object { { "showGap", 0 }, { "bci", 30 }, { "preload_type", kind } } } };
        for (const std::string name : { "banners", "interstitials", "videos" }) {
            // A section that the test leaves out still gets its page, only without any source. The
            // given text is the inside of an object, so the braces are added here.
            Json::object section
                = parse(sections.contains(name) ? '{' + sections.at(name) + '}' : R"({"pools": {}})").object_items();
            Json::array sources;
            for (const char* list : { "pools", "bidders" }) {
                // Pools and bidders end up in one list, pools first. Looking up a list that is
                // missing adds it to the section as null, which has no items.
                for (const auto& source : section[list].object_items())
                    sources.push_back(source.first);
            }
            // With a pool "tarvik" under "interstitials", that section's "page" lists ["tarvik"].
            section["pages"] = Json::object { { name == "banners" ? "banner" : "page",
                Json::object { { "ctrl", parse(ctrl) }, { "pools", sources } } } };
            root[name] = section;
        }
        package(
            "ad.json", Json(Json::object { { "version", "10.0.0" }, { "package", "com.example.game" }, { "ad", root } }).dump());
    }

    static void start() { utils().passGDPRCheck(); }

    static json11::Json parse(const std::string& text)
    {
        // The error is dropped: text that cannot be parsed becomes null, and a section made from
        // it comes out empty but for its page.
        std::string error;
        return json11::Json::parse(text, error);
    }
    static std::string pool(const std::string& name, const std::string& keys)
    {
        // The keys are pasted as they are, so they must bring their own quotes and commas, as in
        // "a", "b".
        return '"' + name + R"(": {"preload_strategy": "Static", "ad_unit_list": [)" + keys + "]}";
    }
    static ad::AdUtils& utils() { return *ad::AdUtils::shared(); }
    // The key must belong to an adapter that exists already, since the pointer is followed
    // unchecked.
    static ad::AdAdapter& unit(const std::string& key) { return *ad::AdAdapterFactory::getInstance()->getAdapter(key); }

    TestRules* rules = nullptr;
    TestFloors* floors = nullptr;
    TestWorth* worth = nullptr;
    TestReports* reports = nullptr;
};
