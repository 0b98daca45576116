/*
 * Turns a CSV text into product records and finds them by index or product id. The first three
 * columns are read by position and the later ones by their heading, which makes a cell a
 * placement, a reward or nothing. Lookups return references into the list, so these hold only
 * until the next read.
 */
#include "src/marbo_proj/purchase/product_config.h"

#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/formats/csv_table.h"
#include "src/kiv_core/text.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_proj/purchase/reward_names.h"

#include <algorithm>
#include <map>

namespace z5 {

namespace {

using ProductInfo = iapProductConfig::ProductInfo;

// FirstNamedColumn is 3: the place where the named columns start, and also the fewest cells a
// usable row can have.
enum FixedColumn : size_t { IndexColumn, IdColumn, PriceColumn, FirstNamedColumn };

// Pointers to members let one loop fill whichever placement a heading names.
const std::map<std::string, int ProductInfo::*> placementColumns {
    { "游戏内统计版位", &ProductInfo::inGamePlacement },
    { "游戏外统计版位", &ProductInfo::outsidePlacement },
    { "游戏复活统计版位", &ProductInfo::revivePlacement },
    { "游戏启动流程版位", &ProductInfo::launchPlacement },
    { "游戏胜利流程版位", &ProductInfo::victoryPlacement },
};

// Single lives are not for sale.
bool isRewardColumn(const std::string& name)
{
    const z5GameAssetType asset = assetOfProductReward(name);
    return asset != z5GameAssetType::none && asset != z5GameAssetType::life;
}

ProductInfo readProduct(const kivcore::CsvTable::Row& columns, const kivcore::CsvTable::Row& cells)
{
    ProductInfo product { .index = kivcore::leadingInt(cells[IndexColumn]),
        .price = static_cast<float>(kivcore::leadingDouble(cells[PriceColumn])),
        .productId = cells[IdColumn] };
    // Stops at the shorter of headings and cells, so a short row keeps 0 for the placements it
    // lacks.
    for (size_t i = FirstNamedColumn; i < std::min(columns.size(), cells.size()); ++i) {
        if (const auto placement = placementColumns.find(columns[i]); placement != placementColumns.end())
            product.*placement->second = kivcore::leadingInt(cells[i]);
        else if (isRewardColumn(columns[i]) && !cells[i].empty())
            product.items.push_back({ columns[i], kivcore::leadingInt(cells[i]) });
    }
    return product;
}

}

void iapProductConfig::readConfig1()
{
    readText(vestra::FileUtils::getInstance()->getStringFromFile(KivABTest::getInstance()->isPlayedWithLives()
            ? "hobben_klaud_purchase_ios.csv"
            : "hobben_klaud_purchase_ios_去体力.csv"));
}

void iapProductConfig::readText(const std::string& csv)
{
    const kivcore::CsvTable table(csv);
    products.clear();
    for (const auto& cells : table.rows()) {
        // readProduct() reads the fixed columns unchecked, so a row with two cells must be dropped
        // here.
        if (cells.size() >= FirstNamedColumn)
            products.push_back(readProduct(table.columnNames(), cells));
    }
}

const ProductInfo& iapProductConfig::getProductInfoWithIndex(int index) const
{
    const auto found = std::ranges::find(products, index, &ProductInfo::index);
    // A member, so the returned reference stays valid after the call.
    return found == products.end() ? noProduct : *found;
}

const ProductInfo& iapProductConfig::getProductInfoWithPID(const std::string& productId) const
{
    const auto found = std::ranges::find(products, productId, &ProductInfo::productId);
    return found == products.end() ? noProduct : *found;
}

}
