/*
 * Turns the shop's configuration file into GoodsInfo values and answers questions about them.
 * IAPConf picks the file by the player's template, and readGoods() builds one product from its
 * fields, splitting the texts for size and areas. Nothing parsed is cached: getAllGoods() reads
 * the whole list at each call, and getAllGoodsBundle() filters that result.
 */
#include "src/marbo_proj/shop/catalogue.h"

#include "platform/base/singleton.h"
#include "src/kiv_core/text.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_proj/purchase/reward_names.h"

#include <algorithm>

using kivcore::leadingInt;

namespace z5 {

namespace {

// A text without the separator is both halves.
std::pair<std::string, std::string> halvesOf(const std::string& text, char separator)
{
    const size_t place = text.find(separator);
    if (place == std::string::npos)
        return { text, text };
    return { text.substr(0, place), text.substr(place + 1) };
}

// Items are separated by commas, name and count by a colon: "coin:100,life:2h" gives coin with
// "100" and life with "2h". The count stays text, so that its unit is kept.
GoodsInfo::Area parseArea(const std::string& text)
{
    GoodsInfo::Area items;
    for (const std::string& piece : kivcore::split(text, ",")) {
        const auto [name, count] = halvesOf(piece, ':');
        items.push_back({ name, count });
    }
    return items;
}

bool holdsCards(const GoodsInfo& goods)
{
    // Looks at the bonus areas only; the first area is for coins.
    return std::ranges::any_of(
        goods.bonusItems(), [](const ItemInGoods& item) { return isCardAsset(assetTypeByName(item.name)); });
}

}

int ItemInGoods::getCount() const { return leadingInt(count); }

// For "$ 4.99" the text from the third byte is "4.99". The length check is needed because
// substr(2) throws on a text shorter than two bytes.
float GoodsInfo::price() const { return cost.size() < 2 ? 0 : static_cast<float>(kivcore::leadingDouble(cost.substr(2))); }

ItemInGoods GoodsInfo::item(size_t area, size_t index) const
{
    // Both indexes are checked, so coins() also works for goods without areas.
    return area < areas.size() && index < areas[area].size() ? areas[area][index] : ItemInGoods();
}

std::vector<ItemInGoods> GoodsInfo::bonusItems() const
{
    std::vector<ItemInGoods> items;
    // Starts at 1 to leave out the coins in area 0.
    for (size_t i = 1; i < areas.size(); ++i)
        items.insert(items.end(), areas[i].begin(), areas[i].end());
    return items;
}

IAPConf* IAPConf::getInstance()
{
    // The template is read when the instance is first made; a later change of it does not switch
    // the file.
    return os::singleton<IAPConf>(
        [] { return new IAPConf(KivABTest::getInstance()->getTemplateType() == 2 ? "shop-v2_去体力.json" : "shop-v2.json"); });
}

std::vector<GoodsInfo> IAPConf::getAllGoods() const
{
    std::vector<GoodsInfo> all;
    // Keys count from 1: with a count of 2, goods_1 and goods_2 are read.
    for (int i = 0, count = leadingInt(conf.getConf("goods", "count")); i < count; ++i)
        all.push_back(readGoods("goods_" + std::to_string(i + 1)));
    if (KivABTest::getInstance()->getTemplateType() != 0) // These players have no album, so they would pay for nothing.
        std::erase_if(all, holdsCards);
    return all;
}

std::vector<GoodsInfo> IAPConf::getAllGoodsBundle() const
{
    std::vector<GoodsInfo> bundles = getAllGoods();
    std::erase_if(bundles, [](const GoodsInfo& goods) { return goods.type != "panel"; });
    return bundles;
}

std::string IAPConf::getRewardResPlist(const std::string& name) const
{
    return conf.getConf("resources", "rewards:" + name + ":plist");
}

GoodsInfo IAPConf::readGoods(const std::string& key) const
{
    const auto text = [&](const std::string& field) { return conf.getConf("goods", key + ":" + field); };
    // A size of "300,200" gives 300 by 200, and "300" without a comma gives a square of 300.
    const auto [width, height] = halvesOf(text("size"), ',');
    GoodsInfo goods {
        .id = text("id"),
        .type = text("type"),
        .style = text("style"),
        .slogan = text("slogon"),
        .hint = text("hint"),
        .cost = text("cost"),
        .size = { static_cast<float>(leadingInt(width)), static_cast<float>(leadingInt(height)) },
        .always = text("always") == "1",
        .onlyOnce = text("onlyOnce") == "1",
        .idxGT2 = leadingInt(text("idxGT2")),
    };
    for (int i = 0, count = leadingInt(text("areas:count")); i < count; ++i)
        goods.areas.push_back(parseArea(text("areas:area_" + std::to_string(i + 1))));
    return goods;
}

}
