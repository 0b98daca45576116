// The table of products: what each costs, what it gives, and under which placements it is reported.
#pragma once

#include <string>
#include <vector>

namespace z5 {

class iapProductConfig {
public:
    struct ItemInfo {
        std::string name;
        int count = 0; // Minutes, for a timed reward.
    };

    struct ProductInfo {
        int index = 0;
        float price = 0; // In US dollars.
        std::string productId;
        std::vector<ItemInfo> items; // In the order of the columns.
        int inGamePlacement = 0, outsidePlacement = 0, revivePlacement = 0, launchPlacement = 0, victoryPlacement = 0;
    };

    void readConfig1(); // Reads the table of the player's group; a missing file is an empty table.
    void readText(const std::string& csv);

    // The first row that fits, or a row with an empty product id.
    const ProductInfo& getProductInfoWithIndex(int index) const;
    const ProductInfo& getProductInfoWithPID(const std::string& productId) const;

private:
    std::vector<ProductInfo> products;
    ProductInfo noProduct;
};

}
