/*
 * Checks what the shop offers against what a purchase really gives, and how the offers are chosen
 * and laid out. The product table of the purchase tool is the measure: for each layout of the
 * shop, prices, coins and bonus items in the catalogue must equal the product with the same id.
 * The choice of offers is tried on a small invented shop that needs no game. The last test looks
 * at the variables that the cells hand to their layouts.
 */
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_proj/purchase/purchase_tool.h"
#include "src/marbo_proj/shop/offers.h"
#include "src/marbo_proj/shop/views/goods_cell.h"
#include "tests/marbo_proj/support/project_fixture.h"

using testing::Contains;
using testing::Key;
using testing::Not;
using testing::Pair;

namespace z5 {
namespace {

using Catalogue = ProjectFixture;

TEST_F(Catalogue, showsExactlyWhatTheProductTableChargesAndGives)
{
    std::set<int> layoutsSeen;
    for (int group = 1; group <= 90; ++group) {
        // Groups that share a layout are tried once: insert() reports false for a type already
        // seen, and the group is skipped.
        if (!layoutsSeen.insert(KivABTest(group).getTemplateType()).second)
            continue;
        // Each layout starts from a new player, and the group is joined before the purchase tool
        // is set up and the catalogue read.
        becomeNewPlayer();
        joinGroup(group);
        z5PurchaseTool::getInstance()->setUp({ .purchasesEnabled = true });
        const GoodsList catalogue = IAPConf::getInstance()->getAllGoods();
        EXPECT_FALSE(catalogue.empty());
        const bool hasAlbum = KivABTest(group).getTemplateType() == 0;
        EXPECT_EQ(std::ranges::count(catalogue, "hobbenklaud.cards", &GoodsInfo::id), hasAlbum ? 1 : 0) << group;
        for (const GoodsInfo& goods : catalogue) {
            const auto& product = z5PurchaseTool::getInstance()->getProduct(goods.id);
            // Coins are entered even if there are none, so a product that does not list its coins
            // fails the comparison.
            std::map<std::string, int> given, shown { { "金币", goods.coins().getCount() } };
            for (const auto& [name, count] : product.items)
                given[name] = count;
            for (const ItemInGoods& item : goods.bonusItems()) {
                // The product table counts unlimited lives in minutes while the shop writes hours,
                // so "2h" becomes 2 * 60 = 120.
                shown[item.isLife() ? "生命时段" : item.name] = item.getCount() * (item.count.ends_with('h') ? 60 : 1);
                EXPECT_NE(IAPConf::getInstance()->getRewardResPng(item.name), "");
            }
            EXPECT_EQ(shown, given) << goods.id << " in group " << group;
            EXPECT_FLOAT_EQ(goods.price(), product.price) << goods.id;
        }
    }
    // Without this the test could pass without having met the layout at all, as the loop takes
    // whatever types the groups have.
    EXPECT_TRUE(layoutsSeen.contains(2)) << "the layout without lives";
}

// Capitals are bundles, and only "A" and "D" can be bought once only.
GoodsList smallShop()
{
    GoodsList shop;
    // Capital letters sort before "a", so the bundles get two areas and the others one. "w" has no
    // price.
    for (const auto& [id, cost] : std::vector<std::pair<std::string, std::string>> { { "A", "$ 1.99" }, { "B", "$ 4.99" },
             { "C", "$ 9.99" }, { "D", "$ 69.99" }, { "x", "$ 1.99" }, { "y", "$ 9.99" }, { "z", "$ 99.99" }, { "w", "" } })
        shop.push_back({ .id = id, .cost = cost, .onlyOnce = id == "A" || id == "D", .areas { id < "a" ? 2U : 1U, { {} } } });
    return shop;
}

// Joins the one-letter ids, so that a comparison also checks the order.
std::string idsOf(const GoodsList& offers)
{
    std::string ids;
    for (const GoodsInfo& goods : offers)
        ids += goods.id;
    return ids;
}

TEST(Offers, followWhatThePlayerHasBought)
{
    // After "A" at $ 1.99 the first offers are the next dearer bundles "B" and "C" and the next
    // dearer pack "y". After "z", the dearest, the top offers "D" and "z" remain. The full list
    // loses nothing but the bought one-time bundles.
    const struct {
        ProductIds bought;
        const char *first, *all, *banner;
    } cases[] {
        { {}, "ABx", "ABCDxyzw", "ABC" },
        { { "A" }, "BCy", "BCDxyzw", "BCD" },
        { { "B" }, "CDy", "ABCDxyzw", "BCD" },
        { { "C", "x" }, "Dz", "ABCDxyzw", "CDB" },
        { { "D" }, "z", "ABCxyzw", "CB" },
        { { "z" }, "Dz", "ABCDxyzw", "ABC" },
        { { "z", "D" }, "z", "ABCxyzw", "CB" },
    };
    // Reverse iterators hand over the bundles as D, C, B, A, so the banner cannot lean on the
    // order it is given.
    const GoodsList shop = smallShop(), bundles(shop.rend() - 4, shop.rend());
    for (const auto& [bought, first, all, banner] : cases) {
        SCOPED_TRACE(testing::PrintToString(bought));
        EXPECT_EQ(idsOf(firstOffers(shop, bought)), first);
        EXPECT_EQ(idsOf(allOffers(shop, bought)), all);
        EXPECT_EQ(idsOf(bannerOffers(bundles, bought)), banner);
    }
    EXPECT_EQ(idsOf(bannerOffers({}, {})), "");
}

TEST_F(Catalogue, cellsGroupDigitsAndChooseALayoutForAnyAreas)
{
    for (const auto& [count, text] :
        { std::pair("100", "100"), { "1500", "1 500" }, { "1234567890", "1234 567 890" }, { "", "" } })
        EXPECT_EQ(cellVariables({ .areas { { { "金币", count } } } })["P-tLbCoins"], text);

    const ItemInGoods life { "life", "2h" }, undo { "锤子", "5" };
    const auto variables = [&](std::vector<GoodsInfo::Area> extras) {
        // Puts an empty area and one with a single tool in front, so the cases differ only in what
        // follows these two.
        extras.insert(extras.begin(), { {}, { undo } });
        return bonusAreaVariables({ .areas = extras }, *IAPConf::getInstance());
    };
    // The count of the second item is set to an empty text rather than left out.
    EXPECT_THAT(variables({}), testing::IsSupersetOf({ Pair("P-tArea2Type", "4"), Pair("P-tArea1Item2_cnt", "") }));
    EXPECT_THAT(variables({ { life } }), testing::IsSupersetOf({ Pair("P-tArea2Type", "7"), Pair("P-tArea2Item1_cnt", "2h") }));
    EXPECT_THAT(variables({ { life, undo } }), Contains(Pair("P-tArea2Type", "3")));
    EXPECT_THAT(variables({ { life, undo, undo } }),
        testing::IsSupersetOf(
            { Pair("P-tArea2Type", "6"), Pair("P-tV2Area2Item1_cnt", "2h"), Pair("P-tV2Area2Item2_cnt", "x5") }));
    EXPECT_THAT(variables({ {}, { life } }), Contains(Pair("P-tV2Area3_cnt", "2h")));
    // A single plain item after the first bonus area has no layout type, and the variable is then
    // missing altogether.
    EXPECT_THAT(variables({ { undo } }), Not(Contains(Key("P-tArea2Type"))));
}

}
}
