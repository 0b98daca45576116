// How the shop presents what it sells. What a purchase really costs and gives stands in the product table.
#pragma once

#include "platform/engine/object/geometry.h"
#include "src/kiv_core/base_conf.h"

#include <vector>

namespace z5 {

struct ItemInGoods {
    std::string name;
    std::string count; // A number, or a duration such as "2h" or "30m".

    bool isLife() const { return name == "life"; }
    bool isTimeLast() const { return count.find_first_of("hm") != std::string::npos; }
    int getCount() const;
};

struct GoodsInfo {
    using Area = std::vector<ItemInGoods>;

    std::string id;
    std::string type; // "panel" is a bundle, "bar" a row with coins only.
    std::string style, slogan, hint;
    std::string cost; // The number begins at the third byte: "$ 4.99".
    vestra::Size size;
    bool always = false;
    bool onlyOnce = false;
    int idxGT2 = 0;
    std::vector<Area> areas; // The first holds the coins, the others the bonus items.

    float price() const;
    ItemInGoods item(size_t area, size_t index) const; // Empty when there is none.
    ItemInGoods coins() const { return item(0, 0); }
    std::vector<ItemInGoods> bonusItems() const;
};

class IAPConf {
public:
    static IAPConf* getInstance(); // With the catalogue of the player's group.
    explicit IAPConf(const std::string& file) : conf(file) { }

    std::vector<GoodsInfo> getAllGoods() const;
    std::vector<GoodsInfo> getAllGoodsBundle() const;
    std::string getRewardResPng(const std::string& name) const { return conf.getConf("resources", "rewards:" + name + ":sp"); }
    std::string getRewardResPlist(const std::string& name) const;

private:
    GoodsInfo readGoods(const std::string& key) const;

    kivutils::BaseConf conf;
};

}
