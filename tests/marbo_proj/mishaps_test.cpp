// Damaged documents, a kill and a wrong clock, each met by the whole game.
#include "platform/base/clock.h"
#include "platform/base/log.h"
#include "src/marbo_proj/purchase/purchase_tool.h"
#include "tests/marbo_proj/support/played_project.h"

using namespace z5;
using testing::HasSubstr;

namespace {

// Keys of two stored JSON documents. Their sections are strings that hold JSON of their own, so
// one section can be broken while the document around it still parses.
constexpr const char* projectDocument = "quob_velt_data_center_20241127";
constexpr const char* levelDocument = "quob_velt_data_center_in_game_20241206";

struct Mishaps : PlayedProject {
    using Belongings = std::map<std::string, int>;

    static ILifeFeature& lives() { return feature<ILifeFeature>(); }

    // A map by name lets a test replace single entries of its expectation and compare the rest in
    // one step.
    static Belongings belongings()
    {
        return {
            { "coins", z5DataCenter::getInstance()->getCoin() },
            { "paid", static_cast<int>(z5DataCenter::getInstance()->getTotalPay()) },
            { "lives", lives().getLifeCount() },
            { "level", feature<IGamePlayFeature>().getMaxLevelID() },
            { "undos", feature<IGamePlayFeature>().getPropCount(z5GameAssetType::hammer) },
        };
    }

    // Afterwards each of the belongings differs from a new player's.
    void playForAWhile()
    {
        feature<IGamePlayFeature>().setLevelID(12);
        lives().addLifeCount(-2, {});
        z5PurchaseTool::getInstance()->startPurchase({ "hobbenklaud.9" }, [](auto&) {
            grant({ z5GameAssetType::coin, 120 });
            grant({ z5GameAssetType::hammer, 7 });
        });
    }

    // Cuts the section in half, or without one the whole document.
    static void damage(const char* document, const char* section)
    {
        // Half of a JSON text lacks its closing brace and so no longer parses.
        const auto half = [](const std::string& text) { return text.substr(0, text.size() / 2); };
        const std::string text = stored().getStringForKey(document);
        std::string error;
        json11::Json::object sections = json11::Json::parse(text, error).object_items();
        if (section)
            sections[section] = half(sections.at(section).string_value());
        // With a section, the outer document is written back as valid JSON and only the string
        // inside is cut. Without one, the raw text is halved and all sections go with it.
        stored().setStringForKey(document, section ? json11::Json(sections).dump() : half(text));
    }
};

TEST_F(Mishaps, damageCostsOnlyWhatItHitsAndOneLogLine)
{
    // Each case names what falls back to a new player's value. A damaged whole document costs what
    // its sections cost together, and activity_data costs none of the belongings compared here.
    const struct {
        const char *document, *section;
        std::vector<std::string> lost;
    } cases[] {
        { projectDocument, "coin_data", { "coins" } },
        { projectDocument, "iap_data", { "paid" } },
        { projectDocument, "life_data", { "lives" } },
        { projectDocument, "activity_data", {} },
        { projectDocument, nullptr, { "coins", "paid", "lives" } },
        { levelDocument, "props_data", { "undos" } },
        { levelDocument, "status_data", { "level" } },
        { levelDocument, nullptr, { "undos", "level" } },
    };
    for (const auto& [document, section, lost] : cases) {
        const std::string hit = section ? section : document;
        SCOPED_TRACE(hit);
        // Every case starts afresh, so the damage of the case before cannot show up in this one.
        becomeNewPlayer();
        launch();
        const Belongings ofNewPlayer = belongings();
        playForAWhile();
        Belongings expected = belongings();
        // The exchange puts the new player's value into the expectation and returns the played
        // one. If the two were equal, a loss could not be told from a value that was kept, hence
        // the assertion.
        for (const std::string& name : lost)
            ASSERT_NE(std::exchange(expected[name], ofNewPlayer.at(name)), ofNewPlayer.at(name));
        kill();
        damage(document, section);

        std::vector<std::string> complaints;
        os::setLogSink([&](int, const std::string&, const std::string& line) {
            if (line.find("is damaged") != std::string::npos)
                complaints.push_back(line);
        });
        launch();
        // The sink refers to complaints, which ends with this round, so it has to be taken out
        // before that.
        os::setLogSink({});
        EXPECT_EQ(belongings(), expected);
        EXPECT_THAT(complaints, testing::ElementsAre(HasSubstr(hit + " is damaged")));
    }
}

TEST_F(Mishaps, aKillNeverKeepsThePriceAndLosesTheBooster)
{
    launch(12);
    pass(1);
    Belongings expected = belongings();
    // The price is stored in the project document and the boosters in the level document, so a
    // kill between two separate saves could keep one without the other.
    feature<ICoinFeature>().addCoin(-300, z5GameEventPlacement::inLevel, false);
    expected["coins"] -= 300;

    // The level's document waits for a frame without changes, so a steady trickle would put its own save off.
    for (const std::string before = stored().getStringForKey(projectDocument);
         stored().getStringForKey(projectDocument) == before;) {
        // A booster in each frame keeps the level document changing until the first save of the
        // project document ends the loop. After five rounds the relaunched game must show five
        // more boosters and 300 coins fewer.
        grant({ z5GameAssetType::hammer, 1 });
        ++expected["undos"];
        frame(1 / 100.F);
    }
    kill();
    launch();
    EXPECT_EQ(belongings(), expected);
}

TEST_F(Mishaps, aClockThatJumpsByYearsCostsNothingAndBlocksNoLife)
{
    // The largest jump, 60 years, is 1,892,160,000 seconds and still fits into a 32-bit int.
    constexpr int year = 365 * 24 * 3600, halfHour = 1800;
    launch(12);
    playForAWhile();
    Belongings expected = belongings();
    // The jumps add up to zero: ten years back, fifty ahead of the start, then home again. Each
    // one is measured from the clock the last one left.
    for (const int jump : { -10 * year, 60 * year, -50 * year }) {
        SCOPED_TRACE(jump);
        pass(0.1F);
        kill();
        os::clock::shiftWall(jump);
        launch();
        // A long time forward fills the lives up to 5. A jump backward must neither take lives nor
        // give them.
        if (jump > 0)
            expected["lives"] = 5;
        EXPECT_EQ(belongings(), expected);

        // One life is spent after the jump and has to be back half an hour later: 3 to 2 to 3, or
        // 5 to 4 to 5. A refill time still counted by the old clock would block it for years.
        lives().addLifeCount(-1, {});
        os::clock::shiftWall(halfHour);
        EXPECT_EQ(belongings(), expected) << "the life comes back after half an hour";
        // Back to 3, for instance by adding -2 to 5, so that the next jump has room to show a
        // refill.
        lives().addLifeCount(3 - lives().getLifeCount(), {});
        expected["lives"] = 3;
    }
    goOnTo(12);
}

}
